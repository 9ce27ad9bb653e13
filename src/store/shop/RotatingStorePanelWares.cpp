#include "account/PlayerAccount.h"
#include "characters/roster/Affording.h"
#include "engine/base/FlagGuard.h"
#include "engine/base/MemberName.h"
#include "model/account/RotatingStoreInfo.h"
#include "model/account/UserEventInfo.h"
#include "model/costs/CurrencyData.h"
#include "model/data/Records.h"
#include "model/events/ScheduledEventUtility.h"
#include "model/loot/IItemData.h"
#include "model/store/StoreGlobalsData.h"
#include "model/store/StoreUtility.h"
#include "net/HttpManager.h"
#include "store/shop/OverflowShardsPanel.h"
#include "store/shop/RotatingStoreItemCard.h"
#include "store/shop/RotatingStorePanel.h"
#include "store/shop/StoreItems.h"
#include "store/shop/StoreSubTab.h"
#include "ui/boxes/ConfirmGemSpendPanel.h"
#include "ui/boxes/WaitingGuard.h"
#include "ui/controls/QLVPurchaseButton.h"
#include "ui/FillRows.h"
#include "ui/Reopen.h"
#include "ui/UIUtility.h"

void RotatingStorePanel::ShowItems(std::vector<Ref<RotatingStoreItemCard>>& cards, const StoreSubTab& subTab,
                                   const std::vector<Shared<RotatingStoreItem>>& items, const RotatingStoreSetData* shardSet) {
    const RotatingStoreData& store = *subTab.RotatingStoreData();
    FillRows(cards, items, [&](RotatingStoreItemCard& card, const Shared<RotatingStoreItem>& item) {
        card.Init(store._storeType, shardSet, item,
                  StoreUtility::GetCostForStoreItem(PlayerAccount(), store, item->ItemIndex, subTab.EventId()), subTab.EventId());
        card.OnAnswered.AddListener(this, &RotatingStorePanel::Redraw);
    });
}

void RotatingStorePanel::ShowRotatingStore(const StoreSubTab& subTab) {
    ShowOnly(_activeParent);
    _refreshGroup->SetActive(true);
    const RotatingStoreData& store = *subTab.RotatingStoreData();
    const std::string& eventId = subTab.EventId();
    if (!StoreUtility::GetStoreInventory(PlayerAccount(), store, eventId))
        Log::Error("Could not find store inventory for subTab with StoreType: {0} EventId: {1}", MemberName(store._storeType),
                   eventId);
    ShowCurrenciesForShop(store._displayCurrencies);
    if (subTab.EventData() && subTab.EventData()->_randomizeRotatingStoreSlots) {
        auto event = ScheduledEventUtility::GetActiveEvent(subTab.EventData(), PlayerAccount());
        ShowItems(_storeItemCards, subTab,
                  StoreItems::Shuffled(StoreItems::In(store, eventId), event ? event->EventRandomSeed : 0), nullptr);
    } else {
        ShowItems(_storeItemCards, subTab, SortStoreItems ? StoreItems::Sorted(store, eventId) : StoreItems::In(store, eventId),
                  nullptr);
    }
}

// The tavern.

void RotatingStorePanel::ShowShardShop(const StoreSubTab& subTab) {
    ShowOnly(_shardShopParent);
    const RotatingStoreData& store = *subTab.RotatingStoreData();
    ShowCurrenciesForShop(store._displayCurrencies);
    const RotatingStoreSetData* set = StoreUtility::GetHighestUnlockedStore(PlayerAccount(), store);
    if (set)
        RedrawShardStoreCosts(*set);
    ShowItems(_shardCards, subTab, StoreItems::In(store, subTab.EventId()), set);
}

void RotatingStorePanel::RedrawShardStoreCosts(const RotatingStoreSetData& set) {
    _refreshGroup->SetActive(!set._ignoreRefreshTimer);
    const std::vector<CostData>& costs = set._overrideCostData._costs;
    const auto bought =
        size_t(std::ranges::count_if(PlayerAccount().StoreInfo->RecruitShop.StoreItems, &RotatingStoreItem::Purchased));
    for (size_t i = 0; i < _shardCostLine.size(); i++) {
        _shardCostLine[i]->SetActive(i < costs.size());
        if (i >= costs.size())
            continue;
        IItemData* paidWith = costs[i].Data();
        const bool isFree = costs[i]._amount == 0 || !paidWith || paidWith->HideIconInCostDisplay();
        _shardCostTexts[i]->SetText(isFree ? "FREE" : NumberText(costs[i]._amount, "N0"));
        _shardCostIcons[i]->SetActive(!isFree);
        if (!isFree)
            _shardCostIcons[i]->SetSprite(paidWith->IconAsset());
        _shardCostSaleBanners[i]->SetActive(!isFree && i > 0 && i >= bought);
        _shardCostSelected[i]->SetActive(i == bought);
        _shardCostsCompleted[i]->SetActive(i < bought);
    }
}

void RotatingStorePanel::CheckOverflowShards() {
    if (!_accountManager->FindOverflowShards().empty())
        Reopen<OverflowShardsPanel>();
}

// New wares.

static std::string TimeLeft(const RotatingStoreData& store, const std::string& eventId = {}) {
    const bool isThere = StoreUtility::GetStoreInventory(PlayerAccount(), store, eventId);
    return isThere ? UIUtility::FormatTimeSpan(StoreUtility::TimeUntilNextStoreRefresh(PlayerAccount(), store, eventId)) : "";
}

void RotatingStorePanel::ShowTimers() {
    const StoreSubTab* subTab = GetCurrentSelectedStoreSubTab();
    if (!subTab || !subTab->RotatingStoreData())
        return;
    _refreshTimerText->SetText(TimeLeft(*subTab->RotatingStoreData(), subTab->EventId()));
    _shardRefreshTimer->SetText("Refresh in: " + TimeLeft(Records().Get<StoreGlobalsData>()->_recruitTavern));
}

bool RotatingStorePanel::IsAnyStoreDue() const {
    return std::ranges::any_of(_itemSubTabs, [](const Ref<StoreSubTab>& subTab) {
        const RotatingStoreData* store = subTab->RotatingStoreData();
        return store && StoreUtility::GetStoreInventory(PlayerAccount(), *store, subTab->EventId()) &&
               StoreUtility::TimeUntilNextStoreRefresh(PlayerAccount(), *store, subTab->EventId()) <= 0;
    });
}

static int LastFilled(const RotatingStoreData& store, const std::string& eventId) {
    const StoreInventory* inventory = StoreUtility::GetStoreInventory(PlayerAccount(), store, eventId);
    return inventory ? inventory->LastRefreshTime : 0;
}

void RotatingStorePanel::OnItemShopRefresh() {
    const StoreSubTab* subTab = GetCurrentSelectedStoreSubTab();
    if (!subTab || !subTab->RotatingStoreData())
        return;
    const RotatingStoreData& store = *subTab->RotatingStoreData();
    const auto cost = StoreUtility::GetCostForStoreRefresh(PlayerAccount(), store, subTab->EventId());
    if (!cost || !AffordsOrOffers(*cost))
        return;
    Reopen<ConfirmGemSpendPanel>()->ShowMessage(
        "Are you sure you want to refresh this store?", *cost,
        [this, type = store._storeType, eventId = subTab->EventId(), filled = LastFilled(store, subTab->EventId())] {
            Start(RefreshItemShopAsync(type, eventId, filled));
        });
}

/// Those that he was tired of may have gone by themselves.
Task<> RotatingStorePanel::RefreshItemShopAsync(RotatingStoreType type, std::string eventId, int filled) {
    const WaitingGuard waiting;
    const auto untilHeKnows = ServiceLocator::Get<HttpManager>()->KeepCalls();
    if (co_await StoreItems::AreKnown(type, eventId) && LastFilled(*StoreUtility::GetStoreData(type, eventId), eventId) == filled)
        co_await _accountManager->RefreshRotatingStore(true, type, eventId);
    Redraw();
}

/// The server knows which of them are due.
Task<> RotatingStorePanel::RefreshAllItemShospAsync() {
    FlagGuard polling(StoreItems::AreBeingRenewed);
    std::vector<std::pair<RotatingStoreType, std::string>> stores;
    for (const Ref<StoreSubTab>& subTab : _itemSubTabs)
        if (const RotatingStoreData* store = subTab->RotatingStoreData();
            store && store->_storeType != RotatingStoreType::ShardShop)
            stores.emplace_back(store->_storeType, subTab->EventId());
    for (auto& [type, eventId] : stores)
        if (!co_await _accountManager->RefreshRotatingStore(false, type, eventId))
            co_return;
    Redraw();
}
