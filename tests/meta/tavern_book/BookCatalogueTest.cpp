/*
 * Checks the game's own records for what the tavern book needs, so a failure here usually means a
 * gap in the data and not in the code. The achievement cache is filled from the records before
 * each test. The tests then go through enemies, factions, chapters and pets, and most failures
 * name the record at fault.
 */
#include "model/achievements/AchievementCache.h"
#include "model/achievements/TavernBookUtility.h"
#include "model/characters/CharacterUtils.h"
#include "model/characters/PetData.h"
#include "model/data/Records.h"
#include "model/globals/GlobalsAssetsData.h"
#include "model/globals/GlobalsData.h"
#include "model/loot/LootBoxData.h"
#include "model/loot/LootUtility.h"
#include "model/units/FactionData.h"
#include "model/units/UnitData.h"
#include "tests/content/GameRecords.h"
#include "tests/Test.h"
#include "ui/goals/ClientAchievementUtility.h"

/// What the book would show of the game's own records.
struct BookCatalogueTest : testing::Test {
    // Catalogue is a member and so is built before this body runs, though it is declared further
    // down. The cache is therefore updated with the records in place.
    BookCatalogueTest() { AchievementCache::UpdateAchievementCache(); }

    // An enemy is a unit that some battle contains and that isn't marked as a low-priority target.
    // Units that no battle uses are left out, as the player could never meet them.
    static std::vector<UnitData*> Enemies() {
        std::vector<UnitData*> enemies;
        for (UnitData* unit : AllRecords<UnitData>())
            if (ClientAchievementUtility::GetFirstBattleWithUnits({unit}) && !unit->_lowPriorityTarget)
                enemies.push_back(unit);
        return enemies;
    }

    GameRecords Catalogue;
};

TEST_F(BookCatalogueTest, EachKindOfEnemyIsMetAndEachEnemyIsOfAKind) {
    std::set<BestiaryTypes> met;
    for (const UnitData* enemy : Enemies()) {
        met.insert(enemy->_enemyBestiaryTypes);
        EXPECT_TRUE(Records().Globals()->_globalAssetsData->_tavernBookBestiaryTypes.Contains(enemy->_enemyBestiaryTypes))
            << enemy->_guid;
        EXPECT_FALSE(enemy->_faction) << enemy->_guid << " can't join";
    }
    // The other direction: a kind listed in the book but met in no battle would leave an entry
    // that can't be filled.
    for (auto& [type, name] : Records().Globals()->_globalAssetsData->_tavernBookBestiaryTypes)
        EXPECT_TRUE(met.contains(type)) << name;
    EXPECT_TRUE(met.contains(BestiaryTypes::Orcs)) << "the chapter opens with them";
}

TEST_F(BookCatalogueTest, EachFactionHasAQuestForHalfOfItsMembersAndOneForAll) {
    for (const FactionData* faction : AllRecords<FactionData>()) {
        // Gathers the counts in the order of the quests. The comparison minds that order, so half
        // must come before all, and a missing or an extra quest fails too.
        std::vector<int> wanted;
        for (const AchievementData* quest : AchievementCache::GetAchievementsForCategory(AchievementCategory::Collection))
            for (const AchievementGoal& goal : quest->_goals)
                if (goal._requiredFaction.Data() == faction)
                    wanted.push_back(goal._characterCount);
        const int members = int(CharacterUtils::GetFactionMembers(faction, Records()).size());
        // Half is rounded up: five members ask for 3 and then 5, four for 2 and then 4.
        EXPECT_EQ(wanted, (std::vector{(members + 1) / 2, members})) << "so many of " << faction->_name << " are asked for";
    }
}

TEST_F(BookCatalogueTest, EachChapterHasAFewQuestsFromTheStart) {
    using enum AchievementCategory;
    const auto account = Catalogue.NewAccount();
    // Collection isn't among these chapters; its quests are checked faction by faction above.
    for (AchievementCategory category : {Campaign, Gameplay, Economy, Progression, Alliance})
        EXPECT_GE(TavernBookUtility::GetListOfAchievementsByCategory(category, *account).size(), 5u) << int(category);
}

TEST_F(BookCatalogueTest, TheLastQuestOfAPetBringsItAndCanBeDone) {
    for (const PetData* pet : AllRecords<PetData>()) {
        // Stops the test at once, as the lines below read the group through this pointer.
        ASSERT_TRUE(pet->_achievementGroup) << pet->_guid;
        const auto& steps = pet->_achievementGroup->_achievements.list;
        const auto loot = LootUtility::AllPossibleLoot(steps.back()->_loot, true, false);
        EXPECT_TRUE(std::ranges::any_of(loot, [&](const LootData& one) { return one._data.Data() == pet; })) << pet->_guid;
        EXPECT_TRUE(pet->_uniData->_homesScreenAI) << pet->_guid << " has no life in the yard";
        int asked = 0;
        for (const AchievementData* step : steps)
            for (const AchievementGoal& goal : step->_goals) {
                // An enemy that appears in no battle could never be defeated, and the pet would
                // stay out of reach.
                for (const UnitDataReference& enemy : goal._validUnits.AsUnitDataList())
                    EXPECT_TRUE(ClientAchievementUtility::GetFirstBattleWithUnits({enemy})) << step->_guid;
                if (goal._calculationType == AchievementCalculationType::DefeatEnemies) {
                    // Each goal to defeat enemies must ask for more than the one before it: 10,
                    // 25, 50 passes, while 10, 25, 25 fails at the third. The count starts again
                    // at 0 for each pet, so the first goal has to ask for at least one.
                    EXPECT_GT(goal._unitAmount, asked) << step->_guid;
                    asked = goal._unitAmount;
                }
            }
    }
}
