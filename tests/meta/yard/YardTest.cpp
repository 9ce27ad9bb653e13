/*
 * Builds the whole game around a test of the yard: a local server, the client's services, the
 * records, and a guest who is signed in. The constructor goes from the bottom up, since panels and
 * account need the services and the account is made from the records. Tests then enter home, run
 * frames, and ask who is present, where and in what motion.
 */
#include "tests/meta/yard/YardTest.h"
#include "account/SocialAuthentication.h"
#include "engine/canvas/Canvas.h"
#include "engine/canvas/Text.h"
#include "engine/content/Content.h"
#include "engine/render/Camera.h"
#include "engine/render/Figure.h"
#include "model/units/MacroStateAIData.h"
#include "model/units/UnitData.h"
#include "realtime/SessionManager.h"
#include "services/ClientBootstrap.h"
#include "services/GameStateManager.h"
#include "tests/net/NetTest.h"
#include "tests/server/TestServer.h"
#include <chrono>

YardTest::YardTest()
    : Servers({.Built = Content::FolderBesideProgram().parent_path(), .RealtimeKey = TEST_REALTIME_KEY}) {
    // A fixed seed gives each test the same draws, so a failure can be repeated.
    Random::Default() = Random(1);
    Content::UseFolder(Content::FolderBesideProgram());
    Servers.Start();
    UseServers(Servers.Url());
    // Pixel positions in the tests are meant for this size.
    Canvas::Screen().SetPixels(1280, 720);
    Templates::Instantiate("StartScene", nullptr);
    ClientBootstrap::BindServiceProviders();
    Records.emplace();
    // Without emotes of their own, characters do not start one by chance. A test that needs some
    // sets them itself.
    std::vector<MacroStateAIData*> behaviours;
    (*Records)->Get(behaviours);
    for (MacroStateAIData* behaviour : behaviours)
        behaviour->_animationEmotes.clear();

    ServiceLocator::Populate(Account, Ui, Speech);
    Home = ServiceLocator::Get<GameStateManager>()->GetState<HomeState>();
    Account->Initialize();
    Account->UpdateUserAccount(Records->NewAccount());
    auto* session = ServiceLocator::Get<SessionManager>();
    // The inner call gets the guest's identity, and the outer one opens the session with it.
    Await(session->Authenticate(SocialPlatformType::Guest,
                                Await(SocialAuthentication::Authenticate(SocialPlatformType::Guest, true))));
    session->Initialize();
    Ui->InstantiatePanels();
    Speech->Initialize();
}

YardTest::~YardTest() {
    // Setting this variable in one test must not change the next.
    unsetenv("GAME_SETTINGS");
    Content::Shutdown();
}

void YardTest::StepUntil(const std::function<bool()>& condition) {
    // Throws instead of noting a failure, so the test ends here, with the tree of objects in the
    // message.
    if (!RunFramesUntil(condition, 0.001))
        throw std::runtime_error("It takes too long:\n" + Robot::Tree());
}

void YardTest::EnterHome() {
    ServiceLocator::Get<GameStateManager>()->ChangeState(Home);
    // The state loads over several frames. The second after it counts towards the time characters
    // spend in the yard.
    StepUntil([this] { return !Home->Loading(); });
    Robot::Run(1);
}

void YardTest::Leave() { ServiceLocator::Get<GameStateManager>()->ChangeState(nullptr); }

void YardTest::EnterWith(const std::vector<std::string>& ids) {
    // Set before entering, so that those chosen stand alone from the first frame.
    Account->SetHomeScreenMaxCharacters(0);
    Account->SetCharactersOnHomeScreen(true, ids);
    EnterHome();
}

MacroUnitAI& YardTest::Who(const std::string& id) const { return *Ref(Yard().GetMacroUnit(id)); }

Texts YardTest::Present() const {
    Texts ids;
    // A pet appears under the id of its unit. Sorting makes the result independent of who came
    // first.
    for (const Ref<MacroUnitAI>& character : Yard().Characters())
        ids.push_back(character->Unit()->UnitData->_guid);
    std::ranges::sort(ids);
    return ids;
}

std::string YardTest::MotionOf(const std::string& id) const {
    const Motion* motion = Who(id).Owner().Get<Figure>()->Playing();
    // Empty when nothing is playing.
    return motion ? motion->Name : "";
}

Vec2 YardTest::PixelOf(const std::string& id) const {
    // Aims 0.9 above the feet, so at the body and not the ground.
    return Camera::Live()->WorldToScreen(Who(id).Unit()->Position() + Vec3(0, 0.9f, 0));
}

void YardTest::Press(Vec2 from, Vec2 to) {
    // Frames run between the steps, so that each is seen on its own. With the same point twice it
    // is a tap.
    Input::TouchDown(0, from);
    Robot::Run(0.05f);
    Input::TouchMove(0, to);
    Robot::Run(0.05f);
    Input::TouchUp(0, to);
    Robot::Run(0.05f);
}

Texts YardTest::TextsBelow(const Object& object) {
    Texts texts;
    for (const Text* text : object.GetAllInChildren<Text>())
        texts.push_back(text->Value());
    std::ranges::sort(texts);
    return texts;
}
