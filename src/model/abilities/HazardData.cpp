/*
 * Lists a hazard's fields and tells preloading what it needs: its own visual asset, and as
 * children whatever its five effect lists lead to.
 */
#include "model/abilities/HazardData.h"
#include "model/data/PreloadableUtility.h"

FIELDS(HazardData, _visualAsset, _hazardFilter, _maxTargets, _radius, _duration, _infiniteDuration, _tickRate, _tickEffects,
       _startEffects, _endEffects, _exitEffects, _enterEffects, _parameterName, _isTargetable, _syncParticlesToDuration,
       _persistOnSourceDeath, _tags)

void HazardData::PopulateAssets(AssetSet& set) const { PreloadableUtility::PopulateAsset(_visualAsset, set); }

void HazardData::PopulateChildren(std::vector<const IPreloadable*>& list) const {
    // Goes through pointers, so the vectors are read in place instead of being copied into the
    // braced list.
    for (auto* effects : {&_tickEffects, &_startEffects, &_endEffects, &_enterEffects, &_exitEffects})
        PreloadableUtility::PopulateChildren(*effects, list);
}
