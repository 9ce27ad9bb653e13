#pragma once
#include "characters/cards/ManageCharacterStatRow.h"

class Unit;

/// One stat of a unit in a battle, and how far buffs have raised or lowered it.
class CombatHudStatRow : public ManageCharacterStatRow {
    OBJECT(CombatHudStatRow, ManageCharacterStatRow)
public:
    static inline bool Debug_DisableStatBuffDisplay = false;

    /// Of several stats it shows the first with the greatest maximum.
    void Init(StaticDataManager& staticDataManager, const Unit& unit, const Stats& stats);

private:
    void ShowChange(int max, int maxBase);

    Color _statUpColor, _statDownColor;
    Ref<Object> _upArrow, _downArrow;
};
