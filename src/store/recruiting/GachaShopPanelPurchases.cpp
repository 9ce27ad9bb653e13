#include "account/PlayerAccount.h"
#include "account/PrefsWrapper.h"
#include "assets/ClientStaticDataManager.h"
#include "characters/roster/Affording.h"
#include "engine/base/MemberName.h"
#include "engine/canvas/Pointer.h"
#include "engine/scene/Scene.h"
#include "meta/home/HomeState.h"
#include "model/characters/Character.h"
#include "model/costs/CostUtility.h"
#include "model/costs/CurrencyData.h"
#include "model/data/Records.h"
#include "model/globals/GlobalsData.h"
#include "model/store/StoreGlobalsData.h"
#include "model/store/StoreUtility.h"
#include "model/units/UnitData.h"
#include "rewards/RewardState.h"
#include "services/GameStateManager.h"
#include "store/IAPPurchasingManager.h"
#include "store/recruiting/GachaShopPanel.h"
#include "store/recruiting/GachaShopSceneScript.h"
#include "store/recruiting/PullCurrency.h"
#include "ui/boxes/ConfirmGemSpendPanel.h"
#include "ui/boxes/WaitingGuard.h"
#include "ui/BreadcrumbManager.h"
#include "ui/Reopen.h"

/// From a purchase to the end of what it brings: the panel is busy as long as one lives.
class GachaShopPanel::Occupation {
public:
    explicit Occupation(GachaShopPanel& panel)
        : _panel(panel) {
        _panel._occupations++;
        _panel.SetIsBusy(true);
    }
    Occupation(const Occupation&) = delete;
    ~Occupation() {
        if (--_panel._occupations == 0)
            Frame::Guarded(_panel, [this] { _panel.SetIsBusy(false); });
    }

private:
    GachaShopPanel& _panel;
};

static RewardState& Rewards() { return *ServiceLocator::Get<GameStateManager>()->GetState<RewardState>(); }

static bool IsOfCharacter(const LootData& loot) {
    return (loot._lootType == LootType::Character || loot._lootType == LootType::CharacterShards) && loot._data.Data() &&
           !loot._allianceGift;
}

void GachaShopPanel::TryPurchase(StoreEntryData* entry) {
    const bool hasLooked = Time::Unscaled() - _lastTap >= 4.5 * double(Pointers::SettlingTime);
    if (IsTappingOn() || IsBusy() || !StoreUtility::IsBundleAvailableForPurchase(entry, &PlayerAccount(), true))
        return;
    if (entry->_useIAP)
        Start(PurcahseStoreEntryAsync(entry, {}));
    else if (AffordsOrOffers(entry->_cost)) {
        const auto buy = [this, entry] { Start(PurcahseStoreEntryAsync(entry, {})); };
        if (hasLooked || _accountManager->UserPrefs()->ConfirmOnGemSpend)
            ConfirmGemSpendPanel::Show(entry->_cost, buy);
        else  // once the scrolls have run out, a notice for gems hangs where he has tapped so far
            AskForGems(entry->_cost, buy);
    }
}

Task<> GachaShopPanel::PurcahseStoreEntryAsync(StoreEntryData* entry, Entries boughtBefore) {
    const Occupation occupation(*this);
    std::optional<std::vector<LootData>> loot;
    {
        const WaitingGuard waiting;
        loot = entry->_useIAP ? co_await ServiceLocator::Get<IAPPurchasingManager>()->InitiatePurchase(entry)
                              : co_await _accountManager->PurchaseStoreEntry(entry);
    }
    if (State() != PanelState::Open) {
        if (loot)
            Rewards().EnterState(entry, *loot);
        co_return;
    }
    ShowBundles();
    boughtBefore.push_back(entry);
    if (loot)
        HandlePurchaseComplete(entry, *loot, std::move(boughtBefore));
}

void GachaShopPanel::DoAutoConsume(const StoreEntryData* sourceStoreEntry, const std::vector<LootData>& lootToConsume) {
    HandlePurchaseComplete(sourceStoreEntry, lootToConsume, {sourceStoreEntry});
}

/// What scrolls just bought pay for: each bundle once, and never one for real money.
static StoreEntryData* FindStoreEntryToPurchaseWithLoot(const StoreEntryData* source, const std::vector<LootData>& loot,
                                                        const std::vector<const StoreEntryData*>& bought) {
    const UserAccount& account = PlayerAccount();
    auto mayFollow = [&](const StoreEntryData* entry) {
        return StoreUtility::IsBundleAvailableForPurchase(entry, &account, true) && !entry->_useIAP &&
               std::ranges::count(bought, entry) == 0;
    };
    std::vector<const StoreEntryGroup*> groups;
    for (const StoreCatalogData* catalog : Records().Get<StoreGlobalsData>()->_gachaStoreTabs)
        if (catalog)
            for (const StoreEntryGroup& group : catalog->_storeEntryGroups)
                groups.push_back(&group);
    for (const StoreEntryGroup* group : groups)
        if (source && std::ranges::count(group->_storeEntries, source, &StoreEntryDataReference::Data)) {
            const auto first = std::ranges::find_if(
                group->_storeEntries, [&](const StoreEntryData* entry) { return mayFollow(entry) && entry->_allowAutoPurchase; });
            if (first != group->_storeEntries.end() && CostUtility::CanAfford(account, (*first)->_cost))
                return *first;
        }
    if (const CurrencyData* pullCurrency = PullCurrencyOf(loot))
        for (const StoreEntryGroup* group : groups)
            for (StoreEntryData* entry : group->_storeEntries)
                if (mayFollow(entry) && entry->_cost._currency.Data() == pullCurrency &&
                    CostUtility::CanAfford(account, entry->_cost))
                    return entry;
    return nullptr;
}

void GachaShopPanel::HandlePurchaseComplete(const StoreEntryData* sourceStoreEntry, const std::vector<LootData>& loot,
                                            Entries bought) {
    const RewardDisplayType display =
        sourceStoreEntry ? sourceStoreEntry->_rewardDisplayType : RewardDisplayType::SilentAutoConsumeGachaScrolls;
    const bool usesScrolls = display == RewardDisplayType::SilentAutoConsumeGachaScrolls ||
                             display == RewardDisplayType::RewardsScreenAndAutoConsumeGachaScrolls;
    if (StoreEntryData* next = usesScrolls ? FindStoreEntryToPurchaseWithLoot(sourceStoreEntry, loot, bought) : nullptr)
        return BuyNext(next, std::move(bought));

    std::vector<LootData> characterLoot, otherLoot;
    std::ranges::partition_copy(loot, std::back_inserter(characterLoot), std::back_inserter(otherLoot), IsOfCharacter);
    if (display == RewardDisplayType::Default)
        _gachaShopState->StartRoutine(ShowPull({}, loot));
    else if (!characterLoot.empty() && display != RewardDisplayType::ShowEvent)
        _gachaShopState->StartRoutine(ShowPull(std::move(characterLoot), std::move(otherLoot)));
    else if (usesScrolls)
        Log::Error("{0} is flagged as {1} but no followup purchase data found.", sourceStoreEntry ? sourceStoreEntry->_guid : "",
                   MemberName(display));
}

/// The player has agreed to buy scrolls, and nothing else.
void GachaShopPanel::BuyNext(StoreEntryData* entry, Entries bought) {
    AskForGems(entry->_cost, [this, entry, bought] { Start(PurcahseStoreEntryAsync(entry, bought)); });
}

/// Whatever he has chosen for his own purchases.
void GachaShopPanel::AskForGems(const CostData& cost, const Action& buy) {
    if (cost._currency._guid != _staticDataManager->Globals()->_hardCurrency._guid || cost._amount <= 0)
        return buy();
    const auto question = Reopen<ConfirmGemSpendPanel>();
    question->ShowMessage("Do you want to purchase this?", cost, buy);
    question->OnPanelClose.AddListenerOneShot(this, [this] { _lastTap = Time::Unscaled(); });  // by a tap, which may go on
}

void GachaShopPanel::ShowGachaMoment(std::vector<LootData> characterLoot) {
    _gachaShopState->StartRoutine(ShowPull(std::move(characterLoot), {}));
}

/// Ends where it is when the player leaves the hall.
Task<> GachaShopPanel::ShowPull(std::vector<LootData> characterLoot, std::vector<LootData> otherLoot) {
    const Occupation occupation(*this);
    std::shared_ptr<void> otherRewardsWait = Rewards().HoldBack();
    if (!otherLoot.empty())  // now, so that he sees it at home too
        Rewards().EnterState(otherLoot, {}, {}, false);
    ShowStoreGroup(false);
    _multipullGroup->SetActive(characterLoot.size() > 1);
    _multipullCountText->SetText("");
    CheckandSetMultiPullDupes(characterLoot);
    co_await _gachaShopState->ShowRewardMoment(std::move(characterLoot));

    otherRewardsWait = nullptr;
    co_await Until([] { return !Rewards().RewardsInProgress(); });
    if (!_breadcrumbManager->PeekNextBreadCrumb())
        co_return ShowBundles();
    HomeState::Current()->ChangeToGuildHallState();
    _breadcrumbManager->LoadNextBreadcrumb();
}

/// The account has all of them by now: back to where each hero's bar begins.
void GachaShopPanel::CheckandSetMultiPullDupes(const std::vector<LootData>& loot) {
    _characterStartingShardAmounts.clear();
    for (const LootData& entry : loot) {
        const std::string& id = entry._data._guid;
        if (const auto character = _accountManager->GetCharacterByUnitID(id, false)) {
            if (!_characterStartingShardAmounts.Contains(id))
                _characterStartingShardAmounts[id] = character->ShardProgress;
            _characterStartingShardAmounts[id] -= entry._amount;
        } else
            Log::Error("Missing Character Data in CheckandSetMultiPullDupes()");
    }
}
