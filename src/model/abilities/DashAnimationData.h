#pragma once
#include "model/abilities/ProjectileData.h"

/// A leap or charge along a straight line.
struct DashAnimationData : StaticData, IPreloadable {
    RECORD(DashAnimationData, StaticData)
    float _dashTime = 0.1f;            // seconds, however far it is
    Curve _dashAnimation;              // share of the way by share of the time
    Curve _yPositionOffset;            // nothing reads it
    bool _useYPositionOffset = false;  // nothing reads it
    AssetReference _dashUnitFx;        // where it begins
    AssetReference _trailUnitFx;
    bool _useCharacterAnimation = false;  // instead of running
    bool _faccDirection = false;          // looks where it goes
    int _characterAnimationId = 0;        // "casting execute …" of content/world/rig.xml
    bool _requireLineOfSight = true;      // ends at a wall
    bool _ignoreNavMesh = false;          // a MoveTo… effect may lead off the walkable ground, if that is off
    ProjectileTickType _tickType = ProjectileTickType::None;
    float _tickRate = 0;                       // seconds or distance, by the type
    bool _tickOnSpawn = false;                 // also where it begins
    std::vector<AbilityPayload> _endPayloads;  // where it ends
    std::vector<AbilityPayload> _tickPayloads;
    bool _applyEndPayloadsAlongPreviousPath = false;  // a MoveToAimingTarget among them leads to the first tick's place

    void PopulateAssets(AssetSet& set) const override;
    void PopulateChildren(std::vector<const IPreloadable*>&) const override {}
};
