#pragma once
#include "combat/rules/TargetingFilter.h"
#include "model/IPreloadable.h"
#include "model/ListBehaviour.h"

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
    TargetAffiliation _affiliation = TargetAffiliation::Ally;       // of a summoned unit, seen from its summoner
    UnitWrapperRotationType _rotation = UnitWrapperRotationType::Default;
    std::vector<BuffDataReference> _buffs;

    void PopulateAssets(AssetSet& set) const override;
    void PopulateChildren(std::vector<const IPreloadable*>& list) const override;
};

struct UnitDataList : IPreloadable {
    RECORD(UnitDataList)
    ::ListBehaviour ListBehaviour = ::ListBehaviour::Default;
    std::vector<UnitWrapperData> _unitList;

    void PopulateAssets(AssetSet&) const override {}
    void PopulateChildren(std::vector<const IPreloadable*>& list) const override;
};
