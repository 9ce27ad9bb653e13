#pragma once
#include "model/account/UserAccount.h"
#include "model/data/Dictionaries.h"
#include "model/loot/LootData.h"
#include "model/net/BaseRequest.h"
#include "model/net/Endpoint.h"

// A character is named by the id of its unit.

struct EquipCharactersRequest : BaseRequest {
    RECORD(EquipCharactersRequest, BaseRequest)
    std::string AccountID;
    StringStringArrayDictionary CharactersEquipmentPairs;
};
struct CraftEquipRequest : BaseRequest {
    RECORD(CraftEquipRequest, BaseRequest)
    std::string AccountID;
    std::string CharacterId;
    EquipmentDataReference Equipment;
    bool UseGearCurrency = false;  // instead of materials
};

/// Something to sell: a powerstone, surplus shards (Character), copies of a skin, or gear.
struct SellItemInfo {
    VALUE(SellItemInfo)
    LootType ItemType = LootType::None;
    std::string Id;
    int SecondaryId = 0;  // which powerstone
    int Amount = 0;

    /// So many of each id.
    static std::vector<SellItemInfo> AllOf(LootType type, const StringIntDictionary& amounts);
};

struct SellItemsRequest : BaseRequest {
    RECORD(SellItemsRequest, BaseRequest)
    std::string AccountID;
    std::vector<SellItemInfo> SellItems;
    bool DeSynthEquipmentIfPossible = false;
};
struct SellItemsResponse {
    RECORD(SellItemsResponse)
    std::vector<LootData> Loot;
    std::shared_ptr<::UserAccount> UserAccount;
};

struct AddTrainingXPToCharacterRequest : BaseRequest {
    RECORD(AddTrainingXPToCharacterRequest, BaseRequest)
    std::string AccountID;
    std::string CharacterId;
    int TrainingXPAmount = 0;
};
struct TierUpCharacterRequest : BaseRequest {
    RECORD(TierUpCharacterRequest, BaseRequest)
    std::string AccountID;
    std::string CharacterId;
};
struct UpgradeAbilityRequest : BaseRequest {
    RECORD(UpgradeAbilityRequest, BaseRequest)
    std::string AccountID;
    std::string CharacterId;
    std::string AbilityId;
};
struct UpgradeAbilityResponse {
    RECORD(UpgradeAbilityResponse)
    std::shared_ptr<::UserAccount> UserAccount;
};

struct AssignCharacterSkinRequest : BaseRequest {
    RECORD(AssignCharacterSkinRequest, BaseRequest)
    std::string AccountID;
    std::string CharacterId;
    std::string SkinId;
};
struct UnlockCharacterSkinRequest : BaseRequest {
    RECORD(UnlockCharacterSkinRequest, BaseRequest)
    std::string AccountID;
    std::string CharacterId;
    std::string SkinId;
    bool UseCurrency = false;
};
struct UnlockCharacterSkinResponse {
    RECORD(UnlockCharacterSkinResponse)
    std::shared_ptr<::UserAccount> UserAccount;
};

struct EquipModRequest : BaseRequest {
    RECORD(EquipModRequest, BaseRequest)
    std::string AccountID;
    std::string CharacterId;
    std::string ModBoardId;
    int ModId = 0;
    int SlotIndex = 0;
};
struct EquipModResponse {
    RECORD(EquipModResponse)
    std::shared_ptr<::UserAccount> UserAccount;
};

struct UnequipModRequest : BaseRequest {
    RECORD(UnequipModRequest, BaseRequest)
    std::string AccountID;
    std::string CharacterId;
    std::string ModBoardId;
    int SlotIndex = 0;
};
struct UnequipModResponse {
    RECORD(UnequipModResponse)
    std::shared_ptr<::UserAccount> UserAccount;
};

struct FuseModRequest : BaseRequest {
    RECORD(FuseModRequest, BaseRequest)
    std::string AccountID;
    IntIntListDictionary ModsToFuse;  // by the stone that grows, those that it consumes
};
struct FuseModResponse {
    RECORD(FuseModResponse)
    std::shared_ptr<::UserAccount> UserAccount;
};

struct EnhanceModRequest : BaseRequest {
    RECORD(EnhanceModRequest, BaseRequest)
    std::string AccountID;
    int ModId = 0;
    int StatIndex = 0;  // 0 is the primary stat, then the substats
};
struct EnhanceModResponse {
    RECORD(EnhanceModResponse)
    std::shared_ptr<::UserAccount> UserAccount;
};

struct LockModRequest : BaseRequest {
    RECORD(LockModRequest, BaseRequest)
    std::string AccountID;
    int ModId = 0;
    bool Lock = false;
};
struct LockModResponse {
    RECORD(LockModResponse)
    std::shared_ptr<::UserAccount> UserAccount;
};

struct AssignModBoardRequest : BaseRequest {
    RECORD(AssignModBoardRequest, BaseRequest)
    std::string AccountID;
    std::string CharacterId;
    std::string ModBoardId;
};
struct AssignModBoardResponse {
    RECORD(AssignModBoardResponse)
    std::shared_ptr<::UserAccount> UserAccount;
};

struct UpgradeModBoardRequest : BaseRequest {
    RECORD(UpgradeModBoardRequest, BaseRequest)
    std::string AccountID;
    std::string CharacterId;
    std::string ModBoardId;
};
struct UpgradeModBoardResponse {
    RECORD(UpgradeModBoardResponse)
    std::shared_ptr<::UserAccount> UserAccount;
};

struct DebugCharacterRequest : BaseRequest {
    RECORD(DebugCharacterRequest, BaseRequest)
    std::string AccountID;
    std::string UnitDataId;
    int Shards = 1;
    int CharacterXP = 0;
    int LoyaltyHearts = 0;
    int GearHead = 0;
    int GearBody = 0;
    int GearLegs = 0;
    int GearWeapon = 0;
    int GearAccesory = 0;
};

inline constexpr Endpoint<EquipCharactersRequest, UserAccount> EQUIP_CHARACTERS{
    {"api/character/equipcharacters", "EquipCharacters"}};
inline constexpr Endpoint<SellItemsRequest, SellItemsResponse> SELL_ITEMS{{"api/inventory/sellitems"}};
inline constexpr Endpoint<CraftEquipRequest, UserAccount> CRAFT_AND_EQUIP{{"api/character/craftandequip", "CraftItemAndEquip"}};
inline constexpr Endpoint<AddTrainingXPToCharacterRequest, UserAccount> ADD_TRAINING_XP{
    {"api/character/addTrainingXP", "AddTrainingXP"}};
inline constexpr Endpoint<TierUpCharacterRequest, UserAccount> TIER_UP_CHARACTER{
    {"api/character/tierUpCharacter", "TierUpCharacter"}};
inline constexpr Endpoint<UpgradeAbilityRequest, UpgradeAbilityResponse> UPGRADE_ABILITY{{"api/character/upgradeAbility"}};
inline constexpr Endpoint<AssignCharacterSkinRequest, UserAccount> ASSIGN_CHARACTER_SKIN{
    {"api/character/assignCharacterSkin", "AssignCharacterSkin"}};
inline constexpr Endpoint<UnlockCharacterSkinRequest, UnlockCharacterSkinResponse> UNLOCK_CHARACTER_SKIN{
    {"api/character/unlockCharacterSkin", "UnlockCharacterSkin"}};
inline constexpr Endpoint<EquipModRequest, EquipModResponse> EQUIP_MOD{{"api/character/equipmod"}};
inline constexpr Endpoint<UnequipModRequest, UnequipModResponse> UNEQUIP_MOD{{"api/character/unequipmod", "UnequipMod"}};
inline constexpr Endpoint<FuseModRequest, FuseModResponse> FUSE_MOD{{"api/character/fusemod"}};
inline constexpr Endpoint<EnhanceModRequest, EnhanceModResponse> ENHANCE_MOD{{"api/character/enhancemod"}};
inline constexpr Endpoint<LockModRequest, LockModResponse> LOCK_MOD{{"api/character/lockmod", "LockMod"}};
inline constexpr Endpoint<AssignModBoardRequest, AssignModBoardResponse> ASSIGN_MOD_BOARD{
    {"api/character/assignmodboard", "AssignModboard"}};
inline constexpr Endpoint<UpgradeModBoardRequest, UpgradeModBoardResponse> UPGRADE_MOD_BOARD{
    {"api/character/upgrademodboard", "UpgradeModboard"}};
inline constexpr Endpoint<DebugCharacterRequest, UserAccount> DEBUG_CHARACTER{{"api/character/debugcharacter", "DebugCharacter"}};
