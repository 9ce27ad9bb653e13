/*
 * Builds the entries that put units into a battle, and passes on what these need for preloading.
 * An entry adds the assets of its unit and skin itself, while the unit's dependencies and the
 * entry's buffs go into the list of children. A UnitDataList has no assets of its own and just
 * hands on its entries.
 */
#include "model/units/UnitDataList.h"
#include "model/data/PreloadableUtility.h"

FIELDS(UnitWrapperData, _unit, _level, _tier, _equipmentTier, _abilityUpgradeLevel, _scale, _playerControlled, _skin, _lootBox,
       _affiliation, _rotation, _buffs)
FIELDS(UnitDataList, ListBehaviour, _unitList)

UnitWrapperData::UnitWrapperData(UnitData* unit, int level, float scale, const std::vector<BuffData*>& buffs)
    : UnitWrapperData() {
    _unit = unit;
    _level = level;
    _scale = scale;
    _buffs.assign(buffs.begin(), buffs.end());
}

// Leaves the common part to the shorter constructor. Neither of them sets _playerControlled,
// _affiliation or _rotation, which keep their defaults until the caller changes them.
UnitWrapperData::UnitWrapperData(UnitData* unit, int level, int tier, int equipmentTier, int abilityUpgradeLevel,
                                 const std::vector<BuffData*>& buffs, LootBoxData* lootBox, float scale, SkinData* skin)
    : UnitWrapperData(unit, level, scale, buffs) {
    _tier = tier;
    _equipmentTier = equipmentTier;
    _abilityUpgradeLevel = abilityUpgradeLevel;
    _lootBox = lootBox;
    _skin = skin;
}

// The content of the unit and the skin themselves, not of what they depend on.
void UnitWrapperData::PopulateAssets(AssetSet& set) const {
    // Either may be null: an entry can lack a skin or a unit.
    for (auto* preloadable : {PreloadableUtility::PreloadableOf(_unit), PreloadableUtility::PreloadableOf(_skin)})
        if (preloadable)
            preloadable->PopulateAssets(set);
}

void UnitWrapperData::PopulateChildren(std::vector<const IPreloadable*>& list) const {
    // Asks the unit for its children instead of listing the unit, whose assets PopulateAssets has
    // already added.
    if (auto* unit = PreloadableUtility::PreloadableOf(_unit))
        unit->PopulateChildren(list);
    PreloadableUtility::PopulateChildren(_buffs, list);
}

std::vector<UnitData*> UnitDataList::AsUnitDataList() const {
    std::vector<UnitData*> units;
    // Entries without a unit and duplicates stay in, so that an index means the same in both
    // lists.
    for (auto& entry : _unitList)
        units.push_back(entry._unit);
    return units;
}

void UnitDataList::PopulateChildren(std::vector<const IPreloadable*>& list) const {
    PreloadableUtility::PopulateChildren(_unitList, list);
}
