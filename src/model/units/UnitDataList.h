#pragma once
#include "model/abilities/TargetingFilter.h"
#include "model/data/IPreloadable.h"
#include "model/data/ListBehaviour.h"

ENUM(UnitWrapperRotationType, Default, TowardsTarget, MatchCaster)

/// A unit that is put into a battle: which, how strong, and on whose side.
struct UnitWrapperData : IPreloadable {
    RECORD(UnitWrapperData)
    UnitDataReference _unit;
    int _level = 1;  // in an encounter on top of the battle's; a summoned unit has its summoner's
    int _tier = 1;   // of heroes only, as the next two
    int _equipmentTier = 1;
    int _abilityUpgradeLevel = 0;
    float _scale = 1;                                          // times its record's; 0 and less count as 1
    bool _playerControlled = false;                            // in an encounter: if one is, all of the action are
    SkinDataReference _skin;                                   // of heroes
    LootBoxDataReference _lootBox;                             // what it drops when it dies
    TargetAffiliation _affiliation = TargetAffiliation::Ally;  // of a summoned unit: if one is on the player's side, all are
    UnitWrapperRotationType _rotation = UnitWrapperRotationType::Default;  // of a summoned unit
    std::vector<BuffDataReference> _buffs;                                 // from its first moment on

    UnitWrapperData(UnitData* unit, int level, float scale, const std::vector<BuffData*>& buffs);
    UnitWrapperData(UnitData* unit, int level, int tier, int equipmentTier, int abilityUpgradeLevel,
                    const std::vector<BuffData*>& buffs, LootBoxData* lootBox, float scale, SkinData* skin);

    void PopulateAssets(AssetSet& set) const override;
    void PopulateChildren(std::vector<const IPreloadable*>& list) const override;
};

struct UnitDataList : IPreloadable {
    RECORD(UnitDataList)
    ::ListBehaviour ListBehaviour = ::ListBehaviour::Default;  // nothing reads it
    std::vector<UnitWrapperData> _unitList;

    /// The kind of each entry, nothing for one without.
    std::vector<UnitData*> AsUnitDataList() const;

    void PopulateAssets(AssetSet&) const override {}
    void PopulateChildren(std::vector<const IPreloadable*>& list) const override;
};
