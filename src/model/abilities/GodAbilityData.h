#pragma once
#include "model/abilities/IActiveAbility.h"
#include "model/data/IPreloadable.h"
#include "model/data/StaticData.h"

ENUM_IN("QLV.Units", UsageRestrictionType, Infinite, EncounterParameter)

/// An ability of a battle's director, which the whole squad has.
struct GodAbilityData : StaticData, IActiveAbility, IPreloadable {
    RECORD(GodAbilityData, StaticData)
    ActiveAbilityAimType _aimType = ActiveAbilityAimType::FixedSelf;  // how the player aims it
    TargetAffiliation _primaryTargetType = TargetAffiliation::Ally;
    AbilityDataReference _ability;
    std::string _defaultAbilityLevelDescription;                             // nothing reads it
    UsageRestrictionType _usageRestiction = UsageRestrictionType::Infinite;  // EncounterParameter: as often as that allows
    std::string _usagesTrackingEncounterParamenter;                          // each use lowers it by one, down to none

    ActiveAbilityAimType AimType() const override { return _aimType; }
    TargetAffiliation PrimaryTargetType() const override { return _primaryTargetType; }
    int SquadManaPoolCost() const override { return 0; }
    void PopulateAssets(AssetSet&) const override {}
    void PopulateChildren(std::vector<const IPreloadable*>& list) const override;
};
