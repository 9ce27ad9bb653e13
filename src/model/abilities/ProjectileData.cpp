/*
 * Lists a projectile's fields, marks those that are not in JSON, and reports what has to be loaded
 * for it: its own visuals as assets, the payloads of its end and of its ticks as children.
 */
#include "model/abilities/ProjectileData.h"
#include "model/data/PreloadableUtility.h"

FIELDS(ProjectileData, _visualAsset, _hitFX, _speed, _usePositionalCurves, _xPositionalCurve, _yPositionalCurve, _xMultiplier,
       _yMultiplier, _speedCurve, _overrideScale, _scale, _destroyDelaySeconds, _rotateToTarget, _trackTarget,
       _targetPositionOffset, _offsetType, _aimForCenterOfMass, _aimAtGround, _tickType, _tickRate, _tickOnSpawn, _payloads,
       _tickPayloads)
NOT_IN_JSON(ProjectileData, _hitFX, _destroyDelaySeconds, _rotateToTarget, _trackTarget, _targetPositionOffset, _offsetType,
            _aimForCenterOfMass, _aimAtGround)

void ProjectileData::PopulateAssets(AssetSet& set) const {
    PreloadableUtility::PopulateAsset(_visualAsset, set);
    // The hit effect is held by pointer and may be null, so it has to be tested before its asset
    // is read.
    if (_hitFX)
        PreloadableUtility::PopulateAsset(_hitFX->_fx, set);
}

void ProjectileData::PopulateChildren(std::vector<const IPreloadable*>& list) const {
    PreloadableUtility::PopulateChildren(_payloads, list);
    PreloadableUtility::PopulateChildren(_tickPayloads, list);
}
