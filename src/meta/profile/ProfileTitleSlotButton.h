#pragma once
#include "engine/canvas/Controls.h"

class PlayerTitle;
struct ProfileTitleData;

/// One of the titles to choose from, or none.
class ProfileTitleSlotButton : public Component {
    OBJECT(ProfileTitleSlotButton, Component)
public:
    /// Not for one that is locked, or chosen already.
    Signal<ProfileTitleSlotButton*> SlotPressedSignal;

    void Init(const ProfileTitleData* title);
    void ShowLocked(bool show) { _lockGroup->SetActive(show); }
    bool IsLocked() const { return _lockGroup->ActiveSelf(); }
    void SetSelected(bool selected) { _selectedGroup->SetActive(selected); }
    const ProfileTitleData* Title() const { return _shown; }

protected:
    void OnCreated() override;

private:
    Ref<Button> _button;
    Ref<PlayerTitle> _title;
    Ref<Object> _selectedGroup, _lockGroup;

    const ProfileTitleData* _shown = nullptr;
};
