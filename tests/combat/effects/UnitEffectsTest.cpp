/*
 * Follows what effects do to a unit beyond the bare amount: the numbers shown, the trackers,
 * threat, buffs that forbid death, dying, resurrection and changes of form. Blows and buffs go
 * from Ally to whatever Foe points at when they are given, so a test picks another target by
 * assigning Foe anew.
 */
#include "battle/encounters/EncounterManager.h"
#include "combat/ai/ThreatTable.h"
#include "engine/render/Particles.h"
#include "model/units/UnitDataTracker.h"
#include "tests/combat/effects/EffectsTest.h"

using UnitEffectsTest = EffectsTest;
static constexpr StatType HP = StatType::HitPoints;

// The heal shows 40 though the foe is at full health, and the blow shows all of its 1200. Only the
// trackers split that into 1000 taken and 200 too much. The last blow meets a dead unit and shows
// nothing.
TEST_F(UnitEffectsTest, NumbersShowTheAmountAndTheTrackersWhatCameOfIt) {
    Hit(40);
    Hit(-1200);
    Hit(-50);
    EXPECT_EQ(Shown, "40;-1200;");
    EXPECT_EQ(Foe->DataTracker->GetDamageAmountRecieved(HP), 1000);
    EXPECT_EQ(Foe->DataTracker->GetOverDamageAmountRecieved(HP), 200);
    EXPECT_EQ(Ally->DataTracker->GetDamageAmountDealt(HP), 1200);
}

TEST_F(UnitEffectsTest, WhatTheSummonedDoAndSufferCountsForTheirSummoners) {
    Unit *witch = Dummy(true), *king = Dummy(false);
    Ally->SummonedBy = witch;
    Foe->SummonedBy = king;
    Hit(-30);
    EXPECT_EQ(witch->DataTracker->GetDamageAmountDealt(HP, true), 30);
    EXPECT_EQ(king->DataTracker->GetDamageAmountRecieved(HP, true), 30);
    EXPECT_EQ(Ally->DataTracker->GetDamageAmountDealt(HP), 0);
    // The encounter director is no summoner in this sense, so the damage stays with the unit that
    // dealt it.
    Ally->SummonedBy = Encounters->EncounterDirector();
    Hit(-5);
    EXPECT_EQ(Ally->DataTracker->GetDamageAmountDealt(HP, false), 5);
}

TEST_F(UnitEffectsTest, AFixedThreatTakesThePlaceOfTheCalculatedAndOnlyAngersOpponents) {
    const std::string FIXED = R"("_calculationType": "FixedAmount", "_effectValue": -50, "_threatOverride": 7)";
    Apply(FIXED);
    EXPECT_EQ(Foe->ThreatTable->GetThreat(Ally), 7);
    Hit(-50);
    EXPECT_EQ(Foe->ThreatTable->GetThreat(Ally), 7 + ThreatTable::CalculateThreatAmount(*Ally, -50));
    Foe = Dummy(true);
    Apply(FIXED);
    EXPECT_EQ(Foe->ThreatTable->GetThreat(Ally), 0);
}

// The blow leaves 1 hit point and sets off both buffs, each healing 10, which makes 21. Both are
// used up by it, so the second blow kills.
TEST_F(UnitEffectsTest, EveryBuffThatForbidsDeathIsTriggeredByOneBlow) {
    const std::string SAVES = R"("_immunities": [{"_immunityType": "Death"}], "_triggerType": "ImmunityActivated",
        "_consumeOnTrigger": true, "_triggerEffects": [{"_calculationType": "FixedAmount", "_effectValue": 10}])";
    Give(NewBuff("first", SAVES));
    Give(NewBuff("second", SAVES));
    Hit(-5000);
    EXPECT_EQ(Health(Foe), 21);
    Hit(-5000);
    EXPECT_EQ(Foe->DataTracker->NumDeaths, 1);
}

TEST_F(UnitEffectsTest, AUnitBeginsWithItsBuffsAndCastsItsLastAbilityBeforeItDies) {
    Foe = Dummy(false, "dummy-bomb");
    EXPECT_EQ(BuffsOf(Foe), "mark");
    Run(0.5f);
    EXPECT_EQ(Encounters->GetCurrentEncounterParameter("breathed"), 1);
    // The blow takes the buffs at once, but the death is counted only after last-gasp has run its
    // 0.3 seconds.
    Hit(-5000);
    EXPECT_TRUE(Foe->IsCompletingDeathAbility());
    EXPECT_EQ(BuffsOf(Foe), "");
    ASSERT_TRUE(RunUntil([&] { return Foe->DataTracker->NumDeaths == 1; }, 3));
    EXPECT_EQ(Encounters->GetCurrentEncounterParameter("gasped"), 1);
}

// Resurrection fails on the living. On the dead it leaves 1 hit point, which the heal of 100 makes
// 101, and it also calls off the removal of the corpse.
TEST_F(UnitEffectsTest, TheDeadTakeNothingUntilTheyAreCalledBackAndCanDieAgain) {
    const std::string RESURRECT = R"("_effectType": "Resurrect")", FORM = R"("_effectType": "FormChange", "_unitForm": "toad")";
    EXPECT_FALSE(Apply(RESURRECT));
    Hit(-5000);
    Hit(100);
    Give(*Get<BuffData>("mark"));
    Apply(FORM);
    EXPECT_EQ(std::tuple(Health(Foe), BuffsOf(Foe), Foe->UnitForm), std::tuple(0, "", ""));
    EXPECT_TRUE(Apply(RESURRECT));
    Hit(100);
    Apply(FORM);
    Run(6);  // longer than a corpse lies
    EXPECT_EQ(std::tuple(Health(Foe), Foe->UnitForm, Foe->IsDestroyed()), std::tuple(101, "toad", false));
    Hit(-5000);
    EXPECT_EQ(std::pair(Foe->DataTracker->NumDeaths, Foe->DataTracker->NumResurrects), std::pair(2, 1));
}

TEST_F(UnitEffectsTest, AFigureShowsTheFormThatItIsIn) {
    Foe = Enemy("hollow-king", {3, 0, 0});
    // Particles below the unit's object tell the forms apart, so a new form must also clear away
    // what the last one showed.
    auto burns = [&] { return Foe->Owner().GetInChildren<Particles>() != nullptr; };
    EXPECT_FALSE(burns());
    Apply(R"("_effectType": "FormChange", "_unitForm": "hollow")");
    EXPECT_TRUE(burns());
    Apply(R"("_effectType": "FormChange", "_unitForm": "crowned")");
    EXPECT_FALSE(burns());
}
