/*
 * Packs small text files into bundles, serves them from a folder through a fake sender and checks
 * what Content downloads, caches, loads and releases. A test changes the files in "built", packs
 * them into "server" and connects, which fills "device" as on a player's machine. Operations move
 * on only while frames run, so the helpers run frames until an operation is done and hand back its
 * error as text, empty when all went well. Damage is done straight to the files, on the server's
 * side or the device's.
 */
#include "engine/content/Content.h"
#include "engine/base/Files.h"
#include "engine/base/Format.h"
#include "tests/server/TestServer.h"
#include "tests/Test.h"
#include "tools/build-content/Packer.h"
#include <regex>

namespace fs = std::filesystem;

static fs::path Server;  // a folder in the place of one
// Counts the requests of all tests together, so a test sets it to 0 before the part it wants to
// measure.
static int Sent = 0;

// Answers a request from the Server folder by the last part of its address alone. It lets one
// frame pass before it looks for the file and another after telling of half the bytes, so a test
// can stop in the middle of a download.
static Task<HttpReply> SendFromFolder(HttpRequest request) {
    Sent++;
    EXPECT_LE(request.TimeoutSeconds, 30) << "a player waits no longer for a line that stands still";
    co_await NextFrame();
    fs::path file = Server / request.Url.substr(request.Url.rfind('/') + 1);
    if (!fs::exists(file))
        co_return HttpReply{.Status = 404};
    std::string body = ReadFile(file);
    if (request.OnProgress)
        request.OnProgress(int64_t(body.size() / 2), int64_t(body.size()));
    co_await NextFrame();
    // The folder may have gone while the frame passed. This answers with an error, as a real
    // sender would, and doesn't make the folder anew.
    if (!request.ToFile.empty() && !fs::exists(fs::path(request.ToFile).parent_path()))
        co_return HttpReply{.NetworkError = true, .Error = "Can't write " + request.ToFile};
    // Bytes that go to a file are taken out of the body, so the reply doesn't carry them a second
    // time.
    if (!request.ToFile.empty())
        WriteFile(request.ToFile, std::exchange(body, ""));
    co_return HttpReply{.Status = 200, .Body = body};
}

/// Runs frames until it is done, and answers its error.
static std::string Finish(const Operation& operation) {
    EXPECT_TRUE(RunUntil([&] { return operation.IsDone(); }));
    // Rethrowing is the way to get at the text of a stored exception. One that isn't a
    // std::exception would pass through and fail the test.
    try {
        if (operation.Exception())
            std::rethrow_exception(operation.Exception());
        return "";
    } catch (const std::exception& error) {
        return error.what();
    }
}

struct TestSheet {
    std::string Names;
};

static void AddTestSheets() {
    Content::AddLoader<TestSheet>(".names", +[](AssetFile file) { return std::make_shared<TestSheet>(TestSheet{file.Bytes}); });
    // A part is the place of its name in the sheet's text: in "door shop", "shop" is 5. A name
    // that isn't there gives null, which makes the load of that part fail.
    Content::AddParts<TestSheet, int>(+[](const std::shared_ptr<TestSheet>& sheet, const std::string& name) {
        size_t at = sheet->Names.find(name);
        return at == std::string::npos ? nullptr : std::make_shared<int>(int(at));
    });
}

// Gives each test a fresh folder with two bundles, home and rest, already packed. Nothing is
// connected yet: a test calls Connect for the server's content or UseFolder for the unpacked
// files.
class ContentTest : public testing::Test {
protected:
    void SetUp() override {
        // The process id keeps test programs that run side by side out of each other's folders.
        _folder = fs::temp_directory_path() / ("content-test-" + std::to_string(getpid()));
        fs::remove_all(_folder);
        Server = _folder / "server";
        WriteFile(_folder / "bundles.xml", "<bundles><bundle name='home' labels='home_scene' takes='home/'/>"
                                           "<bundle name='rest' labels='first_time' takes='rest/'/></bundles>");
        WriteFile(_folder / "built/home/Yard.txt", "yard 1");
        WriteFile(_folder / "built/rest/Sword.txt", "sword");
        Pack();
    }
    void TearDown() override {
        // Tasks are stopped first, so that none goes on with content that is shut down or writes
        // into a folder that is being removed.
        Tasks::CancelAll();
        Content::Shutdown();
        fs::remove_all(_folder);
    }
    int Pack() { return PackContent(_folder, _folder / "built", Server); }
    // Acts as a new start of the program: what was loaded is forgotten, while the device folder
    // keeps its catalogue and bundles. Called twice in a row, it therefore tests what the first
    // run saved.
    std::string Connect() {
        Content::Shutdown();
        Content::UseServer({"https://content.test", _folder / "device", SendFromFolder});
        return Finish(Content::Initialize());
    }
    int64_t MissingBytes(std::vector<std::string> keys) {
        auto size = Content::GetDownloadSize(std::move(keys));
        EXPECT_EQ(Finish(size), "");
        return size.Result();
    }
    std::string LoadText(const char* path) {
        auto text = Content::Load<std::string>({path});
        EXPECT_EQ(Finish(text), "");
        return text.Result() ? *text.Result() : "";
    }
    // Flips bits in bytes 30 to 59, so the file needs at least 60. Without a second argument the
    // length stays as it was and only the content is wrong; with 70 the file is cut as well. Doing
    // it twice would bring the old bytes back.
    static void Damage(const fs::path& file, size_t keep = size_t(-1)) {
        std::string bytes = ReadFile(file);
        for (size_t i = 30; i < 60; i++)
            bytes[i] ^= 0x55;
        WriteFile(file, bytes.substr(0, keep));
    }
    // Finds a bundle by the beginning of its file's name and takes the first that fits. An empty
    // path means there is none.
    fs::path ServersBundle(const char* name) {
        for (auto& entry : fs::directory_iterator(Server))
            if (entry.path().filename().string().starts_with(name))
                return entry.path();
        return {};
    }

    fs::path _folder;
};

TEST_F(ContentTest, DownloadsWhatALabelNeedsAndOnlyOnce) {
    ASSERT_EQ(Connect(), "");
    // The label and the path lead to the same bundle, which must be counted once: the sum is the
    // size of one file.
    EXPECT_EQ(MissingBytes({"home_scene", "home/Yard"}), int64_t(fs::file_size(ServersBundle("home"))));
    // Read answers at once and can't wait for a download, so it throws while the bundle isn't on
    // the device.
    EXPECT_THROW(Content::Read("home/Yard"), ContentError);

    auto locations = Content::LoadResourceLocations({"home_scene"});
    ASSERT_EQ(Finish(locations), "");
    Sent = 0;
    Operation download = Content::DownloadDependencies(locations.Result());
    // Asks for a bundle that is already on its way. It must join the running download, which is
    // why a single request is counted below.
    Operation same = Content::DownloadDependencies(locations.Result());
    // Has no work of its own and never ends; it only shows the progress of the download it is told
    // to count.
    Operation waiting(std::make_shared<OperationState>());
    waiting.CountDownloadsOf(same);
    EXPECT_EQ(download.PercentComplete(), 0);
    // After one frame the sender has told of half the bytes and waits for the next, so all who
    // watch this download must see 0.5.
    Frame::Run(0.01);
    EXPECT_NEAR(waiting.PercentComplete(), 0.5, 0.01);
    EXPECT_NEAR(download.PercentComplete(), 0.5, 0.01);
    EXPECT_EQ(Finish(download) + Finish(same), "");
    EXPECT_EQ(Sent, 1);
    EXPECT_EQ(MissingBytes({"home_scene"}), 0);
    EXPECT_GT(MissingBytes({"first_time"}), 0);
    // With nothing left to fetch it is done at once, before any frame runs.
    EXPECT_TRUE(Content::DownloadDependencies(locations.Result()).IsDone());
    EXPECT_EQ(Content::Read("home/Yard"), "yard 1");

    // A misspelt key must be an error that names it. An answer of 0 bytes would look as if all
    // were there.
    auto unknown = Content::GetDownloadSize({"hom_scene"});
    EXPECT_NE(Finish(unknown).find("\"hom_scene\""), std::string::npos);
}

TEST_F(ContentTest, ABundleComesWithThoseWhoseTemplatesItUses) {
    std::string rules;
    for (const char* name : {"yard", "gates", "signs", "towers"})
        rules += Format("<bundle name='{0}' takes='{0}/'/>", name);
    WriteFile(_folder / "bundles.xml", "<bundles kept='home rest'>" + rules + "</bundles>");
    // The needs form a chain: Yard uses Gate deep inside its tree, and Gate uses Sign, so asking
    // for yard must bring gates and signs too. Tower also uses Gate, but nobody asked for it, and
    // needs don't work backwards.
    WriteFile(_folder / "built/yard/Yard.xml", "<Node><Node><Gate/></Node></Node>");
    WriteFile(_folder / "built/gates/Gate.xml", "<Node><Sign/></Node>");
    WriteFile(_folder / "built/signs/Sign.xml", "<Shape/>");
    WriteFile(_folder / "built/towers/Tower.xml", "<Gate/>");
    Pack();
    ASSERT_EQ(Connect(), "");
    EXPECT_EQ(Finish(Content::DownloadDependencies(Content::Locate("yard/Yard"))), "");
    for (const char* asset : {"yard/Yard", "gates/Gate", "signs/Sign"})
        EXPECT_TRUE(Content::IsOnDevice(asset)) << asset;
    EXPECT_FALSE(Content::IsOnDevice("towers/Tower"));
}

TEST_F(ContentTest, WithACatalogueThatDoesntTellItsNeedsABundleComesWithAll) {
    ASSERT_EQ(Connect(), "");
    const fs::path saved = _folder / "device/catalogue.xml";
    // Takes the needs out of the catalogue saved on the device, which the next Connect starts
    // from. A catalogue without them must not be read as "needs nothing": fetching every bundle is
    // the only way to miss none.
    WriteFile(saved, std::regex_replace(ReadFile(saved), std::regex(" needs=\"[^\"]*\""), ""));
    ASSERT_EQ(Connect(), "");
    EXPECT_EQ(Finish(Content::DownloadDependencies(Content::Locate("home/Yard"))), "");
    EXPECT_TRUE(Content::IsOnDevice("rest/Sword"));
}

TEST_F(ContentTest, BadDownloadLeavesNothingAndCanBeRepeated) {
    ASSERT_EQ(Connect(), "");
    EXPECT_EQ(LoadText("rest/Sword"), "sword");
    std::string good = ReadFile(ServersBundle("home"));
    // The first round keeps the length, so only the hash can tell the damage. The second cuts the
    // file to 70 bytes, and then the size is named, though the hash would be wrong too.
    for (size_t keep : {good.size(), size_t(70)}) {
        Damage(ServersBundle("home"), keep);
        std::string error = Finish(Content::Load<std::string>({"home/Yard"}));
        EXPECT_NE(error.find(keep == 70 ? "home has the wrong size" : "home has the wrong hash"), std::string::npos) << error;
        // The bad file must not stay in the cache, and the sound bundle beside it must not be
        // thrown out with it.
        EXPECT_TRUE(Content::Cache().CachedVersions("home").empty());
        EXPECT_EQ(Content::Cache().CachedVersions("rest").size(), 1u);
        WriteFile(ServersBundle("home"), good);
    }
    EXPECT_EQ(LoadText("home/Yard"), "yard 1");
}

TEST_F(ContentTest, DamageOnTheDeviceIsFetchedAnew) {
    // A file that was cut is noticed by its size, and the load fetches it anew without an error.
    // One of the right length passes for good until it is read: that load fails and names the
    // file, and the next one fetches it.
    for (bool cut : {true, false}) {
        ASSERT_EQ(Connect(), "");
        EXPECT_EQ(LoadText("home/Yard"), "yard 1");
        ASSERT_EQ(Connect(), "");  // the next start
        const BundleOptions& bundle = *Content::Locate("home/Yard")[0]->Dependencies[0]->Data;
        Damage(Content::Cache().FileOf(bundle), cut ? 70 : size_t(-1));
        if (!cut)
            EXPECT_NE(Finish(Content::Load<std::string>({"home/Yard"})).find("bundles/home/"), std::string::npos);
        EXPECT_EQ(LoadText("home/Yard"), "yard 1");
    }
    // A catalogue that breaks off in the middle must not stop the start either; the server's takes
    // its place.
    WriteFile(_folder / "device/catalogue.xml", "<catalogue><bundle");
    ASSERT_EQ(Connect(), "");
    EXPECT_EQ(LoadText("home/Yard"), "yard 1");
}

TEST_F(ContentTest, WhatFailsLaterSparesTheBundleThatWasFetchedAnew) {
    AddTestSheets();
    WriteFile(_folder / "built/rest/Home.names", "door shop");
    Pack();
    ASSERT_EQ(Connect(), "");
    EXPECT_EQ(LoadText("rest/Sword"), "sword");
    ASSERT_EQ(Connect(), "");  // the next start
    const BundleOptions& bundle = *Content::Locate("rest/Sword")[0]->Dependencies[0]->Data;
    // Zeros in the bundle's exact length get past a check of the size, so the damage shows only
    // when the bundle is read.
    WriteFile(Content::Cache().FileOf(bundle), std::string(size_t(bundle.Size), '\0'));
    // Both loads begin before either has failed, and they share the damaged bundle. The sword has
    // it fetched anew; the part's failure comes later and must not throw out the new file.
    const Operation shop = Content::Load({"rest/Home#shop"}), sword = Content::Load({"rest/Sword"});
    EXPECT_NE(Finish(shop), "");  // a frame after its sheet
    EXPECT_EQ(Finish(sword), "");
    EXPECT_TRUE(Content::IsOnDevice("rest/Sword"));
}

TEST_F(ContentTest, ADownloadOfAnotherProgramIsLeftAloneUntilItIsAbandoned) {
    ASSERT_EQ(Connect(), "");
    std::string file = Content::Cache().FileOf(*Content::Locate("home/Yard")[0]->Dependencies[0]->Data);
    std::filesystem::path running = file + ".1.part", abandoned = file + ".2.part";
    WriteFile(running, "half");
    WriteFile(abandoned, "half");
    // The two unfinished files differ only in age. The one last written two hours ago counts as
    // abandoned and is removed when the bundle is downloaded; the fresh one may still be growing.
    std::filesystem::last_write_time(abandoned, std::filesystem::last_write_time(abandoned) - std::chrono::hours(2));
    EXPECT_EQ(LoadText("home/Yard"), "yard 1");
    EXPECT_EQ(ReadFile(running), "half");
    EXPECT_FALSE(std::filesystem::exists(abandoned));
}

TEST_F(ContentTest, UpdateWhileOldBundlesAreInUse) {
    ASSERT_EQ(Connect(), "");
    // Held through the whole update, so that the old bundle is in use while the new catalogue
    // arrives.
    auto old = Content::Load<std::string>({"home/Yard"});
    ASSERT_EQ(Finish(old), "");
    std::vector<Location> oldLocations = Content::Locate("home_scene");
    auto none = Content::CheckForCatalogueUpdates();
    EXPECT_EQ(Finish(none), "");
    EXPECT_TRUE(none.Result().empty());

    WriteFile(_folder / "built/home/Yard.txt", "yard 2 ");
    EXPECT_EQ(Pack(), 1) << "the other bundle holds what it held";
    auto updates = Content::CheckForCatalogueUpdates();
    EXPECT_EQ(Finish(updates), "");
    ASSERT_EQ(updates.Result().size(), 1u);
    std::string good = ReadFile(Server / "catalogue.xml");
    // The check above has already learned the new catalogue's hash, so half a file is refused, and
    // the same update can be tried again once the file is whole.
    WriteFile(Server / "catalogue.xml", good.substr(0, good.size() / 2));
    EXPECT_NE(Finish(Content::UpdateCatalogues(updates.Result())).find("catalogue.xml: has the wrong hash"), std::string::npos);
    EXPECT_EQ(MissingBytes({"home_scene"}), 0) << "the old catalogue holds on";
    WriteFile(Server / "catalogue.xml", good);
    EXPECT_EQ(Finish(Content::UpdateCatalogues(updates.Result())), "");

    // The new catalogue leaves alone what is loaded: the old text stays until it is released, and
    // locations found before the update can still be downloaded.
    EXPECT_EQ(*Content::Loaded<std::string>({"home/Yard"}), "yard 1");
    EXPECT_EQ(Finish(Content::DownloadDependencies(oldLocations)), "");
    old.Release();
    // An operation gives back its hold once; releasing it again must change nothing.
    old.Release();
    EXPECT_EQ(Content::StateOf({"home/Yard"}), AssetState::NotLoaded);
    EXPECT_EQ(LoadText("home/Yard"), "yard 2 ");

    const BundleOptions& current = *Content::Locate("home/Yard")[0]->Dependencies[0]->Data;
    // The update leaves the old version in the cache beside the new one. Once it is removed, the
    // space taken is that of the current bundle alone, as rest was never downloaded here.
    EXPECT_EQ(Content::Cache().CachedVersions("home").size(), 2u);
    for (const Hash128& version : Content::Cache().CachedVersions("home"))
        if (version != current.Hash)
            Content::Cache().RemoveVersion("home", version);
    EXPECT_EQ(Content::Cache().SpaceOccupied(), current.Size);
    EXPECT_EQ(Content::Read("home/Yard"), "yard 2 ");
    Content::Cache().Clear();
    EXPECT_GT(MissingBytes({"home_scene"}), 0);
}

TEST_F(ContentTest, BuiltInContentServesUntilTheServersIsThere) {
    ASSERT_EQ(Connect(), "");
    // Comes after Connect, so the folder and the server both offer home/Yard. The folder's text is
    // then changed to tell the two apart.
    Content::UseFolder(_folder / "built");
    WriteFile(_folder / "built/home/Yard.txt", "built in");
    EXPECT_EQ(Content::Read("home/Yard"), "built in");
    // Load prefers the server and downloads the bundle. From then on Read takes it too, in place
    // of the built-in file.
    EXPECT_EQ(LoadText("home/Yard"), "yard 1");
    EXPECT_EQ(Content::Read("home/Yard"), "yard 1");
}

TEST_F(ContentTest, ReferencesAreInvalidNotLoadedOrLoaded) {
    WriteFile(_folder / "built/ids.xml", "<ids><id of='rest/Sword' is='3cf54d034121fb24e95e601a7c0532f9'/></ids>");
    Content::UseFolder(_folder / "built");
    // Three names for one asset: its path, its id from ids.xml and its path with the extension.
    // They must share one state and one loaded object.
    AssetReference sword{"rest/Sword"}, byId{"3cf54d034121fb24e95e601a7c0532f9"}, byPath{"rest/Sword.txt"};
    EXPECT_EQ(Content::StateOf({"rest/Sward"}), AssetState::Invalid);
    EXPECT_EQ(Content::StateOf(sword), AssetState::NotLoaded);
    EXPECT_EQ(Content::IdOf(sword), byId.Path);

    // Two loads are two holds on the same text. Even from a folder they aren't done before a frame
    // has run.
    auto load = Content::Load<std::string>(sword), again = Content::Load<std::string>(byId);
    EXPECT_FALSE(load.IsDone());
    EXPECT_EQ(Content::Loaded<std::string>(sword), nullptr);
    EXPECT_EQ(Finish(load) + Finish(again), "");
    std::shared_ptr<std::string> text = Content::Loaded<std::string>(byPath);
    ASSERT_TRUE(text);
    EXPECT_EQ(again.Result(), text);

    // One of two holds goes and the text stays. Releasing by the object itself gives back the last
    // one, after which the object is unknown and the same call answers false.
    again.Release();
    EXPECT_EQ(Content::StateOf(sword), AssetState::Loaded);
    EXPECT_TRUE(Content::Release(text.get()));
    for (const AssetReference& reference : {sword, byId, byPath})
        EXPECT_EQ(Content::StateOf(reference), AssetState::NotLoaded);
    EXPECT_FALSE(Content::Release(text.get()));
    EXPECT_NE(Finish(Content::Load({"rest/Sward"})).find("rest/Sward"), std::string::npos);
}

TEST_F(ContentTest, PartsComeWithTheirSheet) {
    AddTestSheets();
    WriteFile(_folder / "built/rest/Home.names", "door shop");
    Content::UseFolder(_folder / "built");
    std::string requested;
    Content::SheetRequested().AddListener([&](std::string sheet) { requested += sheet; });
    AssetReference shop{"rest/Home#shop"};
    // Asking for a part whose sheet isn't loaded gives null and requests the sheet, which is told
    // in the next frame. Two questions make one request; otherwise the text would read
    // "rest/Homerest/Home".
    EXPECT_EQ(Content::Loaded<int>(shop), nullptr);
    EXPECT_EQ(Content::Loaded<int>(shop), nullptr);
    Frame::Run(0.01);
    EXPECT_EQ(requested, "rest/Home");
    // The listener writes into a local of this test, so it must go before the test ends.
    Content::SheetRequested() = {};

    Operation part = Content::Load(shop);
    EXPECT_EQ(Finish(part), "");
    EXPECT_EQ(*Content::Loaded<int>(shop), 5);
    EXPECT_NE(Finish(Content::Load<int>({"rest/Home#inn"})).find("inn"), std::string::npos);
    // Both loads of parts are given back before the sheet they came with must count as not loaded.
    Content::Release(AssetReference{"rest/Home#inn"});
    part.Release();
    EXPECT_EQ(Content::StateOf({"rest/Home"}), AssetState::NotLoaded);
    auto sheet = Content::Load<TestSheet>({"rest/Home"});
    EXPECT_EQ(Finish(sheet), "");
    // A loaded sheet gives its parts to whoever asks, but a part that nobody loaded by its own
    // name still counts as not loaded.
    EXPECT_EQ(*Content::Loaded<int>(shop), 5);
    EXPECT_EQ(Content::StateOf(shop), AssetState::NotLoaded);
}

TEST_F(ContentTest, NobodyWaitsForWhatASoftResetStopped) {
    ASSERT_EQ(Connect(), "");
    auto load = Content::Load<std::string>({"home/Yard"});
    // One frame leaves the download halfway, as the sender waits for a second.
    Frame::Run(0.01);
    Tasks::CancelAll();
    EXPECT_EQ(load.Status(), OperationStatus::Failed);
    // A new load must start afresh and not join the stopped one, which would never end.
    EXPECT_EQ(LoadText("home/Yard"), "yard 1");
}

TEST(Catalogue, RefusesWhatCantBe) {
    // A proper hash, so that a case fails for its own fault and not for this.
    const std::string HASH = " hash='3cf54d034121fb24e95e601a7c0532f9'";
    const std::pair<std::string, const char*> cases[] = {
        {"<catalogue>\n<bundle name='a'" + HASH + " size='1'>", "c.xml:2: "},
        {"<catalogue>\n<bundle name='../a'" + HASH + " size='1'/></catalogue>", "c.xml:2: \"../a\""},
        {"<catalogue>\n<bundle name='a' hash='3cf5' size='1'/></catalogue>", "c.xml:2: the bundle a has no hash"},
        {"<catalogue>\n<bundle name='a'" + HASH + " size='-1'/></catalogue>", "c.xml:2: the bundle a has no possible size"},
        {"<catalogue><bundle name='a'" + HASH + " size='1'>\n<asset path='b/../../c'/></bundle></catalogue>",
         "c.xml:2: \"b/../../c\""},
        {"<catalogue><bundle name='a'" + HASH + " size='1'>\n<asset path='/etc/c'/></bundle></catalogue>", "c.xml:2: \"/etc/c\""},
        {"<html/>", "c.xml:1: "},
    };
    for (auto& [text, error] : cases)
        try {
            Catalogue::Parse("c.xml", text);
            ADD_FAILURE() << "was taken: " << text;
        } catch (const ContentError& caught) {
            EXPECT_NE(std::string(caught.what()).find(error), std::string::npos) << caught.what();
        }
}
