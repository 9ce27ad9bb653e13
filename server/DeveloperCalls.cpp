#include "engine/base/Clone.h"
#include "model/account/AccountProgressInfo.h"
#include "model/account/AchievementInfo.h"
#include "model/characters/Character.h"
#include "model/characters/CharacterClassData.h"
#include "model/characters/CharacterUtils.h"
#include "model/characters/EquipmentData.h"
#include "model/costs/CurrencyData.h"
#include "model/globals/GlobalsData.h"
#include "model/net/AccountRequests.h"
#include "model/net/CharacterRequests.h"
#include "model/net/StoreRequests.h"
#include "model/stats/StatCurveData.h"
#include "model/units/UnitData.h"
#include "server/GameServer.h"
#include "server/Rewards.h"

static constexpr double FURTHEST_OFFSET = 2 * 366 * 86'400;

/// Up to the last level that there is, whatever the guild's.
static void AddAnyExperience(Character& hero, int amount) {
    UserAccount veteran;
    veteran.AccountProgress.Edit().AccountLevel = int(Records().Globals()->_characterXPCurve->_values.size());
    AddExperience(hero, amount, veteran);
}

static void RaiseGear(Character& hero, EquipmentSlotType slot, int tiers) {
    for (const EquipmentData* better; tiers > 0 && (better = CharacterUtils::GetNextBestEquipment(&hero, slot)); tiers--)
        hero.Equipment[slot] = better->_guid;
}

static void GiveHearts(UserAccount& account, const UnitData& unit, int hearts) {
    for (const auto& feat : unit._heartAchievements.list) {
        if (hearts <= 0)
            return;
        hearts--;
        Achievement& claimed = account.AchievementInfo.Edit().Achievements[feat._guid];
        claimed.AchievementId = feat._guid;
        claimed.State = AchievementState::Claimed;
    }
}

/// Recruits him, too.
static void DebugCharacter(Caller& player, const DebugCharacterRequest& request) {
    UnitData& unit = RequireRecord<UnitData>(request.UnitDataId, "hero");
    Require(dynamic_cast<CharacterClassData*>(unit._class.Data()), 404, "There is no such hero");
    Require(request.Shards >= 0 && request.CharacterXP >= 0, 400, "Nothing is taken away");
    if (!player.FindHero(unit._guid)) {
        LootData recruit(LootType::Character, 0, &unit);
        recruit._unlockCharacter = true;
        Grant(player, {recruit});
    }
    Character& hero = player.EditHero(unit._guid);
    AddSaturating(hero.ShardProgress, request.Shards);
    AddAnyExperience(hero, request.CharacterXP);
    int slot = 0;
    for (int tiers : {request.GearHead, request.GearBody, request.GearLegs, request.GearWeapon, request.GearAccesory})
        RaiseGear(hero, EquipmentSlotType(slot++), tiers);
    GiveHearts(player.Account, unit, request.LoyaltyHearts);
}

static void AddCurrency(Caller& player, const AddCurrencyRequest& request) {
    RequireAmount(request.Amount);
    Grant(player,
          {LootData(LootType::Currency, request.Amount, &RequireRecord<CurrencyData>(request.Currency._guid, "currency"))});
}

static DebugServerTimeOffsetResponse ShiftClock(Database& data, Caller& player, const DebugServerTimeOffsetRequest& request) {
    Require(std::abs(request.ServerOffset) <= FURTHEST_OFFSET, 400, "The clock is shifted by two years at most");
    data.Run("INSERT OR REPLACE INTO clock VALUES (?, ?)", {player.Account.Id, std::to_string(ToLong(request.ServerOffset))});
    DebugServerTimeOffsetResponse response;
    response.Success = true;
    return response;
}

void AddDeveloperCalls(GameServer& server) {
    auto ifDeveloper = [&server](auto handler) {
        return [&server, handler](Caller& player, const auto& request) {
            server.RequireDeveloper();
            return handler(player, request);
        };
    };
    // How many seconds each account's clock is ahead.
    server.Data.Run("CREATE TABLE IF NOT EXISTS clock (account TEXT PRIMARY KEY, ahead TEXT) WITHOUT ROWID");
    server.On(DEBUG_CHARACTER, ifDeveloper(DebugCharacter));
    server.On(ADD_CURRENCY, ifDeveloper(AddCurrency));
    server.On(SERVER_TIME_OFFSET, ifDeveloper(std::bind_front(ShiftClock, std::ref(server.Data))));
}
