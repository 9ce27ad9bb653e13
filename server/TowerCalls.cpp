/*
 * Runs the tower whose floors are fought in order and begin anew with the day. A battle passes
 * through three hooks: RequireOpenFloor checks floor and heroes, NoteFloor writes floor and day to
 * tower_battle, and SettleFloor takes that row out again, keeps the result and answers the loot.
 * Blitz wins the floors up to the checkpoint without fighting, with the same KeepResult and Win.
 * Floor numbers count from 1, their places in FloorBattles from 0.
 */
#include "server/TowerCalls.h"
#include "model/account/CloneTowerInfo.h"
#include "model/achievements/AchievementData.h"
#include "model/battle/BattleData.h"
#include "model/characters/ClientCharacterUtility.h"
#include "model/globals/FeatureUnlockData.h"
#include "model/loot/LootBoxData.h"
#include "model/modes/CloneTowerFloorData.h"
#include "model/modes/CloneTowerUtility.h"
#include "model/modes/EvilCloneTowerGlobalsData.h"
#include "model/net/BattleRequests.h"
#include "model/time/UnixTimeUtility.h"
#include "server/GameServer.h"
#include "server/Rewards.h"

static const EvilCloneTowerGlobalsData* Tower() { return Records().Get<EvilCloneTowerGlobalsData>(); }

static Shared<CloneTowerBattleInfo> NewFloor(int number) {
    auto floor = std::make_shared<CloneTowerBattleInfo>();
    floor->FloorNumber = number;
    for (const UnitDataList& squad : CloneTowerUtility::GetFloorData(Tower(), number)->_enemySquads)
        floor->EnemySquads.push_back(Cloned(squad));
    return floor;
}

void RenewTower(Caller& player, bool isForced) {
    const size_t floors = Tower()->_floorData.size();
    const CloneTowerInfo& known = *player.Account.CloneTowerInfo;
    // Dates count, not hours: a tower renewed at 23:59 is over a minute later.
    const bool isOver = isForced || UnixTimeUtility::FromUnixTime(known.LastCloneTowerRefresh).Date() != UnixTimeUtility::Today();
    if (!isOver && known.FloorBattles.size() == floors)
        return;
    CloneTowerInfo& info = player.Account.CloneTowerInfo.Edit();
    if (isOver) {
        info.LastCloneTowerRefresh = UnixTimeUtility::Now();
        info.FloorBattles.clear();
        info.TrackedCharacters.clear();
    }
    // Within a day only the number of floors is fitted to the records, and floors already fought
    // keep their results: with 10 known and 12 in the records, 11 and 12 are added.
    info.FloorBattles.resize(std::min(info.FloorBattles.size(), floors));
    while (info.FloorBattles.size() < floors)
        info.FloorBattles.push_back(NewFloor(int(info.FloorBattles.size()) + 1));
    // The checkpoint outlasts the day, but is cut to the number of floors, since Blitz goes up to
    // it.
    info.CheckpointLevel = std::min(info.CheckpointLevel, int(floors));
}

static Shared<CloneTowerBattleInfo> RequireCurrentFloor(const Caller& player) {
    player.RequireFeature(&FeatureUnlockGlobalsData::_cloneTower);
    const auto floor = CloneTowerUtility::GetCurrentBattleFloor(*player.Account.CloneTowerInfo);
    Require(floor != nullptr, 403, "All floors are won today");
    return floor;
}

static void RequireOpenFloor(const Caller& player, const BattleData& battle, const std::vector<std::string>& heroes) {
    const int floor = RequireCurrentFloor(player)->FloorNumber;
    Require(CloneTowerUtility::GetFloorData(Tower(), floor)->_battleData._guid == battle._guid, 403, "That floor isn't open");
    for (const std::string& hero : heroes)
        Require(ClientCharacterUtility::GetCloneTowerIsAlive(player.Account, player.FindHero(hero)), 403,
                "That hero has fallen today");
}

/// Whoever fights past midnight still fights for that floor of that day.
static void NoteFloor(GameServer& server, const Caller& player) {
    // One row for each account, so a new battle replaces one that was never settled.
    server.Data.Run("INSERT OR REPLACE INTO tower_battle VALUES (?, ?, ?)",
                    {player.Account.Id, std::to_string(RequireCurrentFloor(player)->FloorNumber),
                     std::to_string(UnixTimeUtility::Today().Ticks)});
}

/// Of what the client reports only who is left, and how well; who they are is known here.
static Shared<BattleResult> ResultOn(const CloneTowerBattleInfo& floor, const BattleDeed& deed) {
    auto result = std::make_shared<BattleResult>();
    result->BattleId = deed.Battle->_guid;
    result->CloneTowerFloor = floor.FloorNumber;
    result->Result = BattleProgressState(deed.Stars);
    // Each enemy of the floor takes the first report with its unit id; reports on units that
    // aren't there are dropped, and an enemy without a report gets no entry.
    for (const UnitDataList& squad : floor.EnemySquads)
        for (const UnitWrapperData& enemy : squad._unitList)
            for (const CharacterBattleResult& reported : deed.Result->EnemyCharacterResults)
                if (reported.Character && reported.Character->UnitDataID == enemy._unit._guid) {
                    CharacterBattleResult& left = result->EnemyCharacterResults.emplace_back();
                    left.Character = ClientCharacterUtility::GenerateCharacterFromUnitWrapper(&enemy);
                    // Flag and health must agree: reported alive with health 0 is kept as fallen
                    // with 0.
                    left.Alive = reported.Alive && reported.FinalHealth > 0;
                    left.FinalHealth = left.Alive ? reported.FinalHealth : 0;
                    break;
                }
    return result;
}

static void KeepResult(CloneTowerInfo& info, int floorNumber, const BattleDeed& deed) {
    Shared<CloneTowerBattleInfo>& floor = info.FloorBattles.at(size_t(floorNumber) - 1);
    // The floor is shared, so a changed clone takes its place; ResultOn still reads the old one.
    auto fought = std::make_shared<CloneTowerBattleInfo>(Cloned(*floor));
    fought->BattleResult = ResultOn(*floor, deed);
    floor = fought;
    for (const CharacterBattleResult* fighter : deed.Fighters) {
        // Makes the entry at a hero's first battle of the day, and overwrites it at later ones.
        PersistentCharacterInfo& hero = info.TrackedCharacters[fighter->Character->UnitDataID];
        hero.UnitDataId = fighter->Character->UnitDataID;
        hero.IsAlive = fighter->Alive && fighter->FinalHealth > 0;
        hero.Health = hero.IsAlive ? fighter->FinalHealth : 0;
    }
}

static LootData Win(Caller& player, int floorNumber) {
    CloneTowerInfo& info = player.Account.CloneTowerInfo.Edit();
    // Never goes down: with the checkpoint at 8, winning floor 3 on a later day leaves it at 8.
    info.CheckpointLevel = std::max(info.CheckpointLevel, floorNumber);
    LootBoxData* box = CloneTowerUtility::GetFloorData(Tower(), floorNumber)->_loot;
    return {LootType::LootBox, 1, box};
}

static std::vector<LootData> SettleFloor(GameServer& server, Caller& player, const BattleDeed& deed) {
    // Reads and removes the row in one statement, so settling the same battle twice fails the
    // second time.
    const auto noted = server.Data.Run("DELETE FROM tower_battle WHERE account = ? RETURNING floor, day", {player.Account.Id});
    Require(!noted.empty(), 409, "That floor wasn't fought for");
    const int floor = std::stoi(noted[0][0]);
    // After midnight the result isn't kept, or yesterday's floor 4 would count as fought today.
    // Loot and checkpoint are still earned.
    if (noted[0][1] == std::to_string(UnixTimeUtility::Today().Ticks))
        KeepResult(player.Account.CloneTowerInfo.Edit(), floor, deed);
    // A lost battle of today has been kept by now, with its fallen heroes, but earns nothing.
    if (deed.Stars == 0)
        return {};
    player.Did({AchievementCalculationType::CloneTowerFloorReached, floor});
    return {Win(player, floor)};
}

static BlitzCloneTowerResponse Blitz(GameServer& server, Caller& player, const BlitzCloneTowerRequest&) {
    const int first = RequireCurrentFloor(player)->FloorNumber, last = player.Account.CloneTowerInfo->CheckpointLevel;
    Require(CloneTowerUtility::IsBlitzAvailable(*player.Account.CloneTowerInfo), 403, "You haven't come further yet");
    player.Pay(Tower()->_blitzCost);
    server.Data.Run("DELETE FROM tower_battle WHERE account = ?", {player.Account.Id});  // or that floor would be won twice
    std::vector<LootData> boxes;
    // From floor 3 with the checkpoint at 8 this makes six boxes, 3 to 8, which are granted
    // together.
    for (int number = first; number <= last; number++) {
        // No fighters are named, so the floors count as won with three stars and no hero's health
        // changes.
        const BattleDeed won{CloneTowerUtility::GetFloorData(Tower(), number)->_battleData, int(BattleProgressState::Star3), 1,
                             std::make_shared<BattleResult>()};
        KeepResult(player.Account.CloneTowerInfo.Edit(), number, won);
        boxes.push_back(Win(player, number));
    }
    player.Did({AchievementCalculationType::BlitzCloneTower});
    player.Did({AchievementCalculationType::CloneTowerFloorReached, last});
    BlitzCloneTowerResponse response;
    response.Loot = Grant(player, boxes);
    return response;
}

static void Refresh(GameServer& server, Caller& player, const CloneTowerRefreshRequest& request) {
    // A refresh that only brings the new day is open to everyone; the forced one clears today's
    // floors and fallen heroes.
    if (request.DebugForceRefresh)
        server.RequireDeveloper();
    RenewTower(player, request.DebugForceRefresh);
}

void AddTowerCalls(GameServer& server) {
    server.Data.Run(
        "CREATE TABLE IF NOT EXISTS tower_battle (account TEXT PRIMARY KEY, floor INTEGER, day INTEGER) WITHOUT ROWID");
    server.On(BLITZ_CLONE_TOWER, std::bind_front(Blitz, std::ref(server)));
    server.On(REFRESH_CLONE_TOWER, [&server](Caller& player, const CloneTowerRefreshRequest& request) {
        Refresh(server, player, request);
        return CloneTowerRefreshResponse();
    });
    server.Modes[BattleType::CloneTower] = {.RequireOpen = RequireOpenFloor,
                                            .Begin = std::bind_front(NoteFloor, std::ref(server)),
                                            .Settle = std::bind_front(SettleFloor, std::ref(server)),
                                            .BindsDevelopers = true};
}
