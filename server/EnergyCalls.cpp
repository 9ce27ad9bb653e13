#include "model/account/UserEnergyInfo.h"
#include "model/achievements/AchievementData.h"
#include "model/costs/EnergyUtils.h"
#include "model/net/StoreRequests.h"
#include "model/time/UnixTimeUtility.h"
#include "server/GameServer.h"

static void ClaimFreeEnergy(Caller& player, const EnergyData& kind) {
    UserEnergy& energy = player.EditEnergy(kind._guid);
    Require(EnergyUtils::FreeEnergyAvailable(energy, &player.Account), 409, "There is nothing to claim");
    energy.LastFreeEnergyTime = UnixTimeUtility::Now();
    AddSaturating(energy.EnergyAmount, kind._freeEnergyAmount);
}

static void BuyEnergy(Caller& player, const EnergyData& kind) {
    Require(kind._paidRefreshAllowed, 403, "That can't be bought");
    player.Pay(EnergyUtils::GetPaidRefreshCost(player.EditEnergy(kind._guid)));
    UserEnergy& energy = player.EditEnergy(kind._guid);
    energy.TotalPaidRefreshes++;
    energy.LastPaidRefreshTime = UnixTimeUtility::Now();
    AddSaturating(energy.EnergyAmount, kind._paidRefreshAmount);
}

static void AddEnergy(Caller& player, const AddEnergyRequest& request) {
    const EnergyData& kind = RequireRecord<EnergyData>(request.Energy._guid, "energy");
    if (request.FreeClaim)
        ClaimFreeEnergy(player, kind);
    else
        BuyEnergy(player, kind);
    player.Did({.Kind = AchievementCalculationType::RefreshEnergy, .Subject = kind._guid, .IsFree = request.FreeClaim});
}

void AddEnergyCalls(GameServer& server) { server.On(ADD_ENERGY, AddEnergy); }
