#pragma once
#include "model/battle/BattleData.h"
#include "model/data/StaticData.h"

/// The arena: its battles and tactics, and what abilities cost there. There is one.
struct PvPGlobalsData : StaticData {
    RECORD(PvPGlobalsData, StaticData)
    LeaderboardDataReference _pvpLeaderboard;
    int _matchmakingCooldown = 0;
    BattleDataList _pvpBattles;
    int _matchmakingMaxRankDisparity = 20;
    int _matchMakingTotalMatches = 3;
    int _matchMakingMaxMatchesAboveRank = 2;
    EnergyDataReference _pvpArenaEnergy;                // as many fights as are left
    std::vector<TacticsDataReference> _tacticsOptions;  // the first unless the player picks another
    int _maxSquadManaPool = 0;
    int _startingSquadMana = 0;
    float _squadManaRegenPerSecond = 0;
    float _overrideLeaderAbilityCooldown = 0;  // below 0: the ability's own
    float _overrideLeaderAbilityStartingCooldown = 0;
    int _onSkillActivateManaDeltaModifier = 0;       // added to the price of the ability used
    int _onOtherSkillActivateManaDeltaModifier = 0;  // and of all others in the squad
    int _minSkillManaCost = 0;
    int _maxSkillManaCost = 0;
    int _minSkillManaCostDelta = 0;  // from the ability's own price
    int _maxSkillManaCostDelta = 0;  // 0: as far as it goes
    int _minBannersOnLoss = 0;
};
