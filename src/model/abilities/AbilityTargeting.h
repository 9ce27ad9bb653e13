#pragma once
#include "model/abilities/EffectData.h"

ENUM_IN("QLV.Units", TargetingType, Unset, GroundPosFromSelf, GroundPosFromMapLocator, GroundPosWorldSpace, RandomTargetsInFilter,
        NearestTargetsInFilter, AllTargetsInFilter, Self, GroundPosFromTarget)
ENUM_IN("QLV.Units", TargetingShape, Point, Cone, Rectangle)
ENUM_IN("QLV.Units", TellType, None, Default, Warning)

/// How a payload finds targets of its own. Its lengths are in metres, times the user's scale.
struct AbilityTargeting {
    RECORD(AbilityTargeting)
    float _abilityRange = 0;                           // a cone's radius, a rectangle's length, or how far units are looked for
    float _abilityStartDistance = 0;                   // a cone spares whoever is nearer
    TargetingType _targetType = TargetingType::Unset;  // GroundPos… hits all in its _shape, …InFilter those round the user
    TellType _tellRenderType = TellType::None;         // whether the area is marked before: Default is red, Warning yellow
    std::string _mapLocatorTag;                        // GroundPosFromMapLocator: of several places one is drawn
    TargetingShape _shape = TargetingShape::Point;  // a Point hits nobody: it is a place for a summons, a hazard or a projectile
    Vec3 _offset{0};  // metres; z leads to the target, or from it back to the user; for the other types the axes are the scene's
    bool _restrictToPlayableArea = false;  // GroundPosFromTarget and RandomRange: moves it to walkable ground
    PositionOffsetType _offsetType = PositionOffsetType::Additive;  // as for EffectData; only GroundPosFromTarget takes them all
    int _targetCount = 0;                              // RandomTargetsInFilter, NearestTargetsInFilter: 0 finds nobody
    bool _enforceMaxTargetCount = false;               // an area too hits only so many, drawn at random
    float _coneAngle = 90;                             // degrees; 360 is a circle
    float _forwardAngleOffset = 0;                     // degrees by which the area is turned clockwise
    float _width = 0;                                  // of a rectangle
    std::vector<TargetingFilter> _targetRequirements;  // all must pass; none at all: friend and foe, dead or alive

    float GetAbilityRange(float scale) const { return _abilityRange * scale; }
    float GetAbilityStartDistance(float scale) const { return _abilityStartDistance * scale; }
    float GetWidth(float scale) const { return _width * scale; }
};
