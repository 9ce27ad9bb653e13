/*
 * Checks the rules for mods, the stones a character wears on a board: which stat modifiers one
 * gives, which free one fits a slot best, what its next tier is and how the range of a roll is
 * shown. Each test gets a fresh fixture that hands the records of WORLD to RulesTest, so ids such
 * as star3 in the tests must match that text. The expected values are worked out from the small
 * numbers there, so changing or reordering its entries changes what the tests must expect.
 */
#include "model/characters/ModsUtility.h"
#include "model/account/UserAccount.h"
#include "model/characters/Character.h"
#include "model/characters/CharacterUtils.h"
#include "model/characters/ModGlobalsData.h"
#include "model/characters/ModInventory.h"
#include "model/globals/CombatGlobalsData.h"
#include "tests/model/RulesTest.h"

// A mod stores a roll as a position in these lists: 0 under MagicalPower is the additive 5, 1 is
// the multiplicative 1.5. Tier 4 has a circle and two stars, so that a choice by shape can be told
// from a choice by tier or by order.
static const char* const WORLD = R"([
    {"CombatGlobalsData": "combat", "_critPowerDivider": 1000},
    {"ModGlobalsData": "mods", "_modBoardLevelUpCosts": [{"_amount": 1}, {"_amount": 2}, {"_amount": 3}],
     "_substatList": {"MagicalPower": [{"_statModifier": {"StatType": "MagicalPower", "Value": 5}},
                                       {"_statModifier": {"StatType": "MagicalPower", "ModifierType": "Multiplicative", "Value": 1.5}}],
                      "PhysicalDefense": [{"_statModifier": {"StatType": "PhysicalDefense", "Value": 7}}],
                      "HealPower": [{"_statModifier": {"StatType": "HealPower", "Value": 9}}]}},
    {"ModData": "star3", "_modShape": "Star", "_tier": 3,
     "_primaryStatModifiers": {"PhysicalPower": [{"_statModifier": {"StatType": "PhysicalPower", "Value": 10}},
                                                 {"_statModifier": {"StatType": "PhysicalPower", "Value": 20}}]}},
    {"ModData": "circle4", "_modShape": "Circle", "_tier": 4},
    {"ModData": "star4", "_modShape": "Star", "_tier": 4},
    {"ModData": "brightStar4", "_modShape": "Star", "_tier": 4}
])";

struct ModsUtilityTest : RulesTest {
    ModsUtilityTest()
        : RulesTest(WORLD) {}
    static Shared<Mod> Stone(int id, const char* kind, const char* wearer = "") {
        auto mod = std::make_shared<Mod>();
        mod->ModId = id;
        mod->ModDataId = kind;
        mod->CharacterEquipped = wearer;
        return mod;
    }
    // Each value becomes one possible roll of the same stat and type. The combat record goes along
    // because its divider turns crit damage ratings into percentages.
    std::string Range(StatType stat, StatModifierType type, std::vector<float> values, bool formatText = false) {
        StatModifierWeightedList list;
        for (float value : values)
            list.List.emplace_back()._statModifier = StatModifier(stat, type, value);
        return ModsUtility::BuildMinMaxString(list, Get<CombatGlobalsData>("combat"), formatText);
    }
};

TEST_F(ModsUtilityTest, SubstatsOfPowerAndDefenceCountTwice) {
    // Writes the modifiers in the order they come back, so the comparisons below fix that order
    // too.
    auto modifiers = [&](int primary, StatTypeIntDictionary subStats) {
        Mod mod;
        mod.ModDataId = "star3";
        mod.PrimaryStatModifierIndex = primary;
        mod.SubStats = std::move(subStats);
        std::string text;
        for (const StatModifier& modifier : ModsUtility::GetStatModifiers(&mod, manager))
            text += Format("{0} {1}{2}, ", *NamesOf(modifier.StatType).NameOf(int(modifier.StatType)),
                           modifier.ModifierType == StatModifierType::Additive ? "+" : "x", modifier.Value);
        return text;
    };
    EXPECT_EQ(modifiers(1, {}), "PhysicalPower +20, ") << "the primary one counts once";
    // Index -1 picks no primary modifier. Position 1 of MagicalPower is x1.5 and goes to physical
    // and magical power alike; position 0 of PhysicalDefense gives both defences +7.
    EXPECT_EQ(modifiers(-1, {{StatType::MagicalPower, 1}, {StatType::PhysicalDefense, 0}}),
              "PhysicalPower x1.5, MagicalPower x1.5, MagicalDefense +7, PhysicalDefense +7, ");
    // Positions past the end are skipped: both the primary list and the MagicalPower list have two
    // entries, so 2 finds nothing. LeechRating has no list at all.
    EXPECT_EQ(modifiers(2, {{StatType::HealPower, 0}, {StatType::MagicalPower, 2}, {StatType::LeechRating, 0}}),
              "HealPower +9, ");
    Mod unknown;
    EXPECT_TRUE(ModsUtility::GetStatModifiers(&unknown, manager).empty());
    EXPECT_TRUE(ModsUtility::GetStatModifiers(nullptr, manager).empty());
}

TEST_F(ModsUtilityTest, BestFreeStone) {
    UserAccount account;
    auto& mods = account.Mods.Edit().AllMods;
    // Number 1 is worn by anna, 2 has no record, and 5 has the higher tier but the wrong shape.
    // Stars 3 and 4 are equal, and the earlier one wins.
    mods = {Stone(1, "star4", "anna"), Stone(2, "lost"), Stone(3, "star3"), Stone(4, "star3"), Stone(5, "circle4")};
    EXPECT_EQ(ModsUtility::GetBestModForSlot(account, ModShape::Star), mods[2]);
    // Both new stones are free stars of tier 4, so they beat tier 3, and again the earlier one is
    // taken.
    mods.push_back(Stone(6, "star4"));
    mods.push_back(Stone(7, "brightStar4"));
    EXPECT_EQ(ModsUtility::GetBestModForSlot(account, ModShape::Star), mods[5]);
    EXPECT_EQ(ModsUtility::GetBestModForSlot(account, ModShape::Diamond), nullptr);
}

TEST_F(ModsUtilityTest, NextTierAndBoardLevels) {
    // The shape has to stay the same: circle4 comes before star4 in WORLD and is still passed
    // over.
    EXPECT_EQ(ModsUtility::GetNextTierMod(Get<ModData>("star3")), Get<ModData>("star4"));
    EXPECT_EQ(ModsUtility::GetNextTierMod(Get<ModData>("star4")), nullptr);
    // Three costs are listed, so level 3 still has one and level 4 is past the end.
    EXPECT_TRUE(ModsUtility::CanLevelUpBoard(3, Get<ModGlobalsData>("mods")));
    EXPECT_FALSE(ModsUtility::CanLevelUpBoard(4, Get<ModGlobalsData>("mods")));
}

TEST_F(ModsUtilityTest, StonesOnTheCurrentBoard) {
    ModInventory inventory;
    inventory.AllMods = {Stone(2, "star3"), Stone(9, "star3"), Stone(4, "star3")};
    Character anna;
    auto worn = [&](const char* board) {
        anna.CurrentModBoard = board;
        std::vector<int> ids;
        for (auto& mod : CharacterUtils::GetEquippedMods(&anna, inventory))
            ids.push_back(mod->ModId);
        return ids;
    };
    EXPECT_EQ(worn(""), std::vector<int>());
    // The ids come back in the order of the board, not in that of the inventory, which is 2, 9, 4.
    // The inventory holds no mod 0 or 7, so those are dropped.
    anna.ModBoards["first"].EquippedMods = {4, 0, 7, 2};
    anna.ModBoards["second"].EquippedMods = {9};
    EXPECT_EQ(worn(""), (std::vector{4, 2}));
    EXPECT_EQ(worn("second"), std::vector{9});
    EXPECT_EQ(worn("third"), std::vector<int>());
}

TEST_F(ModsUtilityTest, RangeOfARoll) {
    using enum StatModifierType;
    // The lowest and highest values count, whatever their order in the list. Equal values or an
    // empty list have no range to show and give no text.
    EXPECT_EQ(Range(StatType::HealPower, Additive, {12, 5, 30.5}), "5 - 30.5");
    EXPECT_EQ(Range(StatType::HealPower, Additive, {12, 5}, true), " <size=70%>(5 - 12)</size>");
    EXPECT_EQ(Range(StatType::HealPower, Additive, {5, 5}), "");
    EXPECT_EQ(Range(StatType::HealPower, Additive, {}), "");
    // A factor is shown as its distance from 1 in percent: 1.05 and 1.2 give 5 and 20. Below 1 the
    // sign is dropped and the ends change places, so 0.8 and 0.95 read the same.
    EXPECT_EQ(Range(StatType::HealPower, Multiplicative, {1.05f, 1.2f}), "5 - 20%");
    EXPECT_EQ(Range(StatType::HealPower, Multiplicative, {0.8f, 0.95f}, true), " <size=70%>(5 - 20%)</size>");
    // The rating is divided by 1000 and shown in percent, so 50 is 5%. Below, 25 gives 2.5 and 75
    // gives 7.5, which round to 2 and 8.
    EXPECT_EQ(Range(StatType::CritDamageRating, Additive, {50, 100}), "5 - 10%");
    EXPECT_EQ(Range(StatType::CritDamageRating, Additive, {25, 75}), "2 - 8%") << "halves go to the even number";
}
