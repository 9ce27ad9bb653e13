#pragma once
#include "model/abilities/EffectData.h"

ENUM_IN("QLV.Units", TargetingType, Unset, GroundPosFromSelf, GroundPosFromMapLocator, GroundPosWorldSpace, RandomTargetsInFilter,
        NearestTargetsInFilter, AllTargetsInFilter, Self, GroundPosFromTarget)
ENUM_IN("QLV.Units", TargetingShape, Point, Cone, Rectangle)
ENUM_IN("QLV.Units", TellType, None, Default, Warning)

/// How a payload finds targets of its own.
struct AbilityTargeting {
    RECORD(AbilityTargeting)
    float _abilityRange = 0;
    float _abilityStartDistance = 0;
    TargetingType _targetType = TargetingType::Unset;
    TellType _tellRenderType = TellType::None;
    std::string _mapLocatorTag;
    TargetingShape _shape = TargetingShape::Point;
    Vec3 _offset{0};
    bool _restrictToPlayableArea = false;
    PositionOffsetType _offsetType = PositionOffsetType::Additive;
    int _targetCount = 0;
    bool _enforceMaxTargetCount = false;
    float _coneAngle = 90;
    float _forwardAngleOffset = 0;
    float _width = 0;
    std::vector<TargetingFilter> _targetRequirements;

    float GetAbilityRange(float scale) const { return _abilityRange * scale; }
    float GetAbilityStartDistance(float scale) const { return _abilityStartDistance * scale; }
    float GetWidth(float scale) const { return _width * scale; }
};
