#pragma once
#include "engine/base/Fields.h"

/// When a scene's camera sequence plays.
ENUM(CinematicBattleSequenceType, Intro, Victory, Defeat, Encounter)
