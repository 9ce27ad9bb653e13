#pragma once
#include "model/time/DateTime.h"

class Caller;
class GameServer;

/// The same rooms for everybody until midnight, and the ladder of each day. Guilds that nobody plays go down, too, each at an
/// hour of its own.
class DailyDungeon {
public:
    explicit DailyDungeon(GameServer& server)
        : _server(server) {}

    /// Before anything is asked of its ladder.
    void CatchUp() const;
    /// The seed of today's rooms, in which this player begins a run.
    int Begin(const Caller& player) const;
    /// A run counts for the day on which it was begun, whenever it ends.
    DateTime DayOfRun(const Caller& player) const;

private:
    void SendGuilds(DateTime day) const;

    GameServer& _server;
};
