#pragma once
#include "model/abilities/ProjectileData.h"

/// A leap or charge along a straight line.
struct DashAnimationData : StaticData, IPreloadable {
    RECORD(DashAnimationData, StaticData)
    float _dashTime = 0.1f;
    Curve _dashAnimation;
    Curve _yPositionOffset;
    bool _useYPositionOffset = false;
    AssetReference _dashUnitFx;
    AssetReference _trailUnitFx;
    bool _useCharacterAnimation = false;
    bool _faccDirection = false;
    int _characterAnimationId = 0;
    bool _requireLineOfSight = true;
    bool _ignoreNavMesh = false;
    ProjectileTickType _tickType = ProjectileTickType::None;
    float _tickRate = 0;  // seconds or distance, by the type
    bool _tickOnSpawn = false;
    std::vector<AbilityPayload> _endPayloads;
    std::vector<AbilityPayload> _tickPayloads;
    bool _applyEndPayloadsAlongPreviousPath = false;

    void PopulateAssets(AssetSet& set) const override;
    void PopulateChildren(std::vector<const IPreloadable*>&) const override {}
};
