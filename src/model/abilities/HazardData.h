#pragma once
#include "model/abilities/EffectData.h"
#include "model/data/StaticData.h"

/// An area of the battlefield that acts on the units in it.
struct HazardData : StaticData, IPreloadable {
    RECORD(HazardData, StaticData)
    AssetReference _visualAsset;
    TargetAffiliation _hazardFilter = TargetAffiliation::Ally;
    int _maxTargets = 0;  // 0 and less are no limit
    float _radius = 0;
    float _duration = 0;
    bool _infiniteDuration = false;
    float _tickRate = 0;
    std::vector<EffectData> _tickEffects;
    std::vector<EffectData> _startEffects;
    std::vector<EffectData> _endEffects;
    std::vector<EffectData> _exitEffects;
    std::vector<EffectData> _enterEffects;
    std::string _parameterName;
    bool _isTargetable = false;
    bool _syncParticlesToDuration = false;
    bool _persistOnSourceDeath = false;
    std::vector<std::string> _tags;

    float GetRadius(float sourceScale) const { return _radius * sourceScale; }

    void PopulateAssets(AssetSet& set) const override;
    void PopulateChildren(std::vector<const IPreloadable*>& list) const override;
};
