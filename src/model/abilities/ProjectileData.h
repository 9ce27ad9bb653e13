#pragma once
#include "model/abilities/AbilityData.h"

ENUM(ProjectileTickType, None, OverTime, OverDistance)

/// Something that flies and delivers its payloads where it arrives.
struct ProjectileData : StaticData, IPreloadable {
    RECORD(ProjectileData, StaticData)
    AssetReference _visualAsset;
    std::unique_ptr<CastFXLocatorPair> _hitFX;
    float _speed = 0;
    bool _usePositionalCurves = false;
    Curve _xPositionalCurve;
    Curve _yPositionalCurve;
    float _xMultiplier = 0;
    float _yMultiplier = 0;
    Curve _speedCurve = Curve::Constant(1);
    bool _overrideScale = false;
    float _scale = 1;
    float _destroyDelaySeconds = 0;
    bool _rotateToTarget = false;
    bool _trackTarget = true;
    Vec3 _targetPositionOffset{0};
    PositionOffsetType _offsetType = PositionOffsetType::Additive;
    bool _aimForCenterOfMass = false;
    bool _aimAtGround = false;
    ProjectileTickType _tickType = ProjectileTickType::None;
    float _tickRate = 0;  // seconds or distance, by the type
    bool _tickOnSpawn = false;
    std::vector<AbilityPayload> _payloads;
    std::vector<AbilityPayload> _tickPayloads;

    void PopulateAssets(AssetSet& set) const override;
    void PopulateChildren(std::vector<const IPreloadable*>& list) const override;
};
