/*
 * Checks whether a squad satisfies a formation's restrictions, and how formation levels and
 * special formations are looked up. The characters carry only a unit id; class category and
 * faction come from the JSON world that the fixture loads. Expected counts depend on the number of
 * formations defined there.
 */
#include "model/squads/FormationUtility.h"
#include "model/account/UserAccount.h"
#include "model/account/UserFormationInfo.h"
#include "model/characters/Character.h"
#include "tests/model/RulesTest.h"

static const char* const WORLD = R"([
    {"FactionData": "elves"}, {"FactionData": "orcs"},
    {"CharacterClassData": "knight", "_categoryType": "HeavyMelee"}, {"CharacterClassData": "priest", "_categoryType": "Support"},
    {"UnitData": "anna", "_class": "knight", "_faction": "elves"}, {"UnitData": "bert", "_class": "priest"},
    {"FormationData": "wall", "_formationRestrictions": [{"_category": "HeavyMelee"}, {}]},
    {"FormationData": "loose", "_formationRestrictions": [{}, {"_category": "HeavyMelee"}]},
    {"FormationData": "elven", "_formationRestrictions": [{"_faction": "elves"}]},
    {"FormationData": "orcish", "_formationRestrictions": [{"_category": "HeavyMelee", "_faction": "orcs"}, {}]},
    {"FormationData": "crowd", "_specialOnly": true}
])";

struct FormationUtilityTest : RulesTest {
    FormationUtilityTest()
        : RulesTest(WORLD) {}
};

TEST_F(FormationUtilityTest, SlotsTakeTheFirstWhoFits) {
    Character anna, bert;
    anna.UnitDataID = "anna";
    bert.UnitDataID = "bert";
    // Slots are filled in order, each by the first unused character who fits, and a choice is not
    // taken back. So "loose" fails for anna, bert: her place goes to the open slot and bert cannot
    // fill the HeavyMelee one. Empty squad places are skipped and surplus characters allowed. A
    // slot nobody fits does not stop the count, as "orcish" shows with 1. Without restrictions one
    // real character is still needed.
    struct {
        const char* formation;
        std::vector<const Character*> squad;
        bool isValid;
        int filled;
    } table[] = {
        {"wall", {&anna, nullptr, &bert}, true, 2},
        {"wall", {&bert, &anna}, true, 2},
        {"loose", {&anna, &bert}, false, 1},
        {"loose", {&bert, &anna}, true, 2},
        {"elven", {&bert}, false, 0},
        {"elven", {&bert, &anna}, true, 1},
        {"orcish", {&anna}, false, 1},
        {"crowd", {&bert}, true, 0},
        {"crowd", {nullptr}, false, 0},
    };
    for (auto& row : table) {
        // No valid count is negative, so a call that leaves the count unwritten is noticed even
        // where 0 is expected.
        int filled = -1;
        EXPECT_EQ(FormationUtility::ValidFormation(Get<FormationData>(row.formation), row.squad, &filled), row.isValid)
            << row.formation;
        EXPECT_EQ(filled, row.filled) << row.formation;
    }
    EXPECT_FALSE(FormationUtility::ValidFormation(nullptr, {&anna}));
}

TEST_F(FormationUtilityTest, LevelsAndSpecials) {
    UserAccount account;
    account.FormationInfo.Edit().FormationLevel["wall"] = 3;
    EXPECT_EQ(FormationUtility::FormationLevel(account, Get<FormationData>("wall")), 3);
    // A formation the account has no level for counts as level 1.
    EXPECT_EQ(FormationUtility::FormationLevel(account, Get<FormationData>("loose")), 1);
    EXPECT_EQ(FormationUtility::GetFormations(true).size(), 5u);
    // "crowd" is the one marked _specialOnly and drops out.
    EXPECT_EQ(FormationUtility::GetFormations(false).size(), 4u);
}
