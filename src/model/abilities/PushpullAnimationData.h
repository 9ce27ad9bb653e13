#pragma once
#include "model/data/IPreloadable.h"
#include "model/data/StaticData.h"

/// How a unit is knocked away from something, or pulled to it.
struct PushpullAnimationData : StaticData, IPreloadable {
    RECORD(PushpullAnimationData, StaticData)
    float _distance = 0;  // negative pulls
    float _stopRadius = 0;
    float _speed = 0;
    Curve _moveCurve;
    float _endTimeDelaySeconds = 0;
    bool _useWorldSpacePushDirection = false;
    Vec3 _pushDirection{0};

    void PopulateAssets(AssetSet&) const override {}
    void PopulateChildren(std::vector<const IPreloadable*>&) const override {}
};
