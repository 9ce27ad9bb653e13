/*
 * Reports what must be loaded for the units put into a battle. An entry adds the assets of its
 * unit and skin and passes on the children of its unit and buffs, while the list only leads to its
 * entries.
 */
#include "combat/rules/UnitDataList.h"
#include "model/PreloadableUtility.h"

FIELDS(UnitWrapperData, _unit, _level, _tier, _equipmentTier, _abilityUpgradeLevel, _scale, _playerControlled, _skin, _lootBox,
       _affiliation, _rotation, _buffs)
FIELDS(UnitDataList, ListBehaviour, _unitList)

// The content of the unit and the skin themselves, not of what they depend on.
void UnitWrapperData::PopulateAssets(AssetSet& set) const {
    // Either may yield null, which is skipped.
    for (auto* preloadable : {PreloadableUtility::PreloadableOf(_unit), PreloadableUtility::PreloadableOf(_skin)})
        if (preloadable)
            preloadable->PopulateAssets(set);
}

void UnitWrapperData::PopulateChildren(std::vector<const IPreloadable*>& list) const {
    if (auto* unit = PreloadableUtility::PreloadableOf(_unit))
        unit->PopulateChildren(list);
    PreloadableUtility::PopulateChildren(_buffs, list);
}

void UnitDataList::PopulateChildren(std::vector<const IPreloadable*>& list) const {
    PreloadableUtility::PopulateChildren(_unitList, list);
}
