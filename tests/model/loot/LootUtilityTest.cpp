/*
 * Checks how loot boxes are listed, valued, merged, rolled and opened, and which battles can give
 * an item. The tests share one small JSON world; the fixture loads it, seeds the default random
 * generator and holds an account that a test fills with characters, events or battle progress.
 * Many expectations turn loot into a string through Names, so order, amounts and bonus marks are
 * compared together. Several tests read the same boxes, so a changed entry shifts expected numbers
 * in more than one place.
 */
#include "model/loot/LootUtility.h"
#include "engine/base/Random.h"
#include "model/account/UserAccount.h"
#include "model/account/UserEventInfo.h"
#include "model/battle/BattleData.h"
#include "model/characters/Character.h"
#include "model/characters/EquipmentData.h"
#include "model/costs/CurrencyData.h"
#include "tests/model/RulesTest.h"

// Some entries exist for their edge cases: "ring" contains itself, "gift" has a box with amount 0,
// and "scrolls" stands twice in the world. The inner lists of _lootTables are tables, and opening
// a box takes one entry from each, so "coins" yields gold 20 plus either gold 5 or nothing.
static const char* const WORLD = R"([
    {"GlobalsData": "globals", "_softCurrency": "gold", "_hardCurrency": "gems"},
    {"CurrencyData": "gold"}, {"CurrencyData": "gems"}, {"CurrencyData": "scroll"},
    {"CharacterClassData": "knight", "_categoryType": "HeavyMelee"}, {"CharacterClassData": "mage", "_categoryType": "MagicalRanged"},
    {"UnitData": "anna", "_class": "knight"}, {"UnitData": "bert", "_class": "knight"}, {"UnitData": "carl", "_class": "mage"},
    {"EquipmentData": "mail3", "_equipmentSlotType": "Body", "_equipmentTier": 3, "_classRestrictions": ["knight"]},
    {"EquipmentData": "mail4", "_equipmentSlotType": "Body", "_equipmentTier": 4, "_classRestrictions": ["knight"]},
    {"EquipmentData": "sword4", "_equipmentSlotType": "Weapon", "_equipmentTier": 4, "_classRestrictions": ["knight"]},
    {"EquipmentData": "anyMail3", "_equipmentSlotType": "Body", "_equipmentTier": 3, "_isGeneric": true, "_genericCategoryType": "HeavyMelee"},
    {"EquipmentGlobalsData": "gear", "_lootRarityData": [{"Tag": "Rare", "DisplayName": "Rare Chest"}]},
    {"LootBoxData": "empty"},
    {"LootBoxData": "coins", "_rarityTag": "rARE", "_tags": ["coins", "raid"], "_lootTables": [
        [{"_lootType": "Currency", "_data": "gold", "_amount": 5}, {"_lootType": "None"}],
        [{"_lootType": "Currency", "_data": "gold", "_amount": 20}]]},
    {"LootBoxData": "nest", "_lootTables": [
        [{"_lootType": "Currency", "_data": "gold", "_amount": 30}],
        [{"_lootType": "LootBox", "_data": "coins", "_amount": 3}],
        [{"_lootType": "Currency", "_data": "gold", "_amount": 7}],
        [{"_lootType": "GuaranteedGear", "_gearTierMin": 3, "_gearTierMax": 5, "_amount": 1},
         {"_lootType": "GuaranteedGear", "_gearTierMin": 3, "_gearTierMax": 5, "_amount": 2}]]},
    {"LootBoxData": "gift", "_lootTables": [[{"_lootType": "LootBox", "_data": "coins", "_amount": 2, "_allianceGift": true}],
        [{"_lootType": "LootBox", "_data": "coins", "_amount": 0}]]},
    {"LootBoxData": "ring", "_lootTables": [[{"_lootType": "LootBox", "_data": "ring", "_amount": 2}], [{"_lootType": "Currency", "_data": "gems"}]]},
    {"LootBoxData": "shards", "_lootTables": [
        [{"_lootType": "CharacterShards", "_data": "anna", "_amount": 10}, {"_lootType": "CharacterShards", "_data": "anna", "_amount": 30}],
        [{"_lootType": "CharacterShards", "_data": "bert", "_amount": 5}, {"_lootType": "CharacterShards", "_data": "bert", "_amount": 15}]]},
    {"LootBoxData": "twoMails", "_lootTables": [[{"_lootType": "Equipment", "_data": "mail3"}, {"_lootType": "Equipment", "_data": "mail4"},
        {"_lootType": "Equipment", "_data": "mail3"}]]},
    {"LootBoxData": "recruits", "_noDuplicatesRosterCountLimit": 2, "_lootTables": [
        [{"_lootType": "Character", "_data": "anna"}, {"_lootType": "LootBox", "_data": "onlyAnna"}, {"_lootType": "Character", "_data": "bert"}]]},
    {"LootBoxData": "wrapped", "_lootTables": [[{"_lootType": "LootBox", "_data": "recruits"}]]},
    {"LootBoxData": "onlyAnna", "_lootTables": [[{"_lootType": "Character", "_data": "anna"}]]},
    {"StoreEntryData": "call", "_cost": {"_currency": "scroll", "_amount": 1}, "_lootBox": "recruits"},
    {"StoreEntryData": "goldCall", "_cost": {"_currency": "gold", "_amount": 1}, "_lootBox": "recruits"},
    {"StoreCatalogData": "tavern", "_storeEntryGroups": [["call", "goldCall"]]},
    {"StoreGlobalsData": "stores", "_gachaStoreTabs": ["tavern"]},
    {"LootBoxData": "goldAndScroll", "_lootTables": [[{"_lootType": "Currency", "_data": "gold"}, {"_lootType": "Currency", "_data": "scroll"}]]},
    {"LootBoxData": "gearOf3To5", "_lootTables": [[{"_lootType": "GuaranteedGear", "_gearTierMin": 3, "_gearTierMax": 5}]]},
    {"LootBoxData": "anyMail", "_lootTables": [[{"_lootType": "Equipment", "_data": "anyMail3"}]]},
    {"ScheduledEventData": "fair", "_specialLoot": {"raid": "shards"}, "_hideBonusUXForSpecialLoot": true},
    {"ScheduledEventData": "double", "_doubleDropLootTags": ["raid", "coins"]},
    {"BattleData": "scrolls", "_winLootBox": "goldAndScroll"}, {"BattleData": "onlyGold", "_lossLootBox": "coins"},
    {"BattleData": "gears", "_winLootBox": "gearOf3To5"}, {"BattleData": "mails", "_winLootBox": "anyMail"},
    {"BattleData": "first", "_firstTimeLootBox": "shards"},
    {"WorldData": "world", "_battles": ["scrolls", "onlyGold", "gears", "first", "scrolls"]},
    {"CampaignData": "campaign", "_worlds": ["world"]}, {"ChallengeData": "trial", "_battles": ["mails", "gears"]}
])";

struct LootUtilityTest : RulesTest {
    LootUtilityTest()
        : RulesTest(WORLD) {
        // Set anew for each test, so the rolls repeat from run to run whatever order the tests run
        // in.
        Random::Default() = Random(7);
    }
    const LootBoxData* Box(const char* id) { return Get<LootBoxData>(id); }
    void Own(const char* unit, int level = 1) {
        auto character = std::make_shared<Character>();
        character->UnitDataID = unit;
        character->CurrentLevel = level;
        account.Characters.Edit().push_back(character);
    }
    /// "gold 5, "
    static std::string Names(const std::vector<LootData>& loot) {
        // An entry without data has an empty id, so its text starts with the space: gear of amount
        // 3 gives " 3, ", which makes two spaces after another entry.
        std::string names;
        for (const LootData& entry : loot)
            names += entry._data._guid + ' ' + std::to_string(entry._amount) + (entry._isBonusLoot ? "+, " : ", ");
        return names;
    }

    UserAccount account;
};

TEST_F(LootUtilityTest, ListsWhatABoxMayGive) {
    // Ignoring duplicates keeps the larger gold, 20 over 5, but adds gear of equal tiers, 1 + 2 =
    // 3. Extraction replaces "coins" by its contents once, although its amount is 3. With both
    // flags "nest" keeps gold 30 beside the inner gold 20 and drops gold 7, so duplicates are
    // judged within one box. "ring" stops at its gems instead of following itself forever.
    struct {
        const char* box;
        bool ignoreDuplicates, extract;
        const char* loot;
    } table[] = {
        {"coins", false, false, "gold 5, gold 20, "},
        {"coins", true, false, "gold 20, "},
        {"nest", true, false, "gold 30, coins 3,  3, "},
        {"nest", false, true, "gold 30, gold 5, gold 20, gold 7,  1,  2, "},
        {"nest", true, true, "gold 30, gold 20,  3, "},
        {"ring", true, true, "gems 1, "},
        {"empty", true, true, ""},
    };
    for (auto& row : table)
        EXPECT_EQ(Names(LootUtility::AllPossibleLoot(Box(row.box), row.ignoreDuplicates, row.extract)), row.loot) << row.box;
    EXPECT_TRUE(LootUtility::AllPossibleLoot(nullptr, true, true).empty());
}

TEST_F(LootUtilityTest, EventsAddToBoxesByTheirTags) {
    // "coins" carries both tags: "fair" matches raid and brings the contents of "shards", while
    // "double" names both and adds gold 20 twice. "nest" has no tags, and those of the coins
    // inside it don't count.
    auto ask = [&](const char* box, const char* event) {
        auto active = std::make_shared<UserEvent>();
        active->EventId = event;
        account.EventInfo.Edit().ActiveEvents = {active};
        // Starts as true so that "hidden" proves the call wrote false, even where it adds no loot.
        bool showBonus = true;
        std::string names = Names(LootUtility::AllPossibleEventLoot(Box(box), account, manager, &showBonus, true, true));
        return names + (showBonus ? "shown" : "hidden");
    };
    EXPECT_EQ(ask("coins", "fair"), "anna 30+, bert 15+, hidden");
    EXPECT_EQ(ask("coins", "double"), "gold 20+, gold 20+, shown");
    EXPECT_EQ(ask("nest", "double"), "hidden");
    EXPECT_EQ(ask("coins", "over"), "hidden");
    EXPECT_TRUE(TookError("over"));
}

TEST_F(LootUtilityTest, RangesAddUpOverTables) {
    // The extremes of the tables are summed: shards give 10 + 5 = 15 to 30 + 15 = 45. "nest"
    // counts its coins once despite their amount of 3, so gold runs from 30 + 20 + 7 = 57 to 30 +
    // 25 + 7 = 62.
    struct {
        const char* box;
        LootType type;
        const char* item;
        int worst, best;
    } table[] = {
        {"shards", LootType::CharacterShards, nullptr, 15, 45},
        {"shards", LootType::CharacterShards, "bert", 5, 15},
        {"coins", LootType::Currency, nullptr, 20, 25},  // the first table may give nothing
        {"nest", LootType::Currency, "gold", 57, 62},
        {"ring", LootType::Currency, "gems", 1, 1},
        {"shards", LootType::Skin, nullptr, 0, 0},
    };
    for (auto& row : table) {
        // A null item accepts whatever has the right type, so the shards of anna and bert add up;
        // naming bert leaves just his table.
        const StaticData* item = row.item ? manager.Find(row.item, "StaticData") : nullptr;
        EXPECT_EQ(LootUtility::GetWorstLootOfType(Box(row.box), row.type, item)->_amount, row.worst) << row.box;
        EXPECT_EQ(LootUtility::GetBestLootOfType(Box(row.box), row.type, item)->_amount, row.best) << row.box;
    }
    // A type the box can't give still yields an object, of type None and amount 0, which is why
    // the loop above may dereference it. A null box gives null.
    EXPECT_EQ(LootUtility::GetBestLootOfType(Box("shards"), LootType::Skin)->_lootType, LootType::None);
    EXPECT_EQ(LootUtility::GetBestLootOfType(Box("twoMails"), LootType::Equipment)->_data._guid, "mail4")
        << "of equal amounts the higher tier";
    EXPECT_EQ(LootUtility::GetWorstLootOfType(Box("twoMails"), LootType::Equipment)->_data._guid, "mail3");
    EXPECT_FALSE(LootUtility::GetBestLootOfType(nullptr, LootType::Skin));
}

TEST_F(LootUtilityTest, MergesWhatIsTheSame) {
    auto gold = Get<CurrencyData>("gold");
    // The two large gold entries would add up to 4'000'000'000, more than an int holds, so the sum
    // stops at 2'147'483'647. A merged entry stands where its first part stood.
    std::vector<LootData> loot{{LootType::Currency, 2'000'000'000, gold},
                               {LootType::Mod, 1, gold},
                               {LootType::Mod, 1, gold},
                               {LootType::Currency, 5, gold},
                               {LootType::Currency, 2'000'000'000, gold},
                               {LootType::CharacterXP, 1},
                               {LootType::CharacterXP, 2},
                               {LootType::AccountLevelXP, 4},
                               {LootType::GuaranteedGear, 1},
                               {LootType::GuaranteedGear, 5},
                               {LootType::GuaranteedGear, 2}};
    // A different mod id, the bonus flag or another tier range keeps entries apart that otherwise
    // match. The gear of 1 and 2 still merges to 3 across the 5 between them.
    loot[2]._modId = 9;
    loot[3]._isBonusLoot = true;
    loot[9]._gearTierMin = loot[9]._gearTierMax = 2;
    EXPECT_EQ(Names(LootUtility::AggregateLoot(loot)), "gold 2147483647, gold 1, gold 1, gold 5+,  3,  4,  3,  5, ");
    // The tag "rARE" finds the rarity "Rare", so letter case doesn't matter. A box without a tag
    // gives null.
    EXPECT_EQ(LootUtility::GetLootRarityData(Box("coins"), manager)->DisplayName, "Rare Chest");
    EXPECT_FALSE(LootUtility::GetLootRarityData(Box("nest"), manager));
}

TEST_F(LootUtilityTest, RewardsAndStoresOrderKindsDifferently) {
    using enum LootType;
    std::vector kinds{Pet, CharacterXP, Energy, TrainingXP, Currency, LootBox, CraftItem, Equipment, Skin};
    std::ranges::stable_sort(kinds, {}, LootUtility::GetUISortOrderForLootType);
    EXPECT_EQ(kinds, (std::vector{Skin, Equipment, CraftItem, LootBox, Currency, TrainingXP, Energy, CharacterXP, Pet}));
    // Starts from the order the first sort left, which a stable sort would keep for kinds of equal
    // rank. The store lifts Energy from seventh place to second and drops Equipment from second to
    // sixth.
    std::ranges::stable_sort(kinds, {}, LootUtility::GetUIStoreSortOrderForLootType);
    EXPECT_EQ(kinds, (std::vector{Skin, Energy, CraftItem, TrainingXP, LootBox, Equipment, Currency, CharacterXP, Pet}));
}

TEST_F(LootUtilityTest, RollsByWeight) {
    // The amount is the entry's index, read from the size before the entry is added, so a roll
    // tells which one was drawn. The weights sum to 4, hence 8000 rolls should give 0, 2000, 2000
    // and 4000. The tolerances are about five standard deviations wide.
    LootTable table;
    for (int weight : {0, 1, 1, 2})
        table._weightedLoot.emplace_back(LootType::Currency, int(table._weightedLoot.size()), nullptr, weight);
    int rolled[4] = {};
    for (int i = 0; i < 8000; i++)
        rolled[LootUtility::RollLootTable(table)->_amount]++;
    EXPECT_EQ(rolled[0], 0);
    EXPECT_NEAR(rolled[1], 2000, 200);
    EXPECT_NEAR(rolled[2], 2000, 200);
    EXPECT_NEAR(rolled[3], 4000, 250);
    table._weightedLoot = {LootData()};
    EXPECT_FALSE(LootUtility::RollLootTable(table)) << "None is nothing";
    EXPECT_FALSE(LootUtility::RollLootTable({}));
}

TEST_F(LootUtilityTest, OpensBoxesInBoxes) {
    // Unlike in the listing, amount 3 counts here: coins are opened three times, each with its own
    // rolls. Gold 5 may come up in none or all of them, so the size lies between 6 and 9.
    auto loot = LootUtility::OpenLootBox(Box("nest"), account);
    ASSERT_GE(loot.size(), 6u);  // gold, 3 times coins, gold, gear
    EXPECT_EQ(loot.front()._amount, 30);
    EXPECT_EQ(std::ranges::count(loot, 20, &LootData::_amount), 3);
    // Each ring holds two more, so the gems double per level: 1 + 2 + 4 and so on passes 100 at
    // the seventh level, with 127. The nesting must be cut off somewhere.
    EXPECT_GT(LootUtility::OpenLootBox(Box("ring"), account).size(), 100u) << "and yet it ends";
    EXPECT_TRUE(LootUtility::OpenLootBox(nullptr, account).empty());
    // The gift stays in the loot as one unopened entry, and the box with amount 0 leaves no trace.
    EXPECT_EQ(Names(LootUtility::OpenLootBox(Box("gift"), account)), "coins 2, ") << "the alliance opens its gifts itself";
}

TEST_F(LootUtilityTest, LeavesOutOwnedCharactersWhileThereAreFew) {
    // Collects the distinct results of 60 openings, enough for a possible result to be practically
    // sure to turn up.
    auto rolls = [&](bool noDupes, int limit, const char* box = "recruits") {
        std::set<std::string> names;
        for (int i = 0; i < 60; i++)
            names.insert(Names(LootUtility::OpenLootBox(Box(box), account, noDupes, limit)));
        return names;
    };
    using Set = std::set<std::string>;
    Own("anna");
    // Limit 0 falls back on the box's own limit of 2, and one owned character is fewer. A limit
    // passed in the call, as further down, takes precedence.
    EXPECT_EQ(rolls(true, 0), Set{"bert 1, "}) << "also not from a box that holds nobody else";
    EXPECT_EQ(rolls(false, 0), (Set{"anna 1, ", "bert 1, "}));
    Own("carl");
    EXPECT_EQ(rolls(true, 0), (Set{"anna 1, ", "bert 1, "})) << "2 are no longer fewer than 2";
    EXPECT_EQ(rolls(true, 3), Set{"bert 1, "});
    EXPECT_EQ(rolls(true, 3, "wrapped"), Set{"bert 1, "}) << "a box in a box inherits the filter and its limit";
    Own("bert");
    // Three owned are fewer than 4, and both recruits are among them, so nothing is left to roll
    // and the loot is empty.
    EXPECT_EQ(rolls(true, 4), Set{""});
}

TEST_F(LootUtilityTest, GuaranteedGearFitsSomebody) {
    // For a knight just mail3 remains: mail4 and sword4 are of tier 4, and the generic anyMail3
    // isn't handed out.
    LootData gear(LootType::GuaranteedGear, 2);
    gear._gearTierMin = 3;
    gear._gearTierMax = 3;
    EXPECT_TRUE(LootUtility::ReplaceGuaranteedGear(account, gear, nullptr, true).empty()) << "nobody is there";
    Own("anna");
    EXPECT_EQ(Names(LootUtility::ReplaceGuaranteedGear(account, gear)), "mail3 1, ") << "not the same piece twice";
    EXPECT_EQ(Names(LootUtility::ReplaceAllGuaranteedGear(account, {gear, LootData(LootType::CharacterXP, 4)})),
              "mail3 1, mail3 1,  4, ")
        << "unless there is nothing else";
    // Pieces in the earlier loot count as already given, which rules out the one candidate.
    std::vector<LootData> before{{LootType::Equipment, 1, Get<EquipmentData>("mail3")}};
    EXPECT_TRUE(LootUtility::ReplaceGuaranteedGear(account, gear, &before).empty());
    try {
        LootUtility::ReplaceGuaranteedGear(account, LootData(LootType::Currency, 1));
        ADD_FAILURE();
    } catch (const std::invalid_argument& error) {
        EXPECT_STREQ(error.what(), "Attempted to enter guaranteed gear replacement but loot item is of LootType Currency");
    }
}

TEST_F(LootUtilityTest, FindsTheBattlesThatGiveAnItem) {
    // Campaign battles come before those of the challenge, and a battle is named once, though
    // "scrolls" is listed twice and "gears" belongs to both.
    auto find = [&](LootType type, const char* id) {
        LootData item(type, 1, manager.Find(id, "StaticData"));
        std::string names;
        for (const BattleData* battle : LootUtility::FindValidLocations(account, manager, &item))
            names += battle->_guid + ' ';
        return names;
    };
    EXPECT_EQ(find(LootType::Currency, "gold"), "scrolls onlyGold ");
    // A character is also found through the price of a store entry: the scroll pays for "call",
    // whose box holds bert. "onlyGold" isn't listed, although "goldCall" costs gold.
    EXPECT_EQ(find(LootType::Character, "bert"), "scrolls ") << "by its scroll, though it gives gold before, which buys him too";
    EXPECT_EQ(find(LootType::Equipment, "mail4"), "gears ");
    // "mails" gives the generic anyMail3, which counts because slot and tier match and the
    // knight's category is HeavyMelee.
    EXPECT_EQ(find(LootType::Equipment, "mail3"), "gears mails ");
    EXPECT_EQ(find(LootType::Equipment, "sword4"), "") << "guaranteed gear is worn on the body";
    EXPECT_EQ(find(LootType::CharacterShards, "anna"), "first ");
    // "first" has nothing but a first-time box, so a single star ends its use as a source.
    account.AccountBattleProgress.Edit()["first"].Progress = BattleProgressState::Star1;
    EXPECT_EQ(find(LootType::CharacterShards, "anna"), "");
    EXPECT_TRUE(LootUtility::FindValidLocations(account, manager, nullptr).empty());
}
