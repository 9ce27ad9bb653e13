#include "characters/cards/ModSlot.h"
#include "account/PlayerAccount.h"
#include "model/characters/ModsUtility.h"
#include "ui/IfThere.h"

FIELDS(BgSpriteMap, Shape, BGSprite)
FIELDS(ModSlot, _modIcon, _bg, _lockGroup, _lockText, _button, _selectedGroup, _showUpgrateObject, _plusSignBackgroundObject,
       _orangeBoxSelection, BGSprites)

static const Color LOCKED_SOCKET{0.47f, 0.47f, 0.47f};

void ModSlot::OnCreated() {
    if (_button)
        _button->OnClick.AddListener(this, &ModSlot::OnTap);
}

void ModSlot::OnTap() {
    if (!_isLocked || _lockedCanStillBeTapped)
        OnTapped.Invoke(this);
}

void ModSlot::Setup(ModShape shape, bool setLockedTappable, bool setNoShapePlusBackground) {
    _shape = shape;
    _lockedCanStillBeTapped = setLockedTappable;
    _noShapePlusBackground = setNoShapePlusBackground;
    ClearSlotted();
    SetLocked(false, {});
    SetSelected(false);
    if (auto found = std::ranges::find(BGSprites, shape, &BgSpriteMap::Shape); found != BGSprites.end())
        _bg->SetSprite(found->BGSprite);
}

void ModSlot::SetSlotted(Shared<Mod> mod) {
    _modIcon->SetActive(true);
    _modIcon->Init(std::move(mod), false, false, false);
    ShowBackground();
}

void ModSlot::ClearSlotted() {
    _modIcon->Clear();
    _modIcon->SetActive(false);
    ShowBackground();
}

void ModSlot::ShowBackground() {
    if (!_plusSignBackgroundObject)
        return;
    _plusSignBackgroundObject->SetActive(_noShapePlusBackground && !Slotted());
    _bg->SetActive(!_noShapePlusBackground);
}

void ModSlot::SetSelected(bool enable) {
    _isSelected = enable;
    if (_plusSignBackgroundObject)
        IfThere::Show(_orangeBoxSelection, enable);
    IfThere::Show(_selectedGroup, enable);
}

void ModSlot::SetLocked(bool enabled, std::string lockText) {
    _isLocked = enabled;
    _lockGroup->SetActive(enabled);
    IfThere::SetColor(_bg, enabled ? std::optional(LOCKED_SOCKET) : std::nullopt);
    IfThere::SetText(_lockText, std::move(lockText));
}

void ModSlot::ShowUpgradeNotice(bool value) {
    if (_showUpgrateObject)
        _showUpgrateObject->SetActive(value && !Slotted() && !_isLocked &&
                                      ModsUtility::GetBestModForSlot(PlayerAccount(), _shape));
}
