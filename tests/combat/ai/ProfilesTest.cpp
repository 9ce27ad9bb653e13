/*
 * Sets five heroes against a few enemies, lets the fight run by itself and checks where everybody
 * ends up. Mustering fills the hero and enemy lists; the tests then advance the battle by steps or
 * seconds and look at threat, distances and states. No orders are given in between.
 */
#include "combat/ai/ThreatTable.h"
#include "combat/movement/MoveToTargetState.h"
#include "combat/movement/UnitStateMachine.h"
#include "engine/scene/Object.h"
#include "tests/combat/BattleTest.h"
#include <set>

/// How a fight looks by the game's own profiles. Nobody falls.
struct ProfilesTest : BattleTest {
    void Muster(const std::vector<std::pair<const char*, Vec3>>& enemies) {
        Begin();
        Heroes = HeroSquad({"brannoc", "durgan", "kestra", "corvin", "isolde"});
        for (auto& [id, at] : enemies)
            Enemies.push_back(Enemy(id, at));
        for (const Unit* unit : Units->Units()) {
            // A million hit points each outlasts the few seconds that a test runs.
            unit->HitPointsStat()->SetMax(1'000'000);
            unit->HitPointsStat()->SetCurrent(1'000'000);
        }
    }
    void ExpectNobodyInsideAnother() const {
        // Each pair is met in both orders, so the limit is tried with the radius of either one.
        for (const Unit* a : Units->Units())
            for (const Unit* b : Units->Units())
                EXPECT_TRUE(a == b || !a->InRange(b->Position(), b->Radius() / 2))
                    << a->Owner().Name() << " " << b->Owner().Name();
    }
    std::vector<Unit*> Heroes, Enemies;
};

TEST_F(ProfilesTest, TheTankIsAttackedTheRangedKeepAwayAndAllComeToRest) {
    Muster({{"gnasher", {4, 0, 0}}, {"gnasher", {4, 0, 1}}, {"bonewalker", {4, 0, -1}}, {"bonewalker", {5, 0, 0}}});
    Step();
    for (const Unit* enemy : Enemies)
        EXPECT_EQ(enemy->ThreatTable->HighestThreatTarget(), Heroes[0]);
    Run(6);
    ExpectNobodyInsideAnother();
    for (const Unit* enemy : Enemies)
        for (const Unit* ranged : {Heroes[3], Heroes[4]})
            EXPECT_GT(ranged->DistanceToTarget(*enemy), 2);

    // Counts unit-frames spent walking: 90 frames by 9 units make the 810, so fewer than 40 is
    // under five in a hundred.
    int steps = 0;
    std::set<const Unit*> strikers;
    for (int frame = 0; frame < 90; frame++) {
        Step();
        for (const Unit* unit : Units->Units()) {
            steps += unit->StateMachine->Current<MoveToTargetState>() != nullptr;
            if (unit->IsExecutingAbility())
                strikers.insert(unit);
        }
    }
    EXPECT_LT(steps, 40) << "of 810";
    EXPECT_EQ(strikers.size(), 9u);
}

TEST_F(ProfilesTest, ThoseOnWhomABossAppearsStepOutOfHim) {
    Muster({{"hollow-king", {-3.6f, 0, 1}}});
    Run(5);
    ExpectNobodyInsideAnother();
}
