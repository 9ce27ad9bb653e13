#pragma once
#include "model/abilities/TargetingFilter.h"
#include "model/data/IPreloadable.h"
#include "model/data/ListBehaviour.h"

ENUM(UnitWrapperRotationType, Default, TowardsTarget, MatchCaster)

/// A unit that is put into a battle: which, how strong, and on whose side.
struct UnitWrapperData : IPreloadable {
    RECORD(UnitWrapperData)
    UnitDataReference _unit;
    int _level = 1;
    int _tier = 1;
    int _equipmentTier = 1;
    int _abilityUpgradeLevel = 0;
    float _scale = 1;
    bool _playerControlled = false;
    SkinDataReference _skin;
    LootBoxDataReference _lootBox;
    TargetAffiliation _affiliation = TargetAffiliation::Ally;  // of a summoned unit, seen from its summoner
    UnitWrapperRotationType _rotation = UnitWrapperRotationType::Default;
    std::vector<BuffDataReference> _buffs;

    UnitWrapperData(UnitData* unit, int level, float scale, const std::vector<BuffData*>& buffs);
    UnitWrapperData(UnitData* unit, int level, int tier, int equipmentTier, int abilityUpgradeLevel,
                    const std::vector<BuffData*>& buffs, LootBoxData* lootBox, float scale, SkinData* skin);

    void PopulateAssets(AssetSet& set) const override;
    void PopulateChildren(std::vector<const IPreloadable*>& list) const override;
};

struct UnitDataList : IPreloadable {
    RECORD(UnitDataList)
    ::ListBehaviour ListBehaviour = ::ListBehaviour::Default;
    std::vector<UnitWrapperData> _unitList;

    /// The kind of each entry, nothing for one without.
    std::vector<UnitData*> AsUnitDataList() const;

    void PopulateAssets(AssetSet&) const override {}
    void PopulateChildren(std::vector<const IPreloadable*>& list) const override;
};
