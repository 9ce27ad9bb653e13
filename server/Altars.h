#pragma once
#include "model/alliance/Alliance.h"

class GameServer;

// The altars in an alliance's hall. Whoever asks for the alliance brings them up to now.

/// As many are open as its level allows, and those whom nobody plays have given their share.
void GoOnWithAltars(GameServer& server, Alliance& alliance);
/// What is beyond a level goes on to the next. At the highest one it stays.
void FeedAltar(AllianceStatue& altar, int xp, int highestLevel);
