/*
 * Checks how a scope takes, picks, sorts and filters its items, and that work on a clone leaves
 * the original alone.
 */
#include "combat/units/FilterableScope.h"
#include <set>

using Scope = FilterableScope<int>;
using List = std::vector<int>;

// Looks at the tens alone, so 21 and 22 are equal and their order shows whether a sort is stable.
static int ByTens(int a, int b) { return Compare(a / 10, b / 10); }

TEST(FilterableScope, TakesFromTheStartAndRepeatsOnlyWhatThereIs) {
    const struct {
        List items;
        int n;
        bool fill;
        List taken;
    } cases[] = {{{1, 2, 3}, 2, false, {1, 2}}, {{1, 2, 3}, 5, false, {1, 2, 3}}, {{1, 2, 3}, 5, true, {1, 2, 3, 1, 2}},
                 {{1, 2, 3}, 2, true, {1, 2}},  {{1, 2, 3}, 0, true, {}},         {{}, 3, true, {}}};
    // With fill, five out of three start over as 1, 2, 3, 1, 2. An empty scope has nothing to
    // repeat and must give an empty result.
    for (auto& [items, n, fill, taken] : cases) {
        EXPECT_EQ(Scope(items).Take(n, fill).Values(), taken);
        EXPECT_EQ(Scope(items).TakeRandom(n, fill).Count(), int(taken.size()));
    }
}

TEST(FilterableScope, ARandomPickRepeatsNobodyBeforeAllHadTheirTurn) {
    std::set<int> firsts;
    for (int round = 0; round < 100; round++) {
        const Scope picked = Scope(List{1, 2, 3}).TakeRandom(5, true);
        EXPECT_EQ(std::set(picked.begin(), picked.begin() + 3), std::set({1, 2, 3}));
        firsts.insert(picked.First());
    }
    // In 100 rounds each of the three has come first at least once.
    EXPECT_EQ(firsts.size(), 3u);
}

TEST(FilterableScope, EqualItemsKeepTheirOrderUnlessItIsDescending) {
    const Scope scope(List{21, 12, 22, 11});
    EXPECT_EQ(scope.Clone().OrderBy(ByTens).Values(), (List{12, 11, 21, 22}));
    // Exactly the ascending result read backwards, so equal items are swapped as well.
    EXPECT_EQ(scope.Clone().OrderByDescending(ByTens).Values(), (List{22, 21, 11, 12}));
    EXPECT_EQ(scope.Best(ByTens), 12);
    EXPECT_EQ(scope.Clone().Filter([](int i) { return i % 2; }).Values(), (List{21, 11}));
    EXPECT_EQ(scope.Values(), (List{21, 12, 22, 11}));
    // Without items the best is a default int.
    EXPECT_EQ(Scope().Best(ByTens), 0);
}
