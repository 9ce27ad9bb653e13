/*
 * Registers the fields of a leaderboard's definition and, for preloading, collects the icons of
 * its prize tiers and names the sprite sheet to prefer.
 */
#include "model/pvp/LeaderboardData.h"
#include "model/data/PreloadableUtility.h"

FIELDS(LeaderboardData, _name, _leaderboardCalculationType, _leaderboardTieBreakType, _rewardClaimType, _leaderboardSortType,
       _leaderboardScoreSetType, _leaderboardEntity, _cycleType, _rewardCycleType, _everyXDays, _startDate, _activityType,
       _maxScoresPerDay, _onlyAllowScoreOnVictory, _prizeTiers, _battle, _currencyEarned, _generateFakeEntries)

void LeaderboardData::PopulateSpriteAssets(AssetSet& set) const {
    for (const PrizeTierData& tier : _prizeTiers)
        PreloadableUtility::PopulateAsset(tier._iconAsset, set);
}

// The parameter has no name because the answer does not depend on it: whatever the asset, the
// crafting sheet is preferred.
std::string_view LeaderboardData::GetPreferedSpriteSheet(const AssetReference&) const {
    return PreloadableUtility::KEY_SPRITE_SHEET_CRAFTING;
}
