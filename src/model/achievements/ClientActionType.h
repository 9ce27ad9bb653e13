#pragma once
#include "engine/base/Fields.h"

/// What a player did outside the game that is rewarded in it.
ENUM(ClientActionType, VisitDiscord, VisitForums)
