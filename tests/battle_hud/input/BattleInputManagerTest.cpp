/*
 * Checks how touches become selections and orders. Most tests start a battle at peace, press, pull
 * or tap at the pixels of units, ground and cards, and then ask the input manager for the selected
 * squad and the squad for its focus. Selecting slows the battle down and a given order brings it
 * back to its pace, so the time scale is checked too. The last test plays a whole battle by
 * touches, with the enemies free to act.
 */
#include "battle_hud/input/BattleInputManager.h"
#include "battle/session/BattleEventLog.h"
#include "combat/abilities/Hazard.h"
#include "combat/ai/UnitStrategyDriver.h"
#include "combat/effects/BuffSimulation.h"
#include "combat/movement/GroundPositionFocus.h"
#include "engine/base/Ground.h"
#include "engine/canvas/Controls.h"
#include "model/abilities/BuffData.h"
#include "model/abilities/HazardData.h"
#include "model/account/CloneTowerInfo.h"
#include "model/modes/CloneTowerFloorData.h"
#include "tests/battle_hud/HudTest.h"

static const Vec3 FREE_GROUND{-1, 0, -2};

struct BattleInputManagerTest : HudTest {
    // The sizes must be set before the start, so that the two heroes form two squads of one. They
    // stand 3 apart, each with a pixel of his own.
    void TwoSquads() {
        Get<BattleData>("toll-bridge")->_squadSizes = {1, 1};
        StartAtPeace("toll-bridge", {{"brannoc"}, {"ravenna"}});
        Put(*Heroes(0)->GetLeader(), {-5, 0, 1});
        Put(*Heroes(1)->GetLeader(), {-2, 0, 1});
    }
    // Null unless the squad was sent to a place on the ground, so tests also use it to ask whether
    // a move was ordered at all.
    GroundPositionFocus* Goal(int squad = 0) const { return Heroes(squad)->FocusAs<GroundPositionFocus>(); }
    void Prevent(UnitCapability capability) const { Leader().Buffs->PreventedCapabilities.push_back(capability); }
};

TEST_F(BattleInputManagerTest, ATapSelectsAtOnceAndTheNextOneOrders) {
    StartAtPeace("toll-bridge");
    int orders = 0;
    Hand->OnGaveSquadMoveCommand.AddListener([&] { orders++; });
    Press(PixelOf(Leader()));
    EXPECT_TRUE(Hand->IsSquadSingleSelected(Heroes().get()));
    // Already the press selects and slows time down; lifting the finger on the same unit must not
    // count as an order to move there.
    EXPECT_EQ(Time::Scale(), 0.2f);
    Lift();
    EXPECT_EQ(orders, 0);

    Tap(PixelOf(FREE_GROUND));
    ASSERT_TRUE(Goal());
    EXPECT_LT(FlatDistance(Goal()->Position(), FREE_GROUND), 0.1f);
    EXPECT_EQ(orders, 1);
    EXPECT_FALSE(Hand->SelectedSquad());
    EXPECT_EQ(Time::Scale(), 1);
}

TEST_F(BattleInputManagerTest, ADragMovesAndARestingFingerHolds) {
    StartAtPeace("toll-bridge");
    Drag(PixelOf(Leader()), PixelOf(FREE_GROUND));
    ASSERT_TRUE(Goal());
    EXPECT_FALSE(Goal()->WaitForever);
    EXPECT_GT(Goal()->Radius(), 0);

    // The case that may hold comes first, because the capability taken away afterwards isn't given
    // back.
    for (bool mayHold : {true, false}) {
        if (!mayHold)
            Prevent(UnitCapability::GiveHoldCommands);
        Pull(PixelOf(Leader()), PixelOf(FREE_GROUND));
        // The finger rests on the goal for 1.6 seconds before it lifts. That turns the move into a
        // hold, which shows in waiting forever and a radius of 0; without the capability it stays
        // a plain move.
        Run(1.6f);
        Lift();
        EXPECT_EQ(Goal()->WaitForever, mayHold);
        EXPECT_EQ(Goal()->Radius() == 0, mayHold);
    }
}

TEST_F(BattleInputManagerTest, ARefusedOrderKeepsTheSelection) {
    StartAtPeace("toll-bridge");
    Prevent(UnitCapability::GiveMoveCommands);
    Drag(PixelOf(Leader()), PixelOf(FREE_GROUND));
    EXPECT_FALSE(Goal());
    // The player can try another order without selecting again.
    EXPECT_TRUE(Hand->SelectedSquad());
}

TEST_F(BattleInputManagerTest, ADragOntoAnEnemyOrAHazardFocusesIt) {
    StartAtPeace("toll-bridge");
    std::vector<FocusRef> told;
    Hand->OnFocusOnInteractable.AddListener([&](FocusRef focus) { told.push_back(focus); });
    Unit& enemy = *Enemies()[0];
    Pull(PixelOf(Leader()), PixelOf(enemy));
    EXPECT_TRUE(Hand->IsHoveringOver(enemy.Squad().get()));
    Lift();
    EXPECT_EQ(Heroes()->CurrentFocus(), enemy.Squad());
    EXPECT_TRUE(Heroes()->LockFocus());

    HazardData* mist = Get<HazardData>("tonic-mist");
    // The mist is made targetable and stripped of its looks and effects, so it is nothing but a
    // target. It lies on the free ground, where the same drag would otherwise give a move.
    mist->_isTargetable = true;
    mist->_visualAsset = {};
    mist->_tickEffects.clear();
    auto hazard = std::make_shared<Hazard>();
    hazard->Initialize({.Source = &Leader()}, mist, FREE_GROUND, nullptr);
    Drag(PixelOf(Leader()), PixelOf(FREE_GROUND));
    EXPECT_EQ(told, (std::vector<FocusRef>{enemy.Squad(), hazard}));

    Pull(PixelOf(Leader()), PixelOf(FREE_GROUND));
    // The hazard ends while the finger is still over it. No frame is played before the question,
    // so the hovering must be gone at once.
    hazard->End();
    EXPECT_FALSE(Hand->IsHoveringOver(hazard.get()));
}

TEST_F(BattleInputManagerTest, ATapOnAnOwnUnitSwitchesOrDeselects) {
    TwoSquads();
    // Both pixels can be used throughout, as nobody is ordered to move in this test.
    const Vec2 first = PixelOf(*Heroes(0)->GetLeader()), second = PixelOf(*Heroes(1)->GetLeader());
    Tap(first);
    Tap(second);
    EXPECT_TRUE(Hand->IsSquadSingleSelected(Heroes(1).get()));
    Tap(second);
    EXPECT_FALSE(Hand->SelectedSquad());
    // With all squads selected, a tap on one of them deselects them all instead of switching to
    // that one.
    Tap(PixelOf("_selectAllButton"));
    Tap(first);
    EXPECT_FALSE(Hand->SelectedSquad());
    EXPECT_FALSE(Goal(0) || Goal(1));
}

TEST_F(BattleInputManagerTest, AllSquadsAreSelectedAndOrderedTogether) {
    TwoSquads();
    Tap(PixelOf("_selectAllButton"));
    EXPECT_TRUE(Robot::Find("_allSelectedHighlight"));
    Tap(PixelOf("_selectAllButton"));
    EXPECT_FALSE(Hand->SelectedSquad());
    Tap(PixelOf("_selectAllButton"));
    Tap(PixelOf(FREE_GROUND));
    EXPECT_TRUE(Goal(0) && Goal(1));
}

TEST_F(BattleInputManagerTest, AReleaseOverTheCardsCancels) {
    StartAtPeace("toll-bridge");
    Drag(PixelOf(Leader()), PixelOf(CARD));
    EXPECT_FALSE(Goal());
    EXPECT_FALSE(Hand->SelectedSquad());
}

TEST_F(BattleInputManagerTest, TheTowersCardsUseAndCancelAnAbilityAsAllCardsDo) {
    auto floor = std::make_shared<CloneTowerBattleInfo>();
    floor->FloorNumber = 1;
    // The floor gets a copy of another floor's first enemy squad, so that it has somebody to
    // field.
    floor->EnemySquads.push_back(Cloned(Get<CloneTowerFloorData>("tower-porch")->_enemySquads[0]));
    auto params = ParamsOf("mirror-duel", {{"isolde"}});
    params->CloneTowerBattleInfo = floor;
    StartAtPeace(params);
    const Vec2 card = PixelOf("_playerSquadElements/_portrait"), button = PixelOf("_playerSquadElements/_activeAbilityIcon");
    // Pulled out and brought back to the button, the ability is cancelled.
    Pull(button, PixelOf(Leader()));
    MoveTo(button);
    Lift();
    EXPECT_FALSE(Leader().StrategyDriver->HasActiveAbilityQueued());
    Tap(card);
    EXPECT_TRUE(Hand->SelectedSquad());
    // The second tap on the card of a selected squad uses the ability, and it must not send the
    // squad anywhere.
    Tap(card);
    EXPECT_FALSE(Goal());
    EXPECT_TRUE(Leader().StrategyDriver->HasActiveAbilityQueued());
}

TEST_F(BattleInputManagerTest, NothingIsSelectedInAPauseOrWhereTheBattleForbidsIt) {
    StartAtPeace("toll-bridge");
    Encounters->SetPauseState(true);
    Tap(PixelOf(Leader()));
    EXPECT_FALSE(Hand->SelectedSquad());
    // The pause is lifted first, so in the second half it is the battle's own ban alone that can
    // stop the taps.
    Encounters->SetPauseState(false);
    Get<BattleData>("toll-bridge")->_disallowInput = true;
    Tap(PixelOf(Leader()));
    Tap(PixelOf(CARD));
    EXPECT_FALSE(Hand->SelectedSquad());
}

TEST_F(BattleInputManagerTest, ASquadThatFallsIsNoLongerSelectedAndTheOthersFightOnAtTheirPace) {
    TwoSquads();
    Tap(PixelOf(Leader()));
    ASSERT_TRUE(Hand->SelectedSquad());
    // The fallen leader was the whole selected squad, while the other one fights on. Time has to
    // return to 1 by itself, since no finger will give an order any more.
    Leader().Die();
    EXPECT_FALSE(Hand->SelectedSquad());
    EXPECT_EQ(Time::Scale(), 1);
}

TEST_F(BattleInputManagerTest, ABattleThatEndsUnderAFingerLeavesNothingBehind) {
    StartAtPeace("toll-bridge");
    Pull(PixelOf(LEADER_BUTTON), PixelOf(FREE_GROUND));
    ASSERT_TRUE(Hand->IsDraggingAbility());
    // The battle is won while an ability is still being aimed, and the finger lifts after that.
    // Neither the slowed time nor the drag may reach the next battle, which uses the same input
    // manager.
    Win();
    Lift();
    EXPECT_EQ(Time::Scale(), 1);
    StartAtPeace("toll-bridge");
    EXPECT_FALSE(Hand->IsDraggingAbility());
    Tap(PixelOf(Leader()));
    EXPECT_TRUE(Hand->SelectedSquad());
}

TEST_F(BattleInputManagerTest, ARobotWinsByTouchesAlone) {
    // A plain start, as the enemies have to fight here.
    Start(ParamsOf("toll-cart", {{"ravenna", 8}, {"brannoc", 8}, {"isolde", 8}}));
    int aimed = 0, dodged = 0, tries = 0;
    Hand->OnGaveActiveAbilityCommand.AddListener([&] { aimed++; });
    Tap(PixelOf("_pauseButton"));
    const float pausedAt = Encounters->BattleTime();
    Run(0.5f);
    EXPECT_EQ(Encounters->BattleTime(), pausedAt);
    Tap(PixelOf("CombatHudPanel/_closeButton"));
    Run(0.3f);
    Tap(PixelOf("_2xButton"));
    EXPECT_EQ(Time::Scale(), 2);

    // The card disappears with the HUD, which is how the loop learns that the battle is over.
    auto isFighting = [] { return Robot::Find(CARD) != nullptr; };
    for (int frames = 0; isFighting(); frames++, Step()) {
        ASSERT_LT(frames, 5000);
        const Unit* enemy = Enemies().FirstOrDefault(&Unit::IsAlive);
        // Getting out of a danger zone goes before attacking, but a squad already on its way isn't
        // sent again.
        if (const auto zones = Heroes()->GetCurrentDangerZones(); !zones.empty() && !Goal()) {
            const Unit& troll = *zones.front().Enemy;
            Tap(PixelOf(CARD));
            // The goal lies 6 from the troll, turned by 0, -25 or -50 degrees in turn, so a
            // refused spot is followed by another one.
            Tap(PixelOf(troll.Position() +
                        TurnedAboutUp(troll.Forward() * 6.f, -25.f * float(tries++ % 3))));  // somebody may stand there
            // Counts only if the tap gave a goal that the squad itself takes for a way out of
            // danger.
            dodged += Goal() && Goal()->IsMovingOutOfDangerZones();
        } else if (enemy && Leader().CanExecuteActiveAbility())
            Drag(PixelOf(LEADER_BUTTON), PixelOf(*enemy));
    }
    EXPECT_TRUE(Outcome(Finish()).starts_with("won")) << Outcome(Result());
    EXPECT_GT(aimed, 0);
    EXPECT_GT(dodged, 0);
    // No blow of this ability may have landed on anybody, which shows that the dodging worked.
    for (const BattleEventLogItem& event : Encounters->BattleEventLog().Log)
        EXPECT_FALSE(event.EventType == BattleEventType::Damage && event.AbilityName == "timber");
}
