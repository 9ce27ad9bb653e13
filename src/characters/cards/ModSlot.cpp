/*
 * Runs a socket that is empty, filled or locked, and fills a row of them from a character's
 * equipped board. Setup resets a socket first; SetSlotted or SetLocked then moves it out of the
 * empty state, and ShowUpgradeNotice comes last because it reads the outcome. Whether a socket is
 * filled isn't stored here: Slotted asks the inner icon for its mod.
 */
#include "characters/cards/ModSlot.h"
#include "account/PlayerAccount.h"
#include "model/characters/Character.h"
#include "model/characters/CharacterUtils.h"
#include "model/characters/ModBoardData.h"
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
    // The plus flag must be stored before this call, since ClearSlotted redraws the background
    // from it. The lock is lifted here as well, so a caller has to lock after Setup, not before.
    ClearSlotted();
    SetLocked(false, {});
    SetSelected(false);
    if (auto found = std::ranges::find(BGSprites, shape, &BgSpriteMap::Shape); found != BGSprites.end())
        _bg->SetSprite(found->BGSprite);
}

void ModSlot::SetSlotted(Shared<Mod> mod) {
    _modIcon->SetActive(true);
    // The inner icon takes no clicks and shows neither wearer nor lock; taps belong to the
    // socket's own button. The background is redrawn afterwards because it depends on the mod
    // stored here.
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
    // In plus mode the shape stays hidden and the plus gives way once a stone is in. Otherwise the
    // shape stays visible behind the stone.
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
    // The search through the player's mods comes last, so filled or locked sockets skip it.
    if (_showUpgrateObject)
        _showUpgrateObject->SetActive(value && !Slotted() && !_isLocked &&
                                      ModsUtility::GetBestModForSlot(PlayerAccount(), _shape));
}

void ModSlot::ShowEquippedBoard(const std::vector<Ref<ModSlot>>& slots, const Character& character,
                                const std::function<Shared<Mod>(int)>& stoneOf, bool setLockedTappable, bool showUpgradeNotice) {
    const ModBoardData* board = CharacterUtils::GetEquippedModBoard(&character);
    // A character may have no entry for this board yet; a default board then stands in, and the
    // loop needs no special case.
    const ModBoard untouched, *known = board ? character.ModBoards.Find(board->_guid) : nullptr;
    const ModBoard& filled = known ? *known : untouched;
    // A board of 4 sockets with 6 widgets uses 4, and no board uses 0. The smaller count keeps
    // both indexings in the loop within range.
    const size_t needed = board ? std::min(board->_modSlots.size(), slots.size()) : 0;
    IfThere::ShowFirst(slots, int(needed));
    for (size_t i = 0; i < needed; i++) {
        ModSlot& slot = *slots[i];
        slot.Setup(board->_modSlots[i], setLockedTappable, false);
        // The list of equipped mods may be shorter than the board. A stone wins over the lock: at
        // board level 3, indices 0 to 2 are open, and index 3 is locked unless it holds a stone.
        if (Shared<Mod> stone = i < filled.EquippedMods.size() ? stoneOf(filled.EquippedMods[i]) : nullptr)
            slot.SetSlotted(std::move(stone));
        else if (int(i) >= filled.ModBoardLevel)
            slot.SetLocked(true, {});
        slot.ShowUpgradeNotice(showUpgradeNotice);
    }
}
