/*
 * Registers the fields of an arena opponent, including the battle he is shown with.
 */
#include "model/pvp/PvPArenaMatch.h"
#include "model/net/BattleResult.h"

FIELDS(PvPArenaMatch, BattleResult, OpponentId, OpponentRank)
