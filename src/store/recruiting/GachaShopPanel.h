#pragma once
#include "engine/scene/Pattern.h"
#include "model/loot/LootData.h"
#include "ui/Panel.h"

class CharacterDetailsPanel;
class DynamicMultiRowHorizontalScrollRect;
class GachaShopPanelSummaryScreen;
class GachaShopSceneScript;
class GachaStoreCard;
class ShardRewardGroupV2;
class TemplatePoolManager;
class TopBarHUD;
struct CostData;
struct GachaRewardMomentDataBlob;
struct StoreCatalogData;
struct StoreEntryData;
struct UnitData;

/// The screen before the recruit hall: notices that bring heroes, and what is told about those who come in.
class GachaShopPanel : public Panel {
    OBJECT(GachaShopPanel, Panel)
public:
    void Init() override;
    std::shared_ptr<Breadcrumb> BreadCrumb() override;
    void Setup(GachaShopSceneScript* state);
    /// The tab and the card of that bundle.
    void SelectData(const StoreEntryData* data);

    /// What was won elsewhere comes in by the door. Then the player goes on to where he came from.
    void ShowGachaMoment(std::vector<LootData> characterLoot);
    /// What was bought elsewhere: its heroes, or those for whom its scrolls pay.
    void DoAutoConsume(const StoreEntryData* sourceStoreEntry, const std::vector<LootData>& lootToConsume);

    // What the hall shows during a reveal.
    void EnableTapToSkip(bool enable) { _tapToSkipGroup->SetActive(enable); }
    void SetMultiPullText(int index, int maxCount);
    void ShowNewCharaGroup(int numStars);
    void SkipNewCharaAnimation() { _newRecruitGroup->SetActive(false); }
    void ShowShardBar(const GachaRewardMomentDataBlob& moment);
    void ShowDetailsPanel(UnitData* unitData, bool isNewUnit, int shardsEarned);
    void HideDetailsPanel();
    Task<> ShowSummaryPanel(std::vector<GachaRewardMomentDataBlob> data);
    ShardRewardGroupV2& ShardRewardGroup() const;
    bool SkipAll() const { return _skipAll; }
    void SetSkipAll(bool skip) { _skipAll = skip; }

protected:
    void OnOpen() override;
    void OnClose() override;

private:
    class Occupation;
    using Entries = std::vector<const StoreEntryData*>;

    void OnTabSelected(size_t index, bool isOn);
    void ShowBundles();
    void MakeCard(StoreEntryData* entry);
    void ReleaseCards();
    void UpdateTopToggleBadges();
    void OnCurrencyUpdated();
    void RefreshStore();
    Task<> RefreshStoreAsync();
    void ShowStoreGroup(bool enable);
    void OnBackButton();
    void OnTapToSkip();
    bool IsTappingOn();
    void OnSkipAllMultipullButton();

    // Buying, and what follows from it.
    void TryPurchase(StoreEntryData* entry);
    Task<> PurcahseStoreEntryAsync(StoreEntryData* entry, Entries boughtBefore);
    void HandlePurchaseComplete(const StoreEntryData* sourceStoreEntry, const std::vector<LootData>& loot, Entries bought);
    void BuyNext(StoreEntryData* entry, Entries bought);
    void AskForGems(const CostData& cost, const Action& buy);
    Task<> ShowPull(std::vector<LootData> characterLoot, std::vector<LootData> otherLoot);
    void CheckandSetMultiPullDupes(const std::vector<LootData>& loot);

    Ref<Button> _backButton;
    Ref<TopBarHUD> _topBarHud;
    std::vector<Ref<Toggle>> _tabs;
    std::vector<Ref<Text>> _tabsText;
    std::vector<Ref<Object>> _tabRecruitBadge;
    TemplateOf<GachaStoreCard> _bundleCardPrefab, _bundleCardLargePrefab;
    Ref<Object> _storeGroup;
    Ref<DynamicMultiRowHorizontalScrollRect> _scrollRect;
    Ref<CharacterDetailsPanel> _detailsGroup;
    Ref<GachaShopPanelSummaryScreen> _summaryGachaGroup;
    Ref<Button> _tapToSkipGroup;
    Ref<ShardRewardGroupV2> _shardRewardGroup;
    Ref<Text> _multipullCountText;
    Ref<Object> _multipullGroup;
    Ref<Button> _multipullSkipButton;
    Ref<Object> _newRecruitGroup;
    std::vector<Ref<Object>> _newRecruitStarsFilled, _newRecruitStarsEmpty;

    bool _skipAll = false, _summaryScreenInProcess = false, _isRefreshing = false;
    int _occupations = 0;
    double _lastTap = 0;
    bool _hasAppeared = false;  // the list, or the summary, since the last tap
    Ref<GachaShopSceneScript> _gachaShopState;
    const StoreCatalogData* _currentSelectedCatalog = nullptr;
    std::vector<Ref<GachaStoreCard>> _storeCards;
    OrderedMap<std::string, int> _characterStartingShardAmounts;  // before what is still to be shown of a pull
    TemplatePoolManager* _poolManager = nullptr;
};
