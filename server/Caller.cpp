#include "server/Caller.h"
#include "model/account/UserEnergyInfo.h"
#include "model/account/UserEventInfo.h"
#include "model/account/UserInventory.h"
#include "model/achievements/AchievementData.h"
#include "model/characters/Character.h"
#include "model/characters/ModInventory.h"
#include "model/costs/CostUtility.h"
#include "model/costs/EnergyUtils.h"
#include "model/globals/FeatureUnlockData.h"
#include "model/time/UnixTimeUtility.h"

/// Puts a copy in its place, to be changed.
template <class T> static T& Edit(Shared<T>& held) {
    auto copy = std::make_shared<T>(Cloned(*held));
    held = copy;
    return *copy;
}

const Character* Caller::FindHero(const std::string& unitId) const {
    for (auto& character : *Account.Characters)
        if (character->IsUnlocked && character->UnitDataID == unitId)
            return character.get();
    return nullptr;
}

Character& Caller::EditHero(const std::string& unitId) {
    Require(FindHero(unitId), 403, "That hero isn't yours");
    return EditCharacter(unitId);
}

Character& Caller::EditCharacter(const std::string& unitId) {
    auto& characters = Account.Characters.Edit();
    for (auto& character : characters)
        if (character->UnitDataID == unitId)
            return Edit(character);
    auto made = std::make_shared<Character>();
    made->UnitDataID = unitId;
    made->IsUnlocked = false;
    characters.push_back(made);
    return *made;
}

Mod& Caller::EditStone(int modId) {
    for (auto& stone : Account.Mods.Edit().AllMods)
        if (stone->ModId == modId)
            return Edit(stone);
    throw Refusal(403, "That powerstone isn't yours");
}

Shared<Mod> Caller::TakeStone(int modId) {
    Shared<Mod> stone = Account.Mods->GetMod(modId);
    Require(stone != nullptr, 403, "That powerstone isn't yours");
    Require(stone->CharacterEquipped.empty(), 409, "That powerstone is worn");
    Require(!stone->Locked, 409, "That powerstone is locked");
    std::erase(Account.Mods.Edit().AllMods, stone);
    return stone;
}

UserEvent& Caller::EditEvent(const std::string& eventId) {
    for (Shared<UserEvent>& active : Account.EventInfo.Edit().ActiveEvents)
        if (active->EventId == eventId) {
            const Class& kind = active->ClassOf();
            auto* copy = static_cast<UserEvent*>(kind.create());
            CloneFields(kind, copy, active.get());
            active.reset(copy);
            return *copy;
        }
    throw Refusal(403, "That event isn't on");
}

UserEnergy& Caller::EditEnergy(const std::string& energyId) {
    UserEnergy& energy = Account.Energies.Edit().UserEnergies[energyId];
    if (energy.EnergyData.empty()) {
        energy.EnergyData = RequireRecord<EnergyData>(energyId, "energy")._guid;
        energy.LastRefreshTime = UnixTimeUtility::Now();
        energy.EnergyAmount = EnergyUtils::MaxEnergy(energy, Account);
    }
    const double now = UnixTimeUtility::Now();  // a clock that ran ahead may have left later times
    energy.LastRefreshTime = std::min(energy.LastRefreshTime, now);
    energy.LastPaidRefreshTime = std::min(energy.LastPaidRefreshTime, now);
    energy.LastFreeEnergyTime = std::min(energy.LastFreeEnergyTime, EnergyUtils::LastFreeEnergyTime(energy));
    energy.EnergyAmount = EnergyUtils::GetEnergyAmountSimulated(energy, Account, Records(), &energy.LastRefreshTime);
    return energy;
}

void Caller::RequireFeature(FeatureUnlockDataReference FeatureUnlockGlobalsData::* feature) const {
    Require(Account.FeatureUnlocks->Get((Records().Get<FeatureUnlockGlobalsData>()->*feature)._guid), 403,
            "That isn't unlocked yet");
}

void Caller::RequireMeans(const CostData& cost) const {
    Require(CostUtility::CanAfford(Account, cost), 402, "You can't afford that");
}

void Caller::Pay(const CostData& cost, int times) {
    CostData total = cost;
    total._amount = ToInt(double(cost._amount) * times);
    RequireMeans(total);
    if (total._amount <= 0)
        return;
    if (!total._currency._guid.empty()) {
        Take(Account.Currencies, total._currency._guid, total._amount);
        Did({AchievementCalculationType::SpendCurrency, total._amount, total._currency._guid});
    } else if (!total._energy._guid.empty()) {
        EditEnergy(total._energy._guid).EnergyAmount -= total._amount;
        Did({AchievementCalculationType::SpendEnergy, total._amount, total._energy._guid});
    } else if (!total._craftItem._guid.empty()) {
        Take(Account.CraftItems, total._craftItem._guid, total._amount);
    }
}

void Caller::Pay(const std::vector<CostData>& costs) {
    for (const CostData& cost : costs)
        Pay(cost);
}

void Caller::PayAfterwards(CostData cost) {
    if (int left = 0; !CostUtility::CanAfford(Account, cost, &left))
        cost._amount = left;
    Pay(cost);
}

void Caller::Take(Section<UserInventory>& inventory, const std::string& id, int amount) {
    Require(inventory->Items.Get(id) >= amount, 402, "You don't have that many");
    inventory.Edit().Items[id] -= amount;
}
