/*
 * Fills one title slot and signals its press, unless the lock or selection object is active.
 * Listeners get the slot and read Title() from it.
 */
#include "meta/profile/ProfileTitleSlotButton.h"
#include "account/PlayerAccount.h"
#include "model/account/ProfilePortraitUtility.h"
#include "model/account/ProfileTitleData.h"
#include "ui/controls/PlayerTitle.h"

FIELDS(ProfileTitleSlotButton, _button, _title, _selectedGroup, _lockGroup)

void ProfileTitleSlotButton::OnCreated() {
    _button->OnClick.AddListener(this, [this] {
        if (!IsLocked() && !_selectedGroup->ActiveSelf())
            SlotPressedSignal.Invoke(this);
    });
    ShowLocked(false);
    SetSelected(false);
}

void ProfileTitleSlotButton::Init(const ProfileTitleData* title) {
    _shown = title;
    _title->SetTitle(title);
    // A null title stands for wearing none; it is never locked and skips the unlock check.
    ShowLocked(title && !ProfilePortraitUtility::IsProfileTitleUnlocked(PlayerAccount(), title));
    SetSelected(false);
}
