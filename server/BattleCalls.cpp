#include "engine/base/Random.h"
#include "model/battle/BattleData.h"
#include "model/battle/BattleUtility.h"
#include "model/battle/DungeonSectionData.h"
#include "model/campaign/CampaignUtility.h"
#include "model/characters/CharacterUtils.h"
#include "model/data/Records.h"
#include "model/globals/FeatureUnlockData.h"
#include "model/loot/LootBoxData.h"
#include "model/modes/ChallengeUtility.h"
#include "model/net/BattleRequests.h"
#include "model/net/BattleResult.h"
#include "server/ArenaCalls.h"
#include "server/EventBattles.h"
#include "server/Events.h"
#include "server/GameServer.h"
#include "server/LostArms.h"
#include "server/Rewards.h"

static constexpr int MOST_REPEATED_DROPS = 100;  // from enemies that come again and again

using Ids = std::vector<std::string>;

static void RequireUnlocked(const Caller& player, const BattleData& battle, const Ids& heroes) {
    Require(!CampaignUtility::IsBattleLocked(player.Account, &battle), 403, "That battle is locked");
    if (heroes.empty() && BattleUtility::GetFarming(player.Account, &battle) == BattleUtility::Farming::Allowed)
        return;  // whoever farms it has shown that he can win it
    Require(CampaignUtility::MeetsBattleRequirements(player.Account, &battle), 403, "Your heroes aren't fit for that battle");
    for (const std::string& hero : heroes)
        Require(CharacterUtils::EquipmentFloor(player.FindHero(hero)) >= battle._minimumGearTier, 403,
                "That hero's gear isn't fit for that battle");
}

static void RequireWeaponQuest(const Caller& player, const BattleData& battle, const Ids& heroes) {
    RequireSeeker(player, battle, heroes);
    RequireUnlocked(player, battle, heroes);
}

static void RequireTodaysChallenge(const Caller& player, const BattleData& battle, const Ids&) {
    player.RequireFeature(&FeatureUnlockGlobalsData::_challenges);
    Require(ChallengeUtility::IsChallengeAvailable(ChallengeUtility::GetChallengeForBattle(&battle)), 403,
            "That challenge isn't open today");
    Require(!ChallengeUtility::IsChallengeBattleLocked(player.Account, &battle), 403, "That battle is locked");
}

/// Of a mode that isn't built it has neither function.
static const BattleMode& ModeOf(const GameServer& server, const BattleData& battle) {
    static const BattleMode NONE;
    auto found = server.Modes.find(BattleUtility::GetBattleType(&battle));
    return found == server.Modes.end() ? NONE : found->second;
}

static void RequireOpen(const GameServer& server, const Caller& player, const BattleData& battle, const Ids& heroes) {
    const BattleMode& mode = ModeOf(server, battle);
    Require(bool(mode.RequireOpen), 501, "That battle can't be fought here");
    mode.RequireOpen(player, battle, heroes);
}

static bool Lends(const BattleData& battle, const std::string& unitId) {
    return std::ranges::any_of(battle._npcCharacters, [&](const UnitDataList& squad) {
        return std::ranges::any_of(squad._unitList, [&](const UnitWrapperData& lent) { return lent._unit._guid == unitId; });
    });
}

static BattleStartResponse StartBattle(GameServer& server, Caller& player, const BattleStartRequest& request) {
    Database& data = server.Data;
    const BattleData& battle = RequireRecord<BattleData>(request.BattleData._guid, "battle");
    const BattleType type = BattleUtility::GetBattleType(&battle);
    Ids heroes;
    for (const std::string& unitId : request.Characters) {
        if (Lends(battle, unitId))
            continue;
        Require(player.FindHero(unitId), 403, "That hero isn't yours");
        heroes.push_back(unitId);
    }
    if (type == BattleType::NoneSpecified)
        server.RequireDeveloper();
    else if (!server.IsForDevelopers || ModeOf(server, battle).BindsDevelopers)
        RequireOpen(server, player, battle, heroes);

    // The battle that is under way gives way to this one. After a crash the same one is started again for nothing, but not in the
    // arena: there one would leave whatever is about to be lost.
    auto ended = data.Run("DELETE FROM battle_under_way WHERE account = ? RETURNING battle", {player.Account.Id});
    if (battle._deductCostOnlyOnWin)
        player.RequireMeans(battle._cost);
    else if (type == BattleType::PvPArena || ended.empty() || ended[0][0] != battle._guid)
        player.Pay(battle._cost);

    BattleStartResponse response;
    const BattleMode& mode = ModeOf(server, battle);
    response.BattleRandomSeed = mode.Seed ? mode.Seed(player) : Random::Default().Next(1, std::numeric_limits<int>::max());
    response.BattleGuid = NewGuid();
    data.Run("INSERT INTO battle_under_way VALUES (?, ?, ?, ?)",
             {player.Account.Id, response.BattleGuid, battle._guid, ToJson(heroes, ClassNames::Left)});
    if (mode.Begin)
        mode.Begin(player);
    return response;
}

/// Of what the client says that enemies dropped, as much as this battle's enemies carry.
static StringIntDictionary CredibleDrops(const BattleData& battle, const StringIntDictionary& claimed) {
    StringIntDictionary carried, drops;
    BattleUtility::ForEachSpawn(&battle, [&](const EncounterEventData& event, const UnitWrapperData& unit) {
        if (unit._lootBox)
            carried[unit._lootBox._guid] += event._repeatable ? MOST_REPEATED_DROPS : 1;
    });
    if (battle._autoGenerateDungeonSections)  // any room may come, and again
        for (const DungeonSectionData* room : AllRecords<DungeonSectionData>())
            BattleUtility::ForEachSpawn(room->_encounter, [&](const EncounterEventData&, const UnitWrapperData& unit) {
                if (unit._lootBox)
                    carried[unit._lootBox._guid] = MOST_REPEATED_DROPS;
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

static void KeepBest(AccountBattleProgress& best, const BattleDeed& deed, const StringIntDictionary& drops) {
    best.BattleId = deed.Battle->_guid;
    best.Progress = std::max(best.Progress, BattleProgressState(deed.Stars));
    best.MaxDamageDealt = std::max(best.MaxDamageDealt, float(BattleUtility::GetTotalDamageDealt(deed.Result.get())));
    if (Total(drops) > Total(best.LootDropped))
        best.LootDropped = drops;
}

static void KeepBest(Caller& player, const BattleDeed& deed, const StringIntDictionary& drops) {
    KeepBest(player.Account.AccountBattleProgress.Edit()[deed.Battle->_guid], deed, drops);
    if (AccountBattleProgress* ofEvent = EditEventProgress(player, *deed.Battle))
        KeepBest(*ofEvent, deed, drops);
}

/// His stars, in a battle of an event those of its last round.
static int StarsIn(const UserAccount& account, const BattleData& battle) {
    int stars = 0;
    if (BattleUtility::GetBattleType(&battle) != BattleType::Event)
        CampaignUtility::IsBattleComplete(account, &battle, &stars);
    else if (const AccountBattleProgress* best = EventProgress(account, battle))
        stars = int(best->Progress);
    return stars;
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
static std::vector<LootData> Settle(const GameServer& server, Caller& player, BattleDeed deed, Ids heroes) {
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
            player.PayAfterwards(battle._cost);
        if (StarsIn(player.Account, battle) == 0)
            AddBox(boxes, battle._firstTimeLootBox);
        AddBox(boxes, battle._winLootBox);
    } else if (!deed.Result->ForceQuit) {
        AddBox(boxes, battle._lossLootBox);
    }
    if (deed.Stars > 0 || battle._allDeadCountsAsComplete)  // where nobody wins, who leaves loses nothing either
        drops = CredibleDrops(battle, deed.Result->LootDropped);
    for (auto& [box, count] : drops)
        AddBox(boxes, RecordNamedBy<LootBoxData>(box), count);
    KeepBest(player, deed, drops);
    if (const BattleMode& mode = ModeOf(server, battle); mode.Settle)
        std::ranges::move(mode.Settle(player, deed), std::back_inserter(boxes));
    player.Done.Battle = std::move(deed);
    return Grant(player, boxes, fighters);
}

/// The two battles before a player's first day start without the server, so only the first report of each can give anything.
static std::vector<LootData> SettleIntroduction(const GameServer& server, Caller& player, const BattleDeed& deed) {
    BattleType type = BattleUtility::GetBattleType(deed.Battle);
    Require(type == BattleType::FirstTime || type == BattleType::FtueBattle, 409, "That battle wasn't started");
    if (!CampaignUtility::HasBattleBeenAttempted(player.Account, deed.Battle))
        return Settle(server, player, deed, {});
    KeepBest(player, deed, {});
    return {};
}

static BattleCompleteResponse CompleteBattle(GameServer& server, Caller& player, const BattleCompleteRequest& request) {
    Require(request.Result != nullptr, 400, "There is no result in the request");
    const BattleResult& result = *request.Result;
    BattleDeed deed = DeedOf(RequireRecord<BattleData>(result.BattleId, "battle"), request.Result);
    BattleCompleteResponse response;
    if (result.Id.empty()) {
        response.Loot = SettleIntroduction(server, player, deed);
        return response;
    }
    auto started = server.Data.Run("DELETE FROM battle_under_way WHERE account = ? AND id = ? AND battle = ? RETURNING heroes",
                                   {player.Account.Id, result.Id, result.BattleId});
    Require(!started.empty(), 409, "That battle wasn't started");
    const Ids heroes = FromJson<Ids>(started[0][0]);
    response.LeaderboardEntries = ScoreBattle(server, player, *deed.Battle, result, heroes);
    response.Loot = Settle(server, player, deed, heroes);
    return response;
}

static FarmBattleResponse FarmBattle(const GameServer& server, Caller& player, const FarmBattleRequest& request) {
    const BattleData& battle = RequireRecord<BattleData>(request.BattleData._guid, "battle");
    Require(request.Attempts >= 1 && request.Attempts <= BattleUtility::MOST_FARM_ATTEMPTS, 400,
            "A battle can't be farmed so often at once");
    RequireOpen(server, player, battle, {});
    const BattleUtility::Farming farming = BattleUtility::GetFarming(player.Account, &battle);
    Require(farming != BattleUtility::Farming::NotOffered, 403, "That battle can't be farmed");
    Require(farming == BattleUtility::Farming::Allowed, 403, "That battle needs more stars first");
    player.Pay(battle._cost, request.Attempts);

    std::vector<LootData> loot;
    for (int i = 0; i < request.Attempts; i++)
        std::ranges::move(OpenBox(player, battle._winLootBox), std::back_inserter(loot));
    for (LootData& entry : loot)
        if (entry._lootType == LootType::CharacterXP)
            entry._lootType = LootType::TrainingXP;
    player.Done.Battle = {&battle, StarsIn(player.Account, battle), request.Attempts};
    FarmBattleResponse response;
    response.Loot = Grant(player, loot);
    return response;
}

void AddBattleCalls(GameServer& server) {
    server.Data.Run("CREATE TABLE IF NOT EXISTS battle_under_way (account TEXT PRIMARY KEY, id TEXT, battle TEXT, heroes TEXT) "
                    "WITHOUT ROWID");
    server.On(BATTLE_START, std::bind_front(StartBattle, std::ref(server)));
    server.On(BATTLE_COMPLETE, std::bind_front(CompleteBattle, std::ref(server)));
    server.On(FARM_BATTLE, std::bind_front(FarmBattle, std::cref(server)));
    server.Modes[BattleType::Campaign] = {RequireUnlocked};
    server.Modes[BattleType::WeaponDungeon] = {.RequireOpen = RequireWeaponQuest, .Settle = EarnWeapon};
    server.Modes[BattleType::Challenge] = {RequireTodaysChallenge};
    server.Modes[BattleType::Event] = {RequireEventBattle};
}
