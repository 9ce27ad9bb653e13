/*
 * Fights up to Sexton Crake, waits for his lamp and sets one pallbearer beside him to be struck
 * down. The tests then follow what becomes of that bearer: he rises again, falls for good with the
 * sexton, or stays down once the lamp is broken. The heroes are under manual control from then on,
 * so the blows that matter come from the tests.
 */
#include "combat/abilities/HazardManager.h"
#include "combat/ai/UnitStrategyDriver.h"
#include "combat/effects/BuffSimulation.h"
#include "combat/effects/Effect.h"
#include "model/abilities/BuffData.h"
#include "tests/battle/session/FightTest.h"

/// The last of the Corpse Road, with his lamp lit.
struct SextonCrakeTest : FightTest {
    SextonCrakeTest() {
        Begin(ParamsOf("corpse-road"));
        auto isThere = [this] {
            return Enemies().FirstOrDefault([](const Unit* unit) { return unit->UnitData->_guid == "sexton-crake"; });
        };
        WinUntil(isThere);
        Sexton = isThere();
        // The wait ends after 300 frames even without a light, so a test that needs the lamp
        // asserts it first.
        for (int frames = 0; frames < 300 && !IsLit(); frames++)
            Step();
        Bearer = &Among(Enemies().Filter(&Unit::IsAlive), "pallbearer");
        Bearer->Owner().SetPosition(Sexton->Position() + Vec3(0, 0, -2));
        for (Unit* hero : Units->PlayerUnits())
            hero->StrategyDriver->ManualControlEnabled = true;  // or they'd break the lamp
        Run(0.5f);
    }
    // The lamp is known by its hazard, and any active hazard counts as the light.
    static bool IsLit() { return !ServiceLocator::Get<HazardManager>()->ActiveHazards().empty(); }
    void Run(float seconds) {
        for (; seconds > 0; seconds -= STEP)
            Step();
    }
    // AttemptDeath leaves room for an effect that keeps the unit alive, which is how the bearer
    // survives at no health.
    static void Strike(Unit& unit) {
        unit.HitPointsStat()->SetCurrent(0);
        unit.AttemptDeath();
    }

    Unit *Sexton = nullptr, *Bearer = nullptr;
};

TEST_F(SextonCrakeTest, HisDeadGetUpAgainUntilHeLiesDown) {
    ASSERT_TRUE(IsLit());
    Strike(*Bearer);
    EXPECT_TRUE(Bearer->IsAlive());
    EXPECT_FALSE(Bearer->CanBeTargeted());
    // The heap of bones lasts as long as its buff, and the extra tenth of a second carries the run
    // past its end.
    Run(Get<BuffData>("a-heap-of-bones")->_duration + 0.1f);
    EXPECT_TRUE(Bearer->CanBeTargeted());
    EXPECT_GT(Bearer->NormalizedHealthRemaining(), 0.3f);

    Strike(*Bearer);  // whether they stand or lie when he falls
    Sexton->Die();
    Run(1);
    EXPECT_TRUE(std::ranges::none_of(Enemies(), &Unit::IsAlive));
    // Everyone is dead after one second, but the battle goes on a little longer and is over only
    // after two more.
    EXPECT_FALSE(IsOver()) << "he has no last word";
    Run(2);
    EXPECT_TRUE(IsOver());
}

TEST_F(SextonCrakeTest, WhoLiesWhenHisLampBreaksStaysDown) {
    Strike(*Bearer);
    ASSERT_TRUE(Bearer->IsAlive());
    EffectData blow;
    blow._calculationType = CalculationType::FixedAmount;
    // One point more than the shield holds: a shield of 200 would take a blow of -201 and break.
    blow._effectValue = -float(Sexton->Stats.Current(StatType::ShieldPoints) + 1);
    EffectFactory::CreateEffect({.Source = Units->PlayerUnits()[0], .Target = Sexton}, blow)->Apply();
    EXPECT_FALSE(IsLit());
    EXPECT_TRUE(Sexton->Buffs->IsStunned());
    EXPECT_FALSE(Bearer->IsAlive());
    // The others still stand, so it was the broken lamp that finished the bearer and not a general
    // end of the fight.
    EXPECT_TRUE(std::ranges::any_of(Enemies(), [&](Unit* unit) { return unit != Sexton && unit->IsAlive(); }));
}
