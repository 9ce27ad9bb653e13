#pragma once
#include <string>

class GameServer;

/// While it lives, the rules go by the clock that a developer has shifted for this account. Tokens and other players never do.
class AccountClock {
public:
    AccountClock(GameServer& server, const std::string& accountId);
    AccountClock(const AccountClock&) = delete;
    ~AccountClock();

private:
    double _offsetBefore;
};
