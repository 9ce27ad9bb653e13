#include "store/shop/RotatingStorePanel.h"
#include "account/PlayerAccount.h"
#include "assets/ClientStaticDataManager.h"
#include "assets/TemplatePoolManager.h"
#include "model/account/UserEventInfo.h"
#include "model/costs/CurrencyData.h"
#include "model/data/Records.h"
#include "model/events/ScheduledEventData.h"
#include "model/globals/FeatureUnlockData.h"
#include "model/globals/GlobalsData.h"
#include "model/store/StoreGlobalsData.h"
#include "model/store/StoreUtility.h"
#include "rewards/RewardState.h"
#include "services/DebugMember.h"
#include "services/GameStateManager.h"
#include "store/shop/FirstTimePurchaseBadge.h"
#include "store/shop/RotatingStoreItemCard.h"
#include "store/shop/StoreCard.h"
#include "store/shop/StoreItems.h"
#include "store/shop/StoreSubTab.h"
#include "ui/bars/CurrencyBar.h"
#include "ui/bars/TopBarHUD.h"
#include "ui/boxes/WaitingPanel.h"
#include "ui/Breadcrumb.h"
#include "ui/controls/DynamicMultiRowHorizontalScrollRect.h"
#include "ui/controls/QLVPurchaseButton.h"
#include "ui/goals/ClientScheduledEventUtility.h"
#include "ui/UIManager.h"

FIELDS(RotatingStorePanel, _backButton, _topBar, _normalCurrencies, _customCurrencies, _firstTimePurchaseBadge, _itemTab,
       _currencyTab, _eventsTab, _specialTab, _itemTabBadge, _currencyTabBadge, _eventsTabBadge, _specialTabBadge, _scrollRect,
       _activeScrollRect, _sideSubTabScrollRect, _genericItemCard, _stepupItemCard, _largetItemCard, _emptyStoreTab,
       _storeItemCards, _activeParent, _activeParentBundles, _lockedParent, _subTabContainer, _subTabPrefab, _coloredBgs,
       _shardShopParent, _shardCards, _shardCostLine, _shardCostSelected, _shardCostTexts, _shardCostIcons, _shardCostSaleBanners,
       _shardCostsCompleted, _shardRefreshTimer, _refreshGroup, _refreshButton, _refreshTimerText, _storeDescriptionGroup,
       _storeDescriptionText)
DEBUG_MEMBER(RotatingStorePanel::SortStoreItems, DebugToggleAttribute("Debug/Sort Store Items"))

static const StoreGlobalsData& Stores() { return *Records().Get<StoreGlobalsData>(); }
static const FeatureUnlockGlobalsData& Features() { return *Records().Get<FeatureUnlockGlobalsData>(); }

const IStoreData* RotatingStorePanel::Store::Data() const {
    if (Catalog)
        return Catalog;
    return Rotating;
}

void RotatingStorePanel::Init() {
    Panel::Init();
    AllowBreadcrumb = true;
    _poolManager = ServiceLocator::Get<TemplatePoolManager>();
    _topBar->Init(_accountManager, _staticDataManager);
    _backButton->OnClick.AddListener(this, &Panel::Back);
    _refreshButton->OnClick.AddListener(this, &RotatingStorePanel::OnItemShopRefresh);
    for (StorePanels tab : {StorePanels::Item, StorePanels::Currencies, StorePanels::Events, StorePanels::Special})
        TabOf(tab).OnValueChanged.AddListener([this, tab](bool isOn) {
            if (isOn)
                ChooseTab(tab);
        });
}

void RotatingStorePanel::OnOpen() {
    Panel::OnOpen();
    if (!_poolManager->IsIntialized())
        _poolManager->InitializePoolParent();
    _topBar->RedrawAll();
    _accountManager->OnUserAccountAnythingUpdated.AddListener(this, &RotatingStorePanel::Redraw);
    _accountManager->DayBegan.AddListener(this, &RotatingStorePanel::Redraw);
    _gameStateManager->GetState<RewardState>()->RewardsCompleted.AddListener(this, &RotatingStorePanel::ThankPlayer);
    _nextPollTime = Time::Unscaled() + POLL_CADENCE_SECONDS;
    _firstTimePurchaseBadge->Initialise();
    OpenSpecialTab(nullptr);
}

std::shared_ptr<Breadcrumb> RotatingStorePanel::BreadCrumb() {
    return std::make_shared<BreadcrumbPanel>(this, [this, tab = _tab] { OpenTab(tab, nullptr); });
}

void RotatingStorePanel::OnClose() {
    Panel::OnClose();
    _accountManager->OnUserAccountAnythingUpdated.RemoveListener(this, &RotatingStorePanel::Redraw);
    _accountManager->DayBegan.RemoveListener(this, &RotatingStorePanel::Redraw);
    _gameStateManager->GetState<RewardState>()->RewardsCompleted.RemoveListener(this, &RotatingStorePanel::ThankPlayer);
    ReleaseStoreCards();
}

void RotatingStorePanel::OnFrame() {
    if (State() != PanelState::Open)
        return;
    if (std::exchange(_isStale, false))
        BuildTab();
    ShowTimers();
    if (Time::Unscaled() < _nextPollTime)
        return;
    _nextPollTime = Time::Unscaled() + POLL_CADENCE_SECONDS;
    const bool isBuying = _uiManager->IsOpen<WaitingPanel>();  // asked again, the server would sell him what is new there
    if (!StoreItems::AreBeingRenewed && !isBuying && IsAnyStoreDue())
        Start(RefreshAllItemShospAsync());
}

// Tabs.

Toggle& RotatingStorePanel::TabOf(StorePanels tab) const {
    switch (tab) {
    case StorePanels::Item: return *_itemTab;
    case StorePanels::Currencies: return *_currencyTab;
    case StorePanels::Events: return *_eventsTab;
    default: return *_specialTab;
    }
}

void RotatingStorePanel::OpenTab(StorePanels tab, const IStoreData* store) {
    if (store)
        _lastSelected[tab] = store;
    Toggle& toggle = TabOf(tab);
    toggle.IsOn() ? ChooseTab(tab) : toggle.SetIsOn(true);
}

void RotatingStorePanel::ChooseTab(StorePanels tab) {
    _tab = tab;
    _shownStore = nullptr;
    _animator->Play(tab == StorePanels::Events ? "event" : "basic");
    _animator->SetBool("glad", false);
    BuildTab();
}

void RotatingStorePanel::BuildTab() {
    _isStale = false;
    UpdateTopToggleBadges();
    ShowNormalCurrencies();
    SetupSubTabs();
    CheckForFirstTimePurchase();
    if (_itemSubTabs.empty()) {
        ShowOnly(_emptyStoreTab);
        _storeDescriptionGroup->SetActive(false);
        return;
    }
    auto remembered = std::ranges::find(_itemSubTabs, _lastSelected[_tab], [](auto& subTab) { return subTab->Data(); });
    StoreSubTab* chosen = (remembered == _itemSubTabs.end() ? _itemSubTabs.front() : *remembered).Get();
    chosen->IsSelected() ? OnSubTabSelected(chosen) : chosen->SetSelected();
}

std::vector<RotatingStorePanel::Store> RotatingStorePanel::StoresOf(StorePanels tab) const {
    std::vector<Store> stores;
    auto addCatalogs = [&](const std::vector<StoreCatalogDataReference>& catalogs) {
        for (const StoreCatalogData* catalog : catalogs)
            if (catalog)
                stores.push_back({.Catalog = catalog});
    };
    switch (tab) {
    case StorePanels::Currencies: addCatalogs(Stores()._currenciesStoreTabs); break;
    case StorePanels::Special: addCatalogs(Stores()._specialsStoreTabs); break;
    case StorePanels::Item:
        stores = {{.Rotating = &Stores()._rotatingItemShop},
                  {.Rotating = &Stores()._recruitTavern},
                  {.Rotating = &Stores()._rotatingExtraShardShop}};
        if (_accountManager->IsFeatureUnlocked(Features()._alliances))
            stores.push_back({.Rotating = &Stores()._rotatingAllianceShop});
        if (_accountManager->IsFeatureUnlocked(Features()._pvpArena))
            stores.push_back({.Rotating = &Stores()._rotatingPvPArenaShop});
        break;
    case StorePanels::Events:
        for (auto& active : PlayerAccount().EventInfo->ActiveEvents)
            if (auto* event = Records().Get<ScheduledEventData>(active->EventId, true)) {
                if (const StoreCatalogData* bundles = event->_eventBundleStoreReference)
                    stores.push_back({.Catalog = bundles, .EventId = active->EventId});
                if (!event->_rotatingEventStore._stores.empty())
                    stores.push_back({.Rotating = &event->_rotatingEventStore, .EventId = active->EventId});
            }
    }
    std::ranges::stable_sort(stores, {}, [](const Store& store) { return store.Data()->SortOrder(); });
    return stores;
}

static bool IsFreeItemAvailableInStore(const StoreCatalogData& catalog) {
    return StoreUtility::AnyAvailableEntry(&catalog, PlayerAccount(), [](const StoreEntryData& entry) {
        return !entry._useIAP && entry._cost._amount == 0 &&
               entry._cost._currency._guid != Records().Globals()->_hardCurrency._guid;
    });
}

void RotatingStorePanel::SetupSubTabs() {
    const std::vector<Store> stores = StoresOf(_tab);
    while (_itemSubTabs.size() < stores.size())
        _itemSubTabs.push_back(_subTabPrefab.Instantiate(_subTabContainer.Get()));
    for (; _itemSubTabs.size() > stores.size(); _itemSubTabs.pop_back())
        _itemSubTabs.back()->Owner().Destroy();
    for (size_t i = 0; i < stores.size(); i++) {
        StoreSubTab& subTab = *_itemSubTabs[i];
        if (stores[i].Catalog) {
            subTab.Init(stores[i].Catalog, stores[i].EventId);
            subTab.SetBadgeActive(IsFreeItemAvailableInStore(*stores[i].Catalog));
        } else {
            subTab.Init(stores[i].Rotating, stores[i].EventId);
            subTab.SetBadgeActive(StoreItems::IsAnyFree(*stores[i].Rotating, stores[i].EventId));
        }
        subTab.OnSelected.AddListener(this, &RotatingStorePanel::OnSubTabSelected);
    }
}

StoreSubTab* RotatingStorePanel::GetCurrentSelectedStoreSubTab() const {
    auto selected = std::ranges::find_if(_itemSubTabs, [](auto& subTab) { return subTab->IsSelected(); });
    return selected == _itemSubTabs.end() ? nullptr : selected->Get();
}

/// Permanent stores are closed until the shop is earned, and an event's while it isn't on.
static bool IsLocked(const StoreSubTab& subTab) {
    if (subTab.EventData())
        return ClientScheduledEventUtility::GetEventStatus(subTab.EventData(), PlayerAccount()) != EventStatus::InProgress;
    return !ServiceLocator::Get<AccountManager>()->IsFeatureUnlocked(Features()._itemShop);
}

void RotatingStorePanel::OnSubTabSelected(StoreSubTab* subTab) {
    const IStoreData* store = _lastSelected[_tab] = subTab->Data();
    const bool isChosen = std::exchange(_shownStore, store) != store;  // or only drawn anew
    if (IsLocked(*subTab))
        ShowOnly(_lockedParent);
    else if (subTab->CatalogData())
        ShowCatalog(*subTab->CatalogData());
    else if (subTab->RotatingStoreData()->_storeType == RotatingStoreType::ShardShop)
        ShowShardShop(*subTab);
    else
        ShowRotatingStore(*subTab);
    UpdateForAllSubTabs(*subTab);
    if (!isChosen)
        return;
    ScrollToStart(*subTab);
    if (subTab->RotatingStoreData() && subTab->RotatingStoreData()->_storeType == RotatingStoreType::ExtraShardShop)
        CheckOverflowShards();
}

void RotatingStorePanel::ShowOnly(const Ref<Object>& content) {
    for (const Ref<Object>& area :
         {_emptyStoreTab, _lockedParent, _activeParent, _activeParentBundles, _shardShopParent, _refreshGroup})
        area->SetActive(area == content);
}

void RotatingStorePanel::ScrollToStart(const StoreSubTab& subTab) {
    _scrollRect->ScrollTo(0);
    _activeScrollRect->SetPosition(0);
    _sideSubTabScrollRect->ScrollToCenter(*subTab.Owner().Get<Widget>());
}

void RotatingStorePanel::UpdateForAllSubTabs(const StoreSubTab& subTab) {
    _storeDescriptionGroup->SetActive(!subTab.Data()->DescriptionText().empty());
    _storeDescriptionText->SetText(subTab.Data()->DescriptionText());
    for (const Ref<Widget>& background : _coloredBgs)
        background->SetColor(subTab.Data()->BackgroundColor());
    _accountManager->SaveLastItemShopView();
    if (!_refreshGroup->ActiveSelf())
        return;
    const RotatingStoreData* store = subTab.RotatingStoreData();
    const bool canBeHurried = store && StoreUtility::CanBeRefreshed(*store);
    _refreshButton->SetActive(canBeHurried);
    if (canBeHurried)
        if (auto cost = StoreUtility::GetCostForStoreRefresh(PlayerAccount(), *store, subTab.EventId()))
            _refreshButton->SetCost(*cost);
}

// Money and badges.

void RotatingStorePanel::ShowNormalCurrencies() {
    for (const Ref<Object>& bar : _normalCurrencies)
        bar->SetActive(true);
    for (const Ref<CurrencyBar>& bar : _customCurrencies)
        bar->SetActive(false);
}

void RotatingStorePanel::ShowCurrenciesForShop(const std::vector<CurrencyDataReference>& currencies) {
    for (const Ref<Object>& bar : _normalCurrencies)
        bar->SetActive(false);
    for (size_t i = 0; i < _customCurrencies.size(); i++) {
        _customCurrencies[i]->SetActive(i < currencies.size());
        if (i < currencies.size())
            _customCurrencies[i]->Init(currencies[i]);
    }
}

void RotatingStorePanel::UpdateTopToggleBadges() {
    auto givesAway = [](const StoreCatalogData* catalog) { return StoreUtility::GivesAway(catalog, PlayerAccount()); };
    _itemTabBadge->SetActive(false);
    _currencyTabBadge->SetActive(false);
    _specialTabBadge->SetActive(StoreUtility::HasFirstPurchaseOffer(PlayerAccount()) ||
                                std::ranges::any_of(Stores()._specialsStoreTabs, givesAway));
    _eventsTabBadge->SetActive(
        std::ranges::any_of(StoresOf(StorePanels::Events), [&](const Store& store) { return givesAway(store.Catalog); }));
}

void RotatingStorePanel::CheckForFirstTimePurchase() {
    const bool hides = _itemSubTabs.empty() || (_tab == StorePanels::Events && _firstTimePurchaseBadge->HideInEventsTab());
    _firstTimePurchaseBadge->SetVisible(_firstTimePurchaseBadge->ActiveStatus() && !hides);
}
