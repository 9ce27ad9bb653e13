#pragma once
#include "model/characters/EquipmentSlotType.h"

struct AbilityData;
struct AbilityLevelData;
struct BattleData;
struct Character;
struct CharacterBattleResult;
struct CharacterClassData;
struct CharacterRequirementData;
struct EquipmentData;
struct FactionData;
struct IUnlockableAbility;
struct Mod;
struct ModBoardData;
struct ModData;
struct ModInventory;
struct SkinData;
struct UnitData;
struct UserAccount;
class StaticDataManager;

/// What a character is and wears, and what stands between it and more.
struct CharacterUtils {
    static UnitData* GetUnitData(const Character* character);
    /// Nothing for a unit that players can't collect.
    static CharacterClassData* GetCharacterClass(const Character* character);
    static UnitData* GetUnitDataFromCharacterClassData(const CharacterClassData* classData);
    static std::vector<UnitData*> GetFactionMembers(const FactionData* faction, const StaticDataManager& dataManager);
    static bool IsOnExpedition(const Character* character);
    static SkinData* GetCurrentEquippedSkin(const Character* character);

    static int GetCharacterXPTotalNeeded(const Character* character);
    static int GetCharacterXPRemaining(const Character* character);
    static int GetCharacterShardsTotalNeeded(const Character* character);
    static int GetCharacterShardsRemaining(const Character* character);
    static bool MaxTier(const Character* character);
    static bool CanTierUp(const Character* character);
    /// Shards that no tier is left for.
    static int OverflowShards(const Character* character);
    /// How many of its loyalty achievements are claimed.
    static int GetTotalHearts(const Character* character, const UserAccount& account);

    /// Whatever the tier: the active one, the epic one if there is one, what tiers unlock, and what runs when it spawns.
    static std::vector<const IUnlockableAbility*> GetAllAbilities(const CharacterClassData* characterClass);
    static int AbilityUpgradeLevel(const Character* character, const std::string& abilityID);
    /// The class's entry for an ability, also for what that one turns into at a higher level.
    static const IUnlockableAbility* GetAbilityWrapper(const CharacterClassData* characterClass, const std::string& abilityId);
    static const IUnlockableAbility* GetAbilityWrapper(const CharacterClassData* characterClass, const AbilityData* ability);
    static const std::vector<AbilityLevelData>* GetAbilityLevels(const Character* character, const std::string& abilityID);
    static AbilityData* GetAbilityAtLevel(const IUnlockableAbility* wrapper, int level);
    static AbilityData* GetAbilityAtLevel(AbilityData* ability, const std::vector<AbilityLevelData>& levels, int level);
    /// What exactly this tier unlocks.
    static const IUnlockableAbility* GetAbilityForTier(const Character* character, int tier);
    static const IUnlockableAbility* GetAbilityForTier(const UnitData* unitData, int tier);
    /// Those that can be upgraded.
    static std::vector<const IUnlockableAbility*> GetAllUnlockableAbilities(const Character* character);
    static const IUnlockableAbility* GetUnlockableAbility(const Character* character, const AbilityData* ability);
    static bool CanUpgradeAbility(const Character* character, const UserAccount& account, const IUnlockableAbility* ability);
    static bool CanUpgradeAnyAbility(const Character* character, const UserAccount& account);

    /// May it fill this slot of a battle? If not, `error` says why.
    static bool IsMatch(const Character* character, const CharacterRequirementData& requirement, std::string* error = nullptr);
    /// For a battle or a display: not the player's own, so that it counts even while locked.
    static std::shared_ptr<Character> DeepCopy(const Character* character);

    static int CalcualtePowerLevel(int level, int tier, int abilityLevelSum, const OrderedMap<EquipmentSlotType, int>* equipment,
                                   const std::vector<ModData*>* mods, const StaticDataManager& staticDataManager);
    static int CalculatePowerLevel(const Character* character, const std::vector<std::shared_ptr<const Mod>>* mods,
                                   const StaticDataManager& staticDataManager, bool excludeEpicAbility = false);
    static int CalculatePowerLevel(const Character* character, const UserAccount& account,
                                   const StaticDataManager& staticDataManager, bool excludeEpicAbility = false);
    static int CalculatePowerLevel(const CharacterBattleResult& characterResult, const StaticDataManager& staticDataManager);
    static double CalculateReccomendedPowerLevel(const BattleData* battleData, const StaticDataManager& staticDataManager);

    static void UpdateEquipmentCache();
    /// From the lowest tier to the highest. Ask again rather than keep the list: new static data empties it.
    static const std::vector<EquipmentData*>& GetAllValidEquipmentForSlot(const Character* character, EquipmentSlotType slotType);
    static const std::vector<EquipmentData*>& GetAllValidEquipmentForSlot(const CharacterClassData* classData,
                                                                          EquipmentSlotType slotType);
    static EquipmentData* GetEquipmentForGeneric(const Character* character, EquipmentData* genericEquipment);
    static EquipmentData* GetNextBestEquipment(const Character* character, EquipmentSlotType slotType);
    static EquipmentData* GetEquipmentInSlot(const Character* character, EquipmentSlotType slotType);
    static bool IsEquipped(const Character* character, const EquipmentData* equipment);
    /// The lowest tier that it wears, or the greatest int if it wears nothing.
    static int EquipmentFloor(const Character* character);
    static int EquipmentCeiling(const Character* character);
    static int CurrentEquipmentTierLimit(const Character* character);
    static bool CanEquip(const Character* character, const EquipmentData* equipment, bool ignoreTierAndLevel, bool ignoreGeneric);
    static EquipmentSlotTypeStringDictionary GetEquipmentForGivenTier(const Character* character, int equipmentTier);

    static ModBoardData* GetEquippedModBoard(const Character* character);
    /// The id of the board whose stones count: the chosen one, else the first that it has touched, else none.
    static const std::string& BoardInUse(const Character* character);
    static std::vector<std::shared_ptr<const Mod>> GetEquippedMods(const Character* character, const ModInventory& inventory);
};
