#pragma once
#include "model/account/UserAccount.h"
#include "model/data/CommonServiceProvider.h"
#include "model/data/StaticDataManager.h"

/// The game's own catalogue, from content/records. While it lives, the client's code and the rules find it as a service.
/// Make it a member of a fixture: with it all objects and services end.
class GameRecords {
public:
    GameRecords();
    ~GameRecords();
    GameRecords(const GameRecords&) = delete;

    template <class T> T* Get(std::string_view id) const { return _manager->Get<T>(id); }
    StaticDataManager* operator->() const { return _manager; }
    StaticDataManager& operator*() const { return *_manager; }

    /// As the game server makes it for a new player.
    std::shared_ptr<UserAccount> NewAccount(const std::string& id = "player") const;

private:
    StaticDataManager* _manager;
    IServiceProvider* _providerBefore = CommonServiceProvider::Provider;
};
