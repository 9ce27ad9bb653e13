/*
 * Lists the shards that a player has beyond use, previews what they are worth and sells them all
 * at once. Opening the panel asks the account for them and keeps them in _overflowShards, from
 * which both the cards and the later sale are made. The sale waits for the server, shows the loot
 * through the reward state and closes the panel.
 */
#include "store/shop/OverflowShardsPanel.h"
#include "account/AccountManager.h"
#include "assets/ClientStaticDataManager.h"
#include "model/costs/CurrencyData.h"
#include "model/globals/GlobalsData.h"
#include "model/net/CharacterRequests.h"
#include "model/store/StoreGlobalsData.h"
#include "model/units/UnitData.h"
#include "rewards/RewardState.h"
#include "rewards/RewardUtility.h"
#include "services/GameStateManager.h"
#include "ui/boxes/WaitingGuard.h"

FIELDS(OverflowShardsPanel, _claimButton, _closeButton, _overflowShardsContentRect, _duplicateText, _sellAmountPreviewText,
       _sellAmountPreviewIcon)

void OverflowShardsPanel::Init() {
    Panel::Init();
    _claimButton->OnClick.AddListener(this, &OverflowShardsPanel::OnClaimButton);
    _closeButton->OnClick.AddListener(this, [this] { Close(true); });
}

void OverflowShardsPanel::OnOpen() {
    Panel::OnOpen();
    DetermineOverflowToSell();
}

void OverflowShardsPanel::OnClose() {
    _overflowShardsContentRect->DestroyChildren();
    Panel::OnClose();
}

void OverflowShardsPanel::DetermineOverflowToSell() {
    _overflowShards = _accountManager->FindOverflowShards();
    // With nothing to sell, the panel closes as soon as it has opened.
    if (_overflowShards.empty())
        Close(true);
    else
        UpdateVisuals();
}

void OverflowShardsPanel::UpdateVisuals() {
    int64_t total = 0;
    // Cards from an earlier call would otherwise stay beside the new ones.
    _overflowShardsContentRect->DestroyChildren();
    for (auto& [unitId, count] : _overflowShards) {
        total += count;
        RewardUtility::GetRewardCard(
            LootData(LootType::Character, count, _staticDataManager->Get<UnitData>(unitId), 1, false, false),
            _overflowShardsContentRect.Get(), AspectRatioFitterType::ListAspectRatioFitter);
    }
    const int64_t worth = _staticDataManager->Get<StoreGlobalsData>()->_characterShardsExtraShardsCurrencyValue;
    _duplicateText->SetText(Format("These {0} overflow shards will be converted to Extra Shard Currency", total));
    // One price holds for every hero's shards: 12 of one and 8 of another, at 5 each, show 100.
    _sellAmountPreviewText->SetText(NumberText(double(total * worth), "N0"));
    _sellAmountPreviewIcon->SetSprite(_staticDataManager->Globals()->_extraShardCurrency->_iconAsset);
}

// The shards are taken by value, so the sale keeps its own copy across the wait, even if
// _overflowShards is filled anew.
Task<> OverflowShardsPanel::SellOverflowShardsAsync(StringIntDictionary shardsToSell) {
    WaitingGuard waiting;  // or he could close the panel, open it again and sell them twice
    const auto loot = co_await _accountManager->SellItems(SellItemInfo::AllOf(LootType::Character, shardsToSell), false);
    // An empty result opens no reward screen.
    if (loot && !loot->empty())
        _gameStateManager->GetState<RewardState>()->EnterState(*loot, {}, {}, true);
    Close(true);  // after a refusal, too: the server may have changed them unheard
}
