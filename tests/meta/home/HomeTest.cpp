/*
 * Sets up the world in which screens are tested: a stopped clock, freshly bound managers and a
 * small catalogue of records read from JSON. A test then signs in with a whole account and may
 * send partial ones after it; both ways read JSON into an account object and hand it to the
 * account manager. The constructor's order matters, since the managers must be bound before they
 * are fetched and the records loaded before the accounts are initialized. The destructor takes
 * back what a test has changed in shared places.
 */
#include "tests/meta/home/HomeTest.h"
#include "engine/base/Json.h"
#include "engine/scene/Element.h"
#include "model/data/StaticDataCatalog.h"
#include "realtime/SessionManager.h"

// Each record opens with its type and the id by which others refer to it, and a reference may
// stand before its target: "globals" names "gold" as its soft currency, and the CurrencyData
// "gold" follows further down. Longer chains work alike. The campaign "story" holds the world
// "fens" with the battles "bridge" and "market"; the first win at "market" gives the box "key",
// and its loot is the feature "arena". Tests use these ids and amounts literally, so renaming a
// record or changing a number here reaches into them.
static const char* const WORLD = R"([
    {"GlobalsData": "globals", "_globalAssetsData": "look", "_accountLevelXPCurve": "xp", "_softCurrency": "gold",
     "_hardCurrency": "gems", "_campaignEnergy": "vigour", "_raidEnergy": "oil", "_modEnergy": "song", "_mainCampaign": "story",
     "_mainCampaignHard": "night", "_modCampaignMagic": "magic", "_modCampaignPhysical": "might", "_weaponQuestCampaign": "arms",
     "_epicCharactersCampaign": "epic", "_pvpArenaLeaderboard": "ladder", "_characterShardCurve": "shards",
     "_characterXPCurve": "xp", "_abilityUpgradeTierRequirements": [0, 0],
     "_characterTierUpCosts": [{"_currency": "gold", "_amount": 10}, {"_currency": "gold", "_amount": 50}]},
    {"GlobalsAssetsData": "look", "_defaultProfileIcon": "pictures/profile/Stranger"},
    {"StatCurveData": "xp", "_values": {"1": 100, "4": 200, "5": 0}}, {"StatCurveData": "most", "_values": {"1": 20000}},
    {"StatCurveData": "shards", "_values": {"1": 5, "2": 5, "3": 5}},
    {"CurrencyData": "gold", "_iconAsset": "pictures/things/gold"}, {"CurrencyData": "gems", "_usePremiumItemFrame": true},
    {"CurrencyData": "scroll", "_iconAsset": "icons/tied-scroll"}, {"CurrencyData": "ticket"},
    {"EnergyData": "vigour", "_maxEnergyPerLevel": "most", "_refreshRate": 300, "_refreshAmount": 1, "_freeEnergyRate": 600},
    {"EnergyData": "oil", "_freeEnergyRate": 600}, {"EnergyData": "song", "_freeEnergyRate": 600}, {"EnergyData": "gauntlets"},
    {"ProfilePortraitData": "owl", "_iconAsset": "pictures/profile/Owl"},
    {"ProfileTitleData": "lord", "_displayText": "Öd", "_textColor": [[0, "#FF0000"], [1, "#0000FF"]]},
    {"ExpeditionGlobalsData": "expedition-rules", "_durationPerUpgrade": [1800]},
    {"UnitData": "hero", "_class": "knight", "_heartAchievements": ["heart"]}, {"AchievementData": "heart", "_category": "Event"},
    {"CharacterClassData": "knight", "_activeAbility": {"_ability": "slash", "_levelData": [{"_upgradeCostData": "lesson"}]}},
    {"AbilityData": "slash"}, {"CostCollectionData": "lesson", "_costs": [{"_currency": "gold", "_amount": 20}]},
    {"EquipmentData": "helm", "_equipmentTier": 1, "_craftRecipe": {"_craftItems": {"iron": 2}}}, {"CraftItemData": "iron"},
    {"LeaderboardData": "ladder"}, {"PvPGlobalsData": "pvp", "_pvpArenaEnergy": "gauntlets"},

    {"FeatureUnlockGlobalsData": "features", "_dungeons": "campaign", "_pvpArena": "arena", "_challenges": "challenges",
     "_expeditions": "expeditions", "_manageCharactersPanel": "guild", "_itemShop": "store", "_dailyDungeon": "dungeon",
     "_cloneTower": "tower", "_achievements": "quests", "_events": "events", "_alliances": "alliances", "_news": "news",
     "_inventory": "bag", "_weaponQuests": "weapons", "_energyRefresh": "refills", "_crafting": "smithy", "_trainingXP": "drill"},
    {"FeatureUnlockData": "campaign"}, {"FeatureUnlockData": "arena", "_name": "Arena"}, {"FeatureUnlockData": "challenges"},
    {"FeatureUnlockData": "expeditions"}, {"FeatureUnlockData": "guild"}, {"FeatureUnlockData": "store"},
    {"FeatureUnlockData": "dungeon"}, {"FeatureUnlockData": "tower", "_name": "Tower"}, {"FeatureUnlockData": "quests"},
    {"FeatureUnlockData": "events"}, {"FeatureUnlockData": "alliances"}, {"FeatureUnlockData": "news"}, {"FeatureUnlockData": "bag"},
    {"FeatureUnlockData": "weapons"}, {"FeatureUnlockData": "refills"}, {"FeatureUnlockData": "hard"},
    {"FeatureUnlockData": "stones"}, {"FeatureUnlockData": "smithy"}, {"FeatureUnlockData": "drill"},
    {"FeatureUnlockData": "other"},

    {"CampaignData": "story", "_name": "Long name", "_campaignCardSelectTitle": "Story", "_worlds": ["fens"]},
    {"WorldData": "fens", "_battles": ["bridge", "market"]},
    {"BattleData": "bridge", "_winLootBox": "purse"}, {"BattleData": "market", "_name": "Eel Market", "_firstTimeLootBox": "key"},
    {"LootBoxData": "purse", "_tags": ["fen"]}, {"LootBoxData": "key", "_lootTables": [[{"_lootType": "FeatureUnlock", "_data": "arena"}]]},
    {"CampaignData": "night", "_name": "Night", "_featureUnlock": "hard", "_worlds": ["dark"]},
    {"WorldData": "dark", "_battles": ["ambush"]}, {"BattleData": "ambush"},
    {"CampaignData": "magic", "_name": "Magic", "_featureUnlock": "stones", "_worlds": ["circle"]},
    {"WorldData": "circle", "_battles": ["seance"]}, {"BattleData": "seance"},
    {"CampaignData": "might", "_name": "Might", "_featureUnlock": "stones", "_worlds": ["pit"]},
    {"WorldData": "pit", "_battles": ["brawl"]}, {"BattleData": "brawl"},
    {"CampaignData": "arms", "_name": "Arms", "_featureUnlock": "weapons", "_parallelWorldUnlock": true, "_worlds": ["forge"]},
    {"WorldData": "forge", "_battles": ["anvil"]}, {"BattleData": "anvil"},
    {"CampaignData": "epic", "_name": "Epic", "_featureUnlock": "other", "_worlds": ["saga"]},
    {"WorldData": "saga", "_battles": ["dragon"]}, {"BattleData": "dragon"},

    {"StoreGlobalsData": "stores", "_gachaStoreTabs": ["tavern"], "_specialsStoreTabs": ["specials"]},
    {"StoreCatalogData": "tavern", "_storeEntryGroups": [["for-gems", "for-scroll"]]},
    {"StoreEntryData": "for-gems", "_cost": {"_currency": "gems", "_amount": 5}},
    {"StoreEntryData": "for-scroll", "_cost": {"_currency": "scroll", "_amount": 1}},
    {"StoreCatalogData": "specials", "_storeEntryGroups": [["for-money", "gift"]]},
    {"StoreEntryData": "for-money", "_useIAP": true}, {"StoreEntryData": "gift", "_unlock": "other"},

    {"AchievementData": "daily"}, {"AchievementData": "mission", "_category": "Event"},
    {"AchievementData": "first", "_category": "MainQuest"}, {"AchievementData": "a", "_category": "MainQuest"},
    {"AchievementData": "b", "_category": "MainQuest"}, {"AchievementData": "c", "_category": "MainQuest", "_loot": "jewels"},
    {"LootBoxData": "jewels", "_lootTables": [[{"_lootType": "Currency", "_data": "gems"}]]},
    {"MainQuestGlobalsData": "main-quest", "_mainQuestLines": [{"_achievements": ["first"]},
        {"_achievements": ["a", "b", "c"], "_questLineIcon": "pictures/portraits/Gnasher"}]},
    {"AchievementData": "thrift", "_category": "Economy"}, {"AchievementData": "hoard", "_category": "Collection"},
    {"AchievementData": "kin", "_category": "Collection", "_goals": [{"_requiredFaction": "fenfolk"}]}, {"FactionData": "fenfolk"},
    {"PetData": "toad", "_achievementGroup": "taming"}, {"AchievementGroupData": "taming", "_achievements": ["tame"]},
    {"AchievementData": "tame", "_category": "Event"},

    {"ScheduledEventData": "fair", "_eventType": "CombatSequence", "_eventBattles": ["joust"], "_doubleDropLootTags": ["fen"]},
    {"BattleData": "joust", "_cost": {"_energy": "gauntlets", "_amount": 2}},
    {"ScheduledEventData": "calendar", "_eventType": "ConsecutiveLogin"},
    {"ScheduledEventData": "wall", "_eventType": "WorldContribution", "_contributionCurrency": "scroll"},
    {"ScheduledEventData": "pass", "_eventType": "Achievements", "_eventLabel": "BattlePass", "_achievements": ["first"],
     "_battlePassUnlockCurrency": "ticket", "_repeatableAchievementsPool": ["mission"]}
])";

// Runs anew for each test, as googletest makes a new fixture object every time, so no test
// inherits an account or records from another.
HomeTest::HomeTest() {
    // Comes first, so that whatever is built below already sees the fixed time. Expiries and
    // refills can then be given as plain offsets from NOW.
    Clock::Stop(NOW);
    // One provider is bound for both types, so code that asks for the general manager and code
    // that asks for the client's own reach the same records.
    ServiceLocator::Bind<ClientStaticDataManager, StaticDataManager>(
        std::make_shared<SingletonProvider<ClientStaticDataManager>>());
    ServiceLocator::Bind<AccountManager>(std::make_shared<SingletonProvider<AccountManager>>());
    ServiceLocator::Bind<SessionManager>(std::make_shared<SingletonProvider<SessionManager>>());
    // A plain pointer to the locator's provider, which the destructor sets back to null so that it
    // doesn't outlast the fixture.
    CommonServiceProvider::Provider = &ServiceLocator::Provider();
    // Fills the two members from the bindings made above; until this line both pointers are
    // uninitialized.
    ServiceLocator::Populate(Records, Account);
    CatalogReader reader;
    reader.ReadFile("test.json", WORLD);
    // Compared with an empty list rather than by its size, so a mistake in WORLD is printed with
    // its text. It has to be an EXPECT, because the ASSERT macros return from the function and
    // can't be used in a constructor.
    EXPECT_EQ(reader.Faults(), std::vector<std::string>());
    Records->Populate(reader.Records());
    // Stands after the records are in place, so that the account manager can find them from its
    // first moment.
    Account->Initialize();
}

// Undoes the replaced ways newest first. If a test builds the same way twice, the second entry
// remembers the first replacement: undoing it brings back the first, and the first entry then
// brings back the original. In the other order the first replacement would stay. This has to
// happen here because the replacements hold a pointer to this fixture.
HomeTest::~HomeTest() {
    // Counts an unsigned index down: with two entries it visits 1 and then 0, and with none the
    // body is skipped.
    for (size_t i = _restore.size(); i-- > 0;)
        _restore[i]();
    CommonServiceProvider::Provider = nullptr;
}

// Reads twice into the same account: first the level and the hero that each signed-in player has,
// then the caller's sections. The default "{}" adds nothing to the first reading. `sections` must
// be a whole JSON object, braces included.
void HomeTest::SignIn(std::string_view sections, const std::string& id) {
    auto account = std::make_shared<UserAccount>();
    account->Id = id;
    ReadJson(*typeOf<UserAccount>, account.get(),
             R"({"AccountProgress": {"AccountLevel": 3}, "Characters": [{"UnitDataID": "hero"}]})");
    ReadJson(*typeOf<UserAccount>, account.get(), sections);
    // The flag sets this apart from Send, which hands over its account without it.
    Account->UpdateUserAccount(account, true);
}

// Begins with an empty account instead of a furnished one, so what the caller doesn't mention
// isn't filled in with the level and hero of SignIn. The id comes from the account held now, so
// the update belongs to the same player.
void HomeTest::Send(std::string_view sections) {
    auto account = std::make_shared<UserAccount>(UserAccount::GetNullEmpty(Account->UserAccount()->Id));
    ReadJson(*typeOf<UserAccount>, account.get(), sections);
    Account->UpdateUserAccount(account);
}

// Gives a member without outer braces, so that a caller can join it to others with commas and put
// the braces round them all. "arena tower" becomes "FeatureUnlocks": {"arena": true, "tower":
// true}. Names are written as they are, without escaping, and should be ids of FeatureUnlockData
// in WORLD.
std::string HomeTest::Unlocked(std::string_view features) {
    std::string entries;
    // The comma is put before an entry and left out while `entries` is empty, so none trails at
    // the end, which JSON wouldn't allow.
    for (std::string_view feature : Words(features))
        entries += Format("{0}\"{1}\": true", entries.empty() ? "" : ", ", feature);
    return "\"FeatureUnlocks\": {" + entries + "}";
}
