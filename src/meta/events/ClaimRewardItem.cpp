/*
 * Fills a reward item with its card, claim button, claimed mark and label, and passes a tap on the
 * button on through OnClaimButton.
 */
#include "meta/events/ClaimRewardItem.h"
#include "assets/CanvasUtility.h"
#include "rewards/RewardUtility.h"
#include "ui/IfThere.h"

FIELDS(ClaimRewardItem, _claimButton, _claimedParent, _rewardCardParent, _lockedGroup, _labelText)

void ClaimRewardItem::OnCreated() { _claimButton->OnClick.AddListener(this, &ClaimRewardItem::OnClaim); }

void ClaimRewardItem::Init(const LootData& loot, bool shouldClaim, bool alreadyClaimed, std::string label) {
    // A card is reused if the loot type matches and it still takes its own taps. Once touches were
    // let through it, nothing here undoes that, so a claimable item gets a new card at its next
    // Init.
    if (_card && _card->Loot()._lootType == loot._lootType && !_takesWholeTap)
        _card->Initialize(loot, nullptr);
    else {
        _rewardCardParent->DestroyChildren();  // a copied item has its model's card
        _card = RewardUtility::GetRewardCard(loot, _rewardCardParent.Get(), AspectRatioFitterType::AspectRatioFitter);
    }
    _takesWholeTap = shouldClaim;
    if (_card && shouldClaim)  // the button lies behind it
        CanvasUtility::LetTouchesThrough(_card->Owner());
    ShowClaimButton(shouldClaim);
    _claimedParent->SetActive(alreadyClaimed);
    IfThere::SetText(_labelText, std::move(label));
}

void ClaimRewardItem::Locked(bool isLocked) { IfThere::Show(_lockedGroup, isLocked); }

void ClaimRewardItem::ShowClaimButton(bool showButton) { _claimButton->SetActive(showButton); }
