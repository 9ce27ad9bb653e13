#pragma once
#include "server/Alliances.h"

class Caller;
class GameServer;

/// The alliance of a player while one of his calls changes it. Whoever is in none, or has no say there, is refused.
class OwnAlliance {
public:
    OwnAlliance(GameServer& server, const Caller& player, AllianceRole least = AllianceRole::Member);

    /// Refuses who isn't in it. Who waits has to be asked for.
    Alliances::Member Find(const std::string& accountId, bool waits = false) const;
    void Pay(const std::string& currencyId, int amount);
    /// Keeps what was changed, and answers with it.
    std::shared_ptr<AllianceInfo> Keep();

    const Alliances::Member Me;
    Alliance& operator*() { return *_alliance; }
    Alliance* operator->() { return _alliance.get(); }

private:
    GameServer& _server;
    std::shared_ptr<Alliance> _alliance;
};
