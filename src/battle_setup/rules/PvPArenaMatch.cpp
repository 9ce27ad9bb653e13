#include "battle_setup/rules/PvPArenaMatch.h"
#include "net/rules/BattleResult.h"

FIELDS(PvPArenaMatch, BattleResult, OpponentId, OpponentRank)
