#pragma once
#include "engine/canvas/Image.h"
#include "engine/canvas/Text.h"

class CombatHudStatRow;
class CombatHudUnitBuffRow;
class StaticDataManager;
class Unit;

/// A page about one unit of a battle, as it is at this moment: who it is, its stats and its buffs.
class CombatHudUnitDetailsItem : public Component {
    OBJECT(CombatHudUnitDetailsItem, Component)
public:
    void Init(StaticDataManager& staticDataManager, const Unit& unit);

private:
    void ShowGear(const StaticDataManager& staticDataManager, const Unit& unit);

    Ref<Text> _unitName, _unitLevel, _tierText, _gearText, _squadText;
    Ref<Image> _unitImage;
    AssetReference _defaultUnitImage;
    Ref<Object> _gearGroup, _tierGroup, _noBuffs;
    std::vector<Ref<CombatHudStatRow>> _stats;
    std::vector<Ref<CombatHudUnitBuffRow>> _buffs;
};
