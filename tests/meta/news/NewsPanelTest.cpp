/*
 * Plays the news screen in a launched client whose news and pictures come from the test's own
 * server. SetUp needs its order: the server runs first, since its address goes into the news, and
 * the news is in place before the launch. It leaves the first piece open at its first page. The
 * tests then press buttons or choose rows and compare what the panel shows through Page().
 */
#include "meta/news/NewsPanel.h"
#include "account/AccountManager.h"
#include "account/PrefsWrapper.h"
#include "engine/canvas/TextLinks.h"
#include "engine/device/Device.h"
#include "engine/render/Gl.h"
#include "meta/news/NewsHeader.h"
#include "tests/start/ClientTest.h"
#include "ui/Screens.h"

struct NewsPanelTest : ClientTest {
    /// Pictures: /red is there, /gone isn't.
    void SetUp() override {
        ASSERT_TRUE(Gl::Start());
        Servers.Stop();
        Servers.Handle("/red", [](const ServerRequest&) -> ServerReply { return {200, TestFile("engine/render/Red.jpg")}; });
        Servers.Start();
        // Format turns doubled braces into single ones and puts the server's address in place of
        // {0}, so "{0}/red" becomes a full address.
        Answer("/api/news/checknews", {200, Format(R"({{"CurrentNews": [
            {{"Id": "long", "Header": "Three pages", "Messages": ["one", "two", "three"], "ImageAssets": ["{0}/red"]}},
            {{"Id": "short", "Header": "One page", "Messages": ["See the <link=Discord>tavern</link>"], "ImageAssets": ["{0}/gone"]}}]}})",
                                                   Servers.Url())});
        Launch();
        ASSERT_TRUE(PlayUntilHome());
        Screens::News();
        Robot::Run(0.5f);
    }
    static void Select(size_t index) {
        NewsHeader* row = Robot::At("NewsPanel").Owner().GetAllInChildren<NewsHeader>().at(index);
        row->OnTapped.Invoke(row);
    }
    // Puts the text and the page buttons into one string: "one >" is a first page with more to
    // come, "three <" a last one, and bare text a piece of a single page.
    static std::string Page() {
        return TextAt("NewsPanel/_message") + (Robot::Find("NewsPanel/_backButton") ? " <" : "") +
               (Robot::Find("NewsPanel/_nextButton") ? " >" : "");
    }
};

TEST_F(NewsPanelTest, EveryPieceBeginsAtItsFirstPageAndIsMarkedAsRead) {
    EXPECT_EQ(Page(), "one >");
    ASSERT_TRUE(WaitUntil([] { return Robot::Find("NewsPanel/_image"); }));
    Robot::Tap("NewsPanel/_nextButton");
    Robot::Tap("NewsPanel/_nextButton");
    EXPECT_EQ(Page(), "three <");
    // The piece has three messages but one picture, so its third page shows neither a picture nor
    // the sign of one loading.
    EXPECT_FALSE(Robot::Find("NewsPanel/_image") || Robot::Find("NewsPanel/_loading"));
    Select(1);
    EXPECT_EQ(Page(), "See the <link=Discord>tavern</link>");
    // The first piece is marked though no one tapped its row: being shown at the opening is
    // enough.
    EXPECT_EQ(ServiceLocator::Get<AccountManager>()->UserPrefs()->ViewedNews, (Texts{"long", "short"}));
    Robot::Run(0.5f);
    EXPECT_TRUE(Robot::Find("NewsPanel/_loading")) << "a picture that can't be had leaves its sign";
}

TEST_F(NewsPanelTest, ALatePictureDoesNotReplaceANewerPage) {
    Servers.Set({.What = Fault::Slow, .Path = "/red", .Seconds = 60});
    Select(0);
    Select(1);
    Servers.Set({});
    // The held answer has to come in before the check, or the test would pass merely by looking
    // too early. The short piece's own picture can't be had, so an _image found here would belong
    // to the piece that was left.
    ASSERT_TRUE(WaitUntil([] { return !Http::IsBusy(); }));
    Robot::Run(0.5f);
    EXPECT_FALSE(Robot::Find("NewsPanel/_image"));
}

TEST_F(NewsPanelTest, LinksLeadToTheGamesPagesAndAnywhereElse) {
    Texts opened;
    Device::SetLinkOpener([&](const std::string& address) {
        opened.push_back(address);
        return true;
    });
    // Empties the list of calls, so that the count at the end takes in only what the links cause.
    Servers.TakeCalls();
    auto& links = Robot::At<TextLinks>("NewsPanel/_message");
    for (const char* link : {"Discord", "WEBSITE", "email", "https://www.example.com/A"})
        links.OnLinkClicked.Invoke(link);
    EXPECT_EQ(opened, (Texts{"https://www.example.com/community", "https://www.example.com/", "mailto:support@example.com",
                             "https://www.example.com/A"}));
    ASSERT_TRUE(WaitUntil([] { return !Http::IsBusy(); }));
    EXPECT_EQ(std::ranges::count(Servers.TakeCalls(), "POST /api/auth/clientaction"), 2);
}
