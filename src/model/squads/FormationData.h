#pragma once
#include "model/abilities/BuffDataList.h"
#include "model/characters/ClassTypes.h"
#include "model/costs/CostData.h"
#include "model/data/IPreloadable.h"
#include "model/data/StaticData.h"

/// Who may fill one slot of a formation.
struct FormationRestriction {
    RECORD(FormationRestriction)
    ClassCategoryType _category = ClassCategoryType::Any;
    FactionDataReference _faction;
};

/// An arrangement of a squad that strengthens it.
struct FormationData : StaticData, IPreloadable, ISpritePreloadable {
    RECORD(FormationData, StaticData)
    AssetReference _iconAsset;
    std::string _name;
    std::string _description;
    bool _specialOnly = false;                                 // players can't choose it
    std::vector<FormationRestriction> _formationRestrictions;  // by slot
    std::vector<BuffDataList> _buffsPerLevel;                  // nobody raises it yet: only the first counts
    CostCollection _upgradeCosts;                              // nothing reads it

    void PopulateAssets(AssetSet&) const override {}
    void PopulateChildren(std::vector<const IPreloadable*>& list) const override;
    void PopulateSpriteAssets(AssetSet& set) const override;
    std::string_view GetPreferedSpriteSheet(const AssetReference& assetReference) const override;
};
