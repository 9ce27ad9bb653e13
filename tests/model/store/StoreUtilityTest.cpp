/*
 * Checks the rules that decide what the store offers, when, how often and at what price. The
 * records come from one JSON text, the player is an account in memory and the clock is stopped, so
 * the expected numbers are exact. The fixture loads the records first and then looks up the item
 * shop in them. Within a test the account, the records or the clock change step by step, and later
 * expectations rest on the earlier edits.
 */
#include "model/store/StoreUtility.h"
#include "model/account/AccountProgressInfo.h"
#include "model/account/RotatingStoreInfo.h"
#include "model/account/UserAccount.h"
#include "model/account/UserAllianceInfo.h"
#include "model/account/UserEnergyInfo.h"
#include "model/account/UserEventInfo.h"
#include "model/account/UserInventory.h"
#include "model/characters/Character.h"
#include "model/costs/CurrencyData.h"
#include "model/store/StoreGlobalsData.h"
#include "model/time/UnixTimeUtility.h"
#include "tests/model/RulesTest.h"

// Items of a set are addressed by position, so inserting one into "basic" shifts the slots that
// the tests price. A conversion tells how much gold one unit of a currency is worth.
static const char* const WORLD = R"([
    {"GlobalsData": "globals", "_softCurrency": "gold", "_hardCurrency": "gems", "_allianceJoinCooldownTimerHours": 24},
    {"CurrencyData": "gold", "_softCurrencyConversion": 1}, {"CurrencyData": "gems", "_softCurrencyConversion": 100},
    {"CurrencyData": "odd", "_softCurrencyConversion": 41}, {"CurrencyData": "bars", "_softCurrencyConversion": 256},
    {"FeatureUnlockData": "market"}, {"UnitData": "anna"}, {"ScheduledEventData": "fair", "_rotatingEventStore": {"_storeType": "Event"}},
    {"EquipmentData": "sword", "_softCurrencyValue": 250}, {"CraftItemData": "wood", "_softCurrencyValue": 41},
    {"ModData": "stone", "_softCurrencyValue": 1500000000},
    {"LootBoxData": "box"}, {"LootBoxData": "gear", "_lootTables": [[{"_lootType": "GuaranteedGear", "_gearTierMax": 9}]]},
    {"StoreEntryData": "plain"}, {"StoreEntryData": "limited", "_purchaseLimit": 3, "_showIfOverPurchaseLimit": true, "_allowAutoPurchase": true},
    {"StoreEntryData": "member", "_onlyAvailableIfInAlliance": true}, {"StoreEntryData": "locked", "_unlock": "market"},
    {"StoreEntryData": "during", "_showIfEventActive": "fair"}, {"StoreEntryData": "after", "_hideIfEventActive": "fair"},
    {"StoreEntryData": "skins", "_hideIfCharacterNotOwned": "anna"}, {"StoreEntryData": "veteran", "_accountLevelRequirement": 5},
    {"StoreEntryData": "dear", "_cost": {"_currency": "gold", "_amount": 5}},
    {"StoreEntryData": "dated", "_scheduleType": "Date", "_startDate": 1000000000, "_durationHours": 2},
    {"StoreEntryData": "personal", "_scheduleType": "Immediate", "_durationHours": 2},
    {"StoreEntryData": "never", "_scheduleType": "Currency"}, {"StoreEntryData": "gears", "_lootBox": "gear"},
    {"StoreCatalogData": "tab", "_storeEntryGroups": [["locked", "plain", "limited"], ["never"], ["limited"]]},
    {"RotatingStoreSetData": "basic", "_storeItems": [{}, {"_fixedCost": {"_currency": "gems", "_amount": 3}}, {"HardCurrency": true},
        {"HardCurrency": true, "CustomBaseCurrency": "odd"}, {}, {}, {"CustomBaseCurrency": "bars"}, {}, {}]},
    {"RotatingStoreSetData": "rising", "_currencyToCheck": "gems", "_amountToCheck": 10, "_storeItems": [{"_fixedCost": {"_amount": 0}}],
     "_overrideCostData": [{"_amount": 1}, {"_amount": 2}], "_autoRefreshWhenAllPurchased": true},
    {"RotatingStoreSetData": "best", "_requiredFeatureUnlock": "market"},
    {"StoreGlobalsData": "stores", "_characterShardSoftCurrencyValue": 7, "_rotatingItemShop": {"_stores": ["basic", "rising", "best"],
        "_rotatingStoreRefreshRate": 100, "_rotatingStoreRefreshCosts": [{"_amount": 10}, {"_amount": 20}, {"_amount": 30}]}}
])";

struct StoreUtilityTest : RulesTest {
    // The shop is a reference into the records, so the base must have loaded WORLD before it is
    // looked up. The clock stops at the very second in which "dated" starts.
    StoreUtilityTest()
        : RulesTest(WORLD)
        , shop(*StoreUtility::GetStoreData(RotatingStoreType::ItemShop)) {
        Clock::Stop(1e9);
    }
    StoreEntryData* Entry(const char* id) { return Get<StoreEntryData>(id); }
    // The slot is kept in ItemIndex and need not match the position in the list: the pricing test
    // leaves out slot 1, and so slot 2 is stored second. A call adds an entry and replaces none,
    // even if the slot is taken.
    void Shelve(int slot, LootType type, const char* item, int amount, bool purchased = false) {
        auto stored = std::make_shared<RotatingStoreItem>();
        stored->ItemIndex = slot;
        stored->Item = {type, amount, item ? manager.Find(item, "StaticData") : nullptr};
        stored->Purchased = purchased;
        account.StoreInfo.Edit().ItemShop.StoreItems.push_back(stored);
    }

    UserAccount account;
    const RotatingStoreData& shop;
};

TEST_F(StoreUtilityTest, BundlesAreSoldToThoseTheyAreMeantFor) {
    // Answers the names in the order of this list, so one string shows both what is sold and what
    // is refused.
    auto sold = [&](const UserAccount* buyer) {
        std::string names;
        for (const char* id : {"plain", "limited", "member", "locked", "during", "after", "skins", "veteran"})
            if (StoreUtility::IsBundleAvailableForPurchase(Entry(id), buyer, true))
                names += id + std::string(" ");
        return names;
    };
    EXPECT_EQ(sold(&account), "plain limited after ");
    // Without a buyer the conditions on event, hero and level are not applied, while alliance and
    // unlock still refuse. Hence "during" and "after" are both sold, though for a real account
    // they exclude each other.
    EXPECT_EQ(sold(nullptr), "plain limited during after skins veteran ");
    // "limited" reaches its limit of 3 and drops out; "plain" has no limit, so 99 purchases change
    // nothing.
    account.AccountProgress.Edit().StorePacksPurchased = {{"limited", 3}, {"plain", 99}};
    account.AccountProgress.Edit().AccountLevel = 5;
    account.FeatureUnlocks.Edit()["market"] = true;
    account.AllianceInfo.Edit().AllianceId = "guild";
    // He joined an hour ago and the cooldown lasts 24, so "member" is still missing from the next
    // result. The join time of 0 further down lies far enough back.
    account.AllianceInfo.Edit().JoinTimestamp = 1e9 - 3600;
    auto event = std::make_shared<UserEvent>();
    event->EventId = "fair";
    account.EventInfo.Edit().ActiveEvents = {event};
    auto anna = std::make_shared<Character>();
    anna->UnitDataID = "anna";
    account.Characters.Edit() = {anna};
    EXPECT_EQ(sold(&account), "plain locked during skins veteran ");
    account.AllianceInfo.Edit().JoinTimestamp = 0;
    EXPECT_EQ(sold(&account), "plain member locked during skins veteran ");
    EXPECT_FALSE(StoreUtility::IsBundleAvailableForPurchase(nullptr, &account, true));
}

TEST_F(StoreUtilityTest, EachGroupShowsItsFirstBundle) {
    auto* tab = Get<StoreCatalogData>("tab");
    // The first group passes over "locked" and gives "plain", the second has nothing to show, the
    // third gives "limited": two entries from three groups.
    EXPECT_EQ(StoreUtility::GetAvailableStoreEntriesForCatalog(tab, &account), (std::vector{Entry("plain"), Entry("limited")}));
    // With true "plain" is passed over too, although it is available: "limited" is the one entry
    // with _allowAutoPurchase.
    EXPECT_EQ(StoreUtility::GetFirstAvailableBundle(tab->_storeEntryGroups[0], &account, true), Entry("limited"));
    EXPECT_FALSE(StoreUtility::GetFirstAvailableBundle(tab->_storeEntryGroups[1], &account, false));
}

TEST_F(StoreUtilityTest, ShopListsAlsoWhatIsSoldOut) {
    // The card costs 5 gold and the account has none, which hides it until _showIfCantAfford is
    // set.
    EXPECT_FALSE(StoreUtility::ShouldShowStoreCard(Entry("dear"), account));
    Entry("dear")->_showIfCantAfford = true;
    EXPECT_TRUE(StoreUtility::ShouldShowStoreCard(Entry("dear"), account));
    // At 3 of 3 the card stays listed because of _showIfOverPurchaseLimit, but that no longer
    // helps once _useIAP is set.
    account.AccountProgress.Edit().StorePacksPurchased["limited"] = 3;
    EXPECT_TRUE(StoreUtility::ShouldShowStoreCard(Entry("limited"), account));
    Entry("limited")->_useIAP = true;
    EXPECT_FALSE(StoreUtility::ShouldShowStoreCard(Entry("limited"), account));
    EXPECT_FALSE(StoreUtility::ShouldShowStoreCard(Entry("locked"), account));
    EXPECT_FALSE(StoreUtility::ShouldShowStoreCard(nullptr, account));
}

TEST_F(StoreUtilityTest, WindowsIncludeTheirBorders) {
    // Moves the clock to so many hours after 1e9 and leaves it there for whatever follows.
    auto active = [&](double hours) {
        Clock::Stop(1e9 + hours * 3600);
        std::string names;
        for (const char* id : {"plain", "dated", "personal", "never"})
            if (StoreUtility::IsBundleTimeActive(Entry(id), &account))
                names += id + std::string(" ");
        return names;
    };
    EXPECT_EQ(active(-0.01), "plain ");
    EXPECT_EQ(active(0), "plain dated ");
    // "personal" counts its two hours from the start stored in the account, so it runs from hour 1
    // to hour 3; without a stored start it was closed at 0. "dated" runs from 0 to 2. Both ends
    // belong to a window: at exactly 2 both are open, at exactly 3 "personal" still is.
    account.AccountProgress.Edit().StorePacksStartDate["personal"] = 1e9 + 3600;
    EXPECT_EQ(active(2), "plain dated personal ");
    EXPECT_EQ(active(3), "plain personal ");
    EXPECT_EQ(StoreUtility::StoreEntryEndTime(Entry("plain"), account), DateTime::MaxValue);
    EXPECT_EQ(StoreUtility::StoreEntryEndTime(Entry("never"), account), DateTime::MinValue);
    EXPECT_FALSE(StoreUtility::IsBundleTimeActive(Entry("dated"), nullptr));
}

TEST_F(StoreUtilityTest, LimitsResetByTheCalendar) {
    using D = DateTime;
    using enum ScheduleCadence;
    // A reset that falls on this very moment counts as past: midnight of Monday, 4 March leads to
    // the 11th. Longer cadences count whole months from the current one and not by calendar
    // quarters: November and three months give 1 February, not 1 January.
    struct {
        ScheduleCadence cadence;
        DateTime now, reset;
    } table[] = {
        {Daily, D::Of(2024, 2, 29, 23), D::Of(2024, 3, 1)},       {Weekly, D::Of(2024, 3, 4), D::Of(2024, 3, 11)},
        {Weekly, D::Of(2024, 3, 3, 12), D::Of(2024, 3, 4)},       {Monthly, D::Of(2024, 1, 31, 8), D::Of(2024, 2, 1)},
        {EveryTwoMonths, D::Of(2024, 11, 30), D::Of(2025, 1, 1)}, {EveryThreeMonths, D::Of(2024, 11, 30), D::Of(2025, 2, 1)},
    };
    for (auto& row : table) {
        Clock::Stop(UnixTimeUtility::ToUnixTime(row.now));
        Entry("plain")->_resetPurchaseLimit = row.cadence;
        EXPECT_EQ(StoreUtility::GetStoreEntryNextRefreshTime(Entry("plain")), row.reset) << int(row.cadence);
    }
    // Without a cadence the answer is empty, not some far date.
    EXPECT_FALSE(StoreUtility::GetStoreEntryNextRefreshTime(Entry("locked")));
}

TEST_F(StoreUtilityTest, TheLastSetThatAppliesIsUsed) {
    // A later set in _stores beats an earlier one if its condition holds. "basic" asks for
    // nothing, "rising" for 10 gems, "best" for the market; at the third check all three apply and
    // "best" wins.
    EXPECT_EQ(StoreUtility::GetHighestUnlockedStore(account, shop)->_guid, "basic");
    account.Currencies.Edit().Items["gems"] = 10;
    EXPECT_EQ(StoreUtility::GetHighestUnlockedStore(account, shop)->_guid, "rising");
    account.FeatureUnlocks.Edit()["market"] = true;
    EXPECT_EQ(StoreUtility::GetHighestUnlockedStore(account, shop)->_guid, "best");
    EXPECT_FALSE(StoreUtility::GetHighestUnlockedStore(account, *StoreUtility::GetStoreData(RotatingStoreType::ShardShop)));

    const RotatingStoreData& stall = *StoreUtility::GetStoreData(RotatingStoreType::Event, "fair");
    EXPECT_FALSE(StoreUtility::GetStoreInventory(account, stall, "fair")) << "only while the event runs";
    auto event = std::make_shared<UserEvent>();
    event->EventId = "fair";
    account.EventInfo.Edit().ActiveEvents = {event};
    // The pointers must be equal: the answer is the inventory inside the user's event, not a copy.
    EXPECT_EQ(StoreUtility::GetStoreInventory(account, stall, "fair"), &event->RotatingEventStoreInventory);
}

TEST_F(StoreUtilityTest, RefreshesGetDearer) {
    // The number of refreshes so far picks the price from 10, 20 and 30. Past the end of the list
    // the last price stays, as for 9.
    for (auto [count, price] : {std::pair(0, 10), {2, 30}, {9, 30}}) {
        account.StoreInfo.Edit().ItemShop.RefreshCount = count;
        EXPECT_EQ(StoreUtility::GetCostForStoreRefresh(account, shop)->_amount, price);
    }
    account.Currencies.Edit().Items["gems"] = 10;  // the set that is free once empty
    Shelve(0, LootType::Currency, "gold", 1, true);
    CostData free = *StoreUtility::GetCostForStoreRefresh(account, shop);
    EXPECT_EQ(free._amount, 0);
    EXPECT_EQ(free._currency._guid, "gold");
    // One unsold item ends the free refresh, and the price is 30 again because RefreshCount is
    // still 9.
    Shelve(1, LootType::Currency, "gold", 1);
    EXPECT_EQ(StoreUtility::GetCostForStoreRefresh(account, shop)->_amount, 30);

    // With a refresh every 100 seconds and the last one 50 seconds ago, the next is due in 50.
    // Halves go to the even second: 49.5 gives 50, but 48.5 gives 48. Ten seconds overdue gives 0,
    // not a negative time.
    account.StoreInfo.Edit().ItemShop.LastRefreshTime = 1'000'000'000 - 50;
    for (auto [later, seconds] : {std::pair(0.0, 50), {0.5, 50}, {1.5, 48}, {60.0, 0}}) {
        Clock::Stop(1e9 + later);
        EXPECT_EQ(StoreUtility::TimeUntilNextStoreInventoryRefresh(account, shop), seconds) << later;
    }
}

TEST_F(StoreUtilityTest, SlotsCostTheirWorth) {
    Shelve(0, LootType::CraftItem, "wood", 2);
    // Slot 1 stays empty, since its fixed price needs no item to value.
    Shelve(2, LootType::Equipment, "sword", 3);
    Shelve(3, LootType::CraftItem, "wood", 1);
    Shelve(4, LootType::Mod, "stone", 3);
    Shelve(5, LootType::Character, "anna", 6);
    Shelve(6, LootType::Mod, "stone", 2);
    Shelve(7, LootType::GuaranteedGear, "sword", 1);
    // A price is the value in gold times the amount, divided by the conversion of the slot's
    // currency and cut to a whole number: 250 * 3 / 100 = 7.5 makes 7 gems. In slot 3 the custom
    // currency wins over HardCurrency. Slot 4 would cost 4.5 billion and stops at the greatest
    // int. Slot 5 counts 6 shards at 7 each, and slot 6 is 3 billion / 256.
    struct {
        int slot, amount;
        const char* currency;
    } table[] = {
        {0, 82, "gold"},
        {1, 3, "gems"},
        {2, 7, "gems"},
        {3, 0, "odd"},  // in single precision 41 times 1/41 is less than 1
        {4, 2'147'483'647, "gold"},
        {5, 42, "gold"},
        {6, 11'718'750, "bars"},  // worth more than 32 bits, but the price isn't
        {7, 0, "gold"},           // the kind of loot decides, not its record
    };
    for (auto& row : table) {
        CostData cost = StoreUtility::GetCostForStoreItem(account, shop, row.slot);
        EXPECT_EQ(cost._amount, row.amount) << row.slot;
        EXPECT_EQ(cost._currency._guid, row.currency) << row.slot;
    }
    // The set has a slot 8, but nothing lies there and it has no fixed price, so there is no value
    // to start from.
    EXPECT_THROW(StoreUtility::GetCostForStoreItem(account, shop, 8), std::out_of_range);

    account.Currencies.Edit().Items["gems"] = 10;  // a fixed price of 0 is none
    EXPECT_EQ(StoreUtility::GetCostForStoreItem(account, shop, 0)._amount, 1);
    // Before any purchase the first override price, 1, applied. Three purchases go past the two
    // prices of the list, and the last one, 2, stays.
    for (int slot : {7, 8, 9})
        Shelve(slot, LootType::Currency, "gold", 1, true);
    EXPECT_EQ(StoreUtility::GetCostForStoreItem(account, shop, 0)._amount, 2);
}

TEST_F(StoreUtilityTest, GearThatNobodyCanUse) {
    // The box promises gear up to tier 9, and this account has been given no heroes to wear it.
    // "plain" has no loot box at all.
    EXPECT_TRUE(StoreUtility::BundleContainsUnmatchedGear(Entry("gears"), account));
    EXPECT_FALSE(StoreUtility::BundleContainsUnmatchedGear(Entry("plain"), account));
}
