/*
 * Declares the list of buffs on offer and its part in preloading, which is split between child
 * records and sprites.
 */
#pragma once
#include "model/battle/BattleBuff.h"
#include "model/data/IPreloadable.h"
#include "model/data/StaticData.h"

/// Buffs of which a battle offers some.
struct BattleBuffRandomizerData : StaticData, IPreloadable, ISpritePreloadable {
    RECORD(BattleBuffRandomizerData, StaticData)
    std::vector<BattleBuff> _battleBuffsList;
    int _numberOfBuffChoices = 0;  // nothing reads it

    // Empty because the buffs are reached as children and their images as sprites.
    void PopulateAssets(AssetSet&) const override {}
    void PopulateChildren(std::vector<const IPreloadable*>& list) const override;
    void PopulateSpriteAssets(AssetSet& set) const override;
    std::string_view GetPreferedSpriteSheet(const AssetReference& assetReference) const override;
};
