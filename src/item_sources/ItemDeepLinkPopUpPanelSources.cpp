/*
 * Searches for the places where the popup's item can be had and adds rows for them. HasSources
 * tells from the kind of item whether a search makes sense. ListSources then goes through store
 * tabs, gacha tabs, features, achievements, rotating shops and battles, and the checks append
 * their rows to _links through AddRow. Several checks first drop targets whose screen isn't built
 * or whose feature is still locked for the account. Only after the last check is it known whether
 * nothing was found, and only then are the rows put in order.
 */
#include "account/PlayerAccount.h"
#include "engine/base/Log.h"
#include "item_sources/ChallengeDeepLinkItem.h"
#include "item_sources/EventBattleDeepLinkItem.h"
#include "item_sources/ItemDeepLinkPopUpPanel.h"
#include "item_sources/ItemShopDeepLinkItem.h"
#include "item_sources/StoreBundleDeepLinkItem.h"
#include "model/account/AccountProgressInfo.h"
#include "model/account/AchievementInfo.h"
#include "model/account/RotatingStoreInfo.h"
#include "model/account/UserEventInfo.h"
#include "model/achievements/AchievementData.h"
#include "model/achievements/AchievementUtility.h"
#include "model/battle/BattleUtility.h"
#include "model/characters/CharacterUtils.h"
#include "model/characters/EquipmentData.h"
#include "model/costs/CurrencyData.h"
#include "model/data/Records.h"
#include "model/events/ScheduledEventData.h"
#include "model/events/ScheduledEventUtility.h"
#include "model/globals/FeatureUnlockData.h"
#include "model/globals/GlobalsData.h"
#include "model/loot/LootUtility.h"
#include "model/store/StoreCatalogData.h"
#include "model/store/StoreEntryData.h"
#include "model/store/StoreGlobalsData.h"
#include "model/store/StoreUtility.h"
#include "store/shop/StoreItems.h"
#include "ui/Screens.h"
#include <set>

// These three dereference their record without a test, so the records must be loaded before the
// popup lists anything.
static const GlobalsData& Globals() { return *Records().Globals(); }
static const StoreGlobalsData& Stores() { return *Records().Get<StoreGlobalsData>(); }
static const FeatureUnlockGlobalsData& Features() { return *Records().Get<FeatureUnlockGlobalsData>(); }

// An entry without a loot box has no contents and so can't match.
static std::vector<LootData> ContentsOf(const StoreEntryData& entry) {
    return entry._lootBox ? LootUtility::AllPossibleLoot(entry._lootBox, true, true) : std::vector<LootData>();
}

bool ItemDeepLinkPopUpPanel::IsCurrency(const StaticDataReference& currency) const {
    // Without the test for an empty id, a currency that isn't set in the globals would equal an
    // item that has no id. Only ids are compared, not loot types.
    return !currency._guid.empty() && _lootItem._data._guid == currency._guid;
}

bool ItemDeepLinkPopUpPanel::IsAmong(const std::vector<LootData>& loot) const {
    return LootUtility::DoesContainLoot(Records(), _lootItem, RecordOf<EquipmentData>(_lootItem), false, loot);
}

bool ItemDeepLinkPopUpPanel::HasSources() const {
    using enum LootType;
    // A type that is missing here, other than Currency, gets no list of sources at all. Currencies
    // are decided below by their record, as some of them can't be looked for.
    static const LootType FOUND[] = {Character,        Equipment, CraftItem, CharacterShards, TrainingXP,
                                     AllianceCurrency, Skin,      Mod,       AllianceXP};
    if (_lootItem._lootType != Currency)
        return std::ranges::count(FOUND, _lootItem._lootType) > 0;
    const auto* currency = RecordOf<CurrencyData>(_lootItem);
    return currency && !IsCurrency(Globals()._extraShardCurrency) &&
           currency->_how2GetMoreCurrencyRoute != NotEnoughCurrencyRoute::Events;
}

void ItemDeepLinkPopUpPanel::ListSources(const Character* matchingCharacter) {
    // The order of the checks shows in the result: the sort at the end is stable, so rows that
    // compare equal stay as they were added.
    for (const StoreCatalogData* catalog : Stores()._specialsStoreTabs)
        CheckStoreEntries(catalog);
    for (const StoreCatalogData* catalog : Stores()._currenciesStoreTabs)
        CheckStoreEntries(catalog);
    CheckGacha();
    CheckFeatures();
    CheckAchievements();
    CheckShops(matchingCharacter);
    // Battles can drop the item without getting a row. If ten normal battles give training XP and
    // nothing else does, _links is empty, yet the note about no locations must stay hidden.
    bool isDropped = false;
    if (!IsCurrency(Globals()._hardCurrency)) {
        isDropped = CheckBattles();
        CheckEventBattles();
    }
    _noLocations->SetActive(_links.empty() && !isDropped);
    SortLinksList();
}

// Rows have to be made here: one missing from _links would be left out of the sort and wouldn't
// count as a location. The new row is still blank, so the caller must call Init on it.
template <class Row> Row& ItemDeepLinkPopUpPanel::AddRow(const TemplateOf<Row>& pattern) {
    const Ref<Row> row = pattern.Instantiate(_linkContent.Get());
    _links.emplace_back(row.Get());
    return *row;
}

void ItemDeepLinkPopUpPanel::AddBundleRow(const StoreCatalogData* catalog, const StoreEntryData* entry) {
    // Tests the screen that the row's go button would open, which differs between recruit tabs and
    // other store tabs.
    if ((StoreBundleDeepLinkItem::IsRecruit(catalog) ? Screens::RecruitEntry : Screens::StoreEntry).IsBuilt())
        AddRow(_bundleRow).Init(catalog, entry);
}

void ItemDeepLinkPopUpPanel::AddFeatureRow(Feature feature, const ScheduledEventData* eventData) {
    if (GenericFeatureDeeplinkItem::LeadsSomewhere(feature))
        AddRow(_featureRow).Init(feature, eventData);
}

void ItemDeepLinkPopUpPanel::CheckStoreEntries(const StoreCatalogData* catalog) {
    if (!catalog)
        return;
    auto sellsIt = [this](const StoreEntryData* entry) {
        // The loot box is unrolled last, so only for entries that can be bought now.
        return entry && StoreUtility::IsBundleAvailableForPurchase(entry, &PlayerAccount(), true) && IsAmong(ContentsOf(*entry));
    };
    // One row per group at most: if the second and the fourth entry both sell the item, only the
    // second is listed.
    for (const StoreEntryGroup& group : catalog->_storeEntryGroups)
        if (auto entry = std::ranges::find_if(group._storeEntries, sellsIt); entry != group._storeEntries.end())
            AddBundleRow(catalog, *entry);
}

void ItemDeepLinkPopUpPanel::CheckGacha() {
    const LootType type = _lootItem._lootType;
    // Currencies are matched as in any store tab, characters and their shards by the group rule
    // below. CheckStoreEntries tests for a null catalog itself, so only the other branch has to.
    for (const StoreCatalogData* catalog : Stores()._gachaStoreTabs)
        if (type == LootType::Currency)
            CheckStoreEntries(catalog);
        else if (catalog && (type == LootType::Character || type == LootType::CharacterShards))
            CheckGachaGroups(catalog);
}

/// The card that a group shows also stands for the hidden ones before it.
void ItemDeepLinkPopUpPanel::CheckGachaGroups(const StoreCatalogData* catalog) {
    auto isShown = [](const StoreEntryData* entry) { return entry && StoreUtility::ShouldShowStoreCard(entry, PlayerAccount()); };
    // Looks for the whole character even when shards are wanted. Both carry the unit's id, so a
    // hero's shards lead to the bundles that recruit him.
    auto isTheHero = [this](const LootData& loot) {
        return loot._lootType == LootType::Character && loot._data._guid == _lootItem._data._guid;
    };
    for (int index = 0; index < std::ssize(catalog->_storeEntryGroups); index++) {
        auto recruitsHim = [&](const StoreEntryData* entry) {
            // Logged with the index of the group, not of the entry within it; the null then counts
            // as no match and the search goes on.
            if (!entry)
                Log::Error(Format("null bundle entry in gacaha shop at index {0}", index));
            return entry && std::ranges::any_of(ContentsOf(*entry), isTheHero);
        };
        const std::vector<StoreEntryDataReference>& entries = catalog->_storeEntryGroups[size_t(index)]._storeEntries;
        const auto shown = std::ranges::find_if(entries, isShown);
        // Take the entries A, B, C and D, where C is the first one shown. C is tested, then A and
        // B. A hero found in A gives a row for C, but one found only in D gives none.
        if (shown != entries.end() && (recruitsHim(*shown) || std::any_of(entries.begin(), shown, recruitsHim)))
            AddBundleRow(catalog, *shown);
    }
}

void ItemDeepLinkPopUpPanel::CheckFeatures() {
    // These rows depend on the item's id or type alone; no loot is searched for them.
    if (IsCurrency(Globals()._battleCoinCurrency)) {
        AddFeatureRow(Feature::DailyDungeon);
        AddFeatureRow(Feature::Pvp);
    }
    if (IsCurrency(Globals()._allianceCoinCurrency))
        AddFeatureRow(Feature::Alliance);
    if (_lootItem._lootType == LootType::TrainingXP)
        AddFeatureRow(Feature::CloneTower);
}

// Categories without a feature get no row. Daily event and event achievements share one feature,
// so together they give a single row at most.
static std::optional<GenericFeatureDeeplinkItem::Feature> FeatureOf(AchievementCategory category) {
    using Feature = GenericFeatureDeeplinkItem::Feature;
    switch (category) {
    case AchievementCategory::Daily: return Feature::DailyAchievements;
    case AchievementCategory::MainQuest: return Feature::MainQuest;
    case AchievementCategory::DailyEvent:
    case AchievementCategory::Event: return Feature::Event;
    default: return {};
    }
}

void ItemDeepLinkPopUpPanel::CheckAchievements() {
    const UserAccount& account = PlayerAccount();
    auto stillGivesIt = [&](const AchievementData& feat) {
        bool isBonus = false;
        // The loot is unrolled only for achievements that can still pay out, and the event loot
        // only if the plain loot has no match.
        return feat._loot && AchievementUtility::CanBeAchieved(account, &feat) &&
               AchievementUtility::StateOf(account, feat._guid) != AchievementState::Claimed &&
               (IsAmong(LootUtility::AllPossibleLoot(feat._loot, false, false)) ||
                IsAmong(LootUtility::AllPossibleEventLoot(feat._loot, account, Records(), &isBonus, false, false)));
    };
    // One row per feature, however many achievements give the item: once a daily one is listed,
    // the other daily ones are skipped before their loot is looked at. For events too, only the
    // first that passes is shown.
    std::set<Feature> listed;
    for (const AchievementData* feat : AllRecords<AchievementData>()) {
        const std::optional<Feature> feature = FeatureOf(feat->_category);
        if (!feature || listed.contains(*feature) || !stillGivesIt(*feat))
            continue;
        const ScheduledEventData* event = feature == Feature::Event ? AchievementUtility::GetEventForAchievement(feat) : nullptr;
        if (feature == Feature::Event && !(event && ScheduledEventUtility::IsEventAchievementUnlocked(account, event, feat)))
            continue;
        // Marked only after the event test, so that an achievement of a locked event doesn't use
        // up the row for a later one.
        listed.insert(*feature);
        AddFeatureRow(*feature, event);
    }
}

void ItemDeepLinkPopUpPanel::CheckShops(const Character* matchingCharacter) {
    // A locked item shop ends the whole check, event bundles and event stores included, even if
    // events are unlocked.
    if (!_accountManager->IsFeatureUnlocked(Features()._itemShop))
        return;
    using enum RotatingStoreType;
    for (RotatingStoreType storeType : {ItemShop, ShardShop, ExtraShardShop, AllianceShop, PvPArenaShop})
        if (storeType != AllianceShop || _accountManager->IsInAlliance())
            CheckRotatingShop(storeType, matchingCharacter);
    if (!_accountManager->IsFeatureUnlocked(Features()._events))
        return;
    // An active event brings two places: its bundle tab, which may be null, and its own rotating
    // store, told apart from those of other events by the event id. Events whose record isn't
    // found are passed over.
    for (const Shared<UserEvent>& active : PlayerAccount().EventInfo->ActiveEvents)
        if (const auto* event = Records().Get<ScheduledEventData>(active->EventId, true)) {
            CheckStoreEntries(event->_eventBundleStoreReference);
            CheckRotatingShop(Event, matchingCharacter, active->EventId);
        }
}

void ItemDeepLinkPopUpPanel::CheckRotatingShop(RotatingStoreType storeType, const Character* matchingCharacter,
                                               const std::string& eventId) {
    if (!Screens::StoreTab.IsBuilt())
        return;
    // Training XP matches by type alone. Otherwise the record must be the same, and a whole
    // character also serves someone who wants his shards: with hero H's shards as the item, an
    // offer of H matches, but with H as the item, an offer of his shards doesn't. Generic gear is
    // tried last.
    auto serves = [&](const LootData& offer) {
        const bool sameType = offer._lootType == _lootItem._lootType, sameRecord = offer._data._guid == _lootItem._data._guid;
        return (sameType && offer._lootType == LootType::TrainingXP) ||
               (sameRecord && (sameType || offer._lootType == LootType::Character)) ||
               MatchingGenericEquipment(matchingCharacter, offer, _lootItem);
    };
    for (const Shared<RotatingStoreItem>& item : StoreItems::In(*StoreUtility::GetStoreData(storeType, eventId), eventId))
        if (!item->Purchased && serves(item->Item))
            AddRow(_shopRow).Init(matchingCharacter, storeType, item, eventId);
}

bool ItemDeepLinkPopUpPanel::MatchingGenericEquipment(const Character* character, const LootData& lootA, const LootData& lootB) {
    // Resolves a piece to the one this character would wear; null if it isn't gear, if he can't
    // equip it or if there is no character.
    auto worn = [character](const LootData& loot) -> const EquipmentData* {
        auto* piece = loot._lootType == LootType::Equipment ? RecordOf<EquipmentData>(loot) : nullptr;
        if (!character || !piece || !CharacterUtils::CanEquip(character, piece, false, false))
            return nullptr;
        return CharacterUtils::GetEquipmentForGeneric(character, piece);
    };
    // Pieces with different ids match if both resolve to the same record for him. The first test
    // keeps two nulls from counting as a match.
    return worn(lootA) && worn(lootA) == worn(lootB);
}

bool ItemDeepLinkPopUpPanel::CheckBattles() {
    // Such items get rows for challenges only. Their other battles still count in the answer: five
    // normal battles add no row and yet return true.
    const bool dropsEverywhere = _lootItem._lootType == LootType::TrainingXP || IsCurrency(Globals()._softCurrency);
    const std::vector<BattleData*> battles = LootUtility::FindValidLocations(PlayerAccount(), Records(), &_lootItem);
    for (BattleData* battle : battles)
        if (BattleUtility::GetBattleType(battle) == BattleType::Challenge)
            AddRow(_challengeRow).Init(battle, _deeplink);
        else if (!dropsEverywhere)
            AddRow(_battleRow).Init(battle, _deeplink);
    return !battles.empty();
}

void ItemDeepLinkPopUpPanel::CheckEventBattles() {
    if (!Screens::EventBattles.IsBuilt() || !_accountManager->IsFeatureUnlocked(Features()._events))
        return;
    const UserAccount& account = PlayerAccount();
    for (const ScheduledEventData* event : AllRecords<ScheduledEventData>()) {
        // An event may be listed outside its time if its record says so, but the account level it
        // asks for holds either way.
        if (event->_eventType != ScheduledEventType::CombatSequence ||
            account.AccountProgress->AccountLevel < event->_accountLevelRequirement ||
            !(event->_showInDeeplinkWhenInactive || ScheduledEventUtility::IsEventTimeActive(event, account)))
            continue;
        for (BattleData* battle : event->_eventBattles.list) {
            std::vector<LootData> possible;
            // Turns false once the battle is complete, so the same battle may drop out of the list
            // at the next refresh.
            const bool firstTime = !ScheduledEventUtility::IsEventBattleComplete(account, battle, event);
            if (LootUtility::DoesContainLoot(account, Records(), battle, firstTime, _lootItem, RecordOf<EquipmentData>(_lootItem),
                                             possible))
                AddRow(_eventBattleRow).Init(event, battle, _deeplink);
        }
    }
}

void ItemDeepLinkPopUpPanel::SortLinksList() {
    std::ranges::stable_sort(_links, [](const Ref<DeepLinkItem>& a, const Ref<DeepLinkItem>& b) { return a->CompareTo(*b) < 0; });
    // Sorting _links moves nothing on screen. Sending each row to the end in turn does: for a
    // sorted A, B, C the children end up as A, B, C, whatever their order was.
    for (const Ref<DeepLinkItem>& row : _links)
        row->MoveToLast();
}
