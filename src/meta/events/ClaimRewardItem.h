#pragma once
#include "engine/canvas/Controls.h"

class RewardCard;
struct LootData;

/// A reward that can be claimed: a day of a calendar, or half a level of the battle pass.
class ClaimRewardItem : public Component {
    OBJECT(ClaimRewardItem, Component)
public:
    Signal<> OnClaimButton;

    void Init(const LootData& loot, bool shouldClaim, bool alreadyClaimed, std::string label);
    void Locked(bool isLocked);
    void ShowClaimButton(bool showButton);

protected:
    void OnCreated() override;

private:
    void OnClaim() { OnClaimButton.Invoke(); }

    Ref<Button> _claimButton;
    Ref<Object> _claimedParent, _rewardCardParent;
    Optional<Object> _lockedGroup;
    Optional<Text> _labelText;
    Ref<RewardCard> _card;
    bool _takesWholeTap = false;
};
