/*
 * Lists the fields of a raid difficulty and its prize tiers, and names the pictures to preload
 * with the sheet they belong to.
 */
#include "model/alliance/AllianceRaidData.h"
#include "model/data/PreloadableUtility.h"

FIELDS(AllianceRaidPrizeTierData, _iconAsset, _minNodes, _maxNodes, _featuredLoot, _color, _useShineyColor, _prizeTiers)
FIELDS(AllianceRaidData, _name, _description, _backgroundAsset, _recommendedLevel, _recommendedGear, _recommendedTier, _isLocked,
       _cost, _maxStarsPerRaidNodeRanking, _starterNodes, _winNode, _raidNodePrizeTiers, _lossLoot,
       _allianceLossCompensationCurrency, _allianceLossCompensationAmount, _lossLootColor, _lossLootIconAsset,
       _raidSimmingRequiredWinCount, _raidDuration, _mapPrefab)
IN_JSON(AllianceRaidData, _lossLootColor)
FIELDS(AllianceRaidDataList, list)

void AllianceRaidData::PopulateSpriteAssets(AssetSet& set) const {
    PreloadableUtility::PopulateAsset(_backgroundAsset, set);
    PreloadableUtility::PopulateAsset(_lossLootIconAsset, set);
    // Icons sit on two levels: each tier has its own, and so has each prize for a member's rank
    // inside it. A new icon field must be added here too to be gathered.
    for (auto& tier : _raidNodePrizeTiers) {
        PreloadableUtility::PopulateAsset(tier._iconAsset, set);
        for (auto& prize : tier._prizeTiers)
            PreloadableUtility::PopulateAsset(prize._iconAsset, set);
    }
}

// The reference is ignored, as all of a raid's pictures share one sheet.
std::string_view AllianceRaidData::GetPreferedSpriteSheet(const AssetReference&) const {
    return PreloadableUtility::KEY_SPRITE_SHEET_HOME;
}
