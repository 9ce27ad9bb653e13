/*
 * Checks what can be told from a battle's records and results: its type, its enemies, the weapon
 * it unlocks, banners, damage and whether it can be farmed. BattleUtilityTest looks records up in
 * WORLD or fills a BattleResult by hand. FarmingTest has a world of its own and builds a new
 * account for each question, because farming depends on the player's stars and running events as
 * well as on the records.
 */
#include "model/battle/BattleUtility.h"
#include "model/account/AccountBattleProgress.h"
#include "model/account/UserAccount.h"
#include "model/account/UserEventInfo.h"
#include "model/battle/BattleData.h"
#include "model/characters/EquipmentData.h"
#include "model/net/BattleResult.h"
#include "model/units/UnitData.h"
#include "tests/model/RulesTest.h"

static const char* const WORLD = R"([
    {"GlobalsData": "globals", "_weaponQuestCampaign": "quests", "_dailyDungeon": "daily", "_firstFtueBattle": "ftue",
     "_firstTimeIntroBattle": "intro", "_pvpArenaLeaderboard": "ranks"},
    {"BattleData": "a"}, {"BattleData": "quest"}, {"BattleData": "daily"}, {"BattleData": "ftue"}, {"BattleData": "intro"}, {"BattleData": "clone"},
    {"BattleData": "trial"}, {"BattleData": "arena"}, {"BattleData": "raid"}, {"BattleData": "event"}, {"BattleData": "nowhere"},
    {"WorldData": "w1", "_battles": ["a"]}, {"WorldData": "w2", "_battles": ["quest"]},
    {"CampaignData": "main", "_worlds": ["w1"]}, {"CampaignData": "quests", "_worlds": ["w2"]},
    {"EvilCloneTowerGlobalsData": "tower", "_evilCloneTowerBattles": ["clone", "a"]},
    {"ChallengeData": "trials", "_battles": ["quest", "trial", "clone"]},
    {"PvPGlobalsData": "pvp", "_pvpBattles": ["arena"], "_minBannersOnLoss": 2},
    {"AllianceRaidBattleNodeData": "gate", "_battle": "raid"}, {"AllianceRaidData": "siege", "_starterNodes": ["gate"]},
    {"ScheduledEventData": "fair", "_eventType": "CombatSequence", "_eventBattles": ["event", "raid"]},
    {"LeaderboardData": "ranks", "_prizeTiers": [{"_battleBannerBaseValue": 10}, {"_battleBannerBaseValue": 1}]},
    {"UnitData": "orc"}, {"UnitData": "wolf"}, {"UnitData": "imp"},
    {"DungeonSectionData": "room", "_encounter": [{"_actions": [{"_spawnUnits": [{"_unit": "imp"}]}]}]},
    {"BattleData": "cave", "_initialUnits": [{"_unit": "orc"}, {"_mapLocator": "empty"}, {"_unit": "orc"}], "_dungeonSections": ["room"],
     "_encounters": [[{"_actions": [{"_actionType": "SpawnRandomUnitInList", "_spawnUnits": [{"_unit": "wolf"}, {"_unit": "orc"}]},
                                    {"_actionType": "GiveBuffs", "_spawnUnits": [{"_unit": "imp"}]}]}]]},
    {"CharacterClassData": "knight"}, {"UnitData": "anna", "_class": "knight"},
    {"EquipmentData": "sword", "_equipmentSlotType": "Weapon", "_unlockCraftingBattle": "quest"},
    {"EquipmentData": "hat", "_unlockCraftingBattle": "a"}
])";

struct BattleUtilityTest : RulesTest {
    BattleUtilityTest()
        : RulesTest(WORLD) {}
};

TEST_F(BattleUtilityTest, TheFirstPlaceThatListsABattleGivesItsType) {
    // Where a battle is listed twice, the order of the search shows: a is in a campaign and the
    // clone tower and counts as Campaign, clone is in the tower and a challenge and counts as
    // CloneTower, and raid is in a raid and an event and counts as AllianceRaid. Reordering the
    // checks would change these types.
    for (auto [id, type] : {std::pair("a", BattleType::Campaign),
                            {"quest", BattleType::WeaponDungeon},
                            {"daily", BattleType::DailyDungeon},
                            {"ftue", BattleType::FtueBattle},
                            {"intro", BattleType::FirstTime},
                            {"clone", BattleType::CloneTower},
                            {"trial", BattleType::Challenge},
                            {"arena", BattleType::PvPArena},
                            {"raid", BattleType::AllianceRaid},
                            {"event", BattleType::Event},
                            {"nowhere", BattleType::NoneSpecified}})
        EXPECT_EQ(BattleUtility::GetBattleType(Get<BattleData>(id)), type) << id;
}

TEST_F(BattleUtilityTest, EnemiesOfAllEncountersAndRooms) {
    auto enemies = [&](bool allowDuplicates) {
        std::string names;
        for (const UnitData* unit : BattleUtility::GetAllPossibleEnemies(Get<BattleData>("cave"), allowDuplicates))
            names += unit->_guid + ' ';
        return names;
    };
    // Initial units come first, then encounters, then rooms; without duplicates the first sighting
    // keeps its place. The entry with just a map locator is passed over, and both units of the
    // random list count, since either may appear. Counting the imp of the GiveBuffs action would
    // put a second imp into the longer list.
    EXPECT_EQ(enemies(false), "orc wolf imp ");
    EXPECT_EQ(enemies(true), "orc orc wolf orc imp ");
    EXPECT_EQ(BattleUtility::GetBattleFormat(Get<BattleData>("cave")), BattleFormatType::Dungeon);
    EXPECT_EQ(BattleUtility::GetBattleFormat(Get<BattleData>("a")), BattleFormatType::Raid);
}

TEST_F(BattleUtilityTest, WeaponsWaitForTheirBattle) {
    EquipmentData* weapon = nullptr;
    EXPECT_TRUE(BattleUtility::DoesUnlocksWeapon(Get<BattleData>("quest"), &weapon));
    EXPECT_EQ(weapon, Get<EquipmentData>("sword"));
    // a unlocks the hat, which isn't in the Weapon slot, so the answer is no and the pointer left
    // from the sword is set back to null.
    EXPECT_FALSE(BattleUtility::DoesUnlocksWeapon(Get<BattleData>("a"), &weapon));
    EXPECT_FALSE(weapon);
    // The guid now names no record, so the search throws and leaves an error instead of passing
    // over the sword. This spoils the loaded record and has to come last.
    Get<EquipmentData>("sword")->_unlockCraftingBattle = {};
    Get<EquipmentData>("sword")->_unlockCraftingBattle._guid = "lost";
    EXPECT_THROW(BattleUtility::DoesUnlocksWeapon(Get<BattleData>("quest")), std::runtime_error);
    EXPECT_TRUE(TookError("lost"));
}

TEST_F(BattleUtilityTest, BannersShrinkWithTheFallen) {
    // Each fallen character takes one banner from the tier's base: 10 - 3 = 7, and 12 fallen stop
    // at 0. A loss pays the minimum of 2, even in tier 1, whose base is 1. Tiers -1 and 2 lie
    // outside the two prize tiers and pay nothing.
    for (auto [tier, won, fallen, banners] :
         {std::tuple(0, true, 3, 7), {0, true, 12, 0}, {0, false, 0, 2}, {1, false, 0, 2}, {-1, true, 0, 0}, {2, true, 0, 0}}) {
        BattleResult result;
        result.RankBattleInfo.Edit().DefenderPrizeTier = tier;
        result.Result = won ? BattleProgressState::Star1 : BattleProgressState::NotCompleted;
        // Adds one character more than have fallen, and the last one is alive.
        for (int i = 0; i <= fallen; i++)
            result.CharacterResults.emplace_back().Alive = i == fallen;
        EXPECT_EQ(BattleUtility::GetBannersFromBattle(&result), banners) << tier << ' ' << fallen;
    }
    EXPECT_EQ(BattleUtility::GetBannersFromBattle(nullptr), 0);
}

TEST_F(BattleUtilityTest, DamageOfAllCharacters) {
    BattleResult result;
    // Removed and RemovedSpecial add up over the characters, Added does not: 2,000,000,000 + 1 + 5
    // + 1. The third character has a null StatTracker, which must be passed over.
    for (int damage : {2'000'000'000, 5, 0}) {
        auto& character = result.CharacterResults.emplace_back();
        if (!damage)
            continue;  // no tracker
        character.StatTracker = std::make_shared<UnitDataTracker>();
        auto& dealt = character.StatTracker->TrackedDealtStats[StatType::HitPoints];
        dealt.Removed = damage;
        dealt.RemovedSpecial = 1;
        dealt.Added = 100;
    }
    EXPECT_EQ(BattleUtility::GetTotalDamageDealt(&result), 2'000'000'007);
    EXPECT_EQ(BattleUtility::GetTotalDamageDealt(nullptr), 0);
}

// The cost of walk has no amount. The other six battles cost the same and differ in where they are
// listed and what that place says about farming.
static const char* const FARMED = R"([
    {"GlobalsData": "globals", "_weaponQuestCampaign": "quests"}, {"EnergyData": "vigour"},
    {"BattleData": "bridge", "_cost": {"_energy": "vigour", "_amount": 5}}, {"BattleData": "walk", "_cost": {"_energy": "vigour"}},
    {"BattleData": "armoury", "_cost": {"_energy": "vigour", "_amount": 5}},
    {"BattleData": "cart", "_cost": {"_energy": "vigour", "_amount": 5}},
    {"BattleData": "cellar", "_cost": {"_energy": "vigour", "_amount": 5}},
    {"BattleData": "stall", "_cost": {"_energy": "vigour", "_amount": 5}},
    {"BattleData": "ball", "_cost": {"_energy": "vigour", "_amount": 5}},
    {"WorldData": "fens", "_battles": ["bridge", "walk"]}, {"CampaignData": "story", "_worlds": ["fens"]},
    {"WorldData": "graves", "_battles": ["armoury"]}, {"CampaignData": "quests", "_worlds": ["graves"]},
    {"ChallengeData": "tax-day", "_battles": ["cart"]},
    {"ChallengeData": "spring-cleaning", "_battles": ["cellar"], "_disallowFarm": true},
    {"ScheduledEventData": "market", "_eventType": "CombatSequence", "_eventBattles": ["stall"]},
    {"ScheduledEventData": "feast", "_eventType": "CombatSequence", "_eventBattles": ["ball"], "_canFarm": true}
])";

struct FarmingTest : RulesTest {
    FarmingTest()
        : RulesTest(FARMED) {}
    /// With so many stars, in the event as in all.
    BattleUtility::Farming Farming(const char* battle, int stars) {
        UserAccount account;
        AccountBattleProgress& best = account.AccountBattleProgress.Edit()[battle];
        // The star count is cast straight to the enum, so the enum's values have to equal the
        // number of stars.
        best.Progress = BattleProgressState(stars);
        // Each running event gets the same progress, even one that doesn't list the battle, so the
        // answers turn on what is offered and not on where the stars are read.
        for (const char* id : RunningEvents) {
            auto event = std::make_shared<BattleSequenceEvent>();
            event->EventId = id;
            event->EventBattleHistory[battle] = Cloned(best);
            account.EventInfo.Edit().ActiveEvents.push_back(event);
        }
        return BattleUtility::GetFarming(account, Get<BattleData>(battle));
    }
    std::vector<const char*> RunningEvents{"market", "feast"};
};

TEST_F(FarmingTest, ThreeStarsAllowItWhereItIsOffered) {
    using enum BattleUtility::Farming;
    // NotOffered comes before NeedsStars, so three stars don't help where farming is withheld:
    // walk costs nothing, armoury is in the weapon quest campaign, cellar's challenge forbids it
    // and stall's event doesn't allow it.
    for (auto [battle, isOffered] : {std::pair("bridge", true),
                                     {"walk", false},
                                     {"armoury", false},
                                     {"cart", true},
                                     {"cellar", false},
                                     {"stall", false},
                                     {"ball", true}}) {
        EXPECT_EQ(Farming(battle, 3), isOffered ? Allowed : NotOffered) << battle;
        EXPECT_EQ(Farming(battle, 2), isOffered ? NeedsStars : NotOffered) << battle;
    }
    // Without the feast among the account's active events, its _canFarm no longer counts.
    RunningEvents.clear();
    EXPECT_EQ(Farming("ball", 3), NotOffered);
}
