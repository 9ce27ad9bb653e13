/*
 * Plays through searching, joining, founding, raiding and leaving in a launched game, by tapping
 * and then waiting for what should appear. SetUp brings the player home with alliances unlocked.
 * From there a test can write other players' deeds into the server's store through Server, or make
 * calls fail with Servers.Set. The client learns of such writes only when it next asks the server.
 * Tests that provoke errors end with ForgetComplaints. The check of names at the start needs none
 * of this and runs without the game.
 */
#include "account/AccountManager.h"
#include "alliance/AllianceSearchPanel.h"
#include "engine/canvas/Canvas.h"
#include "engine/canvas/InputField.h"
#include "model/account/UserAccount.h"
#include "model/account/UserInfo.h"
#include "model/data/Records.h"
#include "model/globals/GlobalsData.h"
#include "model/time/UnixTimeUtility.h"
#include "server/GameServer.h"
#include "tests/start/ClientTest.h"
#include "ui/Screens.h"
#include "ui/UIManager.h"

/// The screens of alliances, in the whole game with its servers. Others act behind the client's back.
struct AllianceScreensTest : ClientTest {
    void SetUp() override {
        Launch();
        ASSERT_TRUE(PlayUntilHome());
        // The unlock is written on the server, so the client has to refresh its account before the
        // button on the home screen can appear.
        ChangeOnServer(Account().Id, [](UserAccount& account) { account.FeatureUnlocks.Edit()["open-alliances"] = true; });
        // A copy of the player's account gives the second player everything an account needs; only
        // the id and the guild name are changed.
        auto other = Cloned(Account());
        other.Id = "gutterpike";
        other.UserInfo.Edit().GuildName = "<b>Gutterpike</b>";
        Server().Store(other);
        ::Start(ServiceLocator::Get<AccountManager>()->RefreshAccount());
        ASSERT_TRUE(WaitFor("HomePanel/_alliances/_button"));
    }
    // Works on the stored data in accounts.db, not on what the client believes. That makes it fit
    // both for acting as others and for checking that a change has really arrived.
    GameServer Server() const { return GameServer(Folder / "accounts.db"); }
    // Writes the membership straight into the store, past the steps a player would go through.
    // Putting an account again changes its role, which is how a pending request is turned into
    // membership below.
    void Put(const std::string& account, const std::string& alliance, AllianceRole role) const {
        Alliances::Member member;
        member.Account = account;
        member.AllianceId = alliance;
        member.Role = role;
        member.Seen = member.Since = UnixTimeUtility::Now();
        Server().Groups.Put(member);
    }
    std::string Found(const std::string& name, bool isOpen) const {
        const std::string id = Server().Groups.Create(name, "gutterpike", isOpen);
        // The alliance's name doubles as the account id of its leader, so each alliance gets a
        // leader of its own.
        Put(name, id, AllianceRole::Leader);
        return id;
    }
    static void Search(const std::string& text) {
        if (Robot::Find("AllianceSearchPanel/_clearSearchButton"))
            Robot::Tap("AllianceSearchPanel/_clearSearchButton");
        Robot::Type("AllianceSearchPanel/_searchFilterField", text);
        Robot::Tap("AllianceSearchPanel/_searchButton");
    }
    /// What stands in all texts of this id that can be seen.
    static Texts TextsOf(std::string_view id) {
        Texts texts;
        for (const Text* text : Canvas::Screen().Owner().GetAllInChildren<Text>())
            if (text->Owner().Name() == id)
                texts.push_back(text->Value());
        return texts;
    }
    // Both are needed: the paging shows that results are there, and the search button that the
    // panel can be used again.
    static bool HasFound() {
        return WaitUntil([] { return Robot::Find("AllianceSearchPanel/_pagingGroup"); }) &&
               WaitFor("AllianceSearchPanel/_searchButton");
    }
    // This is the client's own view and needs an alliance to be present. Ask for it anew each time
    // instead of keeping the reference, since an update can replace the info.
    static const Alliance& Own() { return *ServiceLocator::Get<AccountManager>()->AllianceInfo()->Alliance; }
    static int Horns() { return Own().Currencies.Items.Find(Records().Globals()->_allianceRaidCurrency._guid)->Amount; }
    void FoundOwn() {
        Screens::AllianceSearch();
        ASSERT_TRUE(HasFound());
        Robot::Tap("AllianceSearchPanel/_createTab");
        Robot::Type("AllianceSearchPanel/_createAllianceNameField", " The Owls ");
        Robot::Tap("AllianceSearchPanel/_createAllianceSubmitBtn");
        ASSERT_TRUE(WaitUntil([] { return Robot::Find("AllianceHallHudPanel"); })) << Player::Sees();
        // Founding leads to the hall, so the panel itself has to be opened separately.
        Screens::Alliance();
        ASSERT_TRUE(WaitFor("AlliancePanel/_leaveButton")) << Player::Sees();
    }
};

TEST(AllianceSearchPanelTest, NamesAreCheckedBeforeTheyAreSent) {
    // Length is counted in characters, not bytes: "Eulé" takes five bytes in UTF-8 and is still
    // too short, while "Eulén" passes. The joiner U+200D is accepted between the two parts of the
    // emoji in the last row, but refused at the start of an ordinary name.
    const std::pair<const char*, const char*> names[] = {
        {"", "Name must be atleast 5 characters."},
        {"Eulé", "Name must be atleast 5 characters."},
        {"Eulén", ""},
        {"ééééééééééééééééééééééééééééééé", "Name must be less than 30 characters"},
        {"100% Owls", "Name cannot conain characters: %"},
        {"The Owls\u202E", "Name cannot contain invisible characters"},
        {"\u200DThe Owls", "Name cannot contain invisible characters"},
        {"\u2764\uFE0F\u200D\U0001F525 Owls", ""}};
    for (const auto& [name, expected] : names) {
        // Differs from all expected texts, so a valid name must actually clear the reason.
        std::string reason = "?";
        EXPECT_EQ(AllianceSearchPanel::ValidateAllianceName(name, reason), !*expected);
        EXPECT_EQ(reason, expected);
    }
}

TEST_F(AllianceScreensTest, TheLatestSearchCountsAndPagesAreKept) {
    // Twelve names contain Watch. With ten to a page, that search fills a first page with 10 and
    // leaves 2 for the second.
    for (int i = 0; i < 12; i++)
        Found(Format("Watch {0:D2}", i), true);
    Found("The <b>Owls", false);
    Screens::AllianceSearch();
    ASSERT_TRUE(HasFound());
    EXPECT_EQ(TextsOf("_allianceNameTxt").size(), 10u);

    const std::string path = "/api/alliance/findalliances/";
    // Holds back the answer to the first search so that the second one overtakes it. In the path,
    // the first number is the page and the next its size.
    Servers.Set({.What = Fault::Slow, .Path = path + "0/10/False/Watch", .Seconds = 60});
    Search("Watch");
    Search("owls");
    ASSERT_TRUE(HasFound());
    Servers.Set({});
    // The list is checked only when no call is open any more, so that a late answer to Watch has
    // had its chance to overwrite the newer result.
    ASSERT_TRUE(WaitUntil([] { return !Http::IsBusy(); }));
    Robot::Run(0.5f);
    EXPECT_EQ(TextsOf("_allianceNameTxt"), Texts{"The <b>Owls"});
    EXPECT_EQ(TextsOf("_joinBtnTxt"), Texts{"Request"});

    Search("Watch");
    ASSERT_TRUE(HasFound());
    const Texts first = TextsOf("_allianceNameTxt");
    // Empties the record of calls, so that the count below covers only the paging.
    Servers.TakeCalls();
    for (int round = 0; round < 2; round++) {
        Robot::Tap("AllianceSearchPanel/_nextButton");
        ASSERT_TRUE(HasFound());
        EXPECT_EQ(TextsOf("_allianceNameTxt").size(), 2u);
        Robot::Tap("AllianceSearchPanel/_prevButton");
        // Read without waiting, because the first page must come from what the panel has kept. The
        // second page is likewise visited twice but fetched once.
        EXPECT_EQ(TextsOf("_allianceNameTxt"), first);
    }
    EXPECT_EQ(std::ranges::count(Servers.TakeCalls(), "GET " + path + "1/10/False/Watch"), 1);

    Servers.Set({.What = Fault::Refused, .Path = path});
    Search("nobody");
    EXPECT_TRUE(WaitForBox().starts_with("Alliance Search | "));
    EXPECT_FALSE(Robot::Find("AllianceSearchPanel/_loadingGroup"));
    Robot::Tap("MessageBoxPanel/_okButton");
    Robot::Run(1);

    // Unlike a refusal, a damaged answer first brings up the offer to retry. Only when that is
    // closed does the search report its own failure and stop loading.
    Servers.Set({.What = Fault::WrongSize, .Path = path});
    Search("nobody");
    EXPECT_EQ(WaitForBox(), "Critical Error | The connection was lost.");
    Robot::Tap("MessageBoxPanel/_okButton");
    ASSERT_TRUE(WaitFor("NetworkRetryPanel/_closeButton"));
    Robot::Tap("NetworkRetryPanel/_closeButton");
    EXPECT_EQ(WaitForBox(), "Alliance Search | The connection was lost.");
    EXPECT_FALSE(Robot::Find("AllianceSearchPanel/_loadingGroup"));
    ForgetComplaints();
}

TEST_F(AllianceScreensTest, AClosedAllianceAnswersLater) {
    const std::string id = Found("Night Watch", false);
    Robot::Tap("HomePanel/_alliances");
    ASSERT_TRUE(HasFound());
    Robot::Tap("AllianceSearchPanel/_joinBtn");
    ASSERT_TRUE(WaitUntil([] { return Robot::Find("_pendingGroupParent/_requestSentGroup"); }));
    EXPECT_EQ(TextsOf("_allianceNameTxt"), Texts{"Night Watch"});

    Robot::Tap("_pendingGroupParent/_leaveBtn");
    ASSERT_TRUE(WaitUntil([] { return Robot::CanTap("AllianceSearchPanel/_joinBtn"); })) << "a request is taken back at once";
    Robot::Tap("AllianceSearchPanel/_joinBtn");
    ASSERT_TRUE(WaitUntil([] { return Robot::Find("_pendingGroupParent/_requestSentGroup"); }));

    // The request is granted on the server while the client still shows it as pending. Opening
    // alliances again from the home screen must notice the change and lead to the hall instead of
    // the search.
    Put(Account().Id, id, AllianceRole::Member);
    Robot::Tap("AllianceSearchPanel/_closeButtons");
    ASSERT_TRUE(WaitFor("HomePanel/_alliances"));
    Robot::Tap("HomePanel/_alliances");
    ASSERT_TRUE(WaitUntil([] { return Robot::Find("AllianceHallHudPanel"); })) << "the door leads a new member elsewhere";
    Screens::Alliance();
    // Put stamps Since with the current time, so this member has only just joined and meets the
    // cooldown.
    EXPECT_TRUE(WaitForBox().starts_with("Join Alliance Cooldown | "));
}

TEST_F(AllianceScreensTest, AFounderTakesInWhoAsks) {
    FoundOwn();
    Robot::Tap("AlliancePanel/_privateButton/_buttonToggle");
    ASSERT_TRUE(WaitFor("AlliancePanel/_showRequestTab"));
    Put("gutterpike", Own().Id, AllianceRole::PendingRequest);
    // Nothing is tapped in between, so the badge can appear only if the client asks the server
    // again by itself.
    ASSERT_TRUE(WaitFor("AlliancePanel/_requestsTabBadge")) << "the alliance isn't asked again";
    Robot::Tap("AlliancePanel/_showRequestTab");
    Robot::Tap("AlliancePanel/_acceptRequestBtn");
    // The founder and the newcomer.
    ASSERT_TRUE(WaitUntil([] { return Own().ApiGroup->edgeCount == 2; }));
    Robot::Tap("AlliancePanel/_showMembersTab");
    EXPECT_EQ(TextsOf("_userNameTxt").back(), "<b>Gutterpike</b>");

    // The order matters: promoting makes the member an officer, demoting then has a rank to take
    // away, and kicking removes the membership that both need.
    for (const char* change : {"_promoteButton", "_demoteButton", "_kickButton"}) {
        Robot::Tap("AlliancePanel/_moreOptionsBtn");
        Robot::Run(0.4f);
        Robot::Tap(std::string("_memberOptionsPopup/") + change);
        // A view, because == on two const char* would compare addresses instead of text.
        const std::string_view done = change;
        ASSERT_TRUE(WaitUntil([&] {
            const auto member = Server().Groups.Find("gutterpike");
            return done == "_kickButton"
                       ? !member
                       : member->Role == (done == "_promoteButton" ? AllianceRole::Officer : AllianceRole::Member);
        })) << change;
        // The next change must wait until the list can be used again; the server's data may be
        // ready before the screen is.
        ASSERT_TRUE(WaitFor("AlliancePanel/_moreOptionsBtn"));
    }
    EXPECT_EQ(TextsOf("_userNameTxt").size(), 1u);

    Robot::Tap("AlliancePanel/_leaveButton");
    ASSERT_TRUE(WaitFor("ConfirmYesNoPanel/_yesButton"));
    // After the kick the founder is alone, so leaving means the end of the alliance, and the
    // question says so.
    EXPECT_EQ(TextAt("ConfirmYesNoPanel/_header"), "End Alliance");
    Robot::Tap("ConfirmYesNoPanel/_yesButton");
    ASSERT_TRUE(WaitUntil([] { return !Robot::Find("AlliancePanel"); }));
    EXPECT_FALSE(ServiceLocator::Get<AccountManager>()->IsInAlliance());
}

TEST_F(AllianceScreensTest, ARefusedMottoGoes) {
    FoundOwn();
    auto write = [](const char* motto) {
        Robot::Tap("AlliancePanel/_editMottoButton");
        Robot::At<InputField>("AlliancePanel/_mottoInputTxt").SetText(motto);
        Robot::Tap("AlliancePanel/_confirmMottoButton");
    };
    write("Who?");
    ASSERT_TRUE(WaitUntil([] { return Own().Settings.Motto == "Who?"; }));
    // The first motto has to be finished on the screen too, or the second call of write would find
    // no button to tap.
    ASSERT_TRUE(WaitFor("AlliancePanel/_editMottoButton"));
    Servers.Set({.What = Fault::Refused, .Path = "/api/alliance/changealliancesettings"});
    write("Whom?");
    EXPECT_TRUE(WaitForBox().starts_with("Alliance Raid Error | "));
    // The field returns to the last motto the server accepted, not to an empty one.
    EXPECT_EQ(Robot::At<InputField>("AlliancePanel/_mottoInputTxt").Value(), "Who?");
    ForgetComplaints();
}

/// Whatever happens to the calls: the horns are paid once, and come back.
TEST_F(AllianceScreensTest, ARaidIsChosenAndCalledOff) {
    FoundOwn();
    // No fault, one lost reply, and slow answers. With Times at 1 only one call is hit, so a
    // repeated call gets through, and it must not cost the horns a second time.
    const Fault faults[] = {{},
                            {.What = Fault::NoReply, .Path = "/api/alliance/", .Times = 1},
                            {.What = Fault::Slow, .Path = "/api/alliance/", .Seconds = 3}};
    for (const Fault& fault : faults) {
        SCOPED_TRACE(int(fault.What));
        Robot::Tap("AlliancePanel/_raidInfoTab");
        Robot::Tap("AlliancePanel/_selectRaidButton");
        Robot::Run(0.5f);
        Robot::Tap("AlliancePanel/_enterButton");
        Robot::Run(0.5f);
        // Each round begins with a refused start, which must leave the 300 horns untouched.
        // Starting then takes them to 0 and calling off brings them back to 300, so the next round
        // begins with the same amount.
        Servers.Set({.What = Fault::Refused, .Path = "/api/alliance/"});
        Robot::Tap("AlliancePanel/_startRaidButton");
        EXPECT_TRUE(WaitForBox().starts_with("Alliance Raid Error | "));
        Robot::Tap("MessageBoxPanel/_okButton");
        ASSERT_TRUE(WaitFor("AlliancePanel/_startRaidButton"));
        EXPECT_EQ(Horns(), 300);
        Servers.Set(fault);
        Robot::Tap("AlliancePanel/_startRaidButton");
        ASSERT_TRUE(PlayUntil([] { return Robot::CanTap("AlliancePanel/_cancelRaidButton"); }));
        EXPECT_EQ(Horns(), 0);
        EXPECT_TRUE(TextAt("AlliancePanel/_raidStatusText").starts_with("Starts in "));
        // Set anew before each of the three steps, starting, joining and calling off, because a
        // fault that works once may already be used up by the step before.
        Servers.Set(fault);
        Robot::Tap("AlliancePanel/_goRaidButton");
        ASSERT_TRUE(PlayUntil([] { return TextAt("AlliancePanel/_goRaidButtonText") == "Joined"; }));
        Servers.Set(fault);
        Robot::Tap("AlliancePanel/_cancelRaidButton");
        ASSERT_TRUE(WaitFor("ConfirmYesNoPanel/_yesButton"));
        Robot::Tap("ConfirmYesNoPanel/_yesButton");
        ASSERT_TRUE(PlayUntil([] { return Robot::CanTap("AlliancePanel/_selectRaidButton"); }));
        EXPECT_EQ(Horns(), 300);
        Servers.Set({});
    }
    ForgetComplaints();
}

TEST_F(AllianceScreensTest, CharterAndProfileLeadToEachOther) {
    // Found isn't used here because it would make another account the leader; gutterpike must
    // belong to the alliance for the profile to lead to it.
    const std::string id = Server().Groups.Create("Night Watch", "gutterpike", true);
    Put("gutterpike", id, AllianceRole::Leader);
    Screens::Profile("gutterpike", false);
    ASSERT_TRUE(WaitFor("ProfilePanel/_allianceButton"));
    Robot::Tap("ProfilePanel/_allianceButton");
    ASSERT_TRUE(WaitFor("AllianceDetailsPanel/_profileButton"));
    EXPECT_EQ(TextAt("AllianceDetailsPanel/_nameText"), "Night Watch");
    EXPECT_EQ(TextAt("AllianceDetailsPanel/_raidInfo"), "No raid data");
    Robot::Tap("AllianceDetailsPanel/_profileButton");
    ASSERT_TRUE(WaitFor("ProfilePanel/_allianceButton")) << "the profile lies below";

    Servers.Set({.What = Fault::Refused, .Path = "/api/alliance/allianceInfoById"});
    Screens::AllianceDetails(id);
    EXPECT_TRUE(WaitForBox().starts_with("Alliance Info Error | "));
    ForgetComplaints();
}
