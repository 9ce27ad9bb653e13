#pragma once
#include "engine/canvas/Controls.h"
#include "engine/scene/Pattern.h"
#include "model/store/RotatingStoreData.h"
#include "ui/Panel.h"

class CurrencyBar;
class DynamicMultiRowHorizontalScrollRect;
class FirstTimePurchaseBadge;
class QLVPurchaseButton;
class RotatingStoreItemCard;
class StoreCard;
class StoreSubTab;
class TemplatePoolManager;
class TopBarHUD;
struct RotatingStoreItem;
struct RotatingStoreSetData;
struct StoreCatalogData;
struct StoreEntryData;

enum class StorePanels { Item = 1, Currencies, Events, Special };

/// The shop. Above are its four tabs, at the side the stores of the one that is open: catalogues of bundles, and rotating stores.
class RotatingStorePanel : public Panel {
    OBJECT(RotatingStorePanel, Panel)
public:
    static inline bool SortStoreItems = true;
    static constexpr double POLL_CADENCE_SECONDS = 10;

    void Init() override;
    std::shared_ptr<Breadcrumb> BreadCrumb() override;

    // After it was opened. Without a store, the tab opens where the player left it.
    void OpenItemTab(const IStoreData* subTab) { OpenTab(StorePanels::Item, subTab); }
    void OpenCurrencyTab(const IStoreData* subTab) { OpenTab(StorePanels::Currencies, subTab); }
    void OpenEventsTab(const IStoreData* subTab) { OpenTab(StorePanels::Events, subTab); }
    void OpenSpecialTab(const IStoreData* subTab) { OpenTab(StorePanels::Special, subTab); }
    /// Wherever that store is.
    void OpenStore(const IStoreData* store);
    void ScrollToItem(const StoreEntryData* storeEntry);
    void ShowBundlesForCurrency(const CurrencyData* currency);
    void ShowXPBundles();

protected:
    void OnOpen() override;
    void OnClose() override;
    void OnFrame() override;

private:
    struct Store {
        const StoreCatalogData* Catalog = nullptr;  // or
        const RotatingStoreData* Rotating = nullptr;
        std::string EventId;

        const IStoreData* Data() const;
    };

    // Tabs.
    Toggle& TabOf(StorePanels tab) const;
    void OpenTab(StorePanels tab, const IStoreData* store);
    void ChooseTab(StorePanels tab);
    void ThankPlayer() { _animator->SetBool("glad", true); }
    void BuildTab();
    void Redraw() { _isStale = true; }
    std::vector<Store> StoresOf(StorePanels tab) const;
    void SetupSubTabs();
    void OnSubTabSelected(StoreSubTab* subTab);
    void ShowOnly(const Ref<Object>& content);
    void ScrollToStart(const StoreSubTab& subTab);
    void UpdateForAllSubTabs(const StoreSubTab& subTab);
    void UpdateTopToggleBadges();
    void CheckForFirstTimePurchase();
    void ShowNormalCurrencies();
    void ShowCurrenciesForShop(const std::vector<CurrencyDataReference>& currencies);
    StoreSubTab* GetCurrentSelectedStoreSubTab() const;

    // Bundles.
    void ShowCatalog(const StoreCatalogData& catalog);
    void MakeStoreCard(StoreEntryData* entry);
    void ReleaseStoreCards();

    // Rotating stores.
    void ShowRotatingStore(const StoreSubTab& subTab);
    void ShowShardShop(const StoreSubTab& subTab);
    void RedrawShardStoreCosts(const RotatingStoreSetData& set);
    void ShowItems(std::vector<Ref<RotatingStoreItemCard>>& cards, const StoreSubTab& subTab,
                   const std::vector<Shared<RotatingStoreItem>>& items, const RotatingStoreSetData* shardSet);
    bool IsAnyStoreDue() const;
    void CheckOverflowShards();
    void ShowTimers();
    void OnItemShopRefresh();
    Task<> RefreshItemShopAsync(RotatingStoreType type, std::string eventId, int filled);
    Task<> RefreshAllItemShospAsync();

    Ref<Button> _backButton;
    Ref<TopBarHUD> _topBar;
    std::vector<Ref<Object>> _normalCurrencies;
    std::vector<Ref<CurrencyBar>> _customCurrencies;
    Ref<FirstTimePurchaseBadge> _firstTimePurchaseBadge;
    Ref<Toggle> _itemTab, _currencyTab, _eventsTab, _specialTab;
    Ref<Object> _itemTabBadge, _currencyTabBadge, _eventsTabBadge, _specialTabBadge;
    Ref<DynamicMultiRowHorizontalScrollRect> _scrollRect;
    Ref<Scroll> _activeScrollRect, _sideSubTabScrollRect;
    TemplateOf<StoreCard> _genericItemCard, _stepupItemCard, _largetItemCard;
    Ref<Object> _emptyStoreTab, _activeParent, _activeParentBundles, _lockedParent, _shardShopParent;
    std::vector<Ref<RotatingStoreItemCard>> _storeItemCards, _shardCards;  // grown from the first one
    Ref<Object> _subTabContainer;
    TemplateOf<StoreSubTab> _subTabPrefab;
    std::vector<Ref<Widget>> _coloredBgs;
    std::vector<Ref<Object>> _shardCostLine, _shardCostSelected, _shardCostSaleBanners, _shardCostsCompleted;
    std::vector<Ref<Text>> _shardCostTexts;
    std::vector<Ref<Image>> _shardCostIcons;
    Ref<Text> _shardRefreshTimer, _refreshTimerText, _storeDescriptionText;
    Ref<Object> _refreshGroup, _storeDescriptionGroup;
    Ref<QLVPurchaseButton> _refreshButton;

    std::vector<Ref<StoreCard>> _activeSubtabStoreCards;
    std::vector<Ref<StoreSubTab>> _itemSubTabs;                        // of the open tab
    std::unordered_map<StorePanels, const IStoreData*> _lastSelected;  // outlasts the panel's closing
    StorePanels _tab = StorePanels::Special;
    const IStoreData* _shownStore = nullptr;  // nothing until the player has chosen one
    bool _isStale = false;
    double _nextPollTime = 0;
    TemplatePoolManager* _poolManager = nullptr;
};
