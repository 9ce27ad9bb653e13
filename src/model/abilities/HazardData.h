#pragma once
#include "model/abilities/EffectData.h"
#include "model/data/StaticData.h"

/// An area of the battlefield that acts on the units in it.
struct HazardData : StaticData, IPreloadable {
    RECORD(HazardData, StaticData)
    AssetReference _visualAsset;                                // 1 m across
    TargetAffiliation _hazardFilter = TargetAffiliation::Ally;  // whom it acts on
    int _maxTargets = 0;                                        // 0 and less are no limit
    float _radius = 0;                                          // metres, times its source's scale
    float _duration = 0;                                        // seconds
    bool _infiniteDuration = false;                             // until the battle ends, or somebody ends it
    float _tickRate = 0;                                        // seconds; who comes and goes is noticed only then
    std::vector<EffectData> _tickEffects;   // a Summon or EventParameter here or among exits and enters comes with each tick
    std::vector<EffectData> _startEffects;  // on those who are inside when it begins
    std::vector<EffectData> _endEffects;    // on those who are inside when it ends
    std::vector<EffectData> _exitEffects;   // also on all when it ends
    std::vector<EffectData> _enterEffects;  // also on all when it begins
    std::string _parameterName;             // of the encounter: how many are inside
    bool _isTargetable = false;             // the player can send his squad there
    bool _syncParticlesToDuration = false;  // its particles last as long as it does
    bool _persistOnSourceDeath = false;     // Aura: stays with its bearer's body
    std::vector<std::string> _tags;         // by which EncounterParameterEndHazards finds it

    float GetRadius(float sourceScale) const { return _radius * sourceScale; }

    void PopulateAssets(AssetSet& set) const override;
    void PopulateChildren(std::vector<const IPreloadable*>& list) const override;
};
