/*
 * Plays runs of the daily dungeon and checks which floors count, for which day, and that a lost
 * report or a bad line does not hold the player up. The fixture unlocks the dungeon and offers the
 * steps of a run: Descend() from the dungeon's panel into the fight, ClearFloors() up to the
 * choice of a boon, GoDeeper() to choose one and go on, and Fall() to lose. They must be called in
 * this order, as each expects the screen on which the one before it ends.
 */
#include "battle/dungeons/DungeonMapper.h"
#include "battle/dungeons/DungeonSection.h"
#include "battle/encounters/Encounter.h"
#include "battle/encounters/EncounterManager.h"
#include "battle/session/BattleState.h"
#include "combat/units/UnitManager.h"
#include "engine/canvas/Controls.h"
#include "meta/home/HomeState.h"
#include "model/abilities/BuffUtility.h"
#include "model/account/UserAccount.h"
#include "model/net/BattleResult.h"
#include "services/SceneObjectUtility.h"
#include "tests/start/ClientTest.h"
#include "ui/UIManager.h"

static constexpr double DAY = 86'400;

/// Down into the daily dungeon and up again, by taps. Only the enemies fall by themselves.
struct UndercroftTest : ClientTest {
    void SetUp() override {
        Launch();
        ASSERT_TRUE(PlayUntilHome());
        // The unlock is made on the server, so the client must start once more to load it.
        ChangeOnServer(Account().Id, [](UserAccount& account) { account.FeatureUnlocks.Edit()["open-dungeon"] = true; });
        Launch();
        ASSERT_TRUE(PlayUntilHome());
    }
    static BattleState& Battle() { return *ServiceLocator::Get<GameStateManager>()->GetState<BattleState>(); }
    void Descend() {
        // The listener stays registered after this method has returned, so it shares ownership of
        // the flag. A reference to a local would dangle at the next call.
        const auto atHome = std::make_shared<bool>();
        ServiceLocator::Get<UIManager>()->OnHudVisible.AddListener([atHome] { *atHome = true; });
        Tap("DailyDungeonPanel/_goButton");
        EXPECT_FALSE(*atHome) << "its news would cover the squads";
        Tap("RaidConfigPanel/_autoslotBtn");
        Tap("RaidConfigPanel/_goBtn");
        ASSERT_TRUE(PlayUntil(IsFighting)) << Player::Sees();
    }
    /// Each as soon as somebody comes in.
    void ClearFloors(const std::function<bool()>& areCleared = [] { return Robot::CanTap("DailyDungeonBuffWindow/_cards"); }) {
        // The condition does the work as well: at each step it sets off the room's trigger, fells
        // the enemies and then asks whether the floors are done. Outside a fight there is no room
        // to trigger, hence the null.
        ASSERT_TRUE(PlayUntil([&] {
            const auto room = IsFighting() ? ServiceLocator::Get<EncounterManager>()->CurrentEncounter() : nullptr;
            if (room && room->DungeonSection())
                room->DungeonSection()->RoomTriggerHit();
            Fell(true);
            return areCleared();
        })) << Player::Sees();
    }
    /// With a boon.
    void GoDeeper() {
        Tap("DailyDungeonBuffWindow/_cards");
        Tap("DailyDungeonBuffWindow/_nextFloor");
        ASSERT_TRUE(PlayUntil(IsFighting)) << Player::Sees();
    }
    void Fall() {
        ASSERT_TRUE(PlayUntil([] {
            // With false it is the player's own squads that fall, so the run ends in defeat.
            Fell(false);
            return !Battle().Active();
        }));
        ASSERT_TRUE(WaitFor("WinLosePanel/_continueButtonGraphic")) << Player::Sees();
    }
};

TEST_F(UndercroftTest, TwoBossesABoonAndASkipCountForTheDayOnWhichTheyBegan) {
    Tap("HomePanel/_dailyDungeon");
    ASSERT_TRUE(WaitFor("DailyDungeonPanel/_goButton"));
    const std::string omen = TextAt("DailyDungeonPanel/_dailyBuff");
    Descend();
    EXPECT_EQ(BuffUtility::ToDisplayString(*Battle().BattleResult->DailyDungeonResult->DailyBuffModifier), omen);
    ClearFloors();
    // The way down opens only after a boon has been chosen.
    EXPECT_FALSE(Robot::At<Button>("DailyDungeonBuffWindow/_nextFloor").Interactable());
    Tap("DailyDungeonBuffWindow/_cards");
    EXPECT_EQ(TextAt("DailyDungeonBuffWindow/_skipButtonText"), "Skip to Floor 10");
    Tap("DailyDungeonBuffWindow/_skipLevelsButton");
    ClearFloors();
    EXPECT_EQ(Battle().BattleResult->LeaderboardScore, 10);
    // The unit details open over the choice of boons and are closed again. GoDeeper() then shows
    // that the choice is still usable.
    Tap("DailyDungeonBuffWindow/_characterStatsButton");
    Tap("CombatUnitDetailPanel/_closeButtons");
    GoDeeper();
    // Midnight passes in the middle of the run. The floors must still count for the day before,
    // which the rank on the reward panel shows, while the new day begins without a rank.
    Clock::Set(Clock::Now() + DAY);
    Fall();
    EXPECT_EQ(TextAt("WinLosePanel/_completeResultText"), "Floor Reached: 10");

    ASSERT_TRUE(PlayUntil([] { return Robot::Find("RewardPanelPvp/_rankText"); })) << Player::Sees();
    EXPECT_NE(TextAt("RewardPanelPvp/_rankText"), "Rank: 0");
    ASSERT_TRUE(PlayUntil([] { return Robot::CanTap("DailyDungeonPanel/_goButton"); })) << Player::Sees();
    EXPECT_TRUE(Robot::Find("DailyDungeonPanel/_noRankForYou"));
    EXPECT_NE(TextAt("DailyDungeonPanel/_dailyBuff"), "");

    Descend();
    ClearFloors();
    ServiceLocator::Get<GameStateManager>()->ChangeState<HomeState>();  // he is called home while he chooses
    ASSERT_TRUE(PlayUntilHome()) << Player::Sees();
    EXPECT_FALSE(Robot::Find("DailyDungeonBuffWindow"));
    Tap("HomePanel/_dailyDungeon");
    Descend();
    ClearFloors();
    // The flag doubles as the expected count: 1 report in the first start after the kill and 0 in
    // the second. The old calls are dropped before each launch, so that only those of that start
    // are counted.
    for (const bool isNew : {true, false}) {
        Servers.TakeCalls();
        Launch();  // killed while he chooses
        ASSERT_TRUE(PlayUntilHome());
        EXPECT_EQ(std::ranges::count(Servers.TakeCalls(), "POST /api/battle/battlecomplete"), isNew)
            << "what he cleared counts, once";
    }
    Tap("HomePanel/_dailyDungeon");
    Descend();
    ClearFloors();
    GoDeeper();
    // Ends the run as lost on the way to the next boon. Five floors were cleared, so the best run
    // of the new day is 5, and the 10 of the day before does not count.
    ServiceLocator::Get<EncounterManager>()->ForceEndCombat(false, false);
    ASSERT_TRUE(PlayUntil([] { return Robot::CanTap("DailyDungeonPanel/_currentBestRun"); })) << Player::Sees();
    EXPECT_EQ(TextAt("DailyDungeonPanel/_currentBestRun/_scoreText"), "5");
}

TEST_F(UndercroftTest, FloorsSinceTheLastBoonCountThoughTheLastReportIsLost) {
    Tap("HomePanel/_dailyDungeon");
    Descend();
    ClearFloors();
    GoDeeper();
    // Stops at six floors, one past the boon after the fifth, so that a floor lies between the
    // last boon and the end of the run.
    ClearFloors([] { return SceneObjectUtility::FindObjectOfType<DungeonMapper>()->CompletedDungeonCount() == 6; });
    // No number of times is given, and the fault stays until the empty Set below. The report is
    // therefore still refused when the retry box opens.
    Servers.Set({.What = Fault::Refused, .Path = "/api/battle/battlecomplete", .Status = 503});
    // The comma first fells the squads and then answers with the box alone. WaitUntil is used
    // because the box must stay open here, and PlayUntil might answer it.
    ASSERT_TRUE(WaitUntil([] { return Fell(false), Robot::CanTap("NetworkRetryPanel/_closeButton"); })) << Player::Sees();
    Servers.Set({});
    Launch();
    ASSERT_TRUE(PlayUntilHome());
    Tap("HomePanel/_dailyDungeon");
    ASSERT_TRUE(PlayUntil([] { return Robot::CanTap("DailyDungeonPanel/_currentBestRun"); })) << Player::Sees();
    EXPECT_EQ(TextAt("DailyDungeonPanel/_currentBestRun/_scoreText"), "6");
    ForgetComplaints();
}

TEST_F(UndercroftTest, ATroubledLineLeavesNobodyStuck) {
    for (Fault::Kind kind : {Fault::Refused, Fault::CutLine, Fault::Slow}) {
        SCOPED_TRACE(kind);
        // Two faults cover the first try and its repetition. Refused or cut twice, the claim gets
        // no answer and the panel closes. A slow line answers 0.4 seconds late, so the panel stays
        // open.
        Servers.Set({.What = kind, .Path = "/api/battle/claimleaderboardreward", .Seconds = 0.4, .Times = 2});
        Tap("HomePanel/_dailyDungeon");
        // Either outcome ends the wait, and the next line decides which of them was right for this
        // kind of fault.
        ASSERT_TRUE(PlayUntil([] { return Robot::CanTap("DailyDungeonPanel/_leaderboardTopLeaders") || Player::IsAtHome(); }));
        EXPECT_EQ(Player::IsAtHome(), kind != Fault::Slow) << "without an answer to the second try it closes";
        if (!Player::IsAtHome())
            Tap("DailyDungeonPanel/_backButton");
        ASSERT_TRUE(PlayUntilHome()) << Player::Sees();
    }
    ForgetComplaints();
}
