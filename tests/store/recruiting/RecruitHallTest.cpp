#include "account/PrefsWrapper.h"
#include "assets/AudioManager.h"
#include "engine/canvas/Canvas.h"
#include "engine/canvas/Pointer.h"
#include "engine/render/Camera.h"
#include "meta/home/HomeState.h"
#include "model/account/AccountBattleProgress.h"
#include "model/account/UserInventory.h"
#include "model/achievements/AchievementData.h"
#include "model/characters/Character.h"
#include "model/store/StoreEntryData.h"
#include "model/units/UnitData.h"
#include "store/recruiting/GachaShopPanel.h"
#include "store/recruiting/GachaShopSceneScript.h"
#include "store/shop/StoreCard.h"
#include "tests/rewards/RewardStateTest.h"
#include "ui/BreadcrumbManager.h"
#include "ui/goals/ClientAchievementUtility.h"
#include "ui/Screens.h"
#include "ui/UIManager.h"

/// A player with six scrolls and 1,000 gems before the tavern's door.
struct RecruitHallTest : RewardStateTest {
    using Amounts = std::map<std::string, int>;
    static constexpr const char* ANYWHERE = "GachaShopPanel/_tapToSkipGroup";

    void SetUp() override {
        GoHome();
        Trail::Followed = 0;
        ChangeOnServer(Account().Id, [](UserAccount& account) {
            account.Currencies.Edit().Items["recruit-scroll"] = 6;
            account.Currencies.Edit().Items["gems"] = 1000;
            AccountBattleProgress& bridge = account.AccountBattleProgress.Edit()["toll-bridge"];
            bridge.BattleId = "toll-bridge";
            bridge.Progress = BattleProgressState::Star2;
        });
        GoHome();
    }
    struct Trail : Breadcrumb {
        void Load() override { Followed++; }
        static inline int Followed;
    };
    static int Has(const std::string& id) { return Account().Currencies->Items.Get(id); }
    static Amounts Shards() {
        Amounts shards;
        for (auto& hero : *Account().Characters)
            shards[hero->UnitDataID] = hero->ShardProgress;
        return shards;
    }
    static Amounts Gained(Amounts before) {
        Amounts gained;
        for (auto& [hero, shards] : Shards())
            if (shards != before[hero])
                gained[hero] = shards - before[hero];
        return gained;
    }
    static GachaShopPanel& Hall() { return *ServiceLocator::Get<UIManager>()->Get<GachaShopPanel>(); }
    static bool IsSelling() { return Robot::Find("GachaShopPanel/_storeGroup") && !Hall().IsBusy(); }
    static bool IsMusicPlaying() {
        return ServiceLocator::Get<AudioManager>()->MixerGroup_Music()->Mixer().Volume("MusicVol") > -80;
    }
    /// The card's button, by the id of its bundle.
    static std::string ButtonOf(const std::string& bundle) {
        Robot::Settle();
        for (StoreCard* card : Canvas::Screen().Owner().GetAllInChildren<StoreCard>())
            card->Owner().SetName(card->StoreEntry() ? card->StoreEntry()->_guid : "none");
        return bundle + "/PurchaseButton";
    }
    /// So long after one tap comes the next, however busy the servers are.
    static void TapAndWait(Vec2 place, double seconds) {
        const double until = Time::Unscaled() + seconds;
        Robot::Swipe(place, place, 0);
        RunFramesUntil([until] { return Time::Unscaled() >= until; }, 1 / 30.0);
    }
    static StoreEntryData& Bundle(std::string_view id) { return *Records().Get<StoreEntryData>(id); }
};

TEST_F(RecruitHallTest, TamsinComesInAfterTheEelMarketAndThenThePlayerIsBackOnTheMap) {
    Screens::CampaignBattle(Records().Get<BattleData>("eel-market"));
    for (const char* button : {"CampaignPanelCombo/_fightButton", "RaidConfigPanel/_autoslotBtn", "RaidConfigPanel/_goBtn"})
        TapWhenThere(button);
    ASSERT_TRUE(PlayUntil([] { return KillEnemies(), Robot::CanTap(ANYWHERE); })) << Player::Sees();
    Robot::Tap(ANYWHERE);
    Robot::Run(1);
    EXPECT_EQ(TextAt("_detailsGroup/_characterName"), "Tamsin");
    EXPECT_TRUE(Robot::Find("_detailsGroup/_newUnitGroup"));
    Robot::Tap(ANYWHERE);
    EXPECT_TRUE(WaitFor("CampaignPanelCombo/_fightButton")) << Player::Sees();
    EXPECT_EQ(HomeState::Current()->CurrentState(), HomeSubState::GuildHall);
}

TEST_F(RecruitHallTest, WhatIsShownIsWhatTheAccountGains) {
    Robot::Tap("HomePanel/_recruit");
    Amounts before = Shards();
    Robot::Tap(ButtonOf("post-a-notice"));
    ASSERT_TRUE(WaitUntil([] { return Robot::Find("GachaShopPanel/_detailsGroup"); })) << "without a tap";
    Amounts gained = Gained(before);
    ASSERT_EQ(gained.size(), 1u);
    EXPECT_EQ(TextAt("_detailsGroup/_shardsEarnedText"), Format("Shards Earned: <size=120%>{0}</size>", gained.begin()->second));
    EXPECT_EQ(TextAt("_shardRewardGroup/_shardsEarnedTotalText"), Format("+{0}", gained.begin()->second));
    Robot::Tap(ANYWHERE);
    Robot::Run(0.1f);
    EXPECT_TRUE(IsSelling()) << "one hero needs no summary";

    before = Shards();
    Robot::Tap(ButtonOf("post-five-notices"));
    TapWhenThere("GachaShopPanel/_multipullSkipButton");
    ASSERT_TRUE(WaitFor("_summaryGachaGroup/_closeButton"));
    EXPECT_EQ(CardsIn("_summaryGachaGroup"), Gained(before));
    Robot::Settle();
    const Vec2 besideThem(200, 200);
    Robot::Swipe(besideThem, besideThem);
    EXPECT_TRUE(IsSelling());
    EXPECT_EQ(Has("recruit-scroll"), 0);
    EXPECT_EQ(Has("gems"), 1000);
    Robot::Tap("GachaShopPanel/_backButton");
    EXPECT_TRUE(WaitFor("HomePanel/_recruit"));
}

TEST_F(RecruitHallTest, WhoTapsOnAndOnBuysOnceAndSeesWhoCame) {
    Screens::Recruit();
    Pointers::SettlingTime = 1 / 3.f;  // as in the game
    Vec2 button;
    auto tapOn = [&](const char* bundle) {
        button = Canvas::Screen().PixelOf(Robot::At(ButtonOf(bundle)));
        for (double pause : {0.2, 0.37})
            for (double passed = 0; passed < 12; passed += pause)
                TapAndWait(button, pause);
    };
    tapOn("post-a-notice");
    EXPECT_EQ(Has("recruit-scroll"), 5);
    Robot::Run(1);
    tapOn("post-five-notices");
    ASSERT_TRUE(Robot::Find("_summaryGachaGroup/_closeButton")) << Player::Sees();
    Robot::Run(1);
    Robot::Swipe(button, button);
    EXPECT_TRUE(IsSelling());
}

TEST_F(RecruitHallTest, WhoTapsInHisOwnTimePostsOneNoticeAfterTheOtherButNoneForGemsUnasked) {
    Accounts().UserPrefs()->ConfirmOnGemSpend = false;
    Screens::Recruit();
    Pointers::SettlingTime = 1 / 3.f;  // as in the game
    const Vec2 button = Canvas::Screen().PixelOf(Robot::At(ButtonOf("post-a-notice")));
    for (int taps = 0; taps < 60; taps++)
        TapAndWait(button, 0.5);
    EXPECT_EQ(Has("recruit-scroll"), 0) << Player::Sees();
    EXPECT_EQ(Has("gems"), 1000);
}

TEST_F(RecruitHallTest, TheBackKeyLeadsHomeFromEveryMomentOfAReveal) {
    GachaShopSceneScript::Debug_ForceNewChara = GachaShopSceneScript::Debug_ForceNomalPull4 = true;
    for (float seconds : {0.f, 2.f, 4.f, 6.f, 8.f, 10.f, 15.f}) {
        SCOPED_TRACE(seconds);
        ServiceLocator::Get<BreadcrumbManager>()->AddBreadcrumb(std::make_shared<Trail>());
        Screens::Recruit();
        Hall().ShowGachaMoment(Give({Loot(LootType::Character, 10, "odo")}));
        ASSERT_TRUE(WaitFor(ANYWHERE));
        Robot::Run(seconds);
        Give({Loot(LootType::Currency, 1, "gold")});
        EXPECT_TRUE(Hall().IsBusy() && !Robot::Find("GachaShopPanel/_storeGroup")) << "the purse has changed";
        EXPECT_FALSE(IsMusicPlaying());
        Robot::PressKey(Key::Escape);
        Robot::Run(1);
        EXPECT_TRUE(Robot::CanTap("HomePanel/_recruit")) << Player::Sees();
        EXPECT_TRUE(IsMusicPlaying());
        EXPECT_FALSE(Hall().IsBusy() || Rewards().RewardsInProgress());
    }
    GachaShopSceneScript::Debug_ForceNewChara = GachaShopSceneScript::Debug_ForceNomalPull4 = false;
    EXPECT_EQ(Trail::Followed, 0) << "a screen of long ago";
}

TEST_F(RecruitHallTest, WhatComesWithAHeroIsShownAfterHimAndOneStepLeadsBack) {
    Screens::Store();
    ServiceLocator::Get<BreadcrumbManager>()->AddBreadcrumb(std::make_shared<Trail>());
    std::vector<LootData> loot = Give({Loot(LootType::Character, 10, "odo")});
    loot.push_back(Loot(LootType::Currency, 100001, "gold"));
    Rewards().EnterState(&Bundle("hire-the-crier"), Give({Loot(LootType::Currency, 1, "recruit-scroll")}));
    TapWhenThere("RewardPanel/_closeButton/Box");
    ASSERT_TRUE(WaitFor(ANYWHERE)) << "the scroll is used at once";
    for (int i = 0; i < 2; i++)
        Robot::Tap(ANYWHERE);
    ASSERT_TRUE(WaitFor("RotatingStorePanel/_backButton"));

    Screens::Store.Close(false);
    Screens::Recruit();
    Hall().DoAutoConsume(&Bundle("post-a-notice"), loot);
    ASSERT_TRUE(WaitFor(ANYWHERE));
    EXPECT_FALSE(Robot::Find("RewardPanel"));
    for (int i = 0; i < 2; i++)
        Robot::Tap(ANYWHERE);
    ASSERT_TRUE(WaitFor("RewardPanel/_closeButton/Box"));
    EXPECT_EQ(CardsIn("RewardPanel"), (Amounts{{"gold", 100001}}));
    EXPECT_EQ(Trail::Followed, 0);
    Robot::Tap("RewardPanel/_closeButton/Box");
    Robot::Run(1);
    EXPECT_EQ(Trail::Followed, 1);
}

TEST_F(RecruitHallTest, WhoBuysNoHeroStaysAtTheBar) {
    Screens::Recruit();
    Robot::Run(0.1f);
    const Vec3 atTheBar = Camera::Live()->Owner().Position();
    Bundle("lay-a-place")._rewardDisplayType = RewardDisplayType::Default;
    Hall().DoAutoConsume(&Bundle("lay-a-place"), Give({Loot(LootType::Currency, 100, "gold")}));
    TapWhenThere("RewardPanel/_closeButton/Box");
    ASSERT_TRUE(WaitUntil(IsSelling));
    EXPECT_EQ(Camera::Live()->Owner().Position(), atTheBar);
}

TEST_F(RecruitHallTest, QuestsAndSourcesLeadIntoTheHallAndLeaveNothingBeforeIt) {
    const std::pair<const char*, Action> WAYS[] = {
        {"a quest",
         [] {
             Screens::Achievements(AchievementCategory::MainQuest);
             ClientAchievementUtility::AchievementDeepLink(Records().Get<AchievementData>("new-faces"));
         }},
        {"a source of his shards", [] {
             Screens::ManageCharacters();
             Screens::ItemSources(Loot(LootType::Character, 1, "kestra"), nullptr, true);
             TapWhenThere("ItemDeepLinkPopUpPanel/_bundleRow/_goButton");
         }}};
    for (auto& [name, follow] : WAYS) {
        SCOPED_TRACE(name);
        follow();
        Robot::Run(1);
        EXPECT_TRUE(IsSelling() && Robot::CanTap("GachaShopPanel/PurchaseButton")) << Player::Sees();
        EXPECT_EQ(HomeState::Current()->CurrentState(), HomeSubState::RecruitHall);
        Robot::Tap("GachaShopPanel/_backButton");
        EXPECT_TRUE(WaitFor("HomePanel/_recruit"));
    }
}

TEST_F(RecruitHallTest, AHeroWithoutAFigureWaitsForATapToo) {
    Records().Get<UnitData>("odo")->_modelAsset = AssetReference("world/heroes/Nobody");
    Screens::Recruit();
    Hall().ShowGachaMoment(Give({Loot(LootType::Character, 10, "odo")}));
    ASSERT_TRUE(WaitFor(ANYWHERE));
    Robot::Run(3);
    EXPECT_EQ(TextAt("_detailsGroup/_characterName"), "Odo");
    Robot::Tap(ANYWHERE);
    Robot::Run(0.1f);
    EXPECT_TRUE(IsSelling());
    EXPECT_TRUE(TookError("no character loaded for loot odo"));
    ForgetComplaints();
}

TEST_F(RecruitHallTest, AReplyThatIsLostIsAskedForAgainAndNothingIsPaidTwice) {
    Screens::Recruit();
    const std::string button = ButtonOf("post-a-notice");
    const Amounts before = Shards();
    Servers.Set({.What = Fault::CutLine, .Path = "/api/store/purchasestoreentry"});
    Robot::Tap(button);
    EXPECT_FALSE(Robot::CanTap(button)) << "a second time";
    ASSERT_TRUE(WaitFor("NetworkRetryPanel/_okButton"));
    Servers.Set({});
    Robot::Tap("NetworkRetryPanel/_okButton");
    ASSERT_TRUE(WaitFor(ANYWHERE));
    EXPECT_EQ(Has("recruit-scroll"), 5);
    EXPECT_EQ(Gained(before).size(), 1u);
    ForgetComplaints();
}

TEST_F(RecruitHallTest, ScrollsJustBoughtBuyNoMoreThanThePlayerAgreedTo) {
    ChangeOnServer(Account().Id, [](UserAccount& account) { account.Currencies.Edit().Items["recruit-scroll"] = 0; });
    Await(Accounts().RefreshAccount());
    Screens::Recruit();
    Robot::Tap(ButtonOf("hire-the-crier"));
    TapWhenThere("ConfirmGemSpendPanel/_confirmButton");
    ASSERT_TRUE(WaitFor(ANYWHERE));
    for (int i = 0; i < 2; i++)
        Robot::Tap(ANYWHERE);
    Robot::Run(0.1f);
    EXPECT_TRUE(IsSelling());
    EXPECT_EQ(Has("gems"), 850);
    EXPECT_EQ(Has("recruit-scroll"), 0);

    StoreEntryData &crier = Bundle("hire-the-crier"), &notice = Bundle("post-a-notice");
    notice._cost = crier._cost;
    const std::vector<LootData> scroll = Give({Loot(LootType::Currency, 1, "recruit-scroll")});
    Hall().DoAutoConsume(&crier, scroll);
    ASSERT_TRUE(WaitFor("ConfirmGemSpendPanel/_closeButtons")) << "gems again, unasked";
    Robot::Tap("ConfirmGemSpendPanel/_closeButtons");
    Robot::Run(1);
    EXPECT_TRUE(IsSelling());

    notice._useIAP = crier._allowAutoPurchase = true;
    Hall().DoAutoConsume(&crier, scroll);
    EXPECT_TRUE(TookError("hire-the-crier is flagged as SilentAutoConsumeGachaScrolls but no followup purchase data found."));
    Robot::Run(1);
    EXPECT_EQ(Has("gems"), 850);
    EXPECT_EQ(Has("recruit-scroll"), 1);
}
