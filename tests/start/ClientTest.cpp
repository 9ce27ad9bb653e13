#include "tests/start/ClientTest.h"
#include "account/AccountManager.h"
#include "account/PrefsWrapper.h"
#include "battle/session/BattleState.h"
#include "combat/units/UnitManager.h"
#include "engine/canvas/Canvas.h"
#include "engine/canvas/Pointer.h"
#include "engine/canvas/Text.h"
#include "engine/content/Content.h"
#include "engine/device/Device.h"
#include "engine/device/Preferences.h"
#include "engine/scene/Scene.h"
#include "meta/home/PopupManager.h"
#include "model/data/Records.h"
#include "model/story/TutorialGlobalsData.h"
#include "server/GameServer.h"
#include "start/Client.h"
#include "tests/net/NetTest.h"
#include <pugixml.hpp>

static constexpr double ORDINARY_WEDNESDAY = 1'770'811'200;  // without a market or a harvest

ClientTest::ClientTest(bool isForDeveloper)
    : IsForDeveloper(isForDeveloper)
    , Servers({.Built = Content::FolderBesideProgram(""),
               .AccountsFile = Folder / "accounts.db",
               .RealtimeKey = TEST_REALTIME_KEY,
               .IsForDevelopers = isForDeveloper}) {
    GetsFirstBattles = false;
    Clock::Set(ORDINARY_WEDNESDAY);
    Servers.Start();
}

ClientTest::~ClientTest() {
    Client::Stop();
    PopupManager::MakesOffers = true;
    unsetenv("GAME_SETTINGS");
    std::filesystem::remove_all(Folder);
}

static void AddSetting(const char* name, const char* value) {
    const char* file = std::getenv("GAME_SETTINGS");
    pugi::xml_document settings;
    settings.load_file(file);
    settings.document_element().append_attribute(name) = value;
    settings.save_file(file);
}

void ClientTest::Launch() {
    Client::Stop();
    Preferences::Close();
    Device::Reset();
    Device::SetApp(Client::NAME, Client::VERSION);
    Canvas::Screen().SetPixels(1280, 720);  // an earlier test may have left it too small for a swipe
    UseServers(Servers.Url());
    if (IsForDeveloper)
        AddSetting("developer", "yes");
    PopupManager::MakesOffers = GetsOffers;
    Client::Start();
    Pointers::SettlingTime = 0;  // a test may be quicker than the eye
    Player = {};
}

void ClientTest::WipeDevice() {
    Client::Stop();
    Preferences::Close();
    std::string folder = Device::DataFolder();
    std::filesystem::remove_all(folder);
    Device::SetDataFolder(folder);
}

bool ClientTest::WaitUntil(const std::function<bool()>& isThere) {
    bool arrived = false;
    auto look = [&] {
        if (!GetsFirstBattles)
            ::Player::SkipFirstBattles();
        return (arrived = isThere()) || Device::IsQuitting();
    };
    RunFramesUntil(look, 0.1);
    return arrived;
}

bool ClientTest::PlayUntil(const std::function<bool()>& isThere) {
    return WaitUntil([&] { return isThere() || (Player.Act(), false); });
}

void ClientTest::Tap(std::string_view place) {
    do {
        if (!PlayUntil([&] { return Robot::CanTap(place) && !Player::IsBeingTold(); }))
            throw std::runtime_error("no way to " + std::string(place) + "; " + Player::Sees());
        Robot::Run(0.5f);
    } while (!Robot::CanTap(place));
    Robot::Tap(place);
}

bool ClientTest::IsFighting() {
    const auto* battle = ServiceLocator::Get<GameStateManager>()->GetState<BattleState>();
    return battle->Active() && battle->CurrentStateName() == "BattleInProgressState";
}

void ClientTest::Fell(bool enemies) {
    if (IsFighting())
        for (Unit* unit : ServiceLocator::Get<UnitManager>()->Units())
            if (unit->PlayerControlled != enemies && unit->IsAlive())
                unit->Die();
}

void ClientTest::FightToTheEnd(bool wins) {
    ASSERT_TRUE(PlayUntil(IsFighting)) << Player::Sees();
    ASSERT_TRUE(PlayUntil([&] {
        Fell(wins);
        return !ServiceLocator::Get<GameStateManager>()->GetState<BattleState>()->Active();
    })) << Player::Sees();
}

void ClientTest::LetArrive(const std::string& lateCall) {
    Servers.TakeCalls();
    Servers.Set({});
    ASSERT_TRUE(WaitUntil(
        [&] { return std::ranges::any_of(Servers.TakeCalls(), [&](auto& call) { return call.find(lateCall) != call.npos; }); }));
}

bool ClientTest::PlayUntilHome() {
    if (!PlayUntil(Player::IsAtHome))
        return false;
    if (GetsTutorials)
        return true;
    auto* accountManager = ServiceLocator::Get<AccountManager>();
    Texts& viewed = accountManager->UserPrefs()->ViewedTutorials;
    for (const TutorialDataReference& tutorial : Records().Get<TutorialGlobalsData>()->_tutorials)
        if (std::ranges::count(viewed, tutorial._guid) == 0)
            viewed.push_back(tutorial._guid);
    accountManager->SaveUserPrefs();
    return true;
}

std::string ClientTest::WaitForBox() {
    if (!WaitFor("MessageBoxPanel/_okButton"))
        return "no box; " + Player::Sees();
    return TextAt("MessageBoxPanel/_header") + " | " + TextAt("MessageBoxPanel/_message");
}

std::string ClientTest::TextAt(std::string_view place) { return Robot::At<Text>(place).Value(); }

const UserAccount& ClientTest::Account() { return *ServiceLocator::Get<AccountManager>()->UserAccount(); }

void ClientTest::ChangeOnServer(const std::string& accountId, const std::function<void(UserAccount&)>& change) {
    GameServer(Folder / "accounts.db").Change(accountId, change);
}

void ClientTest::Answer(std::string path, ServerReply reply) {
    Servers.Stop();
    Servers.Handle(std::move(path), [reply](const ServerRequest&) { return reply; });
    Servers.Start();
}
