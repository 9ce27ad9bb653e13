#include "model/net/CharacterRequests.h"

JSON_NAMESPACE("Common.Network.RequestResponse")
FIELDS(EquipCharactersRequest, AccountID, CharactersEquipmentPairs)
FIELDS(CraftEquipRequest, AccountID, CharacterId, Equipment, UseGearCurrency)
FIELDS(SellItemInfo, ItemType, Id, SecondaryId, Amount)
FIELDS(SellItemsRequest, AccountID, SellItems, DeSynthEquipmentIfPossible)
FIELDS(SellItemsResponse, Loot, UserAccount)
FIELDS(AddTrainingXPToCharacterRequest, AccountID, CharacterId, TrainingXPAmount)
FIELDS(TierUpCharacterRequest, AccountID, CharacterId)
FIELDS(UpgradeAbilityRequest, AccountID, CharacterId, AbilityId)
FIELDS(UpgradeAbilityResponse, UserAccount)
FIELDS(AssignCharacterSkinRequest, AccountID, CharacterId, SkinId)
FIELDS(UnlockCharacterSkinRequest, AccountID, CharacterId, SkinId, UseCurrency)
FIELDS(UnlockCharacterSkinResponse, UserAccount)
FIELDS(EquipModRequest, AccountID, CharacterId, ModBoardId, ModId, SlotIndex)
FIELDS(EquipModResponse, UserAccount)
FIELDS(UnequipModRequest, AccountID, CharacterId, ModBoardId, SlotIndex)
FIELDS(UnequipModResponse, UserAccount)
FIELDS(FuseModRequest, AccountID, ModsToFuse)
FIELDS(FuseModResponse, UserAccount)
FIELDS(EnhanceModRequest, AccountID, ModId, StatIndex)
FIELDS(EnhanceModResponse, UserAccount)
FIELDS(LockModRequest, AccountID, ModId, Lock)
FIELDS(LockModResponse, UserAccount)
FIELDS(AssignModBoardRequest, AccountID, CharacterId, ModBoardId)
FIELDS(AssignModBoardResponse, UserAccount)
FIELDS(UpgradeModBoardRequest, AccountID, CharacterId, ModBoardId)
FIELDS(UpgradeModBoardResponse, UserAccount)
FIELDS(DebugCharacterRequest, AccountID, UnitDataId, Shards, CharacterXP, LoyaltyHearts, GearHead, GearBody, GearLegs, GearWeapon,
       GearAccesory)

std::vector<SellItemInfo> SellItemInfo::AllOf(LootType type, const StringIntDictionary& amounts) {
    std::vector<SellItemInfo> items;
    for (const auto& [id, amount] : amounts) {
        SellItemInfo& item = items.emplace_back();
        item.ItemType = type;
        item.Id = id;
        item.Amount = amount;
    }
    return items;
}
