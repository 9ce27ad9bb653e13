#pragma once
#include "engine/base/AssetReference.h"
#include "model/characters/CharacterStats.h"
#include "model/characters/ClassTypes.h"

struct AchievementData;
struct BattleData;
struct Character;
struct CharacterBattleResult;
struct CharacterClassData;
struct CharacterRequirementData;
struct ClassData;
struct CraftItemData;
struct EquipmentData;
struct IUnlockableAbility;
struct UnitData;
struct UnitWrapperData;
struct UserAccount;
class StaticDataManager;

ENUM(CharacterUnlockMethod, Recruit, Event, None)

/// What screens and the set-up of battles ask about characters: how to show them, and what there is for them to do.
struct ClientCharacterUtility : CharacterStats {
    // An icon is an empty reference where there is none.
    static AssetReference GetIconForClassCategory(ClassCategoryType category);
    static AssetReference GetColorIconForClass(ClassCategoryType category);
    static AssetReference GetColorIconForRole(ClassRoleType role);
    static AssetReference GetIconForCharacterRequirement(const CharacterRequirementData& restriction);
    static std::string GetDisplayString(ClassCategoryType category);
    static bool IsEpic(const Character* character);
    /// The kind of damage against which the class is better armoured than usual at that level; Any for neither.
    static ClassDamageType ArmouredAgainst(const CharacterClassData& heroClass, int level);
    static int GetSortOrderForClass(const ClassData* classData);
    static CharacterUnlockMethod GetCharacterUnlockMethod(const UnitData* data);
    static std::vector<UnitData*> GetUnitDataFromClass(const ClassData* classdata);

    static const CharacterRequirementData* GetCharacterRequirementForSquadSlot(const BattleData* battleData, int squadIndex,
                                                                               int slotIndex);
    /// `isLeader`: its squad has no other rule.
    static const CharacterRequirementData* FirstCharacterRequirement(const BattleData* battleData, bool* isLeader = nullptr);
    static bool IsCharacterRequiredForBattle(const Character* character, const BattleData* battle);
    static bool CharacterRequirementsAllowed(const Character* character, const BattleData* battleData);

    static bool IsAbilityUnlocked(const Character* character, const IUnlockableAbility* ability);

    /// Are the materials there? Money isn't asked for.
    static bool CanCraftEquipment(const UserAccount& account, const EquipmentData* data);
    static bool CanCraftBetterEquipment(const UserAccount& account, const Character* character);
    /// Now or later; `needNow`: for the next piece of a slot.
    static bool CanUseCraftItem(const Character* character, const CraftItemData* craftItem, bool* needNow = nullptr);
    static bool EmptyModSlotHasAvailableMod(const Character* character, const UserAccount& account);
    static bool CanHeartUp(const UserAccount& account, const Character* character);
    static bool CanLevelUpFromTrainingXP(const UserAccount& account, const Character* character);
    static bool WeaponQuestAvailable(const UserAccount& account, const Character* character, bool checkCanAfford);
    static BattleData* GetNextWeaponQuest(const Character* character, const UserAccount& userAccount);

    /// Can the battle bring the character closer to a heart? `loyaltyAchievement`: to which.
    static bool LoyaltyPossible(const Character* character, const UserAccount& account, const BattleData* battle,
                                AchievementData** loyaltyAchievement = nullptr);
    static bool GetCloneTowerIsAlive(const UserAccount& userAccount, const Character* character);
    static float GetCloneTowerHealthPercent(int floor, StaticDataManager& staticDataManager, const UserAccount& userAccount,
                                            const Character* character);
    static float GetCloneTowerHealthPercent(int floor, StaticDataManager& staticDataManager,
                                            const CharacterBattleResult& characterResult);
    static std::shared_ptr<const Character> GetMainTank(const std::vector<std::shared_ptr<const Character>>& characters);
    static std::shared_ptr<Character> GenerateCharacterFromUnitWrapper(const UnitWrapperData* unitWrapper);
};
