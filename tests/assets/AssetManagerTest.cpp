#include "assets/AssetManager.h"
#include "assets/ContentCacheUtility.h"
#include "engine/base/Files.h"
#include "engine/device/Device.h"
#include "model/globals/FeatureUnlockData.h"
#include "server/ContentFolder.h"
#include "services/AnalyticsManager.h"
#include "tests/server/TestServer.h"
#include "tests/ui/ScreenTest.h"
#include "tools/build-content/Packer.h"

struct AssetManagerTest : ScreenTest {
    AssetManagerTest() {
        WriteFile(Folder / "bundles.xml", "<bundles><bundle name='home' labels='home_scene' takes='home/'/>"
                                          "<bundle name='rest' labels='first_time' takes='rest/'/></bundles>");
        WriteFile(Folder / "built/home/Yard.txt", RandomText(400'000));
        for (int i = 0; i < 40; i++)
            WriteFile(Folder / ("built/rest/" + std::to_string(i) + ".txt"), "stone");
        PackContent(Folder, Folder / "built", Folder / "packed");
        Server.Handle("/", ContentFolder(Folder / "packed"));
        Server.Start();
        Content::UseServer({Server.Url(), Folder / "device", Http::Send});
        EXPECT_TRUE(Run([] { return Content::Initialize().IsDone(); }));
        Make({"DownloadRequiredPanel", "MessageBoxPanel"});
        ServiceLocator::Bind<AnalyticsManager>(std::make_shared<HierarchyProvider<AnalyticsManager>>());
        Object::Create("analytics")->Add<AnalyticsManager>();
        Manager.OnDownloadComplete.AddListener([this](bool success) { Signals += success ? "+" : "-"; });
    }
    ~AssetManagerTest() override {
        Tasks::CancelAll();
        Content::Shutdown();
        Http::Shutdown();
        std::filesystem::remove_all(Folder);
    }

    /// That no compression makes smaller.
    static std::string RandomText(size_t length) {
        std::string text;
        for (uint32_t x = 1; text.size() < length; x = x * 1664525 + 1013904223)
            text += char(x >> 24);
        return text;
    }
    static bool Run(const std::function<bool()>& condition) {
        return RepeatUntil(condition, [] { Frame::Run(0.01); });
    }
    /// Asks for the set, answers the prompt when there is one, and tells how it ended.
    std::string Download(DownloadPreloadSet set, bool prompt = false) {
        std::string result;
        Manager.DownloadBundles(set, [&](bool success) { result += success ? "done" : "failed"; }, !prompt);
        EXPECT_TRUE(Manager.IsDownloading());
        if (prompt) {
            EXPECT_TRUE(Run([] { return Robot::Find("DownloadRequiredPanel") != nullptr; }));
            Robot::Settle();
            Robot::Tap("DownloadRequiredPanel/_okButton");
        }
        EXPECT_TRUE(Run([&] { return !result.empty(); }));
        EXPECT_FALSE(Manager.IsDownloading());
        EXPECT_FALSE(Device::KeepsAwake());
        return result;
    }

    std::filesystem::path Folder = TemporaryFolder();
    LocalServer Server;
    AssetManager Manager;
    std::string Signals;
};

TEST_F(AssetManagerTest, PromptProgressAndEnd) {
    Server.Set({.What = Fault::Slow, .Path = "/home", .Seconds = 0.1});
    bool ended = false, awake = false;
    float most = 0;
    Manager.DownloadBundles(DownloadPreloadSet::Everything, [&](bool success) { ended = success; }, false);
    Manager.DownloadBundles(DownloadPreloadSet::HomeScene, [](bool) { ADD_FAILURE() << "one at a time"; }, true);
    ASSERT_TRUE(Run([] { return Robot::Find("DownloadRequiredPanel/_updateText") != nullptr; }));
    Robot::Settle();
    EXPECT_EQ(Robot::At<Text>("DownloadRequiredPanel/_updateText").Value(),
              "Download size: " + NumberText(float(Manager.UpdateSize()) / 1e6f, "F2") + "MB");
    EXPECT_GT(Manager.UpdateSize(), 400'000);
    EXPECT_FALSE(Device::KeepsAwake()) << "the player may take his time";
    Robot::Tap("DownloadRequiredPanel/_okButton");
    ASSERT_TRUE(Run([&] {
        awake = awake || Device::KeepsAwake();
        if (!ended)
            most = std::max(most, Manager.PercentComplete());
        return ended;
    }));
    EXPECT_TRUE(awake);
    EXPECT_GT(most, 0.2f);
    EXPECT_EQ(Manager.PercentComplete(), 1);
    EXPECT_EQ(Signals, "+");
    EXPECT_EQ(Download(DownloadPreloadSet::Everything), "done") << "nothing is missing, so nobody asks";
}

TEST_F(AssetManagerTest, FaultsEndTheRequestAndTheNextOneWorks) {
    for (Fault fault : {Fault{.What = Fault::CutLine},
                        {.What = Fault::WrongSize},
                        {.What = Fault::WrongBytes},
                        {.What = Fault::ErrorStatus, .Status = 503}}) {
        SCOPED_TRACE(fault.What);
        Server.Set(fault);
        EXPECT_EQ(Download(DownloadPreloadSet::HomeScene, true), "failed");
        EXPECT_TRUE(TookError("asset manager asset download status failure: "));
        Server.Set({});
        EXPECT_EQ(Download(DownloadPreloadSet::HomeScene, true), "done");
        Content::Cache().Clear();
    }
    Server.Stop();
    EXPECT_EQ(Download(DownloadPreloadSet::HomeScene), "failed");
    EXPECT_TRUE(TookError("asset manager asset download status failure: "));
    Server.Start();
    EXPECT_EQ(Download(DownloadPreloadSet::HomeScene), "done");
    EXPECT_EQ(Signals, "-+-+-+-+-+");
}

TEST_F(AssetManagerTest, ThePlayerRetriesUntilItIsThere) {
    auto confirm = [](const std::string& box) {
        ASSERT_TRUE(Run([&] { return Robot::Find(box) != nullptr; })) << box;
        Robot::Settle();
        Robot::Tap(box + "/_okButton");
    };
    int done = 0;
    Server.Set({.What = Fault::WrongBytes, .Times = 1});
    Manager.DownloadUntilDone(DownloadPreloadSet::HomeScene, [&] { done++; });
    confirm("DownloadRequiredPanel");
    WriteFile(Folder / "built/home/Yard.txt", "paved anew");
    PackContent(Folder, Folder / "built", Folder / "packed");
    std::filesystem::remove(Folder / "packed" / Content::Locate("home/Yard")[0]->Dependencies[0]->InternalId);
    confirm("MessageBoxPanel");
    EXPECT_EQ(done, 0);
    confirm("DownloadRequiredPanel");
    ASSERT_TRUE(Run([&] { return done > 0; }));
    EXPECT_EQ(Content::Read("home/Yard"), "paved anew");
    EXPECT_EQ(Signals, "-+");
    EXPECT_TRUE(TookError("asset manager asset download status failure: "));
}

TEST_F(AssetManagerTest, RetryMayAskWhileTheFirstQuestionFades) {
    Server.Stop();
    std::string results;
    std::function<void(bool)> retry = [&](bool success) {
        results += success ? "+" : "-";
        if (!success) {
            Server.Start();
            Manager.DownloadBundles(DownloadPreloadSet::HomeScene, retry, false);
        }
    };
    Manager.DownloadBundles(DownloadPreloadSet::HomeScene, retry, false);
    ASSERT_TRUE(Run([] { return Robot::Find("DownloadRequiredPanel") != nullptr; }));
    Robot::Settle();
    Robot::Tap("DownloadRequiredPanel/_okButton");
    ASSERT_TRUE(Run([&] { return results == "-"; }));
    EXPECT_TRUE(TookError("download status failure"));
    Robot::Settle();
    Robot::Tap("DownloadRequiredPanel/_okButton");
    EXPECT_TRUE(Run([&] { return results == "-+"; }));
}

TEST_F(AssetManagerTest, QuestionTakenAwayEndsTheRequest) {
    std::string result;
    Manager.DownloadBundles(DownloadPreloadSet::HomeScene, [&](bool success) { result = success ? "done" : "failed"; }, false);
    ASSERT_TRUE(Run([] { return Robot::Find("DownloadRequiredPanel") != nullptr; }));
    ServiceLocator::Get<UIManager>()->CloseAll(false);
    EXPECT_TRUE(Run([&] { return result == "failed"; }));
    EXPECT_FALSE(Manager.IsDownloading());
}

TEST_F(AssetManagerTest, ContentStaysUntilItsLastTagIsReleased) {
    AssetReference yard{"home/Yard"}, stone{"rest/1"};
    auto loads = Manager.Preload(AssetSet{yard, stone, {"home/Gone"}}, "battle");
    EXPECT_TRUE(TookError("asset reference home/Gone is not in asset database"));
    EXPECT_EQ(loads.size(), 2u);
    Task<> all = All(loads);
    EXPECT_TRUE(Run([&] { return all.IsDone(); }));
    EXPECT_FALSE(Manager.Preload(yard, "home"));
    auto isLoaded = [](const AssetReference& reference) { return Content::StateOf(reference) == AssetState::Loaded; };

    Manager.ReleaseTag("battle");
    Manager.ReleaseTag("nobody's");
    EXPECT_TRUE(isLoaded(yard));
    EXPECT_FALSE(isLoaded(stone));
    Manager.ReleaseTag("home");
    EXPECT_FALSE(isLoaded(yard));

    Task<> again = Manager.PreloadAsync(yard, "home");
    EXPECT_TRUE(Run([&] { return again.IsDone(); }));
    Manager.ReleaseAll();
    EXPECT_FALSE(isLoaded(yard));
}

TEST_F(AssetManagerTest, CacheOfAKeyIsCleared) {
    EXPECT_EQ(Download(DownloadPreloadSet::Everything), "done");
    Task<> clearing = ContentCacheUtility::ClearDependencyCacheForKey("home/Yard");
    EXPECT_TRUE(Run([&] { return clearing.IsDone(); }));
    EXPECT_TRUE(Content::Cache().CachedVersions("home").empty());
    EXPECT_FALSE(Content::Cache().CachedVersions("rest").empty());
}

struct TestAtlas {
    std::string Names;
};

TEST_F(AssetManagerTest, SpriteSheetsByOccasion) {
    Content::AddLoader<TestAtlas>(".atlas", [](AssetFile file) { return std::make_shared<TestAtlas>(file.Bytes); });
    Content::AddParts<TestAtlas, std::string>([](const std::shared_ptr<TestAtlas>& atlas, const std::string& name) {
        return atlas->Names.find(name) == std::string::npos ? nullptr : std::make_shared<std::string>(name);
    });
    std::string ids;
    for (SpritePreloadTag tag : {SpritePreloadTag::Permanent, SpritePreloadTag::Home})
        for (std::string_view key : PreloadableUtility::GetSpriteSheets(tag)) {
            WriteFile(Folder / "sheets" / (std::string(key) + ".atlas"), "shop");
            ids += "<id of='" + std::string(key) + "' is='" + std::string(key) + "'/>";
        }
    WriteFile(Folder / "sheets/ids.xml", "<ids>" + ids + "</ids>");
    Content::UseFolder(Folder / "sheets");

    FeatureUnlockData feature, elsewhere;
    feature._iconAsset = {std::string(PreloadableUtility::KEY_SPRITE_SHEET_HOME) + "#shop"};
    elsewhere._iconAsset = {std::string(PreloadableUtility::KEY_SPRITE_SHEET_DEFAULT) + "#shop"};
    auto preload = [&](SpritePreloadTag tag) {
        Task<> loading = Manager.PreloadSprites({&feature, &elsewhere}, tag);
        EXPECT_TRUE(Run([&] { return loading.IsDone(); }));
    };
    preload(SpritePreloadTag::Home);
    EXPECT_EQ(Content::StateOf(feature._iconAsset), AssetState::Loaded);
    EXPECT_EQ(Content::StateOf(elsewhere._iconAsset), AssetState::NotLoaded);
    Manager.ReleaseTag(AssetManager::TAG_HOME);
    EXPECT_TRUE(Content::Loaded<std::string>(feature._iconAsset)) << "its sheet is still there";
    Manager.UnloadSpriteSheets(SpritePreloadTag::Home);
    EXPECT_FALSE(Content::Loaded<std::string>(feature._iconAsset));

    preload(SpritePreloadTag::Permanent);
    preload(SpritePreloadTag::Combat);
    Manager.UnloadSpriteSheets(SpritePreloadTag::Combat);
    EXPECT_TRUE(TookError("no sprite sheets to unload for Combat"));
}
