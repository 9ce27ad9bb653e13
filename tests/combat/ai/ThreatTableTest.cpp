/*
 * Checks how threat is worked out from an effect, who tops an enemy's table and when a change of
 * the top is announced. One enemy faces a tank and a healer, and the tests write to its table
 * directly, so no fighting is needed.
 */
#include "combat/ai/ThreatTable.h"
#include "combat/ai/UnitStrategyDriver.h"
#include "tests/combat/BattleTest.h"

struct ThreatTableTest : BattleTest {
    void SetUp() override {
        Begin();
        Tank = Hero("brannoc", {-1, 0, 0});
        Healer = Hero("isolde", {-5, 0, 0});
        Foe = Enemy("gnasher", {1, 0, 0});
        Table = Foe->ThreatTable.get();
    }
    Unit *Tank, *Healer, *Foe;
    // Borrowed from Foe, whose smart pointer owns it.
    ThreatTable* Table;
};

TEST_F(ThreatTableTest, ThreatGoesByTheRatingWithHalvesToEven) {
    // The rating is a percentage and the sign of the effect is dropped: 150% of 5 is 7.5 and gives
    // 8, 50% of -5 is 2.5 and gives 2. A negative rating gives 0.
    for (auto [rating, effect, threat] : {std::tuple(150, 5, 8), {50, -5, 2}, {0, 1000, 0}, {-50, 10, 0}}) {
        Tank->Stats.Stat(StatType::AggroRating)->SetCurrent(rating);
        EXPECT_EQ(ThreatTable::CalculateThreatAmount(*Tank, effect), threat) << rating;
    }
}

TEST_F(ThreatTableTest, TheTopChangesOnlyWhenItIsOutdone) {
    std::vector<Unit*> tops;
    Referable listener;
    Table->OnHighestThreatChanged.AddListener(&listener, [&](Unit* top) { tops.push_back(top); });
    Table->AddThreat(Tank, 10);
    Table->AddThreat(Healer, 10);
    EXPECT_EQ(tops, std::vector{Tank});
    // An equal 10 did not unseat the tank; his fall to 0, not -40, does.
    Table->AddThreat(Tank, -50);
    EXPECT_EQ(Table->GetThreat(Tank), 0);
    // Added to the 10 already there, so the sum must stop at INT_MAX instead of overflowing.
    Table->AddThreat(Healer, INT_MAX);
    EXPECT_EQ(Table->HighestThreatValue(), INT_MAX);
    EXPECT_EQ(Foe->StrategyDriver->CurrentFocusAttackableTarget(), Healer);
    Healer->Die();
    EXPECT_EQ(tops, (std::vector<Unit*>{Tank, Healer, nullptr}));
    EXPECT_TRUE(Table->EverHadThreat());
}

TEST_F(ThreatTableTest, ADeadHerosPoisonDrawsNobodyToHisBody) {
    Table->AddThreat(Tank, 10);
    Healer->Die();
    Table->AddThreat(Healer, 500);
    EXPECT_EQ(Table->HighestThreatTarget(), Tank);
}

TEST_F(ThreatTableTest, HealingAngersWhomTheHealedFightsIfItSeesHim) {
    // Gives the tank his focus on Foe without a step of the battle.
    Tank->StrategyDriver->UpdateFocuses();
    ThreatTable::AddThreatCalculated(*Healer, *Tank, 100);
    EXPECT_EQ(Table->GetThreat(Healer), 60);
    // Healer and Foe are 6 apart, so a sight of 1 leaves the 60 unchanged.
    Foe->EncounterSightRangeOverride = 1;
    ThreatTable::AddThreatCalculated(*Healer, *Tank, 100);
    EXPECT_EQ(Table->GetThreat(Healer), 60);
}
