#pragma once
#include "server/LocalBackend.h"
#include <functional>

struct UserAccount;

/// The whole client at home with an advanced account, and servers of its own in the same process. It fills the device's data
/// folder.
class AdvancedGame {
public:
    /// The seed fixes battles and loot.
    explicit AdvancedGame(int seed);
    ~AdvancedGame();

    /// As a new process would. Throws if the player doesn't get home.
    void Launch();
    /// On the server; then the game starts anew.
    void Change(const std::function<void(UserAccount&)>& change);
    /// As the server has it.
    std::string StoredAccount() const;

private:
    const std::string _accounts;

public:
    LocalBackend Servers;
};
