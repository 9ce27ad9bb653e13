#pragma once
#include "model/battle/DialogEvent.h"
#include "model/battle/EncounterData.h"
#include "model/campaign/WorldData.h"

/// The room's marker on the progress bar.
ENUM(DungeonSectionRoomType, None, Boss, Heal, Chest)

/// A room from which dungeons are put together.
struct DungeonSectionData : StaticData, IPreloadable {
    RECORD(DungeonSectionData, StaticData)
    AssetReference _dungeonSection;           // its template
    bool _ignoreRandomWeaponDungeon = false;  // never drawn into a generated dungeon
    DialogEvent _triggerDialogOnEncounterStart = DialogEvent::None;
    DialogEvent _triggerDialogOnEncounterEnd = DialogEvent::CombatRoomClear;  // may be heard, not always
    DungeonSectionRoomType _roomType = DungeonSectionRoomType::None;
    EncounterData _encounter;

    void PopulateAssets(AssetSet& set) const override;
    void PopulateChildren(std::vector<const IPreloadable*>& list) const override;
};

/// One room as it looks in each world.
struct DungeonSectionTileSetData : StaticData {
    RECORD(DungeonSectionTileSetData, StaticData)
    AssetReference _basePrefab;  // nothing reads it
    WorldDataReferenceAssetReferenceDictionary _sectionPerWorld;
};
