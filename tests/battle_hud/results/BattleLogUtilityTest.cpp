#include "battle_hud/results/BattleLogUtility.h"
#include "model/units/UnitData.h"
#include "tests/content/GameRecords.h"
#include "tests/Test.h"

using namespace BattleLogUtility;
using enum BattleEventType;

struct BattleLogUtilityTest : testing::Test {
    BattleLogUtilityTest() {
        Add(AbilityComplete, "slow-burn");
        Add(AbilityComplete, "bonfire");
        Add(Damage, "bonfire", -1500).DamageTags = {StatType::MeleeDamageMultiplierRating};
        BattleEventLogItem& bySummon = Add(Damage, "bonfire", -300);
        bySummon.SummonerGUID = std::exchange(bySummon.CasterGUID, "wisp");
        bySummon.DamageTags = {StatType::CastDamageMultiplierRating, StatType::MeleeDamageMultiplierRating};
        Add(Damage, "cinder", -200);
        Add(Healing, "forgotten", 40);
        Add(Damage, "", -7);
        Add(Damage, "cinder", -9).CasterIsPlayer = false;
    }
    BattleEventLogItem& Add(BattleEventType type, const std::string& ability, int amount = 0) {
        return Events.emplace_back(BattleEventLogItem{.CasterIsPlayer = true,
                                                      .CasterGUID = "ravenna",
                                                      .TargetName = "Eel",
                                                      .AbilityGUID = ability,
                                                      .Amount = amount,
                                                      .EventType = type});
    }

    GameRecords Catalogue;
    const UnitData* Ravenna = Catalogue.Get<UnitData>("ravenna");
    std::vector<BattleEventLogItem> Events;
};

TEST_F(BattleLogUtilityTest, ABreakdownCountsAHeroWithHisSummonsAndListsAbilitiesByTier) {
    const auto results = AggregateResults(Events, "ravenna", true, 20);
    EXPECT_EQ(BuildNiceResultsString(results, Ravenna), R"(total damage 2000
max hit 1500
min hit 200
DPS 100
total heal 40
max heal 40
min heal 40
HPS 2

Abilities:
x1 [L] bonfire damage: 1800 (90.00%) tags: [Melee, Cast]
x1 [3*] slow-burn tags: []
x? ???  heal: 40 (100.00%) tags: []
x? cinder  damage: 200 (10.00%) tags: []

Damage breakdown:
Eel 2000 (100.00%)
Healing breakdown:
Eel 40 (100.00%)
)");
    const std::string page = BuildDetailsUIText(results, Ravenna);
    EXPECT_EQ(page.substr(page.find("Abilities:")), R"(Abilities:
x1 <indent=8%><style="yellow">[L] Bonfire</indent></style><indent=40%> damage: 1,800 (90.00%)</indent>
x1 <indent=8%><style="yellow">[3*] Slow Burn</indent></style>
x? <indent=8%><style="yellow">Cinder</indent></style><indent=40%>  damage: 200 (10.00%)</indent>

)");
}

TEST_F(BattleLogUtilityTest, TotalsStopAtTheLargestNumber) {
    Add(Damage, "cinder", std::numeric_limits<int>::min());
    const auto results = AggregateResults(Events, "ravenna", true, 0);
    EXPECT_EQ(results.TotalDamage, std::numeric_limits<int>::max());
    EXPECT_EQ(results.DPS, 0);
}

TEST_F(BattleLogUtilityTest, TheSpreadsheetSumsAHerosOwnDamageAsItGoes) {
    const Rows rows = BattleLogToSpreadsheetLayout(Events, 0, Ravenna);
    auto cell = [&](size_t row, const char* title) {
        return rows.at(row).at(std::ranges::find(rows[0], title) - rows[0].begin());
    };
    EXPECT_EQ(cell(3, "eventType"), "Damage");
    EXPECT_EQ(cell(5, "sum of ravenna total damage"), "1700");
    EXPECT_EQ(cell(5, "(super) damage sum of bonfire"), "1500");
    EXPECT_EQ(cell(5, "(basic) damage sum of cinder"), "200");
}
