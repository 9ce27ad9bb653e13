/*
 * Checks the rules behind the stone screens without launching the game: filtering and sorting,
 * planning batch fusions, and comparing and adding up stat lines. Add puts stones straight into a
 * bare UserAccount, where ids follow the order of adding, so the expected lists can be read off
 * the calls above them. The records come from the Catalogue fixture and are altered where a test
 * needs an extreme price.
 */
#include "characters/powerstones/BatchFusePlan.h"
#include "characters/powerstones/ModDetailsWindow.h"
#include "characters/powerstones/ModSale.h"
#include "characters/powerstones/ModsFilterSortPanel.h"
#include "characters/powerstones/ModStatLine.h"
#include "model/account/UserAccount.h"
#include "model/account/UserInventory.h"
#include "model/characters/ModGlobalsData.h"
#include "model/characters/ModInventory.h"
#include "model/data/Records.h"
#include "tests/content/GameRecords.h"
#include "tests/Test.h"

using Ids = std::vector<int>;

struct StoneRulesTest : testing::Test {
    // The reference stays valid as the list grows, because the stone lives in its own shared
    // allocation.
    Mod& Add(const std::string& kind) {
        ModInventory& inventory = Account.Mods.Edit();
        auto stone = std::make_shared<Mod>();
        stone->ModId = inventory.GetNextId();
        stone->ModDataId = kind;
        inventory.AllMods.push_back(stone);
        return *stone;
    }
    Ids Sorted(const std::optional<SavedStateSortForModInventoryClass>& state) const {
        Ids ids;
        for (const Shared<Mod>& stone : ModsFilterSortPanel::SortAllMods(state, Account))
            ids.push_back(stone->ModId);
        return ids;
    }

    GameRecords Catalogue;
    UserAccount Account;
};

TEST_F(StoneRulesTest, ListsAreFilteredAndSorted) {
    Add("river-pearl").SubStats[StatType::CritChanceRating] = 0;
    Add("rough-flint").Locked = true;
    Add("clear-quartz").CharacterEquipped = "odo";
    Add("dressed-granite").SubStats[StatType::CritDamageRating] = 1;
    Add("rough-flint");
    using enum SavedStateSortForModInventoryClass::SortModMethod;
    // With no saved state nothing is filtered, not even the worn 3 or the locked 2.
    EXPECT_EQ(Sorted({}), (Ids{3, 4, 1, 2, 5}));
    EXPECT_EQ(Sorted({{Tier, true, true}}), (Ids{4, 3, 2, 5, 1}));
    // The last flag is false, which drops the locked stone 2.
    EXPECT_EQ(Sorted({{Shape, true, false}}), (Ids{5, 4, 1, 3}));
    // Here the first flag is false, which drops the worn stone 3, and naming Square drops the
    // granite 4: the shapes given are the ones hidden.
    EXPECT_EQ(Sorted({{Newest, false, true, {ModShape::Square}}}), (Ids{5, 2, 1}));
    EXPECT_EQ(Sorted({{Tier, true, true, {}, {StatType::CritChanceRating, StatType::MagicalPower}}}), Ids{1});
}

TEST_F(StoneRulesTest, ABatchTakesNoMoreThanThereIs) {
    // At 100 dust the pearl is too dear to be fused itself, but it can still serve as food, as it
    // does for stone 3.
    Catalogue.Get<ModData>("river-pearl")->_fusionRecipe._craftItems.begin()->second = 100;
    Records().Get<ModGlobalsData>()->_softCurrencyFusionCostsPerTier._costs[0]._amount = 2'000'000'000;
    Account.CraftItems.Edit().Items["stone-dust"] = 11;
    Add("river-pearl");
    Add("rough-flint").Locked = true;
    for (int i = 0; i < 9; i++)
        Add("rough-flint");
    for (int i = 0; i < 3; i++)
        Add("knapped-flint");

    const IntIntListDictionary possible = BatchFusePlan::AllPossible(Account, 3);
    // A fusion of flint takes 4 dust and two stones as food. The 11 dust cover two of them, 8 in
    // all, and the 3 left over don't reach a third.
    ASSERT_EQ(possible.size(), 2u);
    EXPECT_EQ(possible.Get(3), (Ids{1, 4}));
    EXPECT_EQ(possible.Get(5), (Ids{6, 7}));
    const BatchFusePlan first(Account, possible, 1), both(Account, possible, 2);
    EXPECT_EQ(std::pair(first.Fusions.size(), first.ConsumedByTier.Get(1)), std::pair(size_t(1), 2));
    EXPECT_EQ(both.Materials.at(0)._amount, 8);
    // Twice 2,000,000,000 doesn't fit into an int, so the sum stops at the largest value instead
    // of turning negative.
    EXPECT_EQ(both.SoftCurrencyCost, std::numeric_limits<int>::max());

    // Creating the sale is enough to withhold stones 3 and 4, so 5 becomes the first to be fused
    // and takes 1 and 6.
    const ModSale sale({Account.Mods->GetMod(3), Account.Mods->GetMod(4)});
    EXPECT_EQ(BatchFusePlan::AllPossible(Account, 3).Get(5), (Ids{1, 6})) << "two are being sold";
}

TEST_F(StoneRulesTest, LinesAreComparedAndCombined) {
    auto times = [](float value) { return StatModifier(StatType::HitPoints, StatModifierType::Multiplicative, value); };
    auto plus = [](float value) { return StatModifier(StatType::HitPoints, StatModifierType::Additive, value); };
    // Two multipliers below 1 are reductions, where the smaller is the better one. Additive values
    // of the same size compare the usual way, and equal or differently typed ones give no verdict.
    EXPECT_EQ(ModDetailsWindow::IsBetter(times(0.9f), times(0.95f)), true);
    EXPECT_EQ(ModDetailsWindow::IsBetter(times(0.9f), times(1.05f)), false);
    EXPECT_EQ(ModDetailsWindow::IsBetter(plus(0.9f), plus(0.95f)), false);
    EXPECT_EQ(ModDetailsWindow::IsBetter(plus(2), times(1)), std::nullopt);
    EXPECT_EQ(ModDetailsWindow::IsBetter(plus(2), plus(2)), std::nullopt);

    const StatModifier rolls[] = {times(1.1f), plus(12), times(1.05f), plus(7.9f)};
    const std::vector<StatModifier> sums = ModStatLine::Combined({{rolls}, {rolls + 1}, {rolls + 2}, {rolls + 3}});
    ASSERT_EQ(sums.size(), 2u);
    // Multipliers add up their gains, 1 + 0.1 + 0.05 = 1.15, rather than being multiplied to
    // 1.155.
    EXPECT_FLOAT_EQ(sums[0].Value, 1.15f);
    // 12 and 7.9 come to 19, with the fraction dropped.
    EXPECT_EQ(sums[1].Value, 19);
}
