/*
 * Resets the client a hundred times at random points of its start-up and checks that objects and
 * memory don't pile up. The fixture serves a tiny packed set of bundles from a local server and
 * puts RoadManager into the start scene, so ClientBootstrap::Start leads through RoadLoadingState
 * to RoadHomeState. These write each step into the static Moment, which the hundred-reset test
 * polls to choose when to strike. Two shorter tests look at error reports and message boxes during
 * loading.
 */
#include "assets/AssetManager.h"
#include "assets/AudioManager.h"
#include "assets/ClientStaticDataManager.h"
#include "core/ClientBootstrap.h"
#include "core/GameStateLoadingPanel.h"
#include "core/GameStateManager.h"
#include "core/SceneLoadingManager.h"
#include "engine/canvas/LookFiles.h"
#include "engine/canvas/Robot.h"
#include "engine/content/Files.h"
#include "engine/device/CrashService.h"
#include "server/ContentFolder.h"
#include "tests/Test.h"
#include "tests/server/TestServer.h"
#include "tools/build-content/Packer.h"
#include "ui/MessageBoxPanel.h"
#include "ui/UIManager.h"
#include <map>
#include <random>
#if __has_feature(address_sanitizer)
#include <sanitizer/allocator_interface.h>
static size_t AllocatedBytes() { return __sanitizer_get_current_allocated_bytes(); }
#else
// Without the sanitizer both readings are 0, so the memory check at the end passes as 0 < 100,000
// and the object count alone can show a leak.
static size_t AllocatedBytes() { return 0; }
#endif

/// Where the start is. States that join the road name themselves here, and the test below must then hit them too.
static std::string Moment;
static const std::vector<std::string> MOMENTS = {"first scene", "sound", "download", "records", "server call", "scene load", "home"};
static std::string ServerUrl;

struct RoadHomeState : GameState {
    void Enter() override { Moment = "home"; }
};

struct RoadLoadingState : GameState {
    void Enter() override { Start(Load()); }

    Task<> Load() {
        _uiManager->InstantiatePanels();
        auto* panel = _uiManager->Open<GameStateLoadingPanel>();
        Moment = "sound";
        co_await _audioManager->LoadAudio();

        Moment = "download";
        Later<bool> downloaded;
        _assetManager->DownloadBundles(DownloadPreloadSet::Everything, [downloaded](bool success) { downloaded.Resolve(success); }, true);
        // Polled instead of awaited, so the bar can be fed on each frame. A failed download
        // resolves too, with false, hence the check after the loop.
        while (!downloaded.IsDone()) {
            panel->SetProgress(_assetManager->PercentComplete());
            co_await NextFrame();
        }
        EXPECT_TRUE(*downloaded.Value());

        Moment = "records";
        Later<bool> loaded;
        _staticDataManager->LoadAssets([loaded] { loaded.Resolve(true); });
        co_await loaded;

        Moment = "server call";
        HttpReply reply = co_await Http::Send({.Url = ServerUrl + "/api"});
        EXPECT_EQ(reply.Body, "{}");

        Moment = "scene load";
        co_await _sceneManager->LoadScene({"scenes/Yard"});
        _gameStateManager->ChangeState<RoadHomeState>();
    }
};

struct RoadManager : GameStateManager {
    OBJECT(RoadManager, GameStateManager)
public:
    void InitialResolve() override {
        GameStateManager::InitialResolve();
        _stateMachine.RegisterState<RoadHomeState>();
        _stateMachine.RegisterState<RoadLoadingState>();
    }

protected:
    void OnStarted() override { ChangeState<RoadLoadingState>(); }
};
FIELDS(RoadManager)

struct SoftResetTest : testing::Test {
    SoftResetTest() {
        std::filesystem::path built = Content::FolderBesideProgram();
        LoadLookFiles(built);
        std::string start = ReadFile(built / "scenes/StartScene.xml");
        // Swaps the first mention of the 16 letters GameStateManager. If the scene lacks them,
        // find gives npos and replace throws std::out_of_range.
        Templates::Add("StartScene.xml", start.replace(start.find("GameStateManager"), 16, "RoadManager"));
        Content::UseFolder(built);

        WriteFile(Folder / "bundles.xml", "<bundles><bundle name='yard' takes='scenes/'/><bundle name='records' takes='records/'/></bundles>");
        WriteFile(Folder / "built/scenes/Yard.xml", "<Node><Node/></Node>");
        std::filesystem::copy(built / "records", Folder / "built/records", std::filesystem::copy_options::recursive);
        PackContent(Folder, Folder / "built", Folder / "packed");
        Server.Handle("/content/", ContentFolder(Folder / "packed"));
        Server.Handle("/api", [](const ServerRequest&) -> ServerReply { return {200, "{}"}; });
        Server.Set({.What = Fault::Slow, .Seconds = 0.01});
        Server.Start();
        ServerUrl = Server.Url();
        Content::UseServer({ServerUrl + "/content", Folder / "device", Http::Send});
        EXPECT_TRUE(RunUntil([] { return Content::Initialize().IsDone(); }));
    }
    // The body runs before the members are destroyed, so Server still exists while content and
    // HTTP shut down. The folder goes last, since the packed files and the device's copies lie in
    // it.
    ~SoftResetTest() override {
        Frame::RequestReset({});
        Frame::Run(0.1);
        ServiceLocator::SoftReset();
        Content::Shutdown();
        Http::Shutdown();
        Templates::Clear();
        std::filesystem::remove_all(Folder);
    }
    // Game time moves by 0.01 seconds, but the server answers in real time. The short sleep lets
    // replies arrive before the test's 3000 frames are used up.
    static void RunFrame() {
        Frame::Run(0.01);
        std::this_thread::sleep_for(std::chrono::microseconds(200));
    }

    std::filesystem::path Folder = TemporaryFolder();
    LocalServer Server;
};

TEST_F(SoftResetTest, ErrorReportsTellTheGameState) {
    ClientBootstrap::Start();
    RunFrame();
    RunFrame();
    CrashService::Send({.Error = "crash", .IsCrash = true});
    CrashService::Send({.Error = "error"});
    ASSERT_GE(CrashService::Sent.size(), 2u);
    // Counted from the end, as Sent may hold earlier reports: the crash is last but one and
    // carries no attachment, the plain error is last and names the state.
    EXPECT_TRUE(CrashService::Sent.end()[-2].Attachments.empty());
    ASSERT_EQ(CrashService::Sent.back().Attachments.size(), 1u);
    EXPECT_EQ(CrashService::Sent.back().Attachments[0].FileName, "GameState");
    EXPECT_EQ(CrashService::Sent.back().Attachments[0].Text, "game state: RoadLoadingState\n");
}

TEST_F(SoftResetTest, BoxesLieOverTheLoadingScreen) {
    ClientBootstrap::Start();
    RunFrame();
    RunFrame();
    EXPECT_TRUE(Robot::Find("GameStateLoadingPanel/_progressBar"));
    MessageBoxPanel::ShowMessageBox("Maintenance", "We are back soon.");
    Robot::Settle(1);
    Robot::Tap("MessageBoxPanel/_okButton");
    Robot::Settle(1);
    EXPECT_FALSE(Robot::Find("MessageBoxPanel"));
}

TEST_F(SoftResetTest, AHundredAtAnyMoment) {
    const uint32_t SEED = 20;
    std::mt19937 random(SEED);
    std::map<std::string, int> hits;
    size_t bytes = 0;
    int objects = 0;
    Moment = "first scene";
    ClientBootstrap::Start();
    for (int i = 0; i < 100; i++) {
        const std::string& wanted = MOMENTS[random() % MOMENTS.size()];
        // Runs no frame if the wanted moment is already there, as with "first scene". If it isn't
        // reached in time, the reset happens anyway and is counted under the moment it really hit.
        for (int frame = 0; frame < 3000 && Moment != wanted; frame++)
            RunFrame();
        for (uint32_t frames = random() % 4; frames > 0; frames--)
            RunFrame();
        hits[Moment]++;
        SCOPED_TRACE("reset " + std::to_string(i) + " during " + Moment);
        ClientBootstrap::SoftReset();
        // Moment is static and outlives the reset. Left alone, the old name could pass for a step
        // of the new start.
        Moment = "first scene";
        RunFrame();
        EXPECT_LE(Tasks::Running(), 2) << "the new start alone";
        Content::Cache().Clear();
        // The first rounds may fill things that stay for good, so the baseline is taken after 31
        // resets. 69 more follow: a leak of 1,500 bytes in each adds 103,500 and fails, and a
        // single object left over fails too.
        if (i == 30) {
            bytes = AllocatedBytes();
            objects = Referable::Count();
        }
    }
    for (const std::string& moment : MOMENTS)
        EXPECT_GT(hits[moment], 0) << "no reset fell into: " << moment;
    EXPECT_EQ(Referable::Count(), objects);
    EXPECT_LT(double(AllocatedBytes()) - double(bytes), 100'000);
}
