/*
 * Checks single stats, with their modifiers, limits and update signals, and then a whole
 * StatSimulation built from unit, class and globals. The Stat tests work on plain objects without
 * game data. The simulation test needs the JSON world, and Init has to run before any stat can be
 * read. Bad input is often reported as a logged error, which the tests pick up through TookError.
 */
#include "model/stats/StatSimulation.h"
#include "model/units/UnitData.h"
#include "tests/model/RulesTest.h"

TEST(StatTest, CurrentFollowsTheMaximum) {
    // When the maximum grows, the current value grows by the same amount; when it shrinks, the
    // current value is only cut to fit. Hence 40 of 100 becomes 90 under +50 and stays 90
    // afterwards, while 20 under a halved maximum stays 20 and rises to 70 once the 50 come back.
    struct {
        int current;
        StatModifierType type;
        float value;
        int maxWith, currentWith, currentAfter;
    } table[] = {
        {100, StatModifierType::Additive, 50, 150, 150, 100},
        {40, StatModifierType::Additive, 50, 150, 90, 90},
        {100, StatModifierType::Multiplicative, 0.5f, 50, 50, 100},
        {20, StatModifierType::Multiplicative, 0.5f, 50, 20, 70},
    };
    for (auto& row : table) {
        Stat stat(StatType::HitPoints, 100);
        stat.SetCurrent(row.current);
        StatModifier modifier(StatType::HitPoints, row.type, row.value), absent;
        stat.AddModifier(&modifier);
        EXPECT_EQ(stat.Max(), row.maxWith);
        EXPECT_EQ(stat.Current(), row.currentWith);
        stat.RemoveModifier(&absent);
        EXPECT_EQ(stat.Max(), row.maxWith) << "that one was never added";
        stat.RemoveModifier(&modifier);
        EXPECT_EQ(stat.Max(), 100);
        EXPECT_EQ(stat.Current(), row.currentAfter);
    }
}

TEST(StatTest, ChangesStayInBounds) {
    Stat stat(StatType::HitPoints, 100);
    int signals = 0;
    stat.OnStatUpdated.AddListener([&](Stat*) { signals++; });
    stat.SetCurrent(20);
    // The return value is the change that really took place: from 20 only 20 can be lost.
    EXPECT_EQ(stat.ApplyDelta(-30), -20);
    EXPECT_EQ(stat.ApplyDelta(0), 0);
    // Three calls were made but two signals are expected, in line with a change of 0 staying
    // silent.
    EXPECT_EQ(signals, 2);
    StatModifier modifier(StatType::HitPoints, StatModifierType::Additive, 20.7f);
    stat.AddModifier(&modifier);
    signals = 0;
    // Baking turns the modified maximum into the base, with 20.7 counted as 20, and fills the
    // current value up to it, here without a signal.
    stat.BakeModifiers();
    EXPECT_EQ(stat.Current(), 120);
    EXPECT_EQ(stat.MaxBase(), 120);
    EXPECT_EQ(signals, 0);

    stat.SetMax(2147483647);
    // SetMax left the current value at 120, so the gain is 2147483647 - 120. An unchecked sum
    // would overflow the int.
    EXPECT_EQ(stat.ApplyDelta(2147483647), 2147483527) << "a very large heal doesn't kill";
    stat.SetMax(1 << 30);
    // Doubling 2^30 gives 2^31, one more than an int holds. That is cut to the limit quietly; the
    // second doubling goes well past it and is reported.
    StatModifier twice(StatType::HitPoints, StatModifierType::Multiplicative, 2);
    stat.AddModifier(&twice);
    EXPECT_EQ(stat.Max(), 2147483647);
    EXPECT_FALSE(TookError("too big"));
    stat.AddModifier(&twice);
    EXPECT_EQ(stat.Max(), 2147483647);
    // Takes every such report, since their number is not part of the check.
    while (TookError("HitPoints max value calculated number too big: "))
        ;
    EXPECT_EQ(Stat(StatType::HitPoints).Percentage(), 0);
}

static const char* const WORLD = R"([
    {"GlobalsData": "globals", "_combatGlobals": "combat"},
    {"CombatGlobalsData": "combat", "_scaleStatDivider": 1001, "_damageTypeRatingDefaultValue": 100, "_defaultHealReceiveRating": 7,
     "_defaultAccuracyRating": 50},
    {"StatCurveData": "health", "_values": {"1": 100, "10": 200}},
    {"ClassData": "beast", "_hitPoints": "health"},
    {"UnitData": "wolf", "_name": "Wolf", "_class": "beast", "_scale": 1.5}, {"UnitData": "ghost", "_name": "Ghost"}
])";

struct StatSimulationTest : RulesTest {
    StatSimulationTest()
        : RulesTest(WORLD) {}
    StatSimulation stats;
};

TEST_F(StatSimulationTest, StartsFromClassAndGlobals) {
    EXPECT_FALSE(stats.Stat(StatType::HitPoints));
    EXPECT_TRUE(TookError("Trying to get stat for uninitialized stat simulation"));
    stats.Init(*Get<UnitData>("wolf"), 12, true);
    // The curve ends at level 10, so level 12 gets its last value. Scale is multiplied by the
    // divider and cut: 1.5 * 1001 is 1501.5, giving 1501. DamageRecievedRating takes its 7 from
    // _defaultHealReceiveRating. Each stat starts with current equal to maximum.
    for (auto [stat, value] : {std::pair(StatType::HitPoints, 200),
                               {StatType::PhysicalAttackMultiplier, 0},
                               {StatType::PhysicalDefenseMultiplier, 100},
                               {StatType::DamageRecievedRating, 7},
                               {StatType::Scale, 1501},
                               {StatType::AoEDamageRecieveMultiplierRating, 100},
                               {StatType::ClassSpecial, 0}}) {
        EXPECT_EQ(stats.Max(stat), value) << int(stat);
        EXPECT_EQ(stats.Current(stat), value);
    }
    EXPECT_EQ(stats.HitPoints(), stats.Stat(StatType::HitPoints));
    EXPECT_TRUE(stats.HitPoints()->IsPlayerControlled);
    EXPECT_THROW(stats.PopulateStat(StatType::HitPoints, nullptr, 1, true), std::invalid_argument);

    // A second Init must not leave stats of the former unit behind: without a class there are no
    // hit points, while stats from the globals are still set.
    stats.Init(*Get<UnitData>("ghost"), 1, false);
    EXPECT_TRUE(TookError("unit Ghost is missing class data, some stats will not be initiazlied"));
    EXPECT_FALSE(stats.HitPoints());
    EXPECT_EQ(stats.Current(StatType::AccuracyRating), 50);
}
