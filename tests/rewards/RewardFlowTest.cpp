#include "battle_setup/RaidSelectState.h"
#include "meta/home/HomeState.h"
#include "model/account/UserInventory.h"
#include "model/store/StoreEntryData.h"
#include "services/ClientBootstrap.h"
#include "tests/rewards/RewardStateTest.h"
#include "ui/BreadcrumbManager.h"
#include "ui/Screens.h"
#include "ui/UIManager.h"

/// Loot that comes at any moment. Each gift is so much gold, by which it is known again.
struct RewardFlowTest : RewardStateTest {
    using Amounts = std::vector<int>;
    struct Trail : Breadcrumb {
        void Load() override {
            Followed++;
            HomeState::EnterStateWithAction([] {});
        }
        int Followed = 0;
    };

    static void HandIn(int gold) { Rewards().EnterState({Loot(LootType::Currency, gold, "gold")}, {}, {}, true); }
    /// Plays on, and notes the gold of every reward panel on the way.
    Amounts GoldShownUntil(const std::function<bool()>& isThere) {
        Amounts shown;
        EXPECT_TRUE(PlayUntil([&] {
            if (Robot::Find("RewardPanel"))
                if (int gold = CardsIn("RewardPanel")["gold"]; gold > 0 && (shown.empty() || shown.back() != gold))
                    shown.push_back(gold);
            return isThere();
        })) << Player::Sees();
        return shown;
    }
    static bool IsOver() { return !Rewards().RewardsInProgress() && Player::IsAtHome(); }
    /// The game goes on, also while a server keeps it waiting.
    static bool RunOnUntil(const std::function<bool()>& isThere) {
        return RepeatUntil(isThere, [] { Frame::Run(Tasks::IsWorking() ? 0 : 0.1); });
    }
};

TEST_F(RewardFlowTest, EnergyThatComesDuringABattleIsShownAfterItsRewardsAndBeforeTheNextBattle) {
    GoHome();
    Give({Loot(LootType::Currency, 500, "gems")});
    Screens::BuyEnergy(Catalogue().Globals()->_campaignEnergy);
    Robot::Run(1);
    Servers.Set({.What = Fault::Slow, .Path = "/api/store/addenergy", .Seconds = 1000});
    Robot::Tap(Robot::CanTap("_claimFreeButton") ? "_claimFreeButton" : "BuyEnergyPanel/_buyButton");
    SetOut();
    ASSERT_TRUE(RunOnUntil(IsFighting));
    const int energy = BattleStateTest::Energy();
    ASSERT_TRUE(WaitUntil([&] {
        Servers.Set({});  // again and again: the server may only now be getting to hold its reply back
        return BattleStateTest::Energy() > energy && Rewards().RewardsInProgress();
    }));
    Robot::Run(2);
    EXPECT_TRUE(IsFighting() && !Robot::Find("RewardPanel"));

    WinAndChoose("_repeatBattleButton", "_combatRepeatStageButton");
    Robot::Run(1);
    EXPECT_EQ(Where(), "RewardState");
    EXPECT_EQ(CardsIn("RewardPanel").count("vigour"), 1u);
    EXPECT_FALSE(Robot::Find("_repeatBattleButton") || Robot::Find("_nextBattleButton"));
    Robot::Tap("RewardPanel/_closeButton/Box");
    EXPECT_FALSE(Rewards().RewardsInProgress());
    ASSERT_TRUE(WaitUntil(IsFighting)) << Player::Sees();
    EXPECT_EQ(Battle().BattleData(), Bridge());
}

TEST_F(RewardFlowTest, WhatComesWhileOneStateFollowsAnotherWaitsAndTakesNoStepBack) {
    GoHome();
    auto* history = ServiceLocator::Get<BreadcrumbManager>();
    const auto trail = std::make_shared<Trail>();
    for (int i = 0; i < 2; i++)
        history->AddBreadcrumb(trail);
    auto* setup = States().GetState<RaidSelectState>();
    Bridge()->_skipPreCombatPanel = Bridge()->_forceAutoSlotCharacters = true;
    setup->EnterStateRaidConfig({.BattleData = Bridge()});
    ASSERT_TRUE(setup->IsLoading());
    HandIn(100001);
    EXPECT_FALSE(Robot::Find("RewardPanel"));
    ASSERT_TRUE(WaitUntil([] { return Where() == "BattleLoadSubState"; }));
    HandIn(100002);
    ASSERT_TRUE(WaitUntil(IsFighting));
    Quit();
    const Amounts shown = GoldShownUntil([] { return States().GetState<HomeState>()->Active(); });
    ASSERT_GE(shown.size(), 2u);
    EXPECT_EQ(Amounts(shown.end() - 2, shown.end()), (Amounts{100001, 100002}));
    ASSERT_TRUE(States().GetState<HomeState>()->Loading());
    HandIn(100003);
    EXPECT_EQ(GoldShownUntil(IsOver).back(), 100003);
    EXPECT_EQ(trail->Followed, 1) << "out of the battle";
    EXPECT_FALSE(history->PeekNextBreadCrumb());

    HandIn(100004);
    Robot::Run(1);
    SetOut();  // and the battle closes it unseen
    HandIn(100005);
    ASSERT_TRUE(WaitUntil(IsFighting));
    EXPECT_FALSE(Robot::Find("RewardPanel"));
    const Amounts later = GoldShownUntil([] { return KillEnemies(), IsOver(); });
    ASSERT_EQ(later.size(), 3u);
    EXPECT_LT(later[0], 100000);
    EXPECT_EQ(later[1] + later[2], 200009);

    SetOut();
    HandIn(100006);
    ClientBootstrap::SoftReset();
    EXPECT_EQ(GoldShownUntil(Player::IsAtHome), Amounts{});
    EXPECT_FALSE(Rewards().RewardsInProgress());
}

TEST_F(RewardFlowTest, AtHomeOneFollowsTheOther) {
    GoHome();
    int completed = 0;
    Rewards().RewardsCompleted.AddListener([&] { EXPECT_EQ(Rewards().RewardsInProgress(), ++completed < 3); });
    for (int gold : {1, 2, 3})
        HandIn(gold);
    EXPECT_EQ(GoldShownUntil(IsOver), (Amounts{1, 2, 3}));
    EXPECT_EQ(completed, 3);
}

TEST_F(RewardFlowTest, WhatWasRecruitedIsSeenAtHomeAndHoldsTheRestBack) {
    GoHome();
    SetOut();
    ASSERT_TRUE(WaitUntil(IsFighting));
    StoreEntryData bundle;
    bundle._rewardDisplayType = RewardDisplayType::CharacterGacha;
    std::vector<LootData> bought = Give({Loot(LootType::Character, 10, "kestra")});
    bought.push_back(Loot(LootType::Currency, 100001, "gold"));
    Rewards().EnterState(&bundle, bought);
    WinAndChoose("_repeatBattleButton", "_combatRepeatStageButton");
    EXPECT_EQ(GoldShownUntil(IsFighting), Amounts{100001});

    Quit();
    EXPECT_TRUE(PlayUntil([] { return Robot::CanTap("GachaShopPanel/_tapToSkipGroup"); }));
    HandIn(100002);
    Robot::Run(2);
    EXPECT_FALSE(Robot::Find("RewardPanel"));
    EXPECT_EQ(GoldShownUntil(IsOver), (Amounts{100001, 100002}));
}

TEST_F(RewardFlowTest, DuplicateSkinsAreConvertedOnTheWayToTheNextBattleWhateverTheServerSays) {
    GoHome();
    SetOut();
    for (bool isRefused : {false, true}) {
        ASSERT_TRUE(WaitUntil(IsFighting)) << Player::Sees();
        ChangeOnServer(Account().Id, [](UserAccount& account) {
            account.Skins.Edit().Items["odo-plum-harvest"] = 3;
            account.Skins.Edit().Items["of-another-version"] = 2;
        });
        Await(Accounts().RefreshAccount());
        do  // gear that drops comes in its place
            WinAndChoose("_repeatBattleButton", "_combatRepeatStageButton");
        while (WaitUntil([] { return IsFighting() || Robot::CanTap("DuplicateSkinPanel/_claimButton"); }) && IsFighting());
        Robot::Tap("DuplicateSkinPanel/_claimButton");
        if (isRefused) {
            EXPECT_TRUE(WaitForBox().starts_with("Sell Items Error"));
            Robot::Tap("MessageBoxPanel/_okButton");
            ForgetComplaints();
        } else {
            ASSERT_TRUE(WaitFor("RewardPanel/_closeButton/Box"));
            EXPECT_EQ(CardsIn("RewardPanel").count("moonsilk"), 1u);
            Robot::Tap("RewardPanel/_closeButton/Box");
            Answer("/api/inventory/sellitems", {.Status = 409});
        }
    }
    EXPECT_TRUE(WaitUntil(IsFighting)) << Player::Sees();
}
