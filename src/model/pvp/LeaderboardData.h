/*
 * Defines the settings of a leaderboard: what is scored, how ties are broken, when cycles restart
 * and which ranks earn prizes. LeaderboardUtility reads them and does the calculating, so the
 * struct is plain data apart from its two preloading overrides. The board's cycle and the reward's
 * cycle are chosen separately but share one start date and one number of days.
 */
#pragma once
#include "model/data/IPreloadable.h"
#include "model/data/StaticData.h"
#include "model/loot/PrizeTierData.h"

ENUM(LeaderboardCalculationType, TotalClearedRooms, HighestDamage, RankJump, PvPBanners, CurrencyEarned)
ENUM(LeaderboardTieBreakType, BattleDuration, BattleStartDate)
ENUM(LeaderboardRewardClaimType, FinalRank, HighestRank)
ENUM(LeaderboardSortType, Descending, Ascending)
ENUM(LeaderboardScoreSetType, Set, Best, Increment)
ENUM(LeaderboardScoreEntity, User, Alliance)
ENUM(LeaderboardCycleType, Daily, Weekly, Monthly, NeverReset, EveryXDays)
ENUM(LeaderboardActivityType, Always, OnlyDuringEvent)

/// Who is ranked by what, how often it begins anew, and what a rank earns.
struct LeaderboardData : StaticData, ISpritePreloadable {
    RECORD(LeaderboardData, StaticData)
    std::string _name;
    LeaderboardCalculationType _leaderboardCalculationType = LeaderboardCalculationType::TotalClearedRooms;
    LeaderboardTieBreakType _leaderboardTieBreakType = LeaderboardTieBreakType::BattleDuration;
    // With HighestRank a reward goes by the best rank since the last claim, if the account has
    // one, and otherwise by the present rank.
    LeaderboardRewardClaimType _rewardClaimType = LeaderboardRewardClaimType::FinalRank;
    LeaderboardSortType _leaderboardSortType = LeaderboardSortType::Descending;
    LeaderboardScoreSetType _leaderboardScoreSetType = LeaderboardScoreSetType::Set;
    LeaderboardScoreEntity _leaderboardEntity = LeaderboardScoreEntity::User;
    LeaderboardCycleType _cycleType = LeaderboardCycleType::Daily;
    // Reward dates follow this, while the board's id and dates follow _cycleType, so a weekly
    // board can pay daily.
    LeaderboardCycleType _rewardCycleType = LeaderboardCycleType::Daily;
    // Read with EveryXDays; at 0 or below the cycle's start stays at _startDate.
    int _everyXDays = 0;
    double _startDate = 0;  // the first start with EveryXDays, the only one with NeverReset
    LeaderboardActivityType _activityType = LeaderboardActivityType::Always;
    int _maxScoresPerDay = 0;  // 0: as many as one likes
    bool _onlyAllowScoreOnVictory = false;
    std::vector<PrizeTierData> _prizeTiers;  // best first
    // GetLeaderboardsForBattle finds the board by this reference, and
    // GetLeaderboardsForCurrencyEarned by the next one.
    BattleDataReference _battle;
    CurrencyDataReference _currencyEarned;
    bool _generateFakeEntries = false;

    void PopulateSpriteAssets(AssetSet& set) const override;
    std::string_view GetPreferedSpriteSheet(const AssetReference& assetReference) const override;
};
