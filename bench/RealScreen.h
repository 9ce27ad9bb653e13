#pragma once
#include "tests/content/GameRecords.h"

class AccountManager;
class Panel;

/// What benchmarks of a real screen begin with: the game's look, its catalogue, and a player who has come far.
struct RealScreen {
    RealScreen();
    /// The player's heroes again and again under new ids and at all levels, until there are 150.
    void JoinUpTo150();
    /// Panels that were never open, after some seconds at home.
    static void Make(std::vector<std::string> panels, const Action& makeAhead);
    /// Pictures and letters stay ready, as the game has them before a player gets here.
    static void End(Panel& panel);

    GameRecords Catalogue;
    AccountManager* Accounts;
};
