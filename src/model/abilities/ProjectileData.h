#pragma once
#include "model/abilities/AbilityData.h"

ENUM(ProjectileTickType, None, OverTime, OverDistance)

/// Something that flies and delivers its payloads where it arrives.
struct ProjectileData : StaticData, IPreloadable {
    RECORD(ProjectileData, StaticData)
    AssetReference _visualAsset;
    std::unique_ptr<CastFXLocatorPair> _hitFX;  // where it ends
    float _speed = 0;                           // metres a second, times _speedCurve
    bool _usePositionalCurves = false;          // bends its way by the following, by how far it has come
    Curve _xPositionalCurve;                    // to the left
    Curve _yPositionalCurve;                    // upwards
    float _xMultiplier = 0;                     // metres
    float _yMultiplier = 0;                     // metres
    Curve _speedCurve = Curve::Constant(1);
    bool _overrideScale = false;  // else its source's scale counts, for its size and for its areas
    float _scale = 1;
    float _destroyDelaySeconds = 0;  // is still seen after its end
    bool _rotateToTarget = false;    // points ahead
    bool _trackTarget = true;        // follows its target; even one that has moved away is hit, except by areas
    Vec3 _targetPositionOffset{0};   // from where it would hit
    PositionOffsetType _offsetType = PositionOffsetType::Additive;  // only Additive and Multiplicative
    bool _aimForCenterOfMass = false;                               // else it hits where the body is nearest
    bool _aimAtGround = false;
    ProjectileTickType _tickType = ProjectileTickType::None;
    float _tickRate = 0;                    // seconds or distance, by the type
    bool _tickOnSpawn = false;              // also where it begins
    std::vector<AbilityPayload> _payloads;  // where it ends, if only at a wall
    std::vector<AbilityPayload> _tickPayloads;

    void PopulateAssets(AssetSet& set) const override;
    void PopulateChildren(std::vector<const IPreloadable*>& list) const override;
};
