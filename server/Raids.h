#pragma once
#include "model/alliance/Alliance.h"

class GameServer;
struct AllianceRaidData;

// An alliance's raid, from its start to its prizes. Whoever asks for the alliance lets it go on.

/// The others have ten minutes to gather, if it `waits`. It is paid for already.
void ScheduleRaid(Alliance& alliance, const AllianceRaidData& difficulty, bool waits);
/// Its first nodes are open from now on, for as long as its record says.
void BeginRaid(Alliance& alliance);
/// Farmed, a raid ends as the best run did.
void FarmRaid(const GameServer& server, Alliance& alliance);
/// Begins it when its time has come, and ends it when that is over.
void GoOnWithRaid(GameServer& server, Alliance& alliance);
/// Prizes go out by mail, and the alliance remembers how far it came. Called off, it is a defeat.
void EndRaid(GameServer& server, Alliance& alliance, bool isCalledOff = false);
