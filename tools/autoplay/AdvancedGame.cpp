#include "tools/autoplay/AdvancedGame.h"
#include "account/PlayerAccount.h"
#include "core/Client.h"
#include "engine/content/Content.h"
#include "engine/device/Device.h"
#include "server/GameServer.h"
#include "tests/content/AdvancedAccount.h"
#include "tests/net/UseServers.h"
#include "tests/server/TestServer.h"
#include "tools/autoplay/Player.h"

AdvancedGame::AdvancedGame(int seed)
    : _accounts(Device::DataFolder() + "/advanced.db")
    , Servers({.Built = Content::FolderBesideProgram(""),
               .AccountsFile = _accounts,
               .RealtimeKey = TEST_REALTIME_KEY,
               .Seed = seed}) {
    Servers.Start();
    Launch();
    GameServer(_accounts).Store(*AdvancedAccount(PlayerAccount().Id));
    Launch();
}

AdvancedGame::~AdvancedGame() {
    Client::Stop();
    unsetenv("GAME_SETTINGS");
}

void AdvancedGame::Launch() {
    Client::Stop();
    Device::Reset();
    Device::SetApp(Client::NAME, Client::VERSION);
    UseServers(Servers.Url());
    Client::Start();
    Player player;
    auto isThere = [&] {
        Player::SkipFirstBattles();
        return Player::IsAtHome() || (player.Act(), false);
    };
    if (!RunFramesUntil(isThere, 0.1))
        throw std::runtime_error("The game doesn't start; " + Player::Sees());
}

void AdvancedGame::Change(const std::function<void(UserAccount&)>& change) {
    GameServer(_accounts).Change(PlayerAccount().Id, change);
    Launch();
}

std::string AdvancedGame::StoredAccount() const { return ToJson(*GameServer(_accounts).Find(PlayerAccount().Id)); }
