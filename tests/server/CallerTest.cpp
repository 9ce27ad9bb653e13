/*
 * Holds the small world of records that many server tests run on and the helpers they speak to the
 * server with. A constructor loads the records and signs the player in, and from then on tests act
 * in two ways. They send calls as that player, through AskAsMe and what is built on it, or they
 * change the stored account directly through Edit. Me, Has, Energy and Hero read the account back
 * afterwards. Start, Report and Fight build on each other to play a battle.
 */
#include "tests/server/CallerTest.h"
#include "engine/base/MemberName.h"
#include "model/account/AccountProgressInfo.h"
#include "model/account/UserEnergyInfo.h"
#include "model/costs/EnergyUtils.h"
#include "model/net/AchievementRequests.h"
#include "model/net/BattleRequests.h"
#include "server/Rewards.h"

// Records refer to each other by id, also to ones further down, so an id has to be changed
// wherever it occurs. The tests work out their sums from these amounts. A new player opens the
// start box, which holds ann, bob, 1000 gold, 100 gems and the unlock called all, but not the one
// called later, so whatever asks for that stays shut. He begins at account level 2, while the
// events ask for level 3 or 4. The curve named most has values for levels 1 and 3, and at level 2
// the value 60 of level 1 holds.
static constexpr const char* RECORDS = R"([
    {"GlobalsData": "globals", "_softCurrency": "gold", "_hardCurrency": "gems", "_extraShardCurrency": "echoes",
     "_campaignEnergy": "vigour", "_raidEnergy": "oil", "_newPlayerDefaultInventory": "start", "_startingAccountLevel": 2,
     "_accountLevelXPCurve": "hundreds", "_characterXPCurve": "hundreds", "_characterShardCurve": "shards",
     "_characterTierUpCosts": [{}, {"_currency": "gold", "_amount": 300}], "_abilityUpgradeTierRequirements": [0, 1, 2],
     "_newCharacterDefaultEquipment": ["cap"], "_weaponQuestCampaign": "arms", "_firstTimeIntroBattle": "intro",
     "_dailyDungeon": "crypt"},
    {"FeatureUnlockGlobalsData": "features", "_crafting": "all", "_trainingXP": "all", "_mods": "all", "_energyRefresh": "all",
     "_challenges": "all", "_itemShop": "all", "_alliances": "later", "_cloneTower": "all", "_dailyDungeon": "all",
     "_expeditions": "all"}, {"FeatureUnlockData": "all"},
    {"PvPGlobalsData": "arena"}, {"AllianceStatueData": "brazier", "_rewardsPerUpgrade": ["comfort", "comfort"]},
    {"AllianceStatueGlobalsData": "altars", "_altarFunctionDataList": ["brazier"], "_statueUpgradeCosts": "hundreds",
     "_allianceLevelTotalAvailableStatues": {"1": 1}, "_maxStatueXPContributionPerDay": 90},
    {"AllianceRaidGroupData": "raid", "_raidDifficulties": ["muster"]},
    {"AllianceRaidData": "muster", "_cost": {"_currency": "gold", "_amount": 30}, "_raidDuration": 3600},
    {"EvilCloneTowerGlobalsData": "tower", "_evilCloneTowerBattles": ["duel", "last-duel"], "_floorData": ["porch", "stair", "belfry"],
     "_blitzCost": {"_currency": "gems", "_amount": 30}},
    {"CloneTowerFloorData": "porch", "_battleData": "duel", "_loot": "chest", "_enemySquads": [[{"_unit": "bob"}, {"_unit": "cid"}]]},
    {"CloneTowerFloorData": "stair", "_battleData": "duel", "_loot": "first", "_enemySquads": [[{"_unit": "cid"}]]},
    {"CloneTowerFloorData": "belfry", "_battleData": "last-duel", "_loot": "comfort", "_enemySquads": [[{"_unit": "ann"}]]},
    {"BattleData": "duel"}, {"BattleData": "last-duel"},
    {"ExpeditionGlobalsData": "expeditions", "_expeditionSlots": ["road", "river", "road"], "_speedUpPricePerHour": 20,
     "_durationPerUpgrade": [3600, 7200], "_maxUpgradeLevels": "trips", "_additionalSlotUnlockLevels": [1, 2, 4],
     "_additionalSlotCosts": [{"_currency": "gems", "_amount": 30}, {"_currency": "gems", "_amount": 60}],
     "_slotUpgradeCosts": [{"_currency": "gold", "_amount": 300}, {"_currency": "gold", "_amount": 900}]},
    {"StatCurveData": "trips", "_values": {"1": 2}},
    {"ExpeditionSlotData": "road", "_rewardsPerUpgrade": ["road-1", "road-2"]},
    {"LootBoxData": "road-1", "_lootTables": [[{"_lootType": "CharacterXP", "_amount": 30}], [{"_lootType": "LootBox", "_data": "chest"}]]},
    {"LootBoxData": "road-2", "_lootTables": [[{"_lootType": "CharacterXP", "_amount": 70}]]},
    {"ExpeditionSlotData": "river", "_rewardsPerUpgrade": ["river-1"]},
    {"LootBoxData": "river-1", "_lootTables": [[{"_lootType": "CharacterShards", "_amount": 2}]]},
    {"StoreGlobalsData": "stores", "_characterShardsExtraShardsCurrencyValue": 5, "_specialsStoreTabs": ["offers"],
     "_rotatingItemShop": {"_stores": ["cart"], "_rotatingStoreRefreshCosts": [{"_currency": "gems", "_amount": 10},
                                                                              {"_currency": "gems", "_amount": 25}]},
     "_recruitTavern": {"_storeType": "ShardShop", "_stores": ["bar"], "_noStoreRefreshAllowed": true, "_rotatingStoreRefreshRate": 86400},
     "_rotatingAllianceShop": {"_storeType": "AllianceShop"}, "_rotatingExtraShardShop": {"_storeType": "ExtraShardShop"},
     "_rotatingPvPArenaShop": {"_storeType": "PvPArenaShop"}},
    {"RotatingStoreSetData": "cart", "_storeItems": [
        {"LootType": "CraftItem", "CraftItemCategory": "Rare", "ItemAmountsWithWeights": {"Dict": {"3": 1}}},
        {"LootType": "Currency", "_currencyData": "echoes", "_currencyAmount": 4, "_fixedCost": {"_currency": "gold", "_amount": 50}},
        {"LootType": "Mod", "MinModTier": 2, "MaxModTier": 2, "_featureLock": "later"}]},
    {"RotatingStoreSetData": "bar", "_overrideCostData": [{"_currency": "gems", "_amount": 9}, {"_currency": "gems", "_amount": 7}],
     "_storeItems": [{"LootType": "Character", "_possibleUnits": ["cid"], "ShardAmounts": [{"ShardMin": 4, "ShardMax": 4, "Weight": 1}]},
                     {"LootType": "Character", "_possibleUnits": ["ann"], "ShardAmounts": [{"ShardMin": 4, "ShardMax": 4, "Weight": 1}]}]},
    {"CraftItemData": "silver", "_category": "Rare", "_softCurrencyValue": 20}, {"FeatureUnlockData": "later"},
    {"StoreCatalogData": "offers", "_storeEntryGroups": [["daily", "weekly", "first-step", "second-step", "for-a-while"]]},
    {"StoreEntryData": "daily", "_lootBox": "two-draws", "_cost": {"_currency": "gold", "_amount": 0}, "_purchaseLimit": 1,
     "_resetPurchaseLimit": "Daily"},
    {"StoreEntryData": "weekly", "_lootBox": "comfort", "_cost": {"_currency": "gems", "_amount": 5}, "_purchaseLimit": 2,
     "_resetPurchaseLimit": "Weekly"},
    {"StoreEntryData": "first-step", "_lootBox": "step", "_cost": {"_currency": "gems", "_amount": 1}, "_purchaseLimit": 1},
    {"StoreEntryData": "second-step", "_lootBox": "comfort", "_cost": {"_currency": "gems", "_amount": 999}, "_unlock": "later"},
    {"StoreEntryData": "for-a-while", "_lootBox": "comfort", "_cost": {"_currency": "gems", "_amount": 1}, "_unlock": "later",
     "_scheduleType": "Immediate", "_durationHours": 48},
    {"StoreEntryData": "unlisted", "_lootBox": "comfort", "_cost": {"_currency": "gold", "_amount": 0}},
    {"StoreEntryData": "for-money", "_lootBox": "first", "_useIAP": true, "_iapIdentifier": "gems.few", "_purchaseLimit": 1,
     "_scheduleType": "Date", "_durationHours": 1},
    {"LootBoxData": "two-draws", "_lootTables": [[{"_lootType": "Currency", "_data": "gold", "_amount": 10}],
                                                 [{"_lootType": "Currency", "_data": "gold", "_amount": 10}]]},
    {"LootBoxData": "step", "_lootTables": [[{"_lootType": "FeatureUnlock", "_data": "later"}]]},
    {"CurrencyData": "gold", "_softCurrencyConversion": 1}, {"CurrencyData": "gems"}, {"CurrencyData": "echoes"}, {"CraftItemData": "iron"}, {"PetData": "owl"},
    {"ProfileTitleData": "novice", "_unlockedByDefault": true},
    {"StatCurveData": "hundreds", "_values": {"1": 100, "2": 100, "3": 100, "4": 100}},
    {"StatCurveData": "shards", "_values": {"0": 5, "1": 10}}, {"StatCurveData": "most", "_values": {"1": 60, "3": 90}},
    {"EnergyData": "vigour", "_maxEnergyPerLevel": "most", "_refreshRate": 300, "_refreshAmount": 1, "_freeEnergyRate": 21600,
     "_freeEnergyAmount": 30, "_paidRefreshAllowed": true, "_paidRefreshAmount": 60,
     "_paidRefreshCosts": [{"_currency": "gems", "_amount": 20}, {"_currency": "gems", "_amount": 50}]},
    {"EnergyData": "oil", "_maxEnergyPerLevel": "most"},
    {"LootBoxData": "start", "_lootTables": [
        [{"_lootType": "Character", "_data": "ann", "_amount": 0}], [{"_lootType": "Character", "_data": "bob", "_amount": 0}],
        [{"_lootType": "Currency", "_data": "gold", "_amount": 1000}], [{"_lootType": "Currency", "_data": "gems", "_amount": 100}],
        [{"_lootType": "FeatureUnlock", "_data": "all"}]]},

    {"UnitData": "ann", "_class": "knight", "_faction": "hearth", "_skins": ["plain", "red", "loyal"], "_loyaltySkin": "loyal",
     "_modBoards": ["wall", "edge"], "_heartAchievements": ["anns-feat"]},
    {"UnitData": "bob", "_class": "mage", "_modBoards": ["edge"]}, {"UnitData": "cid", "_class": "knight", "_modBoards": ["wall"]},
    {"UnitData": "rat"}, {"UnitData": "summoned"}, {"FactionData": "hearth"},
    {"CharacterClassData": "knight", "_categoryType": "HeavyMelee", "_activeAbility": {"_ability": "shout",
     "_levelData": [{"_upgradeCostData": "lesson", "_overrideAbility": "roar"}, {"_upgradeCostData": "lesson"}]}},
    {"CharacterClassData": "mage", "_categoryType": "MagicalRanged"}, {"AbilityData": "shout"}, {"AbilityData": "roar"},
    {"CostCollectionData": "lesson", "_costs": [{"_currency": "gold", "_amount": 400}, {"_currency": "gems", "_amount": 3}]},
    {"SkinData": "plain", "_unlockedByDefault": true}, {"SkinData": "loyal", "_cost": {"_currency": "gems", "_amount": 1}},
    {"SkinData": "red", "_cost": {"_currency": "gems", "_amount": 40}, "_duplicateRefund": {"_currency": "gems", "_amount": 7}},

    {"EquipmentGlobalsData": "gear", "_softCurrencyCraftingCostsPerTier": [{}, {"_currency": "gold", "_amount": 200}, {}]},
    {"EquipmentData": "cap", "_equipmentTier": 1},
    {"EquipmentData": "helm", "_equipmentTier": 2, "_classRestrictions": ["knight"], "_craftRecipe": {"_craftItems": {"iron": 2}},
     "_gearCurrencyCost": {"_currency": "gems", "_amount": 9}, "_softCurrencyValue": 40},
    {"EquipmentData": "hat", "_equipmentTier": 2, "_classRestrictions": ["mage"], "_minCharacterLevel": 1},
    {"EquipmentData": "crown", "_equipmentTier": 3, "_classRestrictions": ["knight"], "_craftRecipe": {"_craftItems": {"iron": 1}},
     "_unlockCraftingBattle": "armoury"},
    {"EquipmentData": "any-helm", "_equipmentTier": 2, "_isGeneric": true, "_genericCategoryType": "HeavyMelee", "_softCurrencyValue": 30},

    {"ModGlobalsData": "stones", "_unequipCostsByTier": [{"_currency": "gold", "_amount": 100}], "_maxTotalMods": 2,
     "_softCurrencyFusionCostsPerTier": [{"_currency": "gold", "_amount": 60}], "_modBoardCharacterLevelRequirements": [2],
     "_modBoardLevelUpCosts": [{"_currency": "gold", "_amount": 500}], "_substatList": {"CastSpeed": [{}, {"_weight": 1}]}},
    {"ModBoardData": "wall", "_modSlots": ["Square", "Triangle"]}, {"ModBoardData": "edge", "_modSlots": ["Square"]},
    {"ModData": "granite", "_modShape": "Square", "_tier": 1, "_fusionModsRequired": 2, "_fusionRecipe": {"_craftItems": {"iron": 1}},
     "_sellSoftCurrencyValue": 11},
    {"ModData": "flint", "_tier": 1},
    {"ModData": "marble", "_modShape": "Square", "_tier": 2, "_softCurrencyValue": 100, "_primaryStatModifiers": {"HitPoints": [{"_weight": 1}, {}]},
     "_enhanceStatIndexCosts": [[{"_currency": "gems", "_amount": 10}, {"_craftItem": "iron", "_amount": 1}],
                                [{"_currency": "gems", "_amount": 4}]]},

    {"CampaignData": "story", "_worlds": ["fens"]}, {"WorldData": "fens", "_battles": ["bridge", "chapel"]},
    {"CampaignData": "arms", "_worlds": ["graves"]}, {"WorldData": "graves", "_battles": ["armoury"]},
    {"BattleData": "bridge", "_cost": {"_energy": "vigour", "_amount": 5}, "_firstTimeLootBox": "first", "_winLootBox": "spoils",
     "_lossLootBox": "comfort", "_npcCharacters": [[{"_unit": "cid"}]],
     "_encounters": [[{"_actions": [{"_spawnUnits": [{"_unit": "rat", "_lootBox": "chest"}, {"_unit": "rat", "_lootBox": "chest"}]}]}]]},
    {"BattleData": "chapel", "_cost": {"_energy": "oil", "_amount": 40}, "_deductCostOnlyOnWin": true, "_ignoreAchievements": true,
     "_ignoreAchievementExceptions": ["RaidsCompleted"]},
    {"LeaderboardData": "bridge-crossers", "_battle": "bridge", "_prizeTiers": [{"_minRank": 1, "_maxRank": 1, "_lootBox": "first"}]},
    {"BattleData": "armoury", "_cost": {"_energy": "oil", "_amount": 31}}, {"BattleData": "crypt", "_allDeadCountsAsComplete": true, "_encounters": [[{"_actions": [{"_spawnUnits": [{"_unit": "rat", "_lootBox": "chest"}]}]}]]},
    {"BattleData": "intro", "_winLootBox": "comfort"},
    {"ChallengeData": "mondays", "_battles": ["trial"], "_scheduledDays": ["Monday"], "_disallowFarm": true},
    {"BattleData": "trial", "_cost": {"_energy": "oil", "_amount": 1}},
    {"LootBoxData": "first", "_lootTables": [[{"_lootType": "Currency", "_data": "gems", "_amount": 20}]]},
    {"LootBoxData": "spoils", "_tags": ["battle"], "_lootTables": [[{"_lootType": "Currency", "_data": "gold", "_amount": 10}],
                                              [{"_lootType": "CharacterXP", "_amount": 30}]]},
    {"LootBoxData": "comfort", "_lootTables": [[{"_lootType": "Currency", "_data": "gold"}]]},
    {"LootBoxData": "chest", "_lootTables": [[{"_lootType": "CraftItem", "_data": "iron"}]]},

    {"MainQuestGlobalsData": "main", "_mainQuestLines": [{"_achievements": ["chapter-1"]}, {"_achievements": ["chapter-2"]}]},
    {"AchievementData": "chapter-1", "_category": "MainQuest", "_loot": "first",
     "_goals": [{"_calculationType": "WinBattle", "_battleAmount": 1}, {"_calculationType": "AttemptBattle", "_battleAmount": 1}]},
    {"AchievementData": "chapter-2", "_category": "MainQuest", "_goals": [{"_calculationType": "TotalCharacters", "_characterCount": 2}]},
    {"AchievementData": "anns-feat", "_category": "Recruit", "_character": "ann",
     "_goals": [{"_calculationType": "UseAbility", "_validAbilities": ["shout"], "_abilityAmount": 3}]},
    {"AchievementData": "ramblers", "_category": "Gameplay", "_goals": [
        {"_calculationType": "ExpeditionStarted", "_expeditionAmount": 5}, {"_calculationType": "ExpeditionCollected", "_expeditionAmount": 5},
        {"_calculationType": "ExpeditionSlotsUnlocked", "_totalExpeditionSlots": 5},
        {"_calculationType": "ExpeditionSlotUpgraded", "_totalExpeditionSlots": 5, "_expeditionSlotLevel": 2}]},
    {"AchievementData": "all-done", "_loot": "first",
     "_goals": [{"_calculationType": "AllAchievementsCompleted", "_achievementList": ["roll-call", "study"]}]},
    {"AchievementData": "roll-call", "_loot": "comfort", "_goals": [{"_calculationType": "LoginOncePerDay", "_loginAmount": 1}]},
    {"AchievementData": "study", "_goals": [{"_calculationType": "UpgradeAbility", "_abilityUpgradeAmount": 1}]},
    {"AchievementData": "feast", "_category": "Event", "_goals": [{"_calculationType": "LoginOncePerDay", "_loginAmount": 1}]},
    {"AchievementData": "battles", "_category": "Combat", "_goals": [
        {"_calculationType": "AttemptBattle", "_battleAmount": 99},
        {"_calculationType": "WinBattle", "_battleAmount": 99, "_require3Stars": true, "_validWorlds": ["fens"]},
        {"_calculationType": "WinBattle", "_battleAmount": 99, "_farmOnly": true},
        {"_calculationType": "WinBattle", "_battleAmount": 99, "_requiredFaction": "hearth", "_battleDurationMaxSeconds": 60},
        {"_calculationType": "WinBattle", "_battleAmount": 99, "_requiredCharacter": "ann", "_mustBeLeader": true},
        {"_calculationType": "CampaignDungeonsCompleted", "_battleAmount": 99},
        {"_calculationType": "RaidsCompleted", "_battleAmount": 99},
        {"_calculationType": "DefeatEnemies", "_unitAmount": 99}, {"_calculationType": "DealDamageAmount", "_hpAmount": 99},
        {"_calculationType": "WorldStarsAchieved", "_worldData": "fens", "_worldStarAmount": 99}]},
    {"AchievementData": "climb", "_category": "Combat", "_goals": [{"_calculationType": "CloneTowerBattleAttempts", "_battleAmount": 99},
        {"_calculationType": "CloneTowerFloorReached", "_cloneTowerFloor": 99}, {"_calculationType": "BlitzCloneTower", "_cloneTowerBlitzAttempts": 99}]},
    {"AchievementData": "delves", "_category": "Combat", "_goals": [
        {"_calculationType": "DailyDungeonAttempts", "_battleAmount": 99},
        {"_calculationType": "DailyDungeonFloorReached", "_dailyDungeonFloorReached": 99},
        {"_calculationType": "DailyDungeonTotalFloorsCompleted", "_dailyDungeonTotalFloorsCompleted": 99},
        {"_calculationType": "DailyDungeonBuffsSelected", "_dailyDungeonBuffsSelected": 99},
        {"_calculationType": "DailyDungeonSkipAheadUsed", "_dailyDungeonSkipAheadUsed": 99}]},
    {"AchievementData": "rides", "_category": "Alliance", "_goals": [
        {"_calculationType": "WinAllianceRaid", "_allianceRaidAmount": 9},
        {"_calculationType": "WinAllianceRaid", "_allianceRaidAmount": 9, "_validAllianceRaids": ["muster"],
         "_minimumAllianceRaidCompletedNodes": 3, "_individualAllianceRaidStarCount": 5}]},
    {"AchievementData": "errands", "_category": "Economy", "_goals": [
        {"_calculationType": "SpendCurrency", "_currencies": ["gems"], "_currencyAmount": 999},
        {"_calculationType": "EarnedTotalCurrency", "_currency": "gold", "_currencyAmount": 999},
        {"_calculationType": "SpendEnergy", "_energyAmount": 99},
        {"_calculationType": "RefreshEnergy", "_notFreeClaimEnergy": true, "_energyRefreshAmount": 99},
        {"_calculationType": "EquipmentCrafted", "_equipmentAmount": 99},
        {"_calculationType": "CraftOrNeedOrGreedEquipment", "_equipmentAmount": 99},
        {"_calculationType": "EquipmentTierReached", "_equipmentTier": 2, "_characterCount": 99},
        {"_calculationType": "LoginOncePerDay", "_loginAmount": 99}, {"_calculationType": "ChangeTitle"},
        {"_calculationType": "ClientAction", "_clientActionType": "VisitForums", "_clientActionAmount": 99}]},

    {"ScheduledEventData": "gifts", "_accountLevelRequirement": 3, "_scheduleType": "Immediate", "_isUnlimitedDuration": true,
     "_endEventOnceAllLoginRewardsClaimed": true, "_loginLoot": ["comfort", "first"]},
    {"ScheduledEventData": "list", "_name": "The List", "_accountLevelRequirement": 3, "_scheduleType": "Immediate", "_durationHours": 48,
     "_eventType": "Achievements", "_achievements": ["boots", "bread", "all-listed"], "_featuredAchievement": "all-listed",
     "_achievementsByDay": [["boots"], ["bread", "all-listed"]]},
    {"AchievementData": "boots", "_category": "Event", "_loot": "first", "_goals": [{"_calculationType": "WinBattle", "_battleAmount": 1}]},
    {"AchievementData": "bread", "_category": "Event", "_loot": "first", "_goals": [{"_calculationType": "WinBattle", "_battleAmount": 1}]},
    {"AchievementData": "all-listed", "_category": "Event", "_loot": "first",
     "_goals": [{"_calculationType": "AllAchievementsCompleted", "_achievementList": ["boots", "bread"]}]},
    {"ScheduledEventData": "fair", "_name": "The Fair", "_accountLevelRequirement": 3, "_startDate": 1740960000, "_durationHours": 48,
     "_cadence": "Weekly", "_allowRepeat": true, "_eventType": "Achievements", "_achievements": ["stall"], "_doubleDropLootTags": ["battle"],
     "_rotatingEventStore": {"_storeType": "Event", "_stores": ["cart"]}},
    {"AchievementData": "stall", "_category": "DailyEvent", "_loot": "first", "_goals": [{"_calculationType": "WinBattle", "_battleAmount": 1}]},
    {"ScheduledEventData": "pass", "_name": "The Pass", "_accountLevelRequirement": 3, "_startDate": 1740960000, "_durationHours": 168,
     "_cadence": "Weekly", "_allowRepeat": true, "_eventType": "Achievements", "_eventLabel": "BattlePass", "_resetAchievementsOnEventStart": true,
     "_achievements": ["place-1", "place-2"], "_achievementMainTrack": "places", "_battlePassXPCurrency": "chalk",
     "_battlePassUnlockCurrency": "mug", "_battlePassLevelPurchaseCosts": [{"_currency": "gems", "_amount": 5}, {"_currency": "gems", "_amount": 8}],
     "_repeatableAchievementsPool": ["errand-1", "errand-2", "errand-3", "errand-4"], "_repeatableAchievementsAtOnce": 1,
     "_additionalPremiumRepeatableAchievementsAtOnce": 1, "_repeatableAchievementsRefreshEveryXHours": 24, "_specialLoot": {"battle": "stroke"}},
    {"CurrencyData": "chalk"}, {"CurrencyData": "mug"}, {"AchievementGroupData": "places", "_achievements": ["place-1", "place-2"]},
    {"LootBoxData": "stroke", "_lootTables": [[{"_lootType": "Currency", "_data": "chalk", "_amount": 2}]]},
    {"LootBoxData": "errand", "_lootTables": [[{"_lootType": "Currency", "_data": "chalk", "_amount": 10}]]},
    {"AchievementData": "place-1", "_category": "Event", "_loot": "first", "_premiumLoot": "comfort", "_premiumCurrency": "mug",
     "_goals": [{"_calculationType": "EarnedTotalCurrency", "_currency": "chalk", "_currencyAmount": 10}]},
    {"AchievementData": "place-2", "_category": "Event", "_loot": "first", "_premiumLoot": "comfort", "_premiumCurrency": "mug",
     "_goals": [{"_calculationType": "EarnedTotalCurrency", "_currency": "chalk", "_currencyAmount": 30}]},
    {"AchievementData": "errand-1", "_category": "Event", "_loot": "errand", "_goals": [{"_calculationType": "WinBattle", "_battleAmount": 1}]},
    {"AchievementData": "errand-2", "_category": "Event", "_loot": "errand", "_goals": [{"_calculationType": "WinBattle", "_battleAmount": 1}]},
    {"AchievementData": "errand-3", "_category": "Event", "_loot": "errand", "_goals": [{"_calculationType": "WinBattle", "_battleAmount": 1}]},
    {"AchievementData": "errand-4", "_category": "Event", "_loot": "errand", "_goals": [{"_calculationType": "WinBattle", "_battleAmount": 1}]},
    {"ScheduledEventData": "fire", "_name": "The Fire", "_accountLevelRequirement": 4, "_startDate": 1740960000, "_durationHours": 48,
     "_cadence": "Weekly", "_allowRepeat": true, "_eventType": "WorldContribution", "_contributionCurrency": "wood",
     "_contributionRewardCurrency": "ash", "_contributionTiers": {"List": [
        {"_contributionLevels": [{"_contributionAmountRequired": 10, "_loot": "first"}, {"_contributionAmountRequired": 20, "_loot": "comfort"}]},
        {"_contributionLevels": [{"_contributionAmountRequired": 30, "_loot": "first"}]}]}},
    {"CurrencyData": "wood"}, {"CurrencyData": "ash"}
])";

// The records must be in place before the sign-in, because the new account takes its level and its
// first items from them.
CallerTest::CallerTest()
    : GameServerTest(RECORDS) {
    SignIn();
}

// Begins with an empty list of records and fills the manager from the folder instead. Tests that
// use this constructor depend on the real amounts, so they should compare with what replies say or
// with counts taken beforehand, not with the numbers in RECORDS.
CallerTest::CallerTest(const std::filesystem::path& folder)
    : GameServerTest("[]") {
    CatalogReader reader;
    reader.ReadFolder(folder);
    // Must come before the sign-in. An account made while there are no records would have no
    // starting box to open.
    manager.Populate(reader.Records());
    SignIn();
}

// Wraps the fields in the part that each call of a signed-in player needs. The fields are JSON
// members without the outer braces, and without a comma at either end. The session is read from
// the account on every call, so a test may sign in again in between.
std::string CallerTest::AskAsMe(const char* path, const std::string& fields) {
    // Without fields the quote after the session id is closed and the object ends. With
    // "Attempts": 1 the quote is followed by a comma, which gives {"AccountID": "me", "SessionId":
    // "...", "Attempts": 1}.
    return Ask(path, {},
               R"({"AccountID": "me", "SessionId": ")" + Me().SessionId + (fields.empty() ? "\"" : "\", ") + fields + "}");
}

// Sends a call that should be turned down and returns its answer, the status followed by the
// reason, as in "402 You can't afford that". It also checks that the player's stored account
// didn't change, so a call that takes the price first and refuses afterwards fails the test. Other
// accounts and the boards aren't compared.
std::string CallerTest::Refused(const EndpointTraits& endpoint, const std::string& fields) {
    std::string before = ToJson(Me());
    std::string answer = AskAsMe(endpoint.Path, fields);
    // Compares inside EXPECT_TRUE so that a failure prints the fields of the call and not two
    // whole accounts.
    EXPECT_TRUE(ToJson(Me()) == before) << fields;
    // Refusals are short and come back whole. If the call went through by mistake, its long reply
    // is cut to 80 characters, which keeps the message of the failed test readable.
    return answer.substr(0, 80);
}

// Asks the server anew on each call and keeps what it got in _seen, so that references taken from
// an earlier call can still be used after a later one. To see the effect of a call or an edit, ask
// again and don't rely on an older reference.
const UserAccount& CallerTest::Me() { return *_seen.emplace_back(Server.Find("me")); }

// Adds up four inventories, so a test can ask for a currency, a craft item, a piece of equipment
// or a skin without saying which it is. This works because an id belongs to one kind of record and
// counts as 0 in the other inventories. Heroes, stones and energy aren't included.
int CallerTest::Has(const std::string& itemId) {
    const UserAccount& me = Me();
    return me.Currencies->Items.Get(itemId) + me.CraftItems->Items.Get(itemId) + me.Equipment->Items.Get(itemId) +
           me.Skins->Items.Get(itemId);
}

// The stored amount is not the whole answer, since energy grows with time and the growth is worked
// out when it is read. With one point every 300 seconds, a stored 0 reads as 2 after 600 seconds.
// The account must already have an entry for this energy.
int CallerTest::Energy(const std::string& energyId) {
    const UserAccount& me = Me();
    return EnergyUtils::GetEnergyAmountSimulated(*me.Energies->UserEnergies.Find(energyId), me, manager);
}

// Being found doesn't mean that the hero is unlocked, for which IsUnlocked has to be asked. The
// reference shows the hero as he was at this call and points into the account that Me has kept.
const Character& CallerTest::Hero(const std::string& unitId) {
    for (auto& character : *Me().Characters)
        if (character->UnitDataID == unitId)
            return *character;
    // There is no hero to return a reference to, so the test ends here with the missing id as the
    // message.
    throw std::out_of_range(unitId);
}

// Changes the stored account without any call, and so without the checks and prices that a call
// would bring. Tests use it to set up a state that would take long to play for. The Caller lives
// just as long as the callback, so neither it nor references to it may be kept.
void CallerTest::Edit(const std::function<void(Caller&)>& edit) {
    Server.Change("me", [&](UserAccount& account) {
        Caller player(account);
        edit(player);
    });
}

// Some loot names no record, such as CharacterXP, which consists of an amount alone. An empty id
// stands for that and gives a null record.
LootData CallerTest::Loot(LootType type, int amount, const std::string& id) {
    return {type, amount, id.empty() ? nullptr : Get<StaticData>(id)};
}

// Level 3 is what the events gifts, list, fair and pass ask for, while fire asks for 4 and stays
// closed. The level has to be set first, because the call after it is made with the account as it
// then stands.
void CallerTest::OpenEvents() {
    Edit([](Caller& player) { player.Account.AccountProgress.Edit().AccountLevel = 3; });
    Do(REFRESH_DAILY_ACHIEVEMENTS, "");
}

// Grants loot by the server's own rules but without a battle or a purchase. What comes back is
// what Grant says it gave, which may differ from what was asked for. The result is collected
// outside the callback because Edit returns nothing.
std::vector<LootData> CallerTest::Give(const std::vector<LootData>& loot, const std::vector<std::string>& fighters) {
    std::vector<LootData> given;
    Edit([&](Caller& player) { given = Grant(player, loot, fighters); });
    return given;
}

// Turns loot into one line that a test can compare at a glance, such as "gems 20, gold 10,
// CharacterXP 30". Order is kept and equal entries aren't merged, so two chests read "iron 1, iron
// 1" and a test also fixes the order in which things are paid. No loot at all gives an empty text.
std::string CallerTest::Text(const std::vector<LootData>& loot) {
    std::string text;
    for (const LootData& entry : loot)
        text += Format("{0}{1} {2}", text.empty() ? "" : ", ",
                       entry._data._guid.empty() ? MemberName(entry._lootType) : entry._data._guid, entry._amount);
    return text;
}

// The heroes are given as JSON strings with commas between them, such as "ann", "cid", since they
// are put between the brackets as they are. The id that comes back is needed for the report, and
// it is good until the battle is reported or another start replaces it.
std::string CallerTest::Start(const std::string& battle, const std::string& heroes) {
    auto reply = Do(BATTLE_START, R"("BattleData": {"_guid": ")" + battle + R"("}, "Characters": [)" + heroes + "]");
    EXPECT_GT(reply.BattleRandomSeed, 0);
    return reply.BattleGuid;
}

// Builds the fields of a battle's result but sends nothing, so a test can report a wrong id, a
// wrong battle or too many stars. The id may be empty, as for the introduction, which is reported
// without a start.
std::string CallerTest::Report(const std::string& id, const std::string& battle, int stars, const std::string& more) {
    // Ann is the fighter unless the caller brings results of his own. The check looks for the word
    // anywhere in more, and it keeps the key from standing twice in the same object.
    std::string fields =
        more.find("CharacterResults") != more.npos ? "" : R"(, "CharacterResults": [{"Character": {"UnitDataID": "ann"}}])";
    // The default results bring their own comma, while the one before more is added here. With 2
    // stars and "ForceQuit": true the end reads "Result": 2, "CharacterResults": [...],
    // "ForceQuit": true.
    return Format(R"("Result": {{"Id": "{0}", "BattleId": "{1}", "Result": {2}{3}{4}}})", id, battle, stars, fields,
                  more.empty() ? "" : ", " + more);
}

// Plays a battle in one step, from the start, which can cost energy, to the loot as text. Both
// calls have to succeed, so a test that expects a refusal uses Start, Report and Refused one by
// one. For a first win at the bridge with no drops it gives "gems 20, gold 10, CharacterXP 30".
std::string CallerTest::Fight(const std::string& battle, int stars, const std::string& more) {
    return Text(Do(BATTLE_COMPLETE, Report(Start(battle), battle, stars, more)).Loot);
}
