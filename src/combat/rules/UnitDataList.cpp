#include "combat/rules/UnitDataList.h"
#include "model/PreloadableUtility.h"
#include "model/StaticData.h"

FIELDS(UnitWrapperData, _unit, _level, _tier, _equipmentTier, _abilityUpgradeLevel, _scale, _playerControlled, _skin, _lootBox, _affiliation,
       _rotation, _buffs)
FIELDS(UnitDataList, ListBehaviour, _unitList)

// The content of the unit and the skin themselves, not of what they depend on.
void UnitWrapperData::PopulateAssets(AssetSet& set) const {
    for (const StaticDataReference* record : {static_cast<const StaticDataReference*>(&_unit), static_cast<const StaticDataReference*>(&_skin)})
        if (auto* preloadable = dynamic_cast<const IPreloadable*>(record->Data()))
            preloadable->PopulateAssets(set);
}

void UnitWrapperData::PopulateChildren(std::vector<const IPreloadable*>& list) const {
    if (auto* unit = dynamic_cast<const IPreloadable*>(_unit.StaticDataReference::Data()))
        unit->PopulateChildren(list);
    PreloadableUtility::PopulateChildren(_buffs, list);
}

void UnitDataList::PopulateChildren(std::vector<const IPreloadable*>& list) const { PreloadableUtility::PopulateChildren(_unitList, list); }
