#pragma once
#include "engine/canvas/Dropdown.h"

/// A dropdown that tells when its list is open, and shows more things meanwhile.
class QLVDropdown : public Dropdown {
    OBJECT(QLVDropdown, Dropdown)
public:
    Signal<bool> OnOpenMenu;

    void Show() override;
    void Hide() override;

private:
    void SetOpen(bool open);

    std::vector<Ref<Object>> _enableWhileOpen;
    AssetReference _audioClip;
};
