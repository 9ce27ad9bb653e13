/*
 * Checks the life of a buff from being given to its end: stacking, ticking, shields, immunities,
 * triggers and removal. Each buff is written as JSON fields, given to Foe and judged by health,
 * stats, the list of buffs left and the texts shown. Foe starts with 1000 hit points and a move
 * speed of 280, from which the expected numbers follow. Time moves only by Step and Run, so step
 * lengths decide which ticks fall where.
 */
#include "combat/movement/ReviveState.h"
#include "combat/movement/UnitStateMachine.h"
#include "model/battle/RandomManager.h"
#include "tests/combat/effects/EffectsTest.h"

using BuffSimulationTest = EffectsTest;

/// One list of a buff's effects, with a single fixed change in it.
static std::string Fixed(const std::string& list, int amount, const std::string& stat = "HitPoints") {
    // Makes a named JSON field without outer braces, so that several can be joined by commas. For
    // "_startEffects" and -1 it is a list with one FixedAmount effect of -1 on HitPoints.
    return "\"" + list + R"(": [{"_calculationType": "FixedAmount", "_statType": ")" + stat + R"(", "_effectValue": )" +
           std::to_string(amount) + "}]";
}
static const std::string SLOWS =
    R"("_statModifiers": [{"StatType": "MoveSpeed", "ModifierType": "Multiplicative", "Value": 0.75}])";

TEST_F(BuffSimulationTest, StacksRestartItAndDuplicatesStandAlone) {
    const BuffData& stacking =
        NewBuff("stacking", R"("_stackLimit": 3, "_duration": 1, )" + SLOWS + "," + Fixed("_startEffects", -1));
    // The limit of 3 makes the fourth gift void: it costs no health, hence 997, and does not
    // restart the clock. The third came at 1 second and the loop ends at 2, just the duration; a
    // buff ends only when that is exceeded.
    for (int i = 0; i < 4; i++) {
        Give(stacking);
        Step(0.5f);
    }
    ASSERT_EQ(BuffsOf(Foe), "stacking");  // at exactly its duration
    EXPECT_EQ(Foe->Buffs->Buffs()[0]->StackCount(), 3);
    EXPECT_EQ(Health(Foe), 997);
    // Three stacks slow no more than one: 280 times 0.75.
    EXPECT_EQ(Foe->MoveSpeed(), 210);
    Step();
    EXPECT_EQ(BuffsOf(Foe), "");
    EXPECT_EQ(Foe->Stats.Max(StatType::MoveSpeed), 280);

    const BuffData& twice = NewBuff("twice", R"("_allowDuplicates": true, "_stackLimit": 2, )" + SLOWS);
    for (int i = 0; i < 3; i++)
        Give(twice);
    EXPECT_EQ(BuffsOf(Foe), "twice twice");
    // Two separate buffs add their cuts of 70 each; multiplied they would leave 157.5.
    EXPECT_EQ(Foe->MoveSpeed(), 140);
}

TEST_F(BuffSimulationTest, AStatIsWhatItWasOnceTheBuffHasGone) {
    Give(NewBuff("slow", R"("_duration": 1, )" + SLOWS));
    Give(NewBuff("exposed", R"("_duration": 1, "_statModifiers": [{"StatType": "DamageRecievedRating", "Value": 30}])"));
    Run(1.5f);
    EXPECT_EQ(Foe->MoveSpeed(), 280);
    EXPECT_EQ(Foe->Stats.Current(StatType::DamageRecievedRating), 100);
}

TEST_F(BuffSimulationTest, ItTicksAtOnceAndThenWhenMoreThanItsRateHasPassed) {
    Give(NewBuff("rot", R"("_duration": 5, "_tickRate": 1, )" + Fixed("_tickEffects", -1) + "," + Fixed("_endEffects", -100)));
    // At 1.5 exactly one second has passed since the first tick, which is not more than the rate,
    // so the next waits until 2. Four ticks leave 996, and the end effects come one step after the
    // full duration.
    Run(5, 0.5f);  // at 0.5, 2, 3.5 and 5
    EXPECT_EQ(Health(Foe), 996);
    Step(0.5f);
    EXPECT_EQ(Health(Foe), 896);
}

TEST_F(BuffSimulationTest, ShieldsAreUsedInOrderAndTheHitThatEmptiesThemTakesAllBuffs) {
    Give(NewBuff("thin", Fixed("_startEffects", 20, "ShieldPoints")));
    Give(NewBuff("thick", Fixed("_startEffects", 50, "ShieldPoints")));
    Give(*Get<BuffData>("mark"));
    Give(*Get<BuffData>("brand"));
    // Takes all 20 of the thin shield, which goes, and 10 of the thick one, leaving 40.
    Hit(-30);
    EXPECT_EQ(BuffsOf(Foe), "thick mark brand");
    EXPECT_EQ(Foe->Buffs->Buffs()[0]->ShieldPoints(), 40);
    // The last 40 are used up and 20 reach the health. The mark goes with the shield, while the
    // brand stays. A hit that is wholly absorbed shows as a block, the other only as what came
    // through.
    Hit(-60);
    EXPECT_EQ(BuffsOf(Foe), "brand");
    EXPECT_EQ(Health(Foe), 980);
    EXPECT_EQ(Shown, "block;-20;");

    Give(NewBuff("brief", R"("_duration": 1, )" + Fixed("_startEffects", 100, "ShieldPoints")));
    Give(NewBuff("lasting", Fixed("_startEffects", 5, "ShieldPoints")));
    Hit(-30);
    // When the brief shield expires it takes along only its own unused 70, not the 5 of the
    // lasting one.
    Run(1.5f);
    EXPECT_EQ(Shield(Foe), 5);
}

TEST_F(BuffSimulationTest, ABuffEndsOnceWhateverItsOwnEffectsDo) {
    const std::string CLEANSE = R"([{"_effectType": "Cleanse"}])";
    // The cleanse removes the buff while its start effects are still being applied, so the ban on
    // moving must not be left behind.
    Give(NewBuff("suicidal", R"("_preventUnitCapabilities": ["Move"], "_startEffects": )" + CLEANSE));
    EXPECT_EQ(BuffsOf(Foe), "");
    EXPECT_TRUE(Foe->HasCapability(UnitCapability::Move));

    Give(NewBuff("consumed", R"("_consumeOnTrigger": true, )" + Fixed("_startEffects", -1) + "," + Fixed("_endEffects", -2)));
    // 1 at the start and 2 at the end; a second end would give 995.
    EXPECT_EQ(Health(Foe), 997);

    Give(NewBuff("purging", R"("_duration": 1, "_endEffects": )" + CLEANSE));
    Give(NewBuff("purged", R"("_duration": 1, )" + Fixed("_endEffects", -10)));
    // Both run out together and the first cleanses the second, whose 10 may still be taken only
    // once.
    Run(1.5f);
    EXPECT_EQ(Health(Foe), 987);

    int removals = 0;
    Foe->Buffs->OnBuffRemoved.AddListener(this, [&](std::shared_ptr<Buff>) { removals++; });
    // The end effect kills the bearer in the middle of the removal, and still just one removal is
    // announced.
    Give(NewBuff("doom", R"("_duration": 1, )" + Fixed("_endEffects", -5000)));
    Run(1.5f);
    EXPECT_FALSE(Foe->IsAlive());
    EXPECT_EQ(removals, 1);
}

TEST_F(BuffSimulationTest, TwoThatStrikeBackAnswerEachOtherOnce) {
    const BuffData& thorns = NewBuff("thorns", R"("_triggerType": "OnBlockActivated", "_triggerEffectsTargetTriggerSource": true,
        "_triggerEffects": [{"_effectValue": -1}])");
    for (Unit* unit : {Ally, Foe}) {
        Set(unit, {{StatType::BlockChanceRating, 100}, {StatType::PhysicalPower, 10}});
        unit->ReceiveBuffEffect(thorns, {.Source = unit, .Target = unit});
    }
    // With a power of 10 the blow takes 100. Foe's thorns answer with 10, Ally's thorns answer
    // that with another 10, and there it stops: 990 and 890.
    Apply(R"("_effectValue": -10)");
    EXPECT_EQ(Health(Ally), 990);
    EXPECT_EQ(Health(Foe), 890);
}

TEST_F(BuffSimulationTest, ImmunitiesRefuseWhatTheyNameAndSaySoOnEnemies) {
    Give(NewBuff("firm", R"("_immunities": [{"_statType": "MoveSpeed"}, {"_immunityType": "Tags", "_tag": "MARKED"},
        {"_immunityType": "Flinch"}, {"_immunityType": "UnitCapability", "_unitCapability": "Render"},
        {"_immunityType": "StatAddition", "_statTypeAdd": "HitPoints"}])"));
    Give(NewBuff("slow", SLOWS));
    Give(*Get<BuffData>("mark"));
    // Refused like the two before it, but being hidden it shows no text, hence only two plain
    // "immune" entries.
    Give(NewBuff("unseen", R"("_hiddenOnUI": true, "_preventUnitCapabilities": ["Render"])"));
    Give(NewBuff("forced", R"("_bypassImmunityChecks": true, "_tags": ["marked"])"));
    EXPECT_EQ(BuffsOf(Foe), "firm forced");
    Apply(R"("_calculationType": "FixedAmount", "_statType": "MoveSpeed", "_effectValue": -5)");
    EXPECT_FALSE(Apply(R"("_effectType": "Flinch")"));
    Hit(-10);
    // The healing is refused without a text. The hit before it passed, since this immunity covers
    // additions only.
    Hit(10);
    EXPECT_EQ(Health(Foe), 990);
    EXPECT_EQ(Shown, "immune ;immune ;immune MoveSpeed DOWN;immune FLINCH;-10;");
}

TEST_F(BuffSimulationTest, AnImmunityMayBeUsedUpAndWhoCannotBeInterruptedIsNotStunned) {
    const BuffData& stun = NewBuff("stun", R"("_tags": ["sTuN"])");
    Give(NewBuff("charm", R"("_immunities": [{"_immunityType": "Tags", "_tag": "stun"}], "_triggerType": "ImmunityActivated",
        "_consumeOnTrigger": true, )" +
                              Fixed("_triggerEffects", -1)));
    // The charm refuses the stun, is triggered by that, costs 1 health and is used up, so neither
    // buff is left.
    Give(stun);
    EXPECT_EQ(BuffsOf(Foe), "");
    EXPECT_EQ(Health(Foe), 999);
    // A unit that is reviving cannot be interrupted, so the stun has no hold until that state is
    // over.
    Foe->StateMachine->ChangeState<ReviveState>();
    Give(stun);
    EXPECT_FALSE(Foe->Buffs->IsStunned());
    Run(2);
    Give(stun);
    EXPECT_TRUE(Foe->Buffs->IsStunned());
}

TEST_F(BuffSimulationTest, WhatABuffForbidsEndsWithTheLastThatForbidsIt) {
    Give(NewBuff("short",
                 R"("_duration": 1, "_tags": ["Taunted", "fire"], "_preventUnitCapabilities": ["Move", "CastTaggedAbilities"])"));
    Give(NewBuff("long", R"("_preventUnitCapabilities": ["Move"])"));
    std::vector<Unit*> taunters;
    Foe->Buffs->GetTauntedTargetsList(taunters);
    EXPECT_EQ(taunters, std::vector{Ally});
    EXPECT_TRUE(Foe->Buffs->IsTaunted());
    // Tags are forbidden through CastTaggedAbilities, which takes them from the buff's own list.
    EXPECT_EQ(Foe->Buffs->PreventedAbilityTags, (std::vector<std::string>{"Taunted", "fire"}));
    Run(1.5f);
    EXPECT_FALSE(Foe->Buffs->IsTaunted());
    EXPECT_TRUE(Foe->Buffs->PreventedAbilityTags.empty());
    // Both buffs forbade moving; the one that is left keeps the ban in force.
    EXPECT_EQ(Foe->Buffs->PreventedCapabilities, std::vector{UnitCapability::Move});
}

TEST_F(BuffSimulationTest, TheDeathOfItsSourceTriggersIt) {
    const std::string BOND = R"("_triggerType": "OnSourceDeath", )" + Fixed("_triggerEffects", -10);
    Give(NewBuff("snaps", BOND + R"(, "_consumeOnTrigger": true)"));
    Give(NewBuff("stays", BOND));
    Foe->ReceiveBuffEffect(NewBuff("other", BOND), {.Source = Dummy(true), .Target = Foe});
    // Only the two that came from Ally react, each for 10, and only the first is consumed. The
    // third has another source, who lives.
    Ally->Die();
    EXPECT_EQ(BuffsOf(Foe), "stays other");
    EXPECT_EQ(Health(Foe), 980);
}

TEST_F(BuffSimulationTest, ADebuffLandsUpToTheDrawThatBaseAndRatingsAllow) {
    Rules->_debuffResistanceBaseValue = 50;
    RandomManager draws;
    draws.Initialize(7);
    // Foretells the battle's draw with a second generator, which works only while both start from
    // the same seed.
    const int draw = draws.Next(RandomType::Combat, 0, 100);
    Set(Ally, {{StatType::DebuffPowerRating, 60}});
    for (int lack : {1, 0}) {
        // The chance is base 50 plus power 60 less the resistance, here the draw less the lack.
        // One short is resisted, an equal one lands. The mark needs no draw, so one is counted for
        // the two buffs.
        Set(Foe, {{StatType::DebuffResistRating, 110 - draw + lack}});
        EXPECT_EQ(CountDraws([&] { EXPECT_TRUE(Apply(R"("_effectType": "Buff", "_buffs": ["mark", "curse"])")); }), 1);
        EXPECT_EQ(BuffsOf(Foe), lack ? "mark" : "mark curse");
    }
    EXPECT_EQ(Shown, "resist;");
}

TEST_F(BuffSimulationTest, AnAbilitysLevelSetsWhatItsBuffsModify) {
    EffectContext context = Context();
    context.SourceAbility = NewAbility("");
    // Replaces the 0.75 of the buff itself: 280 times 0.5 is 140.
    context.SourceAbility->BuffStatModifierOverride = 0.5f;
    Foe->ReceiveBuffEffect(NewBuff("slow", SLOWS), context);
    EXPECT_EQ(Foe->MoveSpeed(), 140);
}
