/*
 * Registers the arena's settings, from matchmaking to mana costs, so that they can be read as
 * static data; a new setting needs its name in this list too.
 */
#include "model/pvp/PvPGlobalsData.h"

FIELDS(PvPGlobalsData, _pvpLeaderboard, _matchmakingCooldown, _pvpBattles, _matchmakingMaxRankDisparity, _matchMakingTotalMatches,
       _matchMakingMaxMatchesAboveRank, _pvpArenaEnergy, _tacticsOptions, _maxSquadManaPool, _startingSquadMana,
       _squadManaRegenPerSecond, _overrideLeaderAbilityCooldown, _overrideLeaderAbilityStartingCooldown,
       _onSkillActivateManaDeltaModifier, _onOtherSkillActivateManaDeltaModifier, _minSkillManaCost, _maxSkillManaCost,
       _minSkillManaCostDelta, _maxSkillManaCostDelta, _minBannersOnLoss)
