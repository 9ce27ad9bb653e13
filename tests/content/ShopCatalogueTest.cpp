/*
 * Checks the store's records against what its cards claim: banners, odds, amounts and prices. The
 * fixture converts costs and contents to gold, so that offers paid in different currencies can be
 * compared. `Trades` then treats repeatable purchases, refills and battles as exchanges with a
 * rate, and searches them for a round trip that ends with more than it began with.
 */
#include "engine/base/Format.h"
#include "engine/base/MemberName.h"
#include "model/battle/BattleData.h"
#include "model/characters/Character.h"
#include "model/characters/CharacterClassData.h"
#include "model/characters/CharacterUtils.h"
#include "model/costs/CurrencyData.h"
#include "model/costs/EnergyData.h"
#include "model/globals/GlobalsData.h"
#include "model/loot/CraftItemData.h"
#include "model/loot/IItemData.h"
#include "model/loot/LootUtility.h"
#include "model/store/StoreGlobalsData.h"
#include "model/store/StoreUtility.h"
#include "tests/content/GameRecords.h"
#include "tests/Test.h"
#include <set>

/// What the shop says of its offers is true. Everything is measured in gold.
struct ShopCatalogueTest : testing::Test {
    template <class T> std::vector<T*> All() const {
        std::vector<T*> all;
        Records->Get(all);
        return all;
    }
    static std::vector<LootData> ContentOf(const StoreEntryData& entry) {
        std::vector<LootData> loot = LootUtility::AllPossibleLoot(entry._lootBox, false, true);
        // Feature unlocks have no price in gold. Left in, one could reach the last branch of
        // `Gold` and be valued like training.
        std::erase_if(loot, [](const LootData& one) { return one._lootType == LootType::FeatureUnlock; });
        return loot;
    }
    static double Gold(const CostData& price) {
        // A price without a currency counts as 0 gold.
        return price._currency ? double(price._amount) * price._currency->_softCurrencyConversion : 0;
    }
    /// Bought one by one.
    double Gold(const LootData& loot) const {
        const StaticData* item = loot._data.Data();
        if (auto* currency = dynamic_cast<const CurrencyData*>(item))
            return double(loot._amount) * currency->_softCurrencyConversion;
        if (auto* material = dynamic_cast<const CraftItemData*>(item))
            return double(loot._amount) * material->_softCurrencyValue;
        // Energy is worth what its first paid refill costs per unit. If a refill gives 50 for 200
        // gold, 100 energy comes to 100 / 50 * 200 = 400 gold.
        if (auto* energy = dynamic_cast<const EnergyData*>(item))
            return double(loot._amount) / energy->_paidRefreshAmount * Gold(energy->_paidRefreshCosts.At(0));
        // Whatever is left is valued by the drill offer, in proportion to its first content. If
        // that offer gives 500 for 1000 gold, 50 are worth 100. The record must exist and have
        // content, since `at(0)` throws on an empty list.
        const auto& drill = *Records.Get<StoreEntryData>("buy-morning-drill");
        return double(loot._amount) / ContentOf(drill).at(0)._amount * Gold(drill._cost);
    }
    double Worth(const StoreEntryData& entry) const {
        double gold = 0;
        for (const LootData& loot : ContentOf(entry))
            gold += Gold(loot);
        return gold;
    }
    // Only the tabs named by the store globals, currencies first, then specials; other catalogues
    // are left out.
    std::vector<const StoreCatalogData*> ShopTabs() const {
        const StoreGlobalsData& stores = *Records->Get<StoreGlobalsData>();
        std::vector<const StoreCatalogData*> tabs(stores._currenciesStoreTabs.begin(), stores._currenciesStoreTabs.end());
        tabs.insert(tabs.end(), stores._specialsStoreTabs.begin(), stores._specialsStoreTabs.end());
        return tabs;
    }
    static std::string LowerCase(std::string text) {
        // The letter is taken as unsigned because `tolower` is undefined for negative values,
        // which bytes outside ASCII can have where char is signed.
        std::ranges::transform(text, text.begin(), [](unsigned char letter) { return char(std::tolower(letter)); });
        return text;
    }

    GameRecords Records;
};

TEST_F(ShopCatalogueTest, EveryWordOnABannerIsTrue) {
    // The share of the worth that the cost may reach. For contents worth 1000 gold, "A quarter
    // off" allows a cost of up to 750.
    const std::map<std::string, double> MOST{{"Less than half", 0.5}, {"A quarter off", 0.75}};  // of what it is worth
    for (const StoreCatalogData* tab : All<StoreCatalogData>())
        for (const StoreEntryGroup& group : tab->_storeEntryGroups)
            for (const StoreEntryData* entry : group._storeEntries) {
                SCOPED_TRACE(entry->_guid);
                if (!entry->_bannerText.empty() && entry->_prefabType != StoreCardPrefabType::SmallStepUp) {
                    // An assertion rather than an expectation, as it leaves the test before
                    // `MOST.at` below could throw for an unknown text.
                    ASSERT_TRUE(MOST.contains(entry->_bannerText)) << "say here what it means";
                    EXPECT_LE(Gold(entry->_cost), Worth(*entry) * MOST.at(entry->_bannerText));
                }
                if (entry->_bannerType != StoreCardBannerType::Best)
                    continue;
                // Price per unit of the first content: the store cost for real-money offers, gold
                // for the others. The two scales don't mix, because the loop below compares only
                // offers with the same `_useIAP`.
                auto priceOfOne = [](const StoreEntryData& offer) {
                    return (offer._useIAP ? double(offer._iapCost) : Gold(offer._cost)) / ContentOf(offer).at(0)._amount;
                };
                // Rivals come from every group of the same tab and must have the same first
                // content. The best offer has to be strictly cheaper per unit, so a tie fails: 100
                // for 1000 gold doesn't beat 50 for 500.
                for (const StoreEntryGroup& others : tab->_storeEntryGroups)
                    for (const StoreEntryData* other : others._storeEntries)
                        if (other != entry && other->_useIAP == entry->_useIAP && !ContentOf(*other).empty() &&
                            ContentOf(*other).at(0)._data._guid == ContentOf(*entry).at(0)._data._guid)
                            EXPECT_LT(priceOfOne(*entry), priceOfOne(*other)) << other->_guid;
            }
}

TEST_F(ShopCatalogueTest, TheOddsOnANoticeAreThoseOfWhoAnswers) {
    int notices = 0;
    for (const StoreEntryData* entry : All<StoreEntryData>()) {
        // This is read before the filter, so every store entry needs a loot box with at least one
        // table.
        const LootTable& answers = entry->_lootBox->_lootTables.at(0);
        if (!entry->_additionalInfo.starts_with("Of 100 ") || answers._weightedLoot.at(0)._lootType != LootType::Character)
            continue;
        notices++;
        int all = 0;
        std::map<CharacterRarity, int> weights;
        for (const LootData& answer : answers._weightedLoot) {
            // A bare character with nothing but its unit id, made to look up the rarity of its
            // class.
            Character hero;
            hero.UnitDataID = answer._data._guid;
            weights[CharacterUtils::GetCharacterClass(&hero)->_characterRarity] += answer._weight;
            all += answer._weight;
        }
        for (auto [rarity, weight] : weights) {
            const std::string name = LowerCase(std::string(MemberName(rarity)));
            // Whole-number division rounds down: weights of 1 and 2 out of 3 give 33 and 66, and
            // the notice has to state these numbers.
            const int odds = 100 * weight / all;
            auto says = [&](const char* words) {
                return entry->_additionalInfo.find(Format(words, odds, name)) != std::string::npos;
            };
            // The space before the number keeps odds of 5 from being found inside 25.
            EXPECT_TRUE(says(" {0} {1}") || says(" {0} are {1}")) << entry->_guid << ": " << odds << " are " << name;
        }
    }
    EXPECT_GT(notices, 0);
}

TEST_F(ShopCatalogueTest, EveryCardSaysHowMuchIsInIt) {
    for (const StoreCatalogData* tab : ShopTabs())
        for (const StoreEntryGroup& group : tab->_storeEntryGroups)
            for (const StoreEntryData* entry : group._storeEntries) {
                const std::string text = LowerCase(entry->_description);
                int materials = 0;
                for (const LootData& loot : ContentOf(*entry))
                    materials += loot._lootType == LootType::CraftItem ? loot._amount : 0;
                // A card may give the sum of its materials instead of each one: 3 of one and 7 of
                // another read as "10 materials". That settles the whole card, and its other
                // contents aren't looked for.
                if (text.find(Format("{0} materials", materials)) != text.npos)
                    continue;
                for (const LootData& loot : ContentOf(*entry)) {
                    auto* item = dynamic_cast<const IItemData*>(loot._data.Data());
                    // A single item that bears the card's title needn't be named again in the
                    // description.
                    if (loot._amount == 1 && item && item->Name() == entry->_title)
                        continue;
                    // Loot whose data isn't an item is expected under the name "Training XP". Both
                    // sides are compared in lower case.
                    const std::string says = NumberText(loot._amount, "N0") + " " + (item ? item->Name() : "Training XP");
                    EXPECT_NE(text.find(LowerCase(says)), text.npos) << entry->_guid << " doesn't say " << says;
                }
            }
}

TEST_F(ShopCatalogueTest, EverythingHasItsPrice) {
    // `insert` reports false for an identifier it already holds, so two offers sharing one product
    // fail just as an offer without a cost does.
    std::set<std::string> products;
    for (const StoreEntryData* entry : All<StoreEntryData>())
        if (entry->_useIAP)
            EXPECT_TRUE(products.insert(entry->_iapIdentifier).second && entry->_iapCost > 0) << entry->_guid;
    using enum LootType;
    // A slot gets its price from its own fixed cost or from the set's override costs. Only the
    // four loot types listed may have neither.
    for (const RotatingStoreSetData* set : All<RotatingStoreSetData>())
        for (const StoreItemQuery& slot : set->_storeItems)
            EXPECT_TRUE(slot._fixedCost._amount > 0 || !set->_overrideCostData._costs.empty() ||
                        std::ranges::count(std::array{Character, Equipment, CraftItem, Mod}, slot.LootType))
                << set->_guid;
    const StoreGlobalsData& stores = *Records->Get<StoreGlobalsData>();
    for (auto* store : {&stores._rotatingItemShop, &stores._recruitTavern, &stores._rotatingAllianceShop,
                        &stores._rotatingExtraShardShop, &stores._rotatingPvPArenaShop})
        EXPECT_TRUE(store->_noStoreRefreshAllowed || !store->_rotatingStoreRefreshCosts._costs.empty()) << store->_storeLabel;
    // The search finds the first neighbours where the earlier amount is less than or equal to the
    // later one, so finding none means strictly falling costs. 300, 200, 100 passes; 300, 300
    // doesn't. An empty list or a single cost passes too.
    for (const RotatingStoreSetData* round : stores._recruitTavern._stores)
        EXPECT_EQ(std::ranges::adjacent_find(round->_overrideCostData._costs, std::less_equal(), &CostData::_amount),
                  round->_overrideCostData._costs.end())
            << "the screen calls each later round cheaper";
}

/// What one pays, and what one gets for it on the average, wherever that can be done again and again.
struct Trades {
    struct Trade {
        std::string Paid, Got;
        double Rate;
        std::string Where;
    };
    std::vector<Trade> All;

    static constexpr const char* SHARDS = "shards";  // of whom doesn't matter

    // Adds to `got` the average contents of `times` boxes. With weights 1 and 3, amounts 10 and 2
    // become 10 * 1 / 4 = 2.5 and 2 * 3 / 4 = 1.5 for one box. A box inside a box is opened with
    // its own average amount as `times`, so no box may contain itself, or this wouldn't end.
    static void Expect(const LootBoxData* box, double times, std::map<std::string, double>& got) {
        for (const LootTable& table : box->_lootTables) {
            double weights = 0;
            for (const LootData& loot : table._weightedLoot)
                weights += loot._weight;
            for (const LootData& loot : table._weightedLoot) {
                const double amount = times * loot._amount * loot._weight / weights;
                if (auto* inner = dynamic_cast<const LootBoxData*>(loot._data.Data()))
                    Expect(inner, amount, got);
                else if (loot._lootType == LootType::Character || loot._lootType == LootType::CharacterShards)
                    got[SHARDS] += amount;
                else if (!loot._data._guid.empty())
                    got[loot._data._guid] += amount;
            }
        }
    }
    void Add(const CostData& price, const std::string& got, double amount, const std::string& where) {
        // A price without a record or with no positive amount gives no trade, which also keeps the
        // division from meeting zero. 50 got for 200 paid is a rate of 0.25.
        if (const auto* paid = dynamic_cast<const StaticData*>(price.Data()); paid && price._amount > 0)
            All.push_back({paid->_guid, got, amount / price._amount, where});
    }
    void Add(const CostData& price, const LootBoxData* box, const std::string& where) {
        std::map<std::string, double> got;
        if (box)
            Expect(box, 1, got);
        // Each item becomes a trade of its own at the full price, so a way follows one item at a
        // time and the rest of the box isn't added to it.
        for (const auto& [item, amount] : got)
            Add(price, item, amount, where);
    }
    /// By which something becomes more of itself, or nothing.
    std::string FindGain() const {
        std::set<std::string> items;
        for (const Trade& trade : All)
            items.insert(trade.Paid);
        for (const std::string& start : items) {
            // For each item reached from one unit of `start`, the largest amount found and the way
            // to it.
            std::map<std::string, std::pair<double, std::string>> best{{start, {1, start}}};
            // Each round can lengthen the ways by one trade. A loop that pays with each item at
            // most once has no more trades than there are items, so this many rounds are enough to
            // close it.
            for (size_t step = 0; step < items.size(); step++)
                for (const Trade& trade : All) {
                    const auto paid = best.find(trade.Paid);
                    if (paid == best.end())
                        continue;
                    const double amount = paid->second.first * trade.Rate;
                    const std::string way = paid->second.second + " > " + trade.Where + " > " + trade.Got;
                    // Coming back to the start with more than 1 is a gain: rates of 2 and then 0.6
                    // give 1.2. An even exchange isn't one.
                    if (trade.Got == start && amount > 1)
                        return way;
                    // An item not seen before starts at 0, so any positive amount replaces it. The
                    // small margin keeps rounding errors from passing as improvements and
                    // lengthening the way again and again.
                    if (auto& known = best[trade.Got]; amount > known.first * 1.000001)
                        known = {amount, way};
                }
        }
        return "";
    }
};

TEST_F(ShopCatalogueTest, NothingCanBeTurnedIntoMoreOfItself) {
    Trades trades;
    const StoreGlobalsData& stores = *Records->Get<StoreGlobalsData>();
    const GlobalsData& globals = *Records->Globals();
    // Purchases with real money or with a limit can't be repeated freely, so they are left out; a
    // limit of 0 or less means none.
    for (const StoreEntryData* entry : All<StoreEntryData>())
        if (!entry->_useIAP && entry->_purchaseLimit <= 0)
            trades.Add(entry->_cost, entry->_lootBox, entry->_guid);
    for (const RotatingStoreSetData* set : All<RotatingStoreSetData>())
        for (const StoreItemQuery& slot : set->_storeItems) {
            // The fixed cost comes first, then the last of the override costs. For the recruit
            // tavern that is the lowest, as the price test demands falling costs.
            const CostData& price = slot._fixedCost._amount > 0 || set->_overrideCostData._costs.empty()
                                        ? slot._fixedCost
                                        : set->_overrideCostData._costs.back();
            // Only currency and character slots become trades; for characters the largest number
            // of shards in the first entry is counted, the best case for the buyer.
            if (slot.LootType == LootType::Currency)
                trades.Add(price, slot._currencyData._guid, slot._currencyAmount, set->_guid);
            else if (slot.LootType == LootType::Character)
                trades.Add(price, Trades::SHARDS, slot.ShardAmounts.ShardAmounts.at(0).ShardMax, set->_guid);
        }
    for (const CraftItemData* material : All<CraftItemData>())
        trades.Add({globals._softCurrency, material->_softCurrencyValue}, material->_guid, 1, "the pedlar");
    for (const EnergyData* energy : All<EnergyData>())
        if (energy->_paidRefreshAllowed)
            trades.Add(energy->_paidRefreshCosts.At(0), energy->_guid, energy->_paidRefreshAmount, "a refill");
    for (const BattleData* battle : All<BattleData>())
        trades.Add(battle->_cost, battle->_winLootBox, battle->_guid);
    // Pushed directly, since `Add` takes what is paid from a record and shards are pooled under a
    // plain name. This trade leads on from shards to a currency, so that ways through them can
    // come back to their start.
    trades.All.push_back(
        {Trades::SHARDS, globals._extraShardCurrency._guid, double(stores._characterShardsExtraShardsCurrencyValue), "overflow"});
    // On failure the text shows the way, with each item and the place where it was traded.
    EXPECT_EQ(trades.FindGain(), "");
}
