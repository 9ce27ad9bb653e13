#include "store/recruiting/GachaShopPanel.h"
#include "account/PlayerAccount.h"
#include "assets/CanvasUtility.h"
#include "assets/ClientStaticDataManager.h"
#include "assets/TemplatePoolManager.h"
#include "engine/base/FlagGuard.h"
#include "meta/home/HomeState.h"
#include "model/costs/CostUtility.h"
#include "model/data/Records.h"
#include "model/globals/GlobalsData.h"
#include "model/store/StoreGlobalsData.h"
#include "model/store/StoreUtility.h"
#include "model/units/UnitData.h"
#include "store/recruiting/CharacterDetailsPanel.h"
#include "store/recruiting/GachaShopPanelSummaryScreen.h"
#include "store/recruiting/GachaShopSceneScript.h"
#include "store/recruiting/GachaStoreCard.h"
#include "store/recruiting/ShardRewardGroupV2.h"
#include "ui/bars/TopBarHUD.h"
#include "ui/boxes/WaitingGuard.h"
#include "ui/Breadcrumb.h"
#include "ui/controls/DynamicMultiRowHorizontalScrollRect.h"
#include "ui/IfThere.h"

FIELDS(GachaShopPanel, _backButton, _topBarHud, _tabs, _tabsText, _tabRecruitBadge, _bundleCardPrefab, _bundleCardLargePrefab,
       _storeGroup, _scrollRect, _detailsGroup, _summaryGachaGroup, _tapToSkipGroup, _shardRewardGroup, _multipullCountText,
       _multipullGroup, _multipullSkipButton, _newRecruitGroup, _newRecruitStarsFilled, _newRecruitStarsEmpty)

static constexpr int MOST_STARS = 6;

static const std::vector<StoreCatalogDataReference>& Tabs() { return Records().Get<StoreGlobalsData>()->_gachaStoreTabs; }

void GachaShopPanel::Init() {
    Panel::Init();
    AllowBreadcrumb = true;
    ServiceLocator::Populate(_poolManager);
    _backButton->OnClick.AddListener(this, &GachaShopPanel::OnBackButton);
    _tapToSkipGroup->OnClick.AddListener(this, &GachaShopPanel::OnTapToSkip);
    _multipullSkipButton->OnClick.AddListener(this, &GachaShopPanel::OnSkipAllMultipullButton);
    for (const Object* shown : {&_detailsGroup->Owner(), &_shardRewardGroup->Owner(), _newRecruitGroup.Get()})
        CanvasUtility::LetTouchesThrough(*shown);  // a tap anywhere goes on
    _topBarHud->Init(_accountManager, _staticDataManager);
    for (size_t i = 0; i < _tabs.size(); i++)
        _tabs[i]->OnValueChanged.AddListener(this, [this, i](bool isOn) { OnTabSelected(i, isOn); });
    OnPanelClose.AddListener(this, [] {
        if (HomeState* home = HomeState::Current())
            home->LeaveView(HomeSubState::RecruitHall);
    });
}

void GachaShopPanel::Setup(GachaShopSceneScript* state) { _gachaShopState = state; }
ShardRewardGroupV2& GachaShopPanel::ShardRewardGroup() const { return *_shardRewardGroup; }

void GachaShopPanel::OnOpen() {
    Panel::OnOpen();
    if (HomeState* home = HomeState::Current(); home && home->CurrentState() != HomeSubState::RecruitHall)
        home->ChangeToRecruitState(nullptr);
    if (!_poolManager->IsIntialized())
        _poolManager->InitializePoolParent();
    _skipAll = _summaryScreenInProcess = false;
    _multipullGroup->SetActive(false);
    _accountManager->CurrencyUpdated.AddListener(this, &GachaShopPanel::OnCurrencyUpdated);
    _topBarHud->RedrawAll();
    _accountManager->SaveLastGachaShopView();

    const auto& tabs = Tabs();
    if (_tabs.size() < tabs.size())
        Log::Error("UI can only display up to {0} tabs. But data count is {1}", _tabs.size(), tabs.size());
    for (size_t i = 0; i < _tabs.size(); i++) {
        _tabs[i]->SetActive(i < tabs.size());
        if (i < tabs.size())
            _tabsText[i]->SetText(tabs[i]->_displayName);
    }
    _tabs.at(0)->SetIsOnSilently(true);
    OnTabSelected(0, true);
}

std::shared_ptr<Breadcrumb> GachaShopPanel::BreadCrumb() {
    const Ref<Toggle> tab = *std::ranges::find_if(_tabs, &Toggle::IsOn, &Ref<Toggle>::operator*);
    return std::make_shared<BreadcrumbPanel>(this, [tab] { tab->SetIsOn(true); });
}

void GachaShopPanel::OnClose() {
    Panel::OnClose();
    ReleaseCards();
    _accountManager->CurrencyUpdated.RemoveListener(this, &GachaShopPanel::OnCurrencyUpdated);
}

// The list.

void GachaShopPanel::OnTabSelected(size_t index, bool isOn) {
    if (!isOn || index >= Tabs().size())
        return;
    _currentSelectedCatalog = Tabs()[index];
    ShowBundles();
}

/// Scrolls that the player has come first, what he can't have now last.
static int PlaceOf(const StoreEntryData* entry) {
    if (entry->_sortToFrontIfCanAfford && CostUtility::CanAfford(PlayerAccount(), entry->_cost))
        return 0;
    return StoreUtility::IsBundleAvailableForPurchase(entry, &PlayerAccount(), true) ? 1 : 2;
}

void GachaShopPanel::ShowBundles() {
    ShowStoreGroup(true);
    ReleaseCards();
    std::vector<StoreEntryData*> bundles;
    for (const StoreEntryGroup& group : _currentSelectedCatalog->_storeEntryGroups) {
        auto shown = std::ranges::find_if(group._storeEntries, [](const StoreEntryData* entry) {
            return StoreUtility::ShouldShowStoreCard(entry, PlayerAccount());
        });
        if (shown != group._storeEntries.end())
            bundles.push_back(*shown);
    }
    std::ranges::stable_sort(bundles, {}, PlaceOf);
    for (StoreEntryData* bundle : bundles)
        MakeCard(bundle);
    _scrollRect->ScrollTo(0);
    UpdateTopToggleBadges();
}

void GachaShopPanel::MakeCard(StoreEntryData* entry) {
    if (entry->_prefabType == StoreCardPrefabType::SmallStepUp)
        return Log::Error("failed to map store card for type SmallStepUp");
    const auto& pattern = entry->_prefabType == StoreCardPrefabType::Large ? _bundleCardLargePrefab : _bundleCardPrefab;
    const Ref<GachaStoreCard> card = _poolManager->RetrieveOrInstantiate(pattern, _scrollRect->GetNextChildParent());
    card->Initialize(entry);
    card->OnBundleExpired.AddListener(this, &GachaShopPanel::RefreshStore);
    card->OnPurchase.AddListener(this, &GachaShopPanel::TryPurchase);
    _storeCards.push_back(card);
}

void GachaShopPanel::ReleaseCards() {
    for (const Ref<GachaStoreCard>& card : std::exchange(_storeCards, {}))
        if (card)
            _poolManager->Release(&card->Owner());
    _scrollRect->Clear();
}

/// A tab where something other than gold and gems can be spent, or nothing.
void GachaShopPanel::UpdateTopToggleBadges() {
    const GlobalsData& globals = *_staticDataManager->Globals();
    auto isForScrolls = [&](const StoreEntryData& entry) {
        return StoreUtility::ShouldShowStoreCard(&entry, PlayerAccount()) &&
               entry._cost._currency._guid != globals._hardCurrency._guid &&
               entry._cost._currency._guid != globals._softCurrency._guid && CostUtility::CanAfford(PlayerAccount(), entry._cost);
    };
    for (size_t i = 0; i < _tabRecruitBadge.size(); i++)
        _tabRecruitBadge[i]->SetActive(i < Tabs().size() &&
                                       StoreUtility::AnyAvailableEntry(Tabs()[i], PlayerAccount(), isForScrolls));
}

void GachaShopPanel::SelectData(const StoreEntryData* data) {
    if (!data || IsBusy() || _isRefreshing)
        return;
    for (size_t i = 0; i < std::min(Tabs().size(), _tabs.size()); i++)
        for (const StoreEntryGroup& group : Tabs()[i]->_storeEntryGroups) {
            auto isListed = [&](const StoreEntryData* entry) {
                return std::ranges::count(group._storeEntries, entry, &StoreEntryDataReference::Data) > 0;
            };
            if (!isListed(data))
                continue;
            _tabs[i]->SetIsOn(true);
            for (const Ref<GachaStoreCard>& card : _storeCards)
                if (isListed(card->StoreEntry()))
                    _scrollRect->ScrollTo(card->Owner());
            return;
        }
}

void GachaShopPanel::OnCurrencyUpdated() {
    if (!IsBusy())
        ShowBundles();
}

void GachaShopPanel::RefreshStore() {
    if (State() == PanelState::Open && !IsBusy() && !_isRefreshing)
        Start(RefreshStoreAsync());
}

Task<> GachaShopPanel::RefreshStoreAsync() {
    {
        const FlagGuard refreshing(_isRefreshing);
        const WaitingGuard waiting;
        co_await _accountManager->RefreshAccount();
    }
    if (State() == PanelState::Open)
        OnCurrencyUpdated();
}

void GachaShopPanel::OnBackButton() {
    HomeState* home = HomeState::Current();
    if (!home)
        return Log::Error("not in home state!");
    home->ChangeToGuildHallState();
}

// A reveal.

void GachaShopPanel::ShowStoreGroup(bool enable) {
    _storeGroup->SetActive(enable);
    if (!enable)
        return;
    _hasAppeared = true;
    EnableTapToSkip(false);
    HideDetailsPanel();
    _summaryGachaGroup->SetActive(false);
    _multipullGroup->SetActive(false);
}

/// As one does through a reveal: such a tap passes no summary unseen, and buys nothing where a notice has come back under it.
/// What has just appeared may have missed one, so before the first that it gets the pause must be twice as long.
bool GachaShopPanel::IsTappingOn() {
    const double now = Time::Unscaled(), pause = now - std::exchange(_lastTap, now);
    return pause < 1.4 * double(Pointers::SettlingTime) * (std::exchange(_hasAppeared, false) ? 2 : 1);
}

void GachaShopPanel::OnTapToSkip() {
    const bool isTappingOn = IsTappingOn();
    if (!_summaryScreenInProcess)
        _gachaShopState->OnTapToSkip();
    else if (!isTappingOn)
        _summaryScreenInProcess = false;
}

void GachaShopPanel::OnSkipAllMultipullButton() {
    _skipAll = true;
    OnTapToSkip();
}

void GachaShopPanel::SetMultiPullText(int index, int maxCount) {
    _multipullCountText->SetText(Format("{0:N0}/{1:N0}", index + 1, maxCount));
}

void GachaShopPanel::ShowNewCharaGroup(int numStars) {
    IfThere::ShowFirst(_newRecruitStarsFilled, numStars);
    IfThere::ShowFirst(_newRecruitStarsEmpty, MOST_STARS - std::min(numStars, int(_newRecruitStarsFilled.size())));
    _newRecruitGroup->SetActive(false);  // its motion begins anew
    _newRecruitGroup->SetActive(true);
}

void GachaShopPanel::ShowShardBar(const GachaRewardMomentDataBlob& moment) {
    const std::string& id = moment.Unit->_guid;
    int* shown = _characterStartingShardAmounts.Find(id);
    if (!shown)
        return;
    *shown += moment.ShardsEarnedTotal;
    SkipNewCharaAnimation();  // it lies over the bar
    _shardRewardGroup->SetActive(true);
    _shardRewardGroup->Setup(moment.ShardsEarnedTotal, id, *shown, moment.IsNew);
}

void GachaShopPanel::ShowDetailsPanel(UnitData* unitData, bool isNewUnit, int shardsEarned) {
    _detailsGroup->SetActive(true);
    _detailsGroup->Setup(unitData, isNewUnit, shardsEarned);
}

void GachaShopPanel::HideDetailsPanel() {
    SkipNewCharaAnimation();
    _shardRewardGroup->SetActive(false);
    _detailsGroup->SetActive(false);
}

Task<> GachaShopPanel::ShowSummaryPanel(std::vector<GachaRewardMomentDataBlob> data) {
    EnableTapToSkip(true);
    _multipullGroup->SetActive(false);
    HideDetailsPanel();
    _summaryScreenInProcess = true;
    _summaryGachaGroup->SetActive(true);
    _summaryGachaGroup->Setup(data);
    _tapToSkipGroup->AppearAnew();  // that tap meant the last one who came
    _hasAppeared = true;
    co_await Until([this] { return _summaryGachaGroup->HitCloseButton() || !_summaryScreenInProcess; });
    _lastTap = Time::Unscaled();  // its own button counts too
    _summaryScreenInProcess = false;
    EnableTapToSkip(false);
    _summaryGachaGroup->SetActive(false);
}
