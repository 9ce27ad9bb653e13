#include "account/PlayerAccount.h"
#include "assets/TemplatePoolManager.h"
#include "model/costs/CurrencyData.h"
#include "model/data/Records.h"
#include "model/loot/LootUtility.h"
#include "model/store/StoreGlobalsData.h"
#include "model/store/StoreUtility.h"
#include "store/shop/RotatingStorePanel.h"
#include "store/shop/StoreCard.h"
#include "store/shop/StoreSubTab.h"
#include "ui/controls/DynamicMultiRowHorizontalScrollRect.h"
#include <ranges>

void RotatingStorePanel::ShowCatalog(const StoreCatalogData& catalog) {
    ShowOnly(_activeParentBundles);
    ShowCurrenciesForShop(catalog._displayCurrencies);
    const float distance = _scrollRect->Distance();
    ReleaseStoreCards();
    for (const StoreEntryGroup& group : catalog._storeEntryGroups)
        for (StoreEntryData* entry : group._storeEntries)
            if (StoreUtility::ShouldShowStoreCard(entry, PlayerAccount()))
                MakeStoreCard(entry);
    _emptyStoreTab->SetActive(_activeSubtabStoreCards.empty());
    _scrollRect->SetDistance(distance);  // while it was empty, it went back to its beginning
}

void RotatingStorePanel::MakeStoreCard(StoreEntryData* entry) {
    const TemplateOf<StoreCard>& pattern = entry->_prefabType == StoreCardPrefabType::Large         ? _largetItemCard
                                           : entry->_prefabType == StoreCardPrefabType::SmallStepUp ? _stepupItemCard
                                                                                                    : _genericItemCard;
    const Ref<StoreCard> card = _poolManager->RetrieveOrInstantiate(pattern, _scrollRect->GetNextChildParent());
    card->Initialize(entry);
    card->OnPurchaseComplete.AddListener(this, [this, entry] {
        if (!StoreUtility::IsBundleAvailableForPurchase(entry, &PlayerAccount(), true))
            Redraw();
    });
    _activeSubtabStoreCards.push_back(card);
}

void RotatingStorePanel::ReleaseStoreCards() {
    for (const Ref<StoreCard>& card : std::exchange(_activeSubtabStoreCards, {}))
        if (card)
            _poolManager->Release(&card->Owner());
    _scrollRect->Clear();
}

// Ways in.

void RotatingStorePanel::OpenStore(const IStoreData* store) {
    for (StorePanels tab : {StorePanels::Item, StorePanels::Currencies, StorePanels::Events, StorePanels::Special})
        if (std::ranges::count(StoresOf(tab), store, &Store::Data))
            return OpenTab(tab, store);
}

static const StoreEntryGroup* GroupOf(const StoreCatalogData* catalog, const StoreEntryData* entry) {
    if (catalog)
        for (const StoreEntryGroup& group : catalog->_storeEntryGroups)
            for (const StoreEntryData* listed : group._storeEntries)
                if (listed == entry)
                    return &group;
    return nullptr;
}

/// To the last one of its group that the shop shows.
void RotatingStorePanel::ScrollToItem(const StoreEntryData* storeEntry) {
    if (!StoreUtility::ShouldShowStoreCard(storeEntry, PlayerAccount()))
        return;
    for (StorePanels tab : {StorePanels::Currencies, StorePanels::Special, StorePanels::Events})
        for (const Store& store : StoresOf(tab))
            if (const StoreEntryGroup* group = GroupOf(store.Catalog, storeEntry)) {
                OpenTab(tab, store.Data());
                for (const Ref<StoreCard>& card : _activeSubtabStoreCards | std::views::reverse)
                    if (std::ranges::count(group->_storeEntries, card->StoreEntry(), &StoreEntryDataReference::Data))
                        return _scrollRect->ScrollTo(card->Owner());
                return;
            }
}

static bool CanGive(const StoreEntryData& entry, LootType type, const StaticData* record = nullptr) {
    return std::ranges::any_of(LootUtility::AllPossibleLoot(entry._lootBox, true, true), [&](const LootData& loot) {
        return loot._lootType == type && (!record || loot._data._guid == record->_guid);
    });
}

/// The dearest that the player can have now.
static const StoreEntryData* GetStoreEntryForCurrency(const CurrencyData* currency) {
    const StoreEntryData* best = nullptr;
    for (const StoreCatalogData* catalog : Records().Get<StoreGlobalsData>()->_currenciesStoreTabs)
        if (catalog)
            for (const StoreEntryData* entry : StoreUtility::GetAvailableStoreEntriesForCatalog(catalog, &PlayerAccount()))
                if (CanGive(*entry, LootType::Currency, currency) && (!best || entry->_cost._amount >= best->_cost._amount))
                    best = entry;
    return best;
}

void RotatingStorePanel::ShowBundlesForCurrency(const CurrencyData* currency) {
    OpenCurrencyTab(nullptr);
    if (const StoreEntryData* entry = GetStoreEntryForCurrency(currency))
        ScrollToItem(entry);
}

void RotatingStorePanel::ShowXPBundles() {
    OpenCurrencyTab(nullptr);
    for (const Ref<StoreSubTab>& subTab : _itemSubTabs)
        for (const StoreEntryGroup& group : subTab->CatalogData()->_storeEntryGroups)
            for (const StoreEntryData* entry : group._storeEntries)
                if (entry && CanGive(*entry, LootType::TrainingXP))
                    return subTab->SetSelected();
}
