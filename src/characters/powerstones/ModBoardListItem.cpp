/*
 * Fills a board's tab and passes on its selection as OnSelected. Init sets the texts and groups,
 * then leaves the sockets to ShowSlots, which is static so that other views can draw a board the
 * same way.
 */
#include "characters/powerstones/ModBoardListItem.h"
#include "characters/cards/ModSlot.h"
#include "model/characters/ModBoardData.h"
#include "ui/IfThere.h"

FIELDS(ModBoardListItem, _nameText, _levelText, _lockedGroup, _equippedGroup, _toggle, _slots)

void ModBoardListItem::OnCreated() {
    _toggle->OnValueChanged.AddListener(this, [this](bool isOn) {
        if (isOn)
            OnSelected.Invoke(this);
    });
}

void ModBoardListItem::Init(const ModBoardData* data, const std::vector<Shared<Mod>>& mods, int level, bool isLocked,
                            bool isEquipped) {
    _data = data;
    _nameText->SetText(data->_boardName);
    _levelText->SetText(Format("Lvl {0:N0}", level));
    _lockedGroup->SetActive(isLocked);
    // Set silently, so filling the tab doesn't raise OnSelected as a tap would.
    _toggle->SetIsOnSilently(isEquipped);
    _equippedGroup->SetActive(isEquipped && !isLocked);
    ShowSlots(_slots, *data, mods, level);
}

void ModBoardListItem::ShowSlots(const std::vector<Ref<ModSlot>>& slots, const ModBoardData& data,
                                 const std::vector<Shared<Mod>>& mods, int level) {
    IfThere::ShowFirst(slots, int(data._modSlots.size()));
    for (size_t i = 0; i < std::min(slots.size(), data._modSlots.size()); i++) {
        slots[i]->Setup(data._modSlots[i], false, false);
        if (mods[i])
            slots[i]->SetSlotted(mods[i]);
        // Slot i opens at level i + 1. At level 2 the first two are open, and the third says
        // "Unlocked at lvl 3".
        if (int(i) >= level)
            slots[i]->SetLocked(true, Format("Unlocked at lvl {0}", i + 1));
    }
}
