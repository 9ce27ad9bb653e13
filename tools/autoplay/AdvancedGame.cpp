/*
 * Runs the whole client against servers in the same process and gives the signed-in account a
 * late-game state. The first launch signs somebody in; his id is then used to write a prepared
 * account straight into the accounts file, and a second launch makes the client load it. Later
 * changes take the same way: a short-lived GameServer opened on that file stores them. The file is
 * what the running servers and these helpers share, so the client must start anew before it can be
 * relied on to show a changed account.
 */
#include "tools/autoplay/AdvancedGame.h"
#include "account/PlayerAccount.h"
#include "engine/content/Content.h"
#include "engine/device/Device.h"
#include "model/account/AccountBattleProgress.h"
#include "model/account/UserAccount.h"
#include "model/account/UserEnergyInfo.h"
#include "model/battle/BattleData.h"
#include "model/campaign/CampaignData.h"
#include "model/campaign/WorldData.h"
#include "model/characters/Character.h"
#include "model/characters/ModData.h"
#include "model/costs/EnergyData.h"
#include "model/data/Records.h"
#include "model/globals/GlobalsData.h"
#include "server/AllianceLife.h"
#include "server/Caller.h"
#include "server/GameServer.h"
#include "server/Raids.h"
#include "server/Rewards.h"
#include "start/Client.h"
#include "tests/content/AdvancedAccount.h"
#include "tests/net/UseServers.h"
#include "tests/server/TestServer.h"
#include "tools/autoplay/Player.h"

static constexpr int HORNS = 3000, STONES_OF_A_KIND = 9, SHARDS = 80;

/// All campaigns and their worlds are open then, and the last battle of each campaign is still to be won.
static void WinAllBattlesButTheLast(UserAccount& account) {
    StringAccountBattleProgressDictionary& progress = account.AccountBattleProgress.Edit();
    for (const CampaignData* campaign : AllRecords<CampaignData>()) {
        for (const WorldData* world : campaign->_worlds)
            for (const BattleDataReference& battle : world->_battles) {
                AccountBattleProgress& best = progress[battle._guid];
                best.BattleId = battle._guid;
                best.Progress = BattleProgressState::Star3;
            }
        // The loops above gave three stars to this battle as well, so its entry is taken out
        // again. Each campaign needs at least one world, and its last world at least one battle,
        // or back() has nothing to return.
        progress.Remove(campaign->_worlds.back()->_battles.back()._guid);
    }
}

static void FoundAlliance(GameServer& server, const std::string& leader) {
    const std::string id = server.Groups.Create("Tappers " + leader.substr(0, 8), leader, true);
    // Creating the group doesn't replace this: the leader's membership is put in as an entry of
    // its own, under the id that Create returned.
    server.Groups.Put({leader, id, AllianceRole::Leader, 0, Clock::Now(), true});
    const std::shared_ptr<Alliance> alliance = server.Groups.Read(id);
    AddToAlliance(*alliance, Records().Globals()->_allianceRaidCurrency._guid, HORNS);
    alliance->Settings.ScheduleRaidWithWaitTime = false;
    auto raid = std::make_shared<AllianceRaid>();
    raid->Id = id;
    raid->RaidId = "kings-return-muster";
    raid->ScheduleStartTime = raid->StartTime = Clock::Now();
    alliance->RaidInfo = Shared<AllianceRaid>(raid);
    BeginRaid(*alliance);
    // Currency, settings and raid were set on the object from Read; storing comes last so that the
    // begun raid is included.
    server.Groups.Store(*alliance);
}

// Members are initialised in the order of their declaration, so _accounts must stay declared
// before Servers, which gets its path. The servers start before the first launch, which asks for
// their address, and Advance needs that launch for the player's id.
AdvancedGame::AdvancedGame(int seed, bool inCompany)
    : _seed(seed)
    , _inCompany(inCompany)
    , _accounts(Device::DataFolder() + "/advanced.db")
    , Servers({.Built = Content::FolderBesideProgram(""),
               .AccountsFile = _accounts,
               .RealtimeKey = TEST_REALTIME_KEY,
               .Seed = seed,
               .HasNeighbours = inCompany,
               .HasPost = inCompany}) {
    Servers.Start();
    Launch();
    Advance();
}

void AdvancedGame::Advance() {
    // Remembered so that IsAdvanced can tell when somebody else has signed in later.
    _player = PlayerAccount().Id;
    const std::shared_ptr<UserAccount> account = AdvancedAccount(_player);
    WinAllBattlesButTheLast(*account);
    for (const EnergyData* data : AllRecords<EnergyData>()) {
        UserEnergy& energy = account->Energies.Edit().UserEnergies[data->_guid];
        energy.EnergyData = data->_guid;
        energy.EnergyAmount = 500;
    }
    Caller caller(*account);
    for (ModData* kind : AllRecords<ModData>())
        Grant(caller, {LootData(LootType::Mod, STONES_OF_A_KIND, kind)});
    for (Shared<Character>& hero : account->Characters.Edit()) {
        // A clone is changed and put in the old one's place, so whoever still holds the old hero
        // sees no change.
        auto grown = std::make_shared<Character>(Cloned(*hero));
        grown->ShardProgress += SHARDS;
        if (_seed % 2)  // enough for the battle of two squads; the others see one who hasn't joined
            grown->IsUnlocked = true;
        hero = grown;
    }
    GameServer server(_accounts);
    server.Store(*account);
    if (_inCompany)
        FoundAlliance(server, _player);
    Launch();
}

// The client stops here in the body, while Servers still exists; members are destroyed afterwards.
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
    // Unless he is home, the player acts once and the comma makes the answer false, so more frames
    // follow.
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

// Each call adds the same amount again and needs an account that is in an alliance. Unlike Change,
// it doesn't relaunch the client.
void AdvancedGame::GiveHorns() {
    GameServer server(_accounts);
    const std::shared_ptr<Alliance> alliance = server.Groups.Read(PlayerAccount().AllianceInfo->AllianceId);
    AddToAlliance(*alliance, Records().Globals()->_allianceRaidCurrency._guid, HORNS);
    server.Groups.Store(*alliance);
}

std::string AdvancedGame::StoredAccount() const { return ToJson(*GameServer(_accounts).Find(PlayerAccount().Id)); }
