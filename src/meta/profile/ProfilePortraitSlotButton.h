#pragma once
#include "engine/canvas/Controls.h"

class ItemRewardCard;
struct ProfilePortraitData;

/// One of the portraits to choose from.
class ProfilePortraitSlotButton : public Component {
    OBJECT(ProfilePortraitSlotButton, Component)
public:
    /// Not for one that is locked, or chosen already.
    Signal<ProfilePortraitSlotButton*> SlotPressedSignal;

    void Init(ProfilePortraitData* portrait);
    void ShowLocked(bool show) { _lockGroup->SetActive(show); }
    bool IsLocked() const { return _lockGroup->ActiveSelf(); }
    void SetSelected(bool selected) { _selectedGroup->SetActive(selected); }
    const ProfilePortraitData* Portrait() const { return _portrait; }

protected:
    void OnCreated() override;

private:
    Ref<Button> _button;
    Ref<ItemRewardCard> _rewardCard;
    Ref<Object> _selectedGroup, _lockGroup;

    const ProfilePortraitData* _portrait = nullptr;
};
