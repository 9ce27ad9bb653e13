#include "meta/home/HomePanel.h"
#include "engine/base/Json.h"
#include "meta/home/CampaignCard.h"
#include "meta/home/HomePanel_MQBubble.h"
#include "model/alliance/Alliance.h"
#include "model/campaign/CampaignData.h"
#include "tests/meta/home/HomeTest.h"
#include "ui/boxes/MessageBoxPanel.h"
#include "ui/controls/Lockable.h"
#include "ui/Screens.h"
#include "ui/toasts/ToastBasic.h"
#include "ui/toasts/ToastPanel.h"

using Names = std::vector<std::string>;

struct HomePanelTest : HomeTest {
    HomePanelTest() {
        UI = Make({"HomePanel_MQBubble", "HomePanel", "ToastPanel", "WaitingPanel", "MessageBoxPanel", "ErrorStingerPanel"});
    }

    HomePanel* OpenWith(std::string_view features, const std::string& more = {}) {
        SignIn("{" + Unlocked(features) + (more.empty() ? "" : ", ") + more + "}");
        auto* home = UI->Open<HomePanel>();
        Robot::Settle();
        return home;
    }
    void Unlock(std::string_view features) { Send("{" + Unlocked(features) + "}"); }
    static bool IsLocked(std::string_view door) { return Robot::At<Lockable>(door).IsLocked(); }
    static std::vector<CampaignCard*> Cards() {
        return Robot::At("_campaignSelectionSubPanelContent").Owner().GetAllInChildren<CampaignCard>();
    }

    UIManager* UI;
};

TEST_F(HomePanelTest, EachDoorHasItsOwnLockAndLeadsToItsOwnScreen) {
    const struct {
        const char *Door, *Feature;
        Screens::Way<>& Way;
    } DOORS[] = {{"_pvpArena", "arena", Screens::PvP},
                 {"_challenges", "challenges", Screens::Challenges},
                 {"_dailyDungeon", "dungeon", Screens::DailyDungeon},
                 {"_cloneTower", "tower", Screens::CloneTower},
                 {"_storeButton", "store", Screens::Store},
                 {"_expedition", "expeditions", Screens::Expeditions},
                 {"_manageHeroes", "guild", Screens::ManageCharacters},
                 {"_ineventory", "bag", Screens::Inventory},
                 {"_news", "news", Screens::News},
                 {"_events", "events", Screens::Events},
                 {"_alliances", "alliances", Screens::AllianceSearch}};
    for (auto& door : DOORS)
        Build(door.Way, door.Door);
    OpenWith("");
    for (auto& open : DOORS) {
        Unlock(open.Feature);
        Robot::Run(1.5f);
        Taken.clear();
        for (auto& door : DOORS)
            Robot::Tap(door.Door);
        EXPECT_EQ(Taken, Names{open.Door});
    }
}

TEST_F(HomePanelTest, ButtonsWithoutALockShowWhenTheyLeadSomewhere) {
    Build(Screens::Mail, "mail");
    Build(Screens::Account, "account");
    Build(Screens::TavernBook, "book");
    Build(Screens::BattlePass, "pass");
    Build(Screens::Achievements, "achievements");
    OpenWith("");
    EXPECT_FALSE(Robot::Find("_tavernBook"));
    EXPECT_FALSE(Robot::Find("_battlePass"));

    Send("{" + Unlocked("quests") + R"(, "EventInfo": {"ActiveEvents": [{"EventId": "pass"}]}})");
    Robot::Run(1.5f);
    for (const char* button : {"_mail", "_accountSettings", "_tavernBook", "_battlePass", "_achievements"})
        Robot::Tap(button);
    EXPECT_EQ(Taken, (Names{"mail", "account", "book", "pass", "achievements 0"}));
}

TEST_F(HomePanelTest, AnOpenDoorThatLeadsNowhereIsLeftOut) {
    Unbuild(Screens::PvP);
    Unbuild(Screens::CloneTower);
    Unbuild(Screens::Mail);
    OpenWith("campaign arena");
    EXPECT_FALSE(Robot::Find("_pvpArena"));
    EXPECT_FALSE(Robot::Find("_mail"));
    EXPECT_TRUE(IsLocked("_cloneTower"));
}

TEST_F(HomePanelTest, ALockSaysWhy) {
    OpenWith("campaign", R"("Characters": [{"UnitDataID": "hero", "IsUnlocked": false}])");
    for (auto [door, why] : {std::pair{"_pvpArena", "Win at Eel Market to unlock Arena."},
                             {"_cloneTower", "Play on in the campaign to unlock Tower."},
                             {"_raidSelect", "Your guild needs a hero first."}}) {
        Robot::Tap(door);
        EXPECT_EQ(TextAt("ErrorStingerPanel/_text"), why);
    }
}

TEST_F(HomePanelTest, ALockOpensOnlyWhileThePlayerWatches) {
    Build(Screens::PvP, "arena");
    Build(Screens::Store, "store");
    OpenWith("store");
    EXPECT_FALSE(Robot::Find("_storeButton/_lock")) << "no show at the first opening";

    auto* box = MessageBoxPanel::ShowMessageBox("Over", "the home screen");
    Unlock("store arena");
    Robot::Run(2);
    EXPECT_TRUE(IsLocked("_pvpArena"));

    box->Close(false);
    Robot::Run(0.4f);
    EXPECT_FALSE(IsLocked("_pvpArena"));
    EXPECT_TRUE(Robot::Find("_pvpArena/_lock")) << "it is still opening";
    Robot::Run(1.5f);
    EXPECT_FALSE(Robot::Find("_pvpArena/_lock"));
}

TEST_F(HomePanelTest, EverythingFollowsASecondAccount) {
    auto shown = [] {
        Robot::Settle();
        Names texts;
        for (const char* place : {"_welcomeText", "_levelText", "_softCurrencyText", "_hardCurrencyText"})
            texts.push_back(TextAt(place));
        texts.push_back(Robot::At<Image>("_portraitImage").PicturePath());
        texts.push_back(NumberText(Robot::At<Slider>("_xpSlider").Value()));
        for (const char* place : {"_playerTitle", "_raidSelect/_badgeObject", "_pvpArena/_lock", "_campaignEnergyTimer"})
            if (Robot::Find(place))
                texts.push_back(place);
        return texts;
    };
    OpenWith("campaign arena", R"("UserInfo": {"GuildName": "Ravens", "UserIcon": "owl", "UserTitle": "lord"},
        "AccountProgress": {"AccountLevel": 4, "AccountXPProgress": 50}, "Currencies": {"Items": {"gold": 128450, "gems": 7}},
        "Energies": {"UserEnergies": {"vigour": {"EnergyData": "vigour", "LastRefreshTime": 999999990}}})");
    EXPECT_EQ(shown(), (Names{"Ravens", "4", "128,450", "7", "pictures/profile/Owl", "0.25", "_playerTitle",
                              "_raidSelect/_badgeObject", "_campaignEnergyTimer"}));

    SignIn("{" + Unlocked("campaign") + R"(, "UserInfo": {"GuildName": "Eels"}, "AccountBattleProgress": {"bridge": {}}})",
           "other");
    EXPECT_EQ(shown(), (Names{"Eels", "3", "0", "0", "pictures/profile/Stranger", "0", "_pvpArena/_lock"}));
}

TEST_F(HomePanelTest, ItCanBeOpenedAgainRightAfterClosing) {
    HomePanel* home = OpenWith("");
    home->Close(false);
    Robot::Run(0.02f);
    UI->Open(home);
    Robot::Settle();
    EXPECT_EQ(home->State(), PanelState::Open);
}

TEST_F(HomePanelTest, TheGateLeadsToTheMapUntilThereIsAChoice) {
    Build(Screens::CampaignMap, "map");
    HomePanel* home = OpenWith("campaign hard", R"("AccountBattleProgress": {"bridge": {"Progress": 2}},
                                                   "EventInfo": {"ActiveEvents": [{"EventId": "fair"}]})");
    Robot::Tap("_raidSelect");
    EXPECT_EQ(Taken, Names{"map story"});
    EXPECT_FALSE(home->CampaignSelectSubPanelOpen());

    Unlock("campaign weapons");
    Robot::Tap("_raidSelect");
    home->OpenCampaignSubMenu();  // as an event's link does, whatever is shown
    Robot::Settle();
    EXPECT_TRUE(home->CampaignSelectSubPanelOpen());
    Names cards;
    for (CampaignCard* card : Cards()) {
        std::string seen;
        for (Widget* part : card->Owner().GetAllInChildren<Widget>()) {
            auto* text = part->Owner().Get<Text>();
            seen += text ? text->Value() + " " : part->Owner().Name() == "_campaignLocked" ? "locked " : "";
        }
        cards.push_back(seen);
    }
    EXPECT_EQ(cards, (Names{"Bonus loot Story 2/6 ! ", "Arms 0/3 ! ", "Night 0/3 locked ", "Magic 0/3 locked ",
                            "Might 0/3 locked ", "Epic 0/3 locked "}));

    Cards()[2]->Owner().SetName("closed");
    Cards()[1]->Owner().SetName("open");
    Robot::Tap("closed");
    Robot::Tap("open");
    Robot::Settle();
    EXPECT_EQ(Taken, (Names{"map story", "map arms"}));
    EXPECT_FALSE(home->CampaignSelectSubPanelOpen());
}

TEST_F(HomePanelTest, RecruitingNeedsAnOfferAndAnOpenGate) {
    Build(Screens::Recruit, "recruit");
    const char* const SCROLL = R"("Currencies": {"Items": {"scroll": 1}})";
    for (auto [features, more, recruits] : {std::tuple{"campaign", "", false}, {"", SCROLL, false}, {"campaign", SCROLL, true}}) {
        OpenWith(features, more);
        Robot::Tap("_recruit");
        Robot::Settle();
        EXPECT_EQ(Taken.size(), size_t(recruits));
        if (!recruits) {
            EXPECT_EQ(TextAt("MessageBoxPanel/_message"), "Nothing to recruit! Play more campaign battles!");
            Robot::Tap("_okButton");
            Robot::Settle();
        }
    }
}

TEST_F(HomePanelTest, OnlyAMemberEntersTheAllianceHall) {
    Build(Screens::AllianceHall, "hall");
    Build(Screens::AllianceSearch, "search");
    for (auto [id, role] : {std::pair{"league", AllianceRole::Member}, {"", AllianceRole::PendingRequest}}) {
        OpenWith("alliances", Format(R"("AllianceInfo": {{"AllianceId": "{0}"}})", id));
        auto alliance = std::make_shared<AllianceInfo>();
        ReadJson(*typeOf<AllianceInfo>, alliance.get(),
                 R"({"Alliance": {}, "AllianceMembers": [{"Id": "me", "GroupUserInfo": {"state": )" + NumberText(role) + "}}]}");
        Account->UpdateAllianceInfo(alliance, true);
        Robot::Tap("_alliances");
        Robot::Settle();
    }
    EXPECT_EQ(Taken, (Names{"hall", "search"}));
    EXPECT_FALSE(Robot::Find("WaitingPanel"));
}

TEST_F(HomePanelTest, TheBubbleFollowsTheMainQuestToItsEnd) {
    Build(Screens::Achievements, "achievements");
    auto reach = [this](int a, int b, int c) {
        Send(Format(
            R"({{"AchievementInfo": {{"Achievements": {{"first": {{"State": 2}}, "a": {{"State": {0} }}, "b": {{"State": {1} }},
                        "c": {{"State": {2} }} }} }} }})",
            a, b, c));
        Robot::Settle();
    };
    SignIn();
    auto* bubble = UI->Open<HomePanel_MQBubble>();
    reach(2, 0, 0);
    EXPECT_EQ(TextAt("_chapterNumberText") + TextAt("_progressSliderNumber"), "Ch. II33%");
    EXPECT_EQ(Robot::At<Image>("_chapterBoss").PicturePath(), "pictures/portraits/Gnasher");
    Robot::Tap("_goButton");

    reach(2, 1, 0);
    EXPECT_FALSE(Robot::Find("_goButton"));
    EXPECT_FALSE(bubble->Owner().Get<Animator>()->GetBool("scroll"));
    reach(2, 2, 1);
    EXPECT_TRUE(bubble->Owner().Get<Animator>()->GetBool("scroll"));
    EXPECT_EQ(TextAt("_progressSliderNumber"), "67%");
    EXPECT_EQ(Robot::At<Slider>("_progressSlider").Value(), 2);
    Robot::Tap("_claimButton");
    EXPECT_EQ(Taken, (Names{"achievements 4", "achievements 4"}));

    reach(2, 2, 2);
    EXPECT_EQ(bubble->State(), PanelState::Closed);
}

TEST_F(HomePanelTest, NoticesRiseBesideTheQuestBubbleAndStayThereOnceItIsGone) {
    OpenWith("");
    UI->Open<HomePanel_MQBubble>();
    auto* toasts = UI->Open<ToastPanel>();
    auto left = [&] {
        toasts->QueueGenericToast("Supper!");
        Robot::Run(1);
        return toasts->GetActiveToasts().front()->Owner().Get<Widget>()->Place().X;
    };
    const Rect bubble = Robot::At("HomePanel_MQBubble/_nextQuestButton").Owner().Parent()->Get<Widget>()->Place();
    const float beside = left();
    EXPECT_GE(beside, bubble.X + bubble.Width);
    UI->Close<HomePanel_MQBubble>(false);
    EXPECT_EQ(left(), beside);
}
