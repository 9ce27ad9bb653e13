/*
 * Declares the record of a challenge: its battles, the weekdays on which it opens and how it is
 * shown.
 */
#pragma once
#include "model/data/IPreloadable.h"
#include "model/data/StaticData.h"
#include "model/data/StaticDataReference.h"
#include "model/time/DayOfWeek.h"

ENUM(ChallengeDataUIType, StarBased, HighscoreBased)

/// A series of battles that is open on some days of the week.
struct ChallengeData : StaticData, ISpritePreloadable {
    RECORD(ChallengeData, StaticData)
    std::string _name;
    std::string _description;
    AssetReference _backgroundAsset;
    // In order of play: a battle unlocks once those before it are complete. The first one's cost
    // sets the attempts.
    std::vector<BattleDataReference> _battles;
    bool _disallowFarm = false;
    ChallengeDataUIType _uiStyle = ChallengeDataUIType::StarBased;
    // If empty, the challenge is never open.
    std::vector<DayOfWeek> _scheduledDays;

    void PopulateSpriteAssets(AssetSet& set) const override;
    std::string_view GetPreferedSpriteSheet(const AssetReference& assetReference) const override;
};
