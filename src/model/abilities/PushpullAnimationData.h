#pragma once
#include "model/data/IPreloadable.h"
#include "model/data/StaticData.h"

/// How a unit is knocked away from something, or pulled to it.
struct PushpullAnimationData : StaticData, IPreloadable {
    RECORD(PushpullAnimationData, StaticData)
    float _distance = 0;                       // negative pulls
    float _stopRadius = 0;                     // a pull ends so far from the source's middle
    float _speed = 0;                          // metres a second, times _moveCurve
    Curve _moveCurve;                          // by how far it has come; must not begin at 0
    float _endTimeDelaySeconds = 0;            // is still helpless after
    bool _useWorldSpacePushDirection = false;  // by _pushDirection, wherever the source is
    Vec3 _pushDirection{0};

    void PopulateAssets(AssetSet&) const override {}
    void PopulateChildren(std::vector<const IPreloadable*>&) const override {}
};
