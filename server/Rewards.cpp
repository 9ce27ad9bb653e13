#include "server/Rewards.h"
#include "engine/base/Clone.h"
#include "model/account/TrainingXPInfo.h"
#include "model/account/UserEnergyInfo.h"
#include "model/account/UserInventory.h"
#include "model/characters/Character.h"
#include "model/characters/EquipmentData.h"
#include "model/characters/ModInventory.h"
#include "model/characters/Pet.h"
#include "model/costs/EnergyData.h"
#include "model/costs/EnergyUtils.h"
#include "model/globals/GlobalsData.h"
#include "model/loot/LootUtility.h"
#include "model/units/UnitData.h"
#include "server/GameServer.h"

/// Of a character that the account doesn't know yet, a new one without shards.
static Character& Edit(UserAccount& account, const std::string& unitId) {
    auto& characters = account.Characters.Edit();
    for (auto& character : characters)
        if (character->UnitDataID == unitId) {
            auto copy = std::make_shared<Character>(Cloned(*character));
            character = copy;
            return *copy;
        }
    auto made = std::make_shared<Character>();
    made->UnitDataID = unitId;
    made->IsUnlocked = false;
    characters.push_back(made);
    return *made;
}

template <class T> static const T& RewardOf(const std::string& id) {
    if (const T* record = RecordNamedBy<T>(id))
        return *record;
    throw Refusal(404, "There is no such reward");
}

static void Recruit(UserAccount& account, const std::string& unitId) {
    Character& character = Edit(account, unitId);
    if (character.IsUnlocked)
        throw Refusal(501, "The server can't give a character twice yet");
    character.IsUnlocked = true;
    character.CurrentTier = RewardOf<UnitData>(unitId)._startingTier;
    for (auto& equipment : Records().Globals()->_newCharacterDefaultEquipment)
        character.Equipment[equipment->_equipmentSlotType] = equipment._guid;
}

static void GiveEnergy(UserAccount& account, const std::string& id, int amount) {
    UserEnergy& energy = account.Energies.Edit().UserEnergies[id];
    energy.EnergyData = RewardOf<EnergyData>(id)._guid;
    energy.EnergyAmount = EnergyUtils::GetEnergyAmountSimulated(energy, account, Records(), &energy.LastRefreshTime);
    AddSaturating(energy.EnergyAmount, amount);
}

static void Give(UserAccount& account, const LootData& loot) {
    const std::string& id = loot._data._guid;
    auto put = [&](Section<UserInventory>& inventory) { AddSaturating(inventory.Edit().Items[id], loot._amount); };
    switch (loot._lootType) {
    case LootType::None: return;
    case LootType::Currency: return put(account.Currencies);
    case LootType::Equipment: return put(account.Equipment);
    case LootType::CraftItem: return put(account.CraftItems);
    case LootType::Skin: return put(account.Skins);
    case LootType::ProfilePortrait: return put(account.ProfilePortraits);
    case LootType::ProfileTitle: return put(account.ProfileTitles);
    case LootType::Character: return Recruit(account, id);
    case LootType::CharacterShards: return AddSaturating(Edit(account, id).ShardProgress, loot._amount);
    case LootType::Energy: return GiveEnergy(account, id, loot._amount);
    case LootType::FeatureUnlock: account.FeatureUnlocks.Edit()[id] = true; return;
    case LootType::TrainingXP: return AddSaturating(account.TrainingXPInfo.Edit().TrainingXP, loot._amount);
    case LootType::Pet: {
        auto pet = std::make_shared<Pet>();
        pet->PetDataId = id;
        account.Pets.Edit().push_back(pet);
        return;
    }
    default: throw Refusal(501, "The server can't give that yet");
    }
}

void Grant(UserAccount& account, const std::vector<LootData>& loot) {
    for (const LootData& entry : loot)
        Give(account, entry);
}
