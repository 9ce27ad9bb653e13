#pragma once
#include "engine/base/Fields.h"

/// The mode that a battle belongs to, worked out from where it is listed.
ENUM(BattleType, Campaign = 1, WeaponDungeon, DailyDungeon, FirstTime, CloneTower, Challenge, AllianceRaid, Event, FtueBattle,
     PvPArena, NoneSpecified = 99)
ENUM(BattleFormatType, Raid, Dungeon)
