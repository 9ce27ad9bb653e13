#pragma once
#include "account/PlayerAccount.h"
#include "model/account/UserAccount.h"
#include "server/LocalBackend.h"
#include <functional>

/// The whole client at home with an advanced account, and servers of its own in the same process. It fills the device's data
/// folder.
class AdvancedGame {
public:
    /// The seed fixes battles and loot. In company there are neighbours and post, and he leads an alliance that is on a raid.
    explicit AdvancedGame(int seed, bool inCompany = false);
    ~AdvancedGame();

    /// Whoever has signed in since.
    void Advance();
    bool IsAdvanced() const { return PlayerAccount().Id == _player; }
    /// As a new process would. Throws if the player doesn't get home.
    void Launch();
    /// On the server; then the game starts anew.
    void Change(const std::function<void(UserAccount&)>& change);
    /// To his alliance, enough for any raid.
    void GiveHorns();
    /// As the server has it.
    std::string StoredAccount() const;

private:
    const int _seed;
    const bool _inCompany;
    const std::string _accounts;
    std::string _player;

public:
    LocalBackend Servers;
};
