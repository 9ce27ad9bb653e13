/*
 * Describes a pool of buffs and how many of them are offered, and takes part in preloading both
 * for general assets and for sprites.
 */
#pragma once
#include "model/BattleBuff.h"
#include "model/IPreloadable.h"
#include "model/StaticData.h"

/// Buffs of which a battle offers some.
struct BattleBuffRandomizerData : StaticData, IPreloadable, ISpritePreloadable {
    RECORD(BattleBuffRandomizerData, StaticData)
    std::vector<BattleBuff> _battleBuffsList;
    int _numberOfBuffChoices = 0;

    // Adds no assets of its own to the set.
    void PopulateAssets(AssetSet&) const override {}
    void PopulateChildren(std::vector<const IPreloadable*>& list) const override;
    void PopulateSpriteAssets(AssetSet& set) const override;
    std::string_view GetPreferedSpriteSheet(const AssetReference& assetReference) const override;
};
