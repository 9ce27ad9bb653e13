/*
 * Checks how a squad picks its leader, pays for abilities, chooses a focus and obeys orders. A
 * test musters heroes, takes the squad from the first of them, gives an order or changes the
 * battle, and runs time on before it asks for the focus. The focus may be an enemy squad or a
 * point on the ground, and its type tells whether an order is still in force.
 */
#include "combat/ai/Squad.h"
#include "battle_hud/input/BattleInputManager.h"
#include "combat/abilities/Ability.h"
#include "combat/abilities/CastingState.h"
#include "combat/ai/UnitStrategyDriver.h"
#include "combat/movement/GroundPositionFocus.h"
#include "model/units/AIStrategyData.h"
#include "services/ServiceLocator.h"
#include "tests/combat/BattleTest.h"

struct SquadTest : BattleTest {
    Squad& Muster(const std::vector<std::string>& ids, std::string_view battle = "sparring") {
        Begin(battle);
        Heroes = HeroSquad(ids, 10);
        return *Heroes[0]->Squad();
    }
    std::vector<Unit*> Heroes;
};

TEST_F(SquadTest, ANewLeaderWaitsHalfHisCooldown) {
    Squad& squad = Muster({"brannoc", "durgan"});
    EXPECT_TRUE(Heroes[0]->CanExecuteActiveAbility());
    Heroes[0]->Die();
    EXPECT_EQ(squad.ActiveAbilityUnit(), Heroes[1]);
    EXPECT_FLOAT_EQ(Heroes[1]->ActiveAbility->AbilityInfo.CooldownRemaining, 10);
    Heroes[1]->Die();
    // One check for two facts: with the last member dead the squad is not alive and has no unit
    // for the active ability.
    EXPECT_FALSE(squad.IsAlive() || squad.ActiveAbilityUnit());
    Heroes[0]->Resurrect();
    EXPECT_EQ(squad.GetLeader(), Heroes[0]);
}

TEST_F(SquadTest, InTheArenaAbilitiesCostManaAndTheLeaderIsNotReplaced) {
    Squad& squad = Muster({"brannoc", "durgan"}, "arena-bout");
    squad.InitMana(10, 2, 1);
    // A tick of 0.9 is not enough to pay for the ability, but 1.1 in all is. The long tick
    // afterwards stops at 10, and taking 15 from that stops at 0.
    squad.UpdateManaTick(0.9f);
    EXPECT_FALSE(Heroes[0]->CanExecuteActiveAbility());
    squad.UpdateManaTick(0.2f);
    EXPECT_TRUE(Heroes[0]->CanExecuteActiveAbility());
    squad.UpdateManaTick(60);
    EXPECT_EQ(squad.SquadManaFloatVal(), 10);
    squad.ModifyMana(-15);
    EXPECT_EQ(squad.SquadManaFloatVal(), 0);

    // Here the squad counts as dead although durgan lives, yet the active ability passes to him.
    Heroes[0]->Die();
    EXPECT_FALSE(squad.IsAlive());
    EXPECT_EQ(squad.ActiveAbilityUnit(), Heroes[1]);
    Heroes[0]->Destroy();  // as a rival's body is after a while
    Run(2);
    // Mana was 0 before the leader fell, so about 2 after two seconds shows that it still grows,
    // by one a second.
    EXPECT_NEAR(squad.SquadManaFloatVal(), 2, 0.1);
}

TEST_F(SquadTest, ItsOwnChoiceGivesWayToABetterOneAndAnOrderToNone) {
    // Changed before the hero is spawned, so that he starts with this priority.
    Get<AIStrategyData>("hold-the-line")->_enemyTargetingPriority = EnemyTargetingPriority::Boss;
    Squad& squad = Muster({"brannoc"});
    const Unit* first = Passive(Enemy("gnasher", {5, 0, 0}));
    Step();
    Unit* nearer = Passive(Enemy("mudslinger", {0, 0, 0}));
    Step();
    EXPECT_EQ(squad.CurrentFocus(), first->Squad());
    const Unit* boss = Passive(Enemy("mother-mire", {6, 0, 2}));
    // The boss stands farther off than the mudslinger, which could not draw the focus away;
    // priority decides, not distance.
    Step();
    EXPECT_EQ(squad.CurrentFocus(), boss->Squad());

    squad.OrderUnitsToFocusInteractable(nearer->Squad());
    Step();
    EXPECT_EQ(Heroes[0]->StrategyDriver->CurrentFocusAttackableTarget(), nearer);
    // The order lasts as long as its target. With the target dead, the lock is released and the
    // squad's own choice, the boss, returns.
    nearer->Die();
    Step();
    EXPECT_EQ(squad.CurrentFocus(), boss->Squad());
    EXPECT_FALSE(squad.LockFocus());
}

TEST_F(SquadTest, AMoveOrderEndsOnArrivalAndAHoldNever) {
    Squad& squad = Muster({"brannoc", "durgan", "corvin"});
    const Unit* enemy = Passive(Enemy("hollow-king", {6, 0, 0}, 20));
    const Vec3 place(-2, 0, -2);
    // The last argument makes it a hold: after six seconds all three are still within 1.2 of the
    // place. With false, as below, the focus goes back to the enemy squad on arrival.
    squad.OrderUnitsToMoveToPoint(place, 1.2f, true);
    Run(6);
    for (const Unit* hero : Heroes)
        EXPECT_TRUE(hero->InRange(place, 1.2f));
    EXPECT_LT(enemy->NormalizedHealthRemaining(), 1) << "the archer shoots from there";

    squad.OrderUnitsToMoveToPoint({-4, 0, 1}, 1.2f, false);
    ASSERT_TRUE(RunUntil([&] { return squad.FocusAs<Squad>(); }, 4));
    EXPECT_TRUE(Heroes[0]->InRange({-4, 0, 1}, 1.3f));
    EXPECT_TRUE(RunUntil([&] { return Heroes[1]->DistanceToTarget(*enemy) < 1.6f; }, 6));
}

TEST_F(SquadTest, AnOrderOutOfDangerMovesOnlyThoseInItAndLastsWhileItDoes) {
    Squad& squad = Muster({"brannoc", "corvin"});
    const Unit* troll = Enemy("bog-troll", {2, 0, 0}, 20);
    ASSERT_TRUE(RunUntil([&] { return troll->CastingState()->AnyRenderingTells(); }));
    // Both points are taken before the order, since the archer is later measured against where he
    // stood.
    const Vec3 archer = Heroes[1]->Position(), behind = troll->Position() + Vec3(0, 0, 2.5f);
    squad.OrderUnitsToMoveToPoint(behind, 1, false);
    ASSERT_TRUE(RunUntil([&] { return !troll->CastingState()->AnyRenderingTells(); }));
    // The order still stands when the tells have gone, and gives way to the enemy squad within two
    // seconds.
    EXPECT_TRUE(squad.FocusAs<GroundPositionFocus>());
    EXPECT_TRUE(Heroes[0]->InRange(behind, 1));
    EXPECT_LT(Heroes[1]->DistanceToPosition(archer), 0.1f);
    EXPECT_TRUE(RunUntil([&] { return squad.FocusAs<Squad>(); }, 2));
}

TEST_F(SquadTest, AutoplayKeepsAHealUntilSomebodyIsHurt) {
    Muster({"isolde"});
    Passive(Enemy("hollow-king", {4, 0, 0}));
    ServiceLocator::Get<BattleInputManager>()->Autoplay = true;
    int casts = 0;
    Referable listener;
    Heroes[0]->OnActiveAbilityExecuted.AddListener(&listener, [&](Unit*) { casts++; });
    ASSERT_TRUE(RunUntil([&] { return Heroes[0]->CanExecuteActiveAbility(); }));
    Run(2);
    EXPECT_EQ(casts, 0);
    Heroes[0]->HitPointsStat()->ApplyDelta(-50);
    Run(3);
    EXPECT_EQ(casts, 1);
}
