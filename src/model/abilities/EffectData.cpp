/*
 * Lists the fields of effects and of their projectile and hazard lists, and reports what an effect
 * needs loaded. Its own visual effect goes into the asset set, while the data it refers to is
 * handed on as children.
 */
#include "model/abilities/EffectData.h"
#include "model/data/PreloadableUtility.h"

FIELDS(ProjectileDataList, ListBehavior, list)
FIELDS(HazardDataList, ListBehavior, list)
FIELDS(EffectData, _effectType, _targetApplyFx, _statType, _calculationType, _critType, _targetType, _effectValue, _percentChance,
       _threatOverride, _spawnUnitList, _skipSpawnInMiddle, _allowOffNavMesh, _buffs, _tag, _projectiles, _projectileSpawnLocator,
       _projectileTargetType, _hazards, _unitForm, _eventParameter, _eventParameterValue, _tauntThreatSurplus,
       _moveToPositionLocator, _localOffset, _offsetType, _returnToInitialPositionAfterwards, _pushPullAnimationData,
       _chainAbility, _forceInterruptCurrentAction, _dashAnimationData, _returnAnimationData)

void EffectData::PopulateAssets(AssetSet& set) const {
    if (_targetApplyFx)
        PreloadableUtility::PopulateAsset(_targetApplyFx->_fx, set);
}

void EffectData::PopulateChildren(std::vector<const IPreloadable*>& list) const {
    // The effect's type isn't consulted: whatever is filled in gets reported, even if that type
    // doesn't read it. A new field that refers to preloadable data has to be added here too.
    _spawnUnitList.PopulateChildren(list);
    PreloadableUtility::PopulateChildren(_buffs.list, list);
    PreloadableUtility::PopulateChildren(_hazards.list, list);
    PreloadableUtility::PopulateChildren(_projectiles.list, list);
    PreloadableUtility::PopulateChild(_chainAbility, list);
    PreloadableUtility::PopulateChild(_dashAnimationData, list);
    PreloadableUtility::PopulateChild(_returnAnimationData, list);
    PreloadableUtility::PopulateChild(_pushPullAnimationData, list);
}
