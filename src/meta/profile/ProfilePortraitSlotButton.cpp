/*
 * Fills one portrait slot and passes on its press with itself as argument, so that the listener
 * can read Portrait(). The lock and selection objects hold the state themselves: the press handler
 * asks whether they are active.
 */
#include "meta/profile/ProfilePortraitSlotButton.h"
#include "account/PlayerAccount.h"
#include "model/account/ProfilePortraitData.h"
#include "model/account/ProfilePortraitUtility.h"
#include "rewards/ItemRewardCard.h"

FIELDS(ProfilePortraitSlotButton, _button, _rewardCard, _selectedGroup, _lockGroup)

void ProfilePortraitSlotButton::OnCreated() {
    _button->OnClick.AddListener(this, [this] {
        if (!IsLocked() && !_selectedGroup->ActiveSelf())
            SlotPressedSignal.Invoke(this);
    });
    ShowLocked(false);
    SetSelected(false);
}

void ProfilePortraitSlotButton::Init(ProfilePortraitData* portrait) {
    _portrait = portrait;
    _rewardCard->Initialize(LootData(LootType::ProfilePortrait, 1, portrait), nullptr);
    ShowLocked(!ProfilePortraitUtility::IsProfilePortraitUnlocked(PlayerAccount(), portrait));
    // Init clears the selection, so the current portrait has to be marked after it.
    SetSelected(false);
}
