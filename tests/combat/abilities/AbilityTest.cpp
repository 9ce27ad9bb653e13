/*
 * Builds Ability objects from small records made in place and checks what they derive from them:
 * values and record by level, the sides they target, their range and their cooldown. No scene or
 * caster is needed. The records are handed over by pointer and have to outlive the abilities.
 */
#include "combat/abilities/Ability.h"
#include "model/abilities/UnlockableAbility.h"
#include "tests/Test.h"

TEST(Ability, TakesItsValuesAndItsRecordFromItsLevel) {
    AbilityData base, better;
    base._aiAbilityPriority = AIAbilityPriority::Low;
    UnlockableAbilityWrapper entry;
    entry._ability = &base;
    entry._levelData.resize(2);
    entry._levelData[0]._statValueDelta = 1.5f;
    entry._levelData[0]._percentChanceDelta = 0.25f;
    entry._levelData[0]._buffStatModifierOverride = 7;
    entry._levelData[1]._overrideAbility = &better;
    // Level 0 is the ability as learned, and level n reads _levelData[n - 1]. Levels don't add up:
    // level 2 takes the untouched 1, 0 and 0 of its own entry, not the 1.5 of level 1, but brings
    // the other record. Level 3 has no entry and throws.
    auto values = [&](int level) {
        const Ability ability(entry, true, 1, true, level);
        return std::tuple(ability.AbilityLevelEffectValueDelta, ability.AbilityPercentChanceDelta,
                          ability.BuffStatModifierOverride, ability.Data(), ability.IsBasicSkill);
    };
    EXPECT_EQ(values(0), std::tuple(1.f, 0.f, 0.f, &base, true));
    EXPECT_EQ(values(1), std::tuple(1.5f, 0.25f, 7.f, &base, true));
    EXPECT_EQ(values(2), std::tuple(1.f, 0.f, 0.f, &better, true));
    EXPECT_THROW(values(3), std::out_of_range);

    ActiveAbilityDataEntry active;
    active._ability = &base;
    active._squadManaPoolCost = 4;
    const Ability leaders(active, true, 1, 0);
    EXPECT_EQ(leaders.SquadManaCost, 4);
    EXPECT_FALSE(leaders.IsBasicSkill);
}

TEST(Ability, KnowsItsSidesFromItsFirstAffiliationFilter) {
    using enum TargetAffiliation;
    const struct {
        TargetAffiliation Side;
        bool Inverted, IsPlayers;
        std::tuple<bool, bool, bool> AlliesEnemiesSquad;
    } cases[] = {{Enemy, false, true, {false, true, false}},
                 {Enemy, true, true, {true, false, false}},
                 {Ally, true, true, {true, true, false}},
                 {AllyNotSelf, false, false, {true, false, false}},
                 {SquadmateAlly, false, true, {true, false, true}},
                 {PlayerControlled, false, true, {true, false, false}},
                 {PlayerControlled, false, false, {false, true, false}},
                 {All, false, true, {false, false, false}}};
    for (const auto& one : cases) {
        AbilityData data;
        data._targetRequirements.resize(3);
        // The first requirement keeps its default type and the third its default affiliation. So
        // the filter is found by type, not by place, and the third must not override the second.
        data._targetRequirements[1]._type = data._targetRequirements[2]._type = TargetFilter::MatchesAfiiliation;
        data._targetRequirements[1]._targetAffiliation = one.Side;
        data._targetRequirements[1]._invertSelection = one.Inverted;
        const Ability ability(&data, one.IsPlayers, 1, true);
        EXPECT_EQ(std::tuple(ability.TargetsAllies, ability.TargetsEnemies, ability.TargetsSquad), one.AlliesEnemiesSquad)
            << &one - cases;
    }
}

TEST(Ability, ReachesByItsUnitsScaleAndCoolsDownToZero) {
    AbilityData data;
    data._aimTargetRange = 3;
    data._startingCooldown = 0.3f;
    data._cooldown = 5;
    Ability ability(&data, true, 2, true);
    EXPECT_EQ(ability.AimTargetRange, 6);
    // The record changes after the ability was built, and SetScale reads it again. Infinite range
    // must not be multiplied by the scale, as infinity times 0 is not a number.
    data._infiniteRange = true;
    ability.SetScale(0);
    EXPECT_TRUE(std::isinf(ability.AimTargetRange));

    AbilityInfo& info = ability.AbilityInfo;
    EXPECT_FALSE(ability.IsAvailable());
    // 0.3 less 0.4 stops at 0 instead of going below it.
    info.UpdateCooldown(0.4f);
    EXPECT_EQ(info.CooldownRemaining, 0);
    info.TriggerCooldown();
    // A negative step lengthens the wait, 5 + 2 = 7, with no cap at the record's cooldown.
    info.UpdateCooldown(-2);
    EXPECT_EQ(info.CooldownRemaining, 7);
    // An override of 0 counts as a value: the 5 of the record is not used, and the ability is
    // ready at once.
    info.OverrideCooldownDuration = 0;
    info.TriggerCooldown();
    EXPECT_TRUE(ability.IsAvailable());
}
