#pragma once
#include "engine/base/Fields.h"

/// What may start a conversation.
ENUM(DialogEvent, None, CombatSpawn, CombatDeath, CombatRoomClear, CombatVictory, HomeScreen, RecruitPurchase, CombatRestRoom)
