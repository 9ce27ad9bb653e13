/*
 * Turns levels, tiers, gear, mods and abilities into one power number, for characters, for battle
 * results and for what a battle recommends. The entry points collect these inputs from their
 * different sources, add gear and mods to a PowerBonus, and then let its Rate apply the tables in
 * GlobalsData. Gear and mods must be added before Rate runs, since it reads the sums as they
 * stand. A change to that formula shifts character and battle ratings alike.
 */
#include "model/account/UserAccount.h"
#include "model/battle/BattleData.h"
#include "model/characters/CharacterClassData.h"
#include "model/characters/CharacterUtils.h"
#include "model/characters/EquipmentData.h"
#include "model/characters/ModData.h"
#include "model/characters/ModGlobalsData.h"
#include "model/data/Records.h"
#include "model/globals/GlobalsData.h"
#include "model/net/BattleResult.h"
#include "model/units/UnitData.h"
#include <numeric>
#include <stdexcept>

namespace {

/// What gear and powerstones add to the percentage that lifts the rest.
struct PowerBonus {
    const GlobalsData& globals;
    float equipment = 0;
    float mods = 0;

    // The table gives a factor that is multiplied by the tier: a factor of 0.5 at tier 4 adds 2
    // points. A slot without a table adds nothing.
    void AddEquipment(EquipmentSlotType slot, int tier) {
        if (const IntFloatDictionary* multiplier = globals._powerRatingEquipmentMultiplier.Find(slot))
            equipment += multiplier->Evaluate(tier) * float(tier);
    }
    // Unlike gear, the table's value is the whole bonus and isn't multiplied by the tier.
    void AddMod(const ModData& mod) { mods += globals._powerRatingModTierMultiplier.Evaluate(mod._tier); }

    // The level part and the ability part are both raised by the same percentage. With a level
    // part of 10 * 8 = 80, an ability part of 10 * 4 = 40, and bonuses of 10 for tier, 9 for gear
    // and 6 for mods, the lift is 1.25 and the rating 150.
    int Rate(int level, int tier, int abilityLevelSum) const {
        float levelMultiplier = globals._powerRatingLevelMultiplier.Evaluate(level);
        float tierBonus = globals._powerRatingTierMultiplier.Evaluate(tier);
        float abilityMultiplier = globals._powerRatingAbilityLevelMultiplier.Evaluate(abilityLevelSum);
        float lift = ((tierBonus + equipment) + mods) / 100 + 1;
        return ToInt((levelMultiplier * float(level)) * lift + lift * (abilityMultiplier * float(abilityLevelSum)));
    }
};

const GlobalsData& Globals(const StaticDataManager& staticDataManager) { return *staticDataManager.Get<GlobalsData>(); }

// Counts only the abilities that the character has at its present tier.
int AbilityLevelSum(const Character& character, const UnitData& unit, bool excludeEpicAbility) {
    int sum = 0;
    auto* characterClass = dynamic_cast<const CharacterClassData*>(unit._class.Data());
    // Without class data there is no telling which abilities exist or which is the epic one, so
    // the stored upgrades are summed as they are and `excludeEpicAbility` has no effect.
    if (!characterClass) {
        for (auto& [ability, level] : character.AbilityUpgrades)
            sum += level;
        return sum;
    }
    // The 1 makes an ability count from the moment it is there: at upgrade level 0 it gives 1, at
    // level 3 it gives 4.
    auto add = [&](const AbilityDataReference& ability) {
        sum += CharacterUtils::AbilityUpgradeLevel(&character, ability._guid) + 1;
    };
    add(characterClass->_activeAbility._ability);
    if (!excludeEpicAbility && characterClass->_epicAbility._ability)
        add(characterClass->_epicAbility._ability);
    for (auto* abilities : {&characterClass->_unlockableAbilities, &characterClass->_unlockableSpawnAbilities})
        for (const UnlockableAbilityWrapper& ability : *abilities)
            if (ability._minTier <= character.CurrentTier)
                add(ability._ability);
    return sum;
}

}  // namespace

// Rates plain numbers, without a character. Either pointer may be null, which means no bonus from
// that source, but the entries of `mods` are dereferenced and must not be null.
int CharacterUtils::CalcualtePowerLevel(int level, int tier, int abilityLevelSum,
                                        const OrderedMap<EquipmentSlotType, int>* equipment, const std::vector<ModData*>* mods,
                                        const StaticDataManager& staticDataManager) {
    PowerBonus bonus{Globals(staticDataManager)};
    if (equipment)
        for (auto& [slot, gearTier] : *equipment)
            bonus.AddEquipment(slot, gearTier);
    if (mods)
        for (const ModData* mod : *mods)
            bonus.AddMod(*mod);
    return bonus.Rate(level, tier, abilityLevelSum);
}

int CharacterUtils::CalculatePowerLevel(const Character* character, const std::vector<std::shared_ptr<const Mod>>* mods,
                                        const StaticDataManager& staticDataManager, bool excludeEpicAbility) {
    // A locked character rates 0, except an NPC, for which being unlocked isn't required.
    if (!character || (!character->IsNPC && !character->IsUnlocked))
        return 0;
    const UnitData* unit = staticDataManager.Get<UnitData>(character->UnitDataID, true);
    if (!unit)
        throw std::invalid_argument("There is no unit " + character->UnitDataID + " to rate");
    PowerBonus bonus{Globals(staticDataManager)};
    // Gear whose record isn't found is skipped, so it lowers the rating instead of failing it;
    // only a missing unit throws.
    for (auto& [slot, id] : character->Equipment)
        if (const EquipmentData* item = staticDataManager.Get<EquipmentData>(id, true))
            bonus.AddEquipment(slot, item->_equipmentTier);
    if (mods)
        for (auto& mod : *mods)
            if (const ModData* data = mod ? staticDataManager.Get<ModData>(mod->ModDataId, true) : nullptr)
                bonus.AddMod(*data);
    return bonus.Rate(character->CurrentLevel, character->CurrentTier, AbilityLevelSum(*character, *unit, excludeEpicAbility));
}

int CharacterUtils::CalculatePowerLevel(const Character* character, const UserAccount& account,
                                        const StaticDataManager& staticDataManager, bool excludeEpicAbility) {
    // Checked here too, so that a null character never reaches the lookup of its mods.
    if (!character)
        return 0;
    auto mods = GetEquippedMods(character, *account.Mods);
    return CalculatePowerLevel(character, &mods, staticDataManager, excludeEpicAbility);
}

int CharacterUtils::CalculatePowerLevel(const CharacterBattleResult& characterResult,
                                        const StaticDataManager& staticDataManager) {
    // A result without a list of mods is rated as if none were worn.
    auto* mods = characterResult.EquippedMods ? &*characterResult.EquippedMods : nullptr;
    return CalculatePowerLevel(characterResult.Character.get(), mods, staticDataManager);
}

// One mod for each board slot that the recommended level opens. With level requirements of 10, 20
// and 30 and a recommended level of 25, that is two.
static std::vector<ModData*> RecommendedMods(const BattleData& battleData, const StaticDataManager& staticDataManager) {
    if (battleData._reccomendedModTier <= 0)
        return {};
    auto& levels = staticDataManager.Get<ModGlobalsData>()->_modBoardCharacterLevelRequirements;
    auto slots = std::ranges::count_if(levels, [&](int level) { return level <= battleData._recommendedCharacterLevel; });
    auto kinds = AllRecords<ModData>(staticDataManager);
    auto kind = std::ranges::find(kinds, battleData._reccomendedModTier, &ModData::_tier);
    // The first record of the tier stands for all slots, which is enough because the rating reads
    // nothing but the tier.
    return kind == kinds.end() ? std::vector<ModData*>() : std::vector<ModData*>(size_t(slots), *kind);
}

// Rates one imagined character that meets the recommendations, then multiplies by the total of the
// squad sizes: squads of 5 and 3 at a rating of 100 give 800.
double CharacterUtils::CalculateReccomendedPowerLevel(const BattleData* battleData, const StaticDataManager& staticDataManager) {
    OrderedMap<EquipmentSlotType, int> equipment;
    for (EquipmentSlotType slot : {EquipmentSlotType::Accessory, EquipmentSlotType::Body, EquipmentSlotType::Head,
                                   EquipmentSlotType::Legs, EquipmentSlotType::Weapon})
        equipment[slot] = battleData->_recommendedGearTier;
    std::vector<ModData*> mods = RecommendedMods(*battleData, staticDataManager);
    // Stands in for the sum over real abilities: tier 2 and ability level 3 give 3 * 4 = 12.
    int abilityLevelSum = (battleData->_recommendedCharacterTier + 1) * (battleData->_reccomendedAbilityLevel + 1);
    // Held in 64 bits so that the product with the squad sizes isn't computed as an int.
    int64_t rating = CalcualtePowerLevel(battleData->_recommendedCharacterLevel, battleData->_recommendedCharacterTier,
                                         abilityLevelSum, &equipment, &mods, staticDataManager);
    auto& squads = battleData->_squadSizes;
    return double(std::accumulate(squads.begin(), squads.end(), int64_t(0)) * rating);
}
