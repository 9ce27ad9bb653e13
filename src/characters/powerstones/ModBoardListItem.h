#pragma once
#include "engine/canvas/Controls.h"

class ModSlot;
struct Mod;
struct ModBoardData;

/// The tab of one board, with a small picture of its slots.
class ModBoardListItem : public Component {
    OBJECT(ModBoardListItem, Component)
public:
    Signal<ModBoardListItem*> OnSelected;

    void Init(const ModBoardData* data, const std::vector<Shared<Mod>>& mods, int level, bool isLocked, bool isEquipped);
    const ModBoardData* Data() const { return _data; }

    /// Shows a board in a row of sockets, large or small. `mods` has an entry for each of the board's slots.
    static void ShowSlots(const std::vector<Ref<ModSlot>>& slots, const ModBoardData& data, const std::vector<Shared<Mod>>& mods,
                          int level);

protected:
    void OnCreated() override;

private:
    Ref<Text> _nameText, _levelText;
    Ref<Object> _lockedGroup, _equippedGroup;
    Ref<Toggle> _toggle;
    std::vector<Ref<ModSlot>> _slots;

    const ModBoardData* _data = nullptr;
};
