/*
 * Loads static records from a temporary folder and checks that one bad file spoils the whole load.
 * The test changes the files, calls Load again on the same manager, and looks at the result and
 * the logged error.
 */
#include "assets/ClientStaticDataManager.h"
#include "engine/base/Files.h"
#include "engine/content/Content.h"
#include "model/globals/GlobalsData.h"
#include "services/GameStateManager.h"
#include "tests/server/TestServer.h"
#include "tests/start/EndClient.h"
#include "tests/Test.h"

struct ClientStaticDataTest : testing::Test {
    ClientStaticDataTest() {
        ServiceLocator::Bind<GameStateManager>(std::make_shared<HierarchyProvider<GameStateManager>>());
        Object::Create("manager")->Add<GameStateManager>()->StaticDataCatalog = {"records/"};
    }
    ~ClientStaticDataTest() override {
        EndClient();
        Content::Shutdown();
        std::filesystem::remove_all(Folder);
    }
    bool Load() {
        Content::UseFolder(Folder);
        bool loaded = false, failed = false;
        Manager.LoadAssets([&] { loaded = true; }, [&] { failed = true; });
        // Ends when exactly one of the two callbacks has run, so a load that reported both success
        // and failure would not pass.
        EXPECT_TRUE(RunUntil([&] { return loaded != failed; }));
        return loaded;
    }
    std::filesystem::path Folder = TemporaryFolder();
    ClientStaticDataManager Manager;
};

TEST_F(ClientStaticDataTest, LoadsAllOrNothing) {
    EXPECT_FALSE(Load());
    EXPECT_TRUE(TookError("Failed to load StaticData: "));
    WriteFile(Folder / "records/Globals.json", R"({"GlobalsData": "globals"})");
    // Cut off after the colon, so this file cannot be parsed, and the good Globals.json next to it
    // must not count.
    WriteFile(Folder / "records/Broken.json", R"({"GlobalsData": )");
    EXPECT_FALSE(Load());
    EXPECT_TRUE(TookError("records/Broken.json"));
    EXPECT_FALSE(Manager.IsDone() || Manager.IsReady());
    std::filesystem::remove(Folder / "records/Broken.json");
    EXPECT_TRUE(Load());
    EXPECT_TRUE(Manager.IsDone());
    EXPECT_EQ(Manager.Globals()->_guid, "globals");
}
