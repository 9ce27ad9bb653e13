#include "engine/base/Random.h"
#include "model/battle/BattleData.h"
#include "model/battle/BattleUtility.h"
#include "model/campaign/CampaignUtility.h"
#include "model/globals/FeatureUnlockData.h"
#include "model/loot/LootUtility.h"
#include "model/modes/ChallengeData.h"
#include "model/modes/ChallengeUtility.h"
#include "model/net/BattleRequests.h"
#include "model/net/BattleResult.h"
#include "server/GameServer.h"
#include "server/Rewards.h"

static constexpr int MOST_FARM_ATTEMPTS = 50;
static constexpr int MOST_REPEATED_DROPS = 100;  // from enemies that come again and again

using Ids = std::vector<std::string>;

static void RequireOpen(const Caller& player, const BattleData& battle) {
    switch (BattleUtility::GetBattleType(&battle)) {
    case BattleType::Campaign:
    case BattleType::WeaponDungeon:
        Require(!CampaignUtility::IsBattleLocked(player.Account, &battle), 403, "That battle is locked");
        Require(CampaignUtility::MeetsBattleRequirements(player.Account, &battle), 403, "Your heroes aren't fit for that battle");
        return;
    case BattleType::Challenge:
        player.RequireFeature(&FeatureUnlockGlobalsData::_challenges);
        Require(ChallengeUtility::IsChallengeAvailable(ChallengeUtility::GetChallengeForBattle(&battle)), 403,
                "That challenge isn't open today");
        Require(!ChallengeUtility::IsChallengeBattleLocked(player.Account, &battle), 403, "That battle is locked");
        return;
    default: throw Refusal(501, "The server can't do that yet");  // Not built yet: the other modes.
    }
}

static bool Lends(const BattleData& battle, const std::string& unitId) {
    return std::ranges::any_of(battle._npcCharacters, [&](const UnitDataList& squad) {
        return std::ranges::any_of(squad._unitList, [&](const UnitWrapperData& lent) { return lent._unit._guid == unitId; });
    });
}

static BattleStartResponse StartBattle(Database& data, Caller& player, const BattleStartRequest& request) {
    const BattleData& battle = RequireRecord<BattleData>(request.BattleData._guid, "battle");
    RequireOpen(player, battle);
    Ids heroes;
    for (const std::string& unitId : request.Characters) {
        if (Lends(battle, unitId))
            continue;
        Require(player.FindHero(unitId), 403, "That hero isn't yours");
        heroes.push_back(unitId);
    }

    // The request has no id, so the same one sent twice looks like this.
    auto voided = data.Run("DELETE FROM battle WHERE account = ? AND loot IS NULL RETURNING kind", {player.Account.Id});
    if (battle._deductCostOnlyOnWin)
        player.RequireMeans(battle._cost);
    else if (voided.empty() || voided[0][0] != battle._guid)
        player.Pay(battle._cost);

    BattleStartResponse response;
    response.BattleRandomSeed = Random::Unseeded().Next(1, std::numeric_limits<int>::max());
    response.BattleGuid = NewGuid();
    data.Run(
        "DELETE FROM battle WHERE rowid IN (SELECT rowid FROM battle WHERE account = ? ORDER BY rowid DESC LIMIT -1 OFFSET 20)",
        {player.Account.Id});
    data.Run("INSERT INTO battle VALUES (?, ?, ?, ?, NULL)",
             {player.Account.Id, response.BattleGuid, battle._guid, ToJson(heroes, ClassNames::Left)});
    return response;
}

/// Of what the client says that enemies dropped, as much as this battle's enemies carry.
static StringIntDictionary CredibleDrops(const BattleData& battle, const StringIntDictionary& claimed) {
    StringIntDictionary carried, drops;
    BattleUtility::ForEachSpawn(&battle, [&](const EncounterEventData& event, const UnitWrapperData& unit) {
        if (unit._lootBox)
            carried[unit._lootBox._guid] += event._repeatable ? MOST_REPEATED_DROPS : 1;
    });
    for (auto& [box, most] : carried)
        if (int count = std::min(claimed.Get(box), most); count > 0)
            drops[box] = count;
    return drops;
}

static int Total(const StringIntDictionary& drops) {
    int total = 0;
    for (auto& [box, count] : drops)
        total += count;
    return total;
}

static void KeepBest(UserAccount& account, const BattleDeed& deed, const StringIntDictionary& drops) {
    AccountBattleProgress& best = account.AccountBattleProgress.Edit()[deed.Battle->_guid];
    best.BattleId = deed.Battle->_guid;
    best.Progress = std::max(best.Progress, BattleProgressState(deed.Stars));
    best.MaxDamageDealt = std::max(best.MaxDamageDealt, float(BattleUtility::GetTotalDamageDealt(deed.Result.get())));
    if (Total(drops) > Total(best.LootDropped))
        best.LootDropped = drops;
}

static void AddBox(std::vector<LootData>& loot, LootBoxData* box, int count = 1) {
    if (box)
        loot.emplace_back(LootType::LootBox, count, box);
}

static BattleDeed DeedOf(const BattleData& battle, const Shared<BattleResult>& result) {
    Require(result->Result >= BattleProgressState::NotCompleted && result->Result <= BattleProgressState::Star3, 400,
            "A battle has up to three stars");
    return {&battle, result->ForceQuit ? 0 : int(result->Result), 1, result};
}

/// `heroes`: his own, of those that he started it with.
static std::vector<LootData> Settle(Caller& player, BattleDeed deed, Ids heroes) {
    const BattleData& battle = *deed.Battle;
    Ids fighters;
    for (const CharacterBattleResult& fighter : deed.Result->CharacterResults)
        if (fighter.Character && std::erase(heroes, fighter.Character->UnitDataID)) {
            fighters.push_back(fighter.Character->UnitDataID);
            deed.Fighters.push_back(&fighter);
        }

    std::vector<LootData> boxes;
    StringIntDictionary drops;
    if (deed.Stars > 0) {
        if (battle._deductCostOnlyOnWin)
            player.Pay(battle._cost);
        if (!CampaignUtility::IsBattleComplete(player.Account, &battle))
            AddBox(boxes, battle._firstTimeLootBox);
        AddBox(boxes, battle._winLootBox);
        drops = CredibleDrops(battle, deed.Result->LootDropped);
        for (auto& [box, count] : drops)
            AddBox(boxes, RecordNamedBy<LootBoxData>(box), count);
    } else if (!deed.Result->ForceQuit) {
        AddBox(boxes, battle._lossLootBox);
    }
    KeepBest(player.Account, deed, drops);
    player.Done.Battle = std::move(deed);
    return Grant(player, boxes, fighters);
}

/// The two battles before a player's first day start without the server, so only the first report of each can give anything.
static std::vector<LootData> SettleIntroduction(Caller& player, const BattleDeed& deed) {
    BattleType type = BattleUtility::GetBattleType(deed.Battle);
    Require(type == BattleType::FirstTime || type == BattleType::FtueBattle, 409, "That battle wasn't started");
    if (!CampaignUtility::HasBattleBeenAttempted(player.Account, deed.Battle))
        return Settle(player, deed, {});
    KeepBest(player.Account, deed, {});
    return {};
}

static BattleCompleteResponse CompleteBattle(Database& data, Caller& player, const BattleCompleteRequest& request) {
    Require(request.Result != nullptr, 400, "There is no result in the request");
    const BattleResult& result = *request.Result;
    BattleDeed deed = DeedOf(RequireRecord<BattleData>(result.BattleId, "battle"), request.Result);
    BattleCompleteResponse response;
    if (result.Id.empty()) {
        response.Loot = SettleIntroduction(player, deed);
        return response;
    }
    auto started = data.Run("SELECT heroes, loot FROM battle WHERE account = ? AND id = ? AND kind = ?",
                            {player.Account.Id, result.Id, result.BattleId});
    Require(!started.empty(), 409, "That battle wasn't started");
    if (const std::string& settled = started[0][1]; !settled.empty()) {
        response.Loot = FromJson<std::vector<LootData>>(settled);
        player.MissedAReply = true;
        return response;
    }
    response.Loot = Settle(player, deed, FromJson<Ids>(started[0][0]));
    data.Run("UPDATE battle SET loot = ? WHERE account = ? AND id = ?",
             {ToJson(response.Loot, ClassNames::Left), player.Account.Id, result.Id});
    return response;
}

static bool CanBeFarmed(const BattleData& battle) {
    const ChallengeData* challenge = ChallengeUtility::GetChallengeForBattle(&battle);
    return battle._cost._energy && battle._cost._amount > 0 && !(challenge && challenge->_disallowFarm) &&
           BattleUtility::GetBattleType(&battle) != BattleType::WeaponDungeon;
}

static FarmBattleResponse FarmBattle(Caller& player, const FarmBattleRequest& request) {
    const BattleData& battle = RequireRecord<BattleData>(request.BattleData._guid, "battle");
    Require(request.Attempts >= 1 && request.Attempts <= MOST_FARM_ATTEMPTS, 400, "A battle is farmed 1 to 50 times");
    RequireOpen(player, battle);
    Require(CanBeFarmed(battle), 403, "That battle can't be farmed");
    int stars = 0;
    CampaignUtility::IsBattleComplete(player.Account, &battle, &stars);
    Require(stars == int(BattleProgressState::Star3), 403, "That battle needs three stars first");
    player.Pay(battle._cost, request.Attempts);

    std::vector<LootData> loot;
    for (int i = 0; i < request.Attempts; i++)
        std::ranges::move(LootUtility::OpenLootBox(battle._winLootBox, player.Account), std::back_inserter(loot));
    for (LootData& entry : loot)
        if (entry._lootType == LootType::CharacterXP)
            entry._lootType = LootType::TrainingXP;
    player.Done.Battle = {&battle, stars, request.Attempts};
    FarmBattleResponse response;
    response.Loot = Grant(player, loot);
    return response;
}

void AddBattleCalls(GameServer& server) {
    // A player's last battles. The one without loot is under way.
    server.Data.Run("CREATE TABLE IF NOT EXISTS battle (account TEXT, id TEXT, kind TEXT, heroes TEXT, loot TEXT, PRIMARY KEY "
                    "(account, id))");
    server.On(BATTLE_START, std::bind_front(StartBattle, std::ref(server.Data)));
    server.On(BATTLE_COMPLETE, std::bind_front(CompleteBattle, std::ref(server.Data)));
    server.On(FARM_BATTLE, FarmBattle);
}
