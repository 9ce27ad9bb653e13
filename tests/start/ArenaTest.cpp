#include "account/AccountManager.h"
#include "battle/session/BattleState.h"
#include "battle_setup/arena/ArenaMatchItem.h"
#include "combat/units/UnitManager.h"
#include "engine/canvas/Canvas.h"
#include "item_sources/GenericFeatureDeeplinkItem.h"
#include "model/account/UserAccount.h"
#include "model/account/UserEnergyInfo.h"
#include "model/account/UserInventory.h"
#include "model/account/UserLeaderboardInfo.h"
#include "model/costs/CurrencyData.h"
#include "model/data/Records.h"
#include "model/globals/GlobalsData.h"
#include "model/loot/LootData.h"
#include "model/pvp/LeaderboardData.h"
#include "model/pvp/PvPGlobalsData.h"
#include "tests/start/ClientTest.h"
#include "ui/Screens.h"

/// The way through the arena by taps. Only one side falls by itself.
struct ArenaTest : ClientTest {
    void SetUp() override {
        Launch();
        ASSERT_TRUE(PlayUntilHome());
        ChangeOnServer(Account().Id, [](UserAccount& account) { account.FeatureUnlocks.Edit()["open-arena"] = true; });
        Launch();
        ASSERT_TRUE(PlayUntilHome());
    }
    void Fight(bool wins) {
        ASSERT_TRUE(PlayUntil(IsFighting)) << Player::Sees();
        EXPECT_TRUE(Robot::Find("PvpCombatPanel/_allyUnits")) << Robot::Tree("PvpCombatPanel");
        FightToTheEnd(wins);
        ASSERT_TRUE(WaitFor("WinLosePanelPvP/_continueButton")) << Player::Sees();
    }
    static const UserLeaderboard& Ladder() { return *Account().LeaderboardInfo->Leaderboards.Find("arena-ladder"); }
    static int Gauntlets() {
        return ServiceLocator::Get<AccountManager>()->GetEnergyAmount(Records().Get<PvPGlobalsData>()->_pvpArenaEnergy);
    }
    static int Laurels() { return Account().Currencies->Items.Get("laurels"); }
};

TEST_F(ArenaTest, FromTheFootOfTheLadderToTheNextDaysPrize) {
    Tap("HomePanel/_pvpArena");
    Tap("PVPPanel/_fightButton");
    Tap("PvpSetupPanel/_autoSlotButton");
    Tap("PvpSetupPanel/_goButton");
    Fight(true);
    const int rank = Ladder().HighestRankSinceLastClaim;
    EXPECT_GT(rank, 40);
    EXPECT_EQ(TextAt("WinLosePanelPvP/_userLeagueRankUpRank"), std::to_string(rank));
    EXPECT_EQ(TextAt("WinLosePanelPvP/_bannersEarned"), "+6");
    Tap("PVPPanel/_leaderBoardButton");
    Tap("PvpLeaderboardPanel/_backButton");
    Tap("PVPPanel/_rankInformationButton");
    Tap("PvpLeaguePopupPanel/_backButton");
    ASSERT_TRUE(WaitFor("PVPPanel/_fightButton"));
    EXPECT_EQ(TextAt("PVPPanel/_rankNumber"), "#" + std::to_string(rank));
    EXPECT_EQ(TextAt("PVPPanel/_battlesRemainingText"), "4/5");

    Tap("PVPPanel/_fightButton");
    Tap("PvpSetupPanel/_goButton");
    Fight(false);
    EXPECT_EQ(TextAt("WinLosePanelPvP/_userLeagueSameRank"), std::to_string(rank));
    Tap("PVPPanel/_refreshBattlesButton");
    EXPECT_EQ(Ladder().HighestRankSinceLastClaim, rank);

    const int laurels = Laurels();
    Servers.Set({.What = Fault::CutLine, .Path = "/api/battle/claimleaderboardreward", .Times = 1});  // it is sent once more
    Clock::Set(Clock::Now() + 86'400);
    ASSERT_TRUE(WaitFor("RewardPanelPvp/_closeButton/Box")) << Player::Sees();
    EXPECT_EQ(TextAt("RewardPanelPvp/_pvpRankTitle"), "Bucket Rewards!");
    EXPECT_EQ(TextAt("RewardPanelPvp/_rankText"), "Rank: " + std::to_string(rank));
    EXPECT_EQ(Laurels(), laurels + 15);
    EXPECT_TRUE(TookError("Network Error"));
    Tap("RewardPanelPvp/_closeButton/Box");
    ASSERT_TRUE(WaitFor("PVPPanel/_fightButton")) << Player::Sees();
    EXPECT_EQ(TextAt("PVPPanel/_rankNumber"), "No Ranking Today");
}

TEST_F(ArenaTest, ATroubledLineLeavesNoScreenStuck) {
    for (const char* path : {"claimleaderboardreward", "leaderboard", "pvpmatchesrefresh"})
        for (Fault::Kind kind : {Fault::Refused, Fault::CutLine, Fault::Slow}) {
            SCOPED_TRACE(path + std::to_string(kind));
            Servers.Set({.What = kind, .Path = std::string("/api/battle/") + path, .Seconds = 0.4, .Times = 1});
            Screens::PvP();
            Robot::Run(0.2f);
            ASSERT_TRUE(PlayUntil([] { return Robot::CanTap("PVPPanel/_refreshBattlesButton") || Player::IsAtHome(); }));
            if (!Robot::CanTap("PVPPanel/_refreshBattlesButton"))
                Screens::PvP();
            Tap("PVPPanel/_refreshBattlesButton");
            ASSERT_TRUE(PlayUntil([] { return Robot::CanTap("PVPPanel/_fightButton"); })) << Player::Sees();
            Tap("PVPPanel/_backButton");
            ASSERT_TRUE(PlayUntilHome()) << Player::Sees();
        }
    ForgetComplaints();
}

TEST_F(ArenaTest, AnAnswerThatCannotBeReadClosesTheHubAsALostOneDoes) {
    Answer("/api/battle/leaderboard/arena-ladder", {200, "{"});
    Screens::PvP();
    EXPECT_EQ(WaitForBox(), "Error | The connection was lost.");
    Robot::Tap("MessageBoxPanel/_okButton");
    EXPECT_TRUE(WaitUntil(Player::IsAtHome)) << Player::Sees();
    ForgetComplaints();
}

TEST_F(ArenaTest, OfTheBoardsTheOneThatWasChosenLastIsShown) {
    Servers.Set({.What = Fault::Slow, .Path = "/api/battle/leaderboard/arena-ladder", .Seconds = 1, .Times = 1});
    Screens::Leaderboards({Records().Get<LeaderboardData>("arena-ladder"), Records().Get<LeaderboardData>("arena-season")});
    Robot::Run(0.5f);
    Robot::At<Button>("LeaderboardEventPanel/_listItems").OnClick.Invoke();  // the last one
    ASSERT_TRUE(WaitFor("LeaderboardEventPanel/_topLeaders")) << Player::Sees();
    const std::string leader = TextAt("LeaderboardEventPanel/_topLeaders/_scoreText");
    Robot::Run(3);
    EXPECT_EQ(TextAt("LeaderboardEventPanel/_topLeaders/_scoreText"), leader);
    EXPECT_LT(leader.size(), 4u) << "banners, not the ladder's scores";
}

TEST_F(ArenaTest, TheWayToAnItemsSourceLeadsOutOfTheHubAndBack) {
    Tap("HomePanel/_pvpArena");
    ASSERT_TRUE(WaitFor("PVPPanel/_fightButton"));
    Screens::ItemSources(LootData(LootType::Currency, 1, Records().Globals()->_softCurrency.Data()), nullptr, true);
    ASSERT_TRUE(WaitFor("ItemDeepLinkPopUpPanel/_closeButton"));
    for (auto* row : Canvas::Screen().Owner().GetAllInChildren<GenericFeatureDeeplinkItem>())
        if (row->FeatureLink == GenericFeatureDeeplinkItem::Feature::DailyAchievements)
            row->Owner().SetName("quests");
    Robot::At<Button>("quests/_goButton").OnClick.Invoke();  // it lies below the fold
    ASSERT_TRUE(WaitFor("AchievementPanel/_backButton")) << Player::Sees();
    Tap("AchievementPanel/_backButton");
    ASSERT_TRUE(WaitFor("PVPPanel/_fightButton")) << Player::Sees();
}

TEST_F(ArenaTest, ATroubledFightCostsOneGauntletAndCountsOnce) {
    const std::pair<const char*, Fault::Kind> TROUBLES[] = {
        {"battlestart", Fault::Refused},    {"battlestart", Fault::CutLine},        {"battlestart", Fault::Slow},
        {"battlecomplete", Fault::CutLine}, {"battlecomplete", Fault::ErrorStatus}, {"battlecomplete", Fault::Slow},
        {"battlestart", Fault::WrongBytes}, {"battlecomplete", Fault::WrongBytes}};
    ChangeOnServer(Account().Id, [&](UserAccount& account) {
        account.Energies.Edit().UserEnergies["gauntlets"].EnergyAmount = int(std::size(TROUBLES));
    });
    Await(ServiceLocator::Get<AccountManager>()->RefreshAccount());
    auto* battle = ServiceLocator::Get<GameStateManager>()->GetState<BattleState>();
    Tap("HomePanel/_pvpArena");
    for (const auto& [path, kind] : TROUBLES) {
        SCOPED_TRACE(path + std::to_string(kind));
        Tap("PVPPanel/_fightButton");
        Tap("PvpSetupPanel/_autoSlotButton");
        ASSERT_TRUE(WaitFor("PvpSetupPanel/_goButton"));
        const int gauntlets = Gauntlets();
        Servers.Set({.What = kind, .Path = std::string("/api/battle/") + path, .Seconds = 1, .Status = 503, .Times = 1});
        Robot::Tap("PvpSetupPanel/_goButton");
        ASSERT_TRUE(PlayUntil([&] { return battle->Active() || Robot::CanTap("PvpSetupPanel/_goButton"); })) << Player::Sees();
        if (!battle->Active())
            Tap("PvpSetupPanel/_goButton");
        Fight(true);
        ASSERT_FALSE(HasFatalFailure());
        ASSERT_TRUE(PlayUntil([] { return Robot::CanTap("PVPPanel/_fightButton"); })) << Player::Sees();
        EXPECT_EQ(Gauntlets(), gauntlets - 1);
        EXPECT_GT(Ladder().HighestRankSinceLastClaim, 0);
    }
    ForgetComplaints();
}

TEST_F(ArenaTest, OnceTheAccountHasCaughtUpTheHubShowsTheFightsThatAreLeft) {
    Tap("HomePanel/_pvpArena");
    ASSERT_TRUE(WaitFor("PVPPanel/_fightButton"));
    ChangeOnServer(Account().Id, [](UserAccount& account) {
        account.Energies.Edit().UserEnergies["gauntlets"].EnergyAmount = 2;
        UserLeaderboard& season = account.LeaderboardInfo.Edit().Leaderboards["arena-season"];
        season.LastDailyScoreReset = Clock::Now();
        season.TotalDailyScoreAttempts = 5;
    });
    auto* accounts = ServiceLocator::Get<AccountManager>();
    accounts->CatchUp();
    ASSERT_TRUE(WaitUntil([&] { return !accounts->IsBehind(); }));
    EXPECT_EQ(TextAt("PVPPanel/_battlesRemainingText"), "2/5");
    EXPECT_EQ(TextAt("PVPPanel/_leagueCurrencyEarningBattlesRemain"), "0/5");
    EXPECT_FALSE(Robot::Find("PVPPanel/_pvpLeagueBannerObject"));
}
