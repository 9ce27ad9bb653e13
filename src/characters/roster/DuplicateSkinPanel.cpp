/*
 * Shows the player's surplus skins with what they are worth, and sells them all at one tap. OnOpen
 * takes the duplicates from the account into _duplicateSkins, and Sell later sends that same list,
 * so what is sold is what was shown. The loot that comes back goes to the reward state, and the
 * panel closes.
 */
#include "characters/roster/DuplicateSkinPanel.h"
#include "account/AccountManager.h"
#include "model/characters/SkinData.h"
#include "model/costs/CurrencyData.h"
#include "model/data/Records.h"
#include "model/globals/GlobalsData.h"
#include "model/net/CharacterRequests.h"
#include "rewards/RewardState.h"
#include "rewards/RewardUtility.h"
#include "services/GameStateManager.h"

FIELDS(DuplicateSkinPanel, _claimButton, _duplicateSkinContentRect, _duplicateText, _sellAmountPreviewText,
       _sellAmountPreviewIcon)

void DuplicateSkinPanel::Init() {
    Panel::Init();
    _claimButton->OnClick.AddListener(this, [this] { Start(Sell()); });
}

void DuplicateSkinPanel::OnOpen() {
    Panel::OnOpen();
    // Sell switches the button off and leaves it so, hence each opening must switch it on again.
    _claimButton->SetInteractable(true);
    _duplicateSkins = _accountManager->FindDuplicateSkins();
    if (_duplicateSkins.empty())
        return Close(true);

    const CurrencyData* currency = Records().Globals()->_skinCurrency;
    // The sums are kept as doubles and go through ToInt only for display. Two copies at 50 and one
    // at 100 give 3 copies and a refund of 200.
    double copies = 0, refund = 0;
    _duplicateSkinContentRect->DestroyChildren();
    for (auto& [id, count] : _duplicateSkins) {
        copies += count;
        auto* skin = Records().Get<SkinData>(id);
        if (RewardCard* card = RewardUtility::GetRewardCard({LootType::Skin, count, skin}, _duplicateSkinContentRect.Get()))
            card->ShowName(true);
        // A skin refunded in another currency still counts as a copy and gets its card, but adds
        // nothing to the amount, which is shown under a single icon.
        if (skin->_duplicateRefund._currency.Data() == currency)
            refund += double(skin->_duplicateRefund._amount) * count;
    }
    _duplicateText->SetText(Format("These {0} duplicate skins will be converted to Skin Currency", ToInt(copies)));
    _sellAmountPreviewText->SetText(NumberText(ToInt(refund), "N0"));
    _sellAmountPreviewIcon->SetSprite(currency->_iconAsset);
}

void DuplicateSkinPanel::OnClose() {
    _duplicateSkinContentRect->DestroyChildren();
    Panel::OnClose();
}

Task<> DuplicateSkinPanel::Sell() {
    // Switched off before the wait, so that a second tap can't sell the same list again.
    _claimButton->SetInteractable(false);
    const auto loot = co_await _accountManager->SellItems(SellItemInfo::AllOf(LootType::Skin, _duplicateSkins), false);
    // Without loot there is no reward to show, and the panel just closes.
    if (loot && !loot->empty())
        _gameStateManager->GetState<RewardState>()->EnterState(*loot, {}, nullptr, true);
    Close(true);
}
