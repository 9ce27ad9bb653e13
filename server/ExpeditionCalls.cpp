#include "server/ExpeditionCalls.h"
#include "engine/base/Clone.h"
#include "model/account/ExpeditionInfo.h"
#include "model/achievements/AchievementData.h"
#include "model/characters/Character.h"
#include "model/characters/CharacterUtils.h"
#include "model/costs/CurrencyData.h"
#include "model/globals/FeatureUnlockData.h"
#include "model/globals/GlobalsData.h"
#include "model/modes/ExpeditionGlobalsData.h"
#include "model/modes/ExpeditionSlotData.h"
#include "model/modes/ExpeditionUtils.h"
#include "model/net/ExpeditionRequests.h"
#include "model/time/UnixTimeUtility.h"
#include "model/units/UnitData.h"
#include "server/Events.h"
#include "server/GameServer.h"
#include "server/Rewards.h"

static const ExpeditionGlobalsData& Globals() { return *Records().Get<ExpeditionGlobalsData>(); }

/// Puts a copy in its place, to be changed.
static Expedition& Edit(Shared<Expedition>& held) {
    auto copy = std::make_shared<Expedition>(Cloned(*held));
    held = copy;
    return *copy;
}

static Expedition& EditExpedition(Caller& player, const std::string& id) {
    for (Shared<Expedition>& expedition : player.Account.ExpeditionInfo.Edit().Expeditions)
        if (expedition->GUID == id)
            return Edit(expedition);
    throw Refusal(404, "There is no such expedition");
}

void MendExpeditions(Caller& player) {
    const UserAccount& account = player.Account;
    const ExpeditionGlobalsData& globals = Globals();
    const int slots = std::min(std::max(account.ExpeditionInfo->CurrentMaxExpeditions, globals._defaultMaxExpeditions),
                               int(globals._expeditionSlots.size()));
    if (std::ssize(account.ExpeditionInfo->Expeditions) < slots) {
        ExpeditionInfo& info = player.Account.ExpeditionInfo.Edit();
        info.CurrentMaxExpeditions = slots;
        for (int index = int(info.Expeditions.size()); index < slots; index++) {
            auto slot = std::make_shared<Expedition>();
            slot->GUID = Format("expedition-{0}", index + 1);
            slot->Index = index;
            info.Expeditions.push_back(slot);
        }
    }
    const double now = UnixTimeUtility::Now();
    if (std::ranges::any_of(account.ExpeditionInfo->Expeditions, [=](auto& expedition) { return expedition->StartTime > now; }))
        for (Shared<Expedition>& expedition : player.Account.ExpeditionInfo.Edit().Expeditions)
            if (expedition->StartTime > now)
                Edit(expedition).StartTime = now;
}

static ExpeditionStartResponse Begin(Caller& player, const ExpeditionStartRequest& request) {
    player.RequireFeature(&FeatureUnlockGlobalsData::_expeditions);
    Require(!request.ExpeditionsToStartWithCharacters.empty(), 400, "Nobody is sent");
    ExpeditionStartResponse response;
    for (const auto& [id, heroes] : request.ExpeditionsToStartWithCharacters) {
        Expedition& expedition = EditExpedition(player, id);
        Require(expedition.State == ExpeditionState::Available, 409, "Somebody is on that road already");
        Require(heroes.size() == 1, 400, "Each goes alone");
        Character& hero = player.EditHero(heroes.front());
        Require(!CharacterUtils::IsOnExpedition(&hero), 409, "That hero is away already");
        Require(ExpeditionUtils::CanEmbark(&hero), 403, "Epic heroes don't go on expeditions");
        hero.ExpeditionId = id;
        expedition.Characters = heroes;
        expedition.State = ExpeditionState::InProgress;
        expedition.StartTime = UnixTimeUtility::Now();
        player.Did({AchievementCalculationType::ExpeditionStarted});
        response.ExpeditionIds.push_back(id);
    }
    return response;
}

/// The slot is free again. Answers who had been sent.
static std::vector<std::string> BringHome(Caller& player, Expedition& expedition) {
    expedition.State = ExpeditionState::Available;
    for (const std::string& hero : expedition.Characters)
        player.EditHero(hero).ExpeditionId.clear();
    return std::exchange(expedition.Characters, {});
}

static std::vector<LootData> Collect(Caller& player, const std::string& id) {
    Expedition& expedition = EditExpedition(player, id);
    Require(ExpeditionUtils::GetSimulatedState(expedition, player.Account) == ExpeditionState::ReadyToCollect, 409,
            "Nobody is back from there");
    const ExpeditionSlotData& slot = *Globals()._expeditionSlots.at(size_t(expedition.Index));
    const std::vector<std::string> heroes = BringHome(player, expedition);
    player.Did({AchievementCalculationType::ExpeditionCollected});
    std::vector<LootData> loot = OpenBox(player, slot._rewardsPerUpgrade.at(size_t(expedition.Level)));
    for (LootData& entry : loot)  // so that one sees whose shards they are when several come home at once
        if (entry._lootType == LootType::CharacterShards && entry._data._guid.empty())
            entry._data.SetData(CharacterUtils::GetUnitData(player.FindHero(heroes.at(0))));
    return Grant(player, loot, heroes);
}

static ExpeditionCollectResponse CollectAny(Caller& player, const ExpeditionCollectRequest& request) {
    ExpeditionCollectResponse response;
    if (!request.CollectAll) {
        response.Loot = Collect(player, request.ExpeditionId);
        return response;
    }
    std::vector<std::string> finished;
    for (const auto& expedition : player.Account.ExpeditionInfo->Expeditions)
        if (ExpeditionUtils::GetSimulatedState(*expedition, player.Account) == ExpeditionState::ReadyToCollect)
            finished.push_back(expedition->GUID);
    Require(!finished.empty(), 409, "Nobody is back yet");
    for (const std::string& id : finished)
        std::ranges::move(Collect(player, id), std::back_inserter(response.Loot));
    return response;
}

static Expedition& EditRunning(Caller& player, const std::string& id) {
    Expedition& expedition = EditExpedition(player, id);
    Require(ExpeditionUtils::GetSimulatedState(expedition, player.Account) == ExpeditionState::InProgress, 409,
            "Nobody is on that road now");
    return expedition;
}

static void SpeedUp(Caller& player, const ExpeditionSpeedUpRequest& request) {
    Expedition& expedition = EditRunning(player, request.ExpeditionId);
    player.Pay(CostData(Records().Globals()->_hardCurrency, ExpeditionUtils::SpeedUpCost(expedition, player.Account)));
    expedition.State = ExpeditionState::ReadyToCollect;
}

static void Cancel(Caller& player, const ExpeditionCancelRequest& request) {
    BringHome(player, EditRunning(player, request.ExpeditionId));
}

static void RaiseLevel(Caller& player, const std::string& id) {
    Expedition& expedition = EditExpedition(player, id);
    Require(!ExpeditionUtils::IsAtMaxLevel(expedition, player.Account), 403, "That expedition can't be improved now");
    player.Pay(ExpeditionUtils::LevelUpCost(expedition));
    expedition.State = ExpeditionUtils::GetSimulatedState(expedition, player.Account);  // who is back doesn't leave again
    const auto& durations = Globals()._durationPerUpgrade;
    const double longer = durations.at(expedition.Level + 1) - durations.at(expedition.Level);
    if (expedition.State == ExpeditionState::InProgress)
        expedition.StartTime -= longer;  // who is on his way comes back when he said he would
    expedition.Level++;
}

static void AddSlot(Caller& player) {
    const int next = player.Account.ExpeditionInfo->CurrentMaxExpeditions;
    Require(next < std::ssize(Globals()._expeditionSlots), 403, "There are no more expeditions");
    if (std::string why = ExpeditionUtils::GetSlotLockText(player.Account, next); !why.empty())
        throw Refusal(403, why);
    player.Pay(ExpeditionUtils::NextSlotCost(player.Account));
    player.Account.ExpeditionInfo.Edit().CurrentMaxExpeditions++;
    MendExpeditions(player);
}

static void Upgrade(Caller& player, const ExpeditionUpgradeRequest& request) {
    player.RequireFeature(&FeatureUnlockGlobalsData::_expeditions);
    if (request.UpgradeType == ExpeditionUpgradeType::MaxSlots)
        AddSlot(player);
    else
        RaiseLevel(player, request.ExpeditionId);
}

void AddExpeditionCalls(GameServer& server) {
    server.On(EXPEDITION_START, Begin);
    server.On(EXPEDITION_COLLECT, CollectAny);
    server.On(EXPEDITION_SPEED_UP, SpeedUp);
    server.On(EXPEDITION_CANCEL, Cancel);
    server.On(EXPEDITION_UPGRADE, Upgrade);
}
