/*
 * Checks the text shown for stat modifiers, long and short. Globals and class are built in place,
 * so no game data is loaded. The three dividers differ from one another, so a percentage reveals
 * which of them was used.
 */
#include "model/stats/StatTypeUtility.h"
#include "model/characters/CharacterClassData.h"
#include "model/globals/CombatGlobalsData.h"
#include "model/stats/StatModifier.h"
#include "tests/Test.h"

TEST(StatTypeUtilityTest, ModifiersAsText) {
    using enum StatModifierType;
    CombatGlobalsData globals;
    globals._damageReceiveDivider = 200;
    globals._damageTypeRatingDivider = 100;
    globals._castSpeedDivider = 50;
    CharacterClassData characterClass;
    characterClass._classSpecialStat = StatType::CritChanceRating;
    // Multiplicative values show their distance from 1, and 12.5 percent appears as 12. Additive
    // ratings are divided first: 10 / 200 is 5%, 25 / 50 is 50%. The received-damage row turns -10
    // into 10% without a sign. PierceRating falls back on its enum name in the long form, and
    // ClassSpecial is named after the stat the class declares.
    struct {
        StatModifier modifier;
        const char *text, *shortText;
    } table[] = {
        {{StatType::PhysicalPower, Multiplicative, 1.125f}, "+12% Attack", "+12% ATK"},
        {{StatType::MagicalDefense, Multiplicative, 0.8f}, "+20% Defense", "+20% DEF"},
        {{StatType::MeleeDamageMultiplierRating, Additive, 10}, "+5% Melee Damage", "+5% MLE DMG"},
        {{StatType::CastDamageRecieveMultiplierRating, Additive, -10}, "10% Cast DMG DEF", "10% CAST RES"},
        {{StatType::SkillSpeed, Additive, 25}, "+50% Skill Speed", "+50% SKILL SPD"},
        {{StatType::HitPoints, Additive, -1234.4f}, "-1,234 Hit Points", "-1,234 HP"},
        {{StatType::PierceRating, Additive, 3}, "+3 PierceRating", "+3 PRC"},
        {{StatType::ClassSpecial, Additive, 5}, "+5 Crit Rating", "+5 CRT RT"},
    };
    for (auto& row : table) {
        EXPECT_EQ(StatTypeUtility::GetStatModifierDisplayString(&row.modifier, &globals, false, &characterClass), row.text);
        EXPECT_EQ(StatTypeUtility::GetStatModifierDisplayString(&row.modifier, &globals, true, &characterClass), row.shortText);
    }
    EXPECT_EQ(StatTypeUtility::GetStatModifierDisplayString(nullptr, &globals, false), "");
    // The flag changes the wording: here the physical kind is spelled out, where the short texts
    // above say only ATK.
    EXPECT_EQ(StatTypeUtility::GetStatShorthand(StatType::PhysicalPower, false), "PATK");
    EXPECT_THROW(StatTypeUtility::GetStatShorthand(StatType::DamageRecievedRating, true), std::logic_error);
    // Starts at 0 to prove that the divider is written even when the stat is no percentage; 1
    // leaves a value unchanged when dividing.
    float divider = 0;
    EXPECT_FALSE(StatTypeUtility::DisplayPercent(StatType::PhysicalAttackMultiplier, &globals, &divider));
    EXPECT_EQ(divider, 1);
}
