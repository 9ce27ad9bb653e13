/*
 * Registers the room records and gives the preloader a room's template and, as a child, its
 * encounter.
 */
#include "model/battle/DungeonSectionData.h"
#include "model/data/PreloadableUtility.h"

FIELDS(DungeonSectionData, _dungeonSection, _ignoreRandomWeaponDungeon, _triggerDialogOnEncounterStart,
       _triggerDialogOnEncounterEnd, _roomType, _encounter)
FIELDS(DungeonSectionTileSetData, _basePrefab, _sectionPerWorld)

void DungeonSectionData::PopulateAssets(AssetSet& set) const { PreloadableUtility::PopulateAsset(_dungeonSection, set); }

void DungeonSectionData::PopulateChildren(std::vector<const IPreloadable*>& list) const {
    // The encounter is part of this record, so the pointer lasts only as long as the record does.
    PreloadableUtility::PopulateChild(&_encounter, list);
}
