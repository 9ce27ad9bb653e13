#include "engine/base/MemberName.h"
#include "model/account/TrainingXPInfo.h"
#include "model/characters/Character.h"
#include "model/characters/EquipmentData.h"
#include "model/characters/ModBoardData.h"
#include "model/characters/ModInventory.h"
#include "model/characters/ModsUtility.h"
#include "model/characters/SkinData.h"
#include "model/net/CharacterRequests.h"
#include "net/HttpManager.h"

template <class Request> static Request About(const Character& character) {
    Request request;
    request.CharacterId = character.UnitDataID;
    return request;
}

template <class Request> static Request About(const Character& character, const ModBoardData& board) {
    auto request = About<Request>(character);
    request.ModBoardId = board._guid;
    return request;
}

Task<HttpResponse<UserAccount>> HttpManager::EquipCharacters(StringStringArrayDictionary charactersEquipmentMapping) {
    std::vector<std::string> ids;
    for (auto& [id, equipment] : charactersEquipmentMapping)
        ids.push_back(id);
    EquipCharactersRequest request;
    request.CharactersEquipmentPairs = std::move(charactersEquipmentMapping);
    return Ask(EQUIP_CHARACTERS, std::move(request), {{"Characters", UnwrapListToString(ids, true)}});
}

Task<HttpResponse<SellItemsResponse>> HttpManager::SellItems(std::vector<SellItemInfo> sellItems, bool desythEquipment) {
    std::vector<std::string> ids;
    for (const SellItemInfo& item : sellItems)
        ids.push_back(item.Id);
    SellItemsRequest request;
    request.SellItems = std::move(sellItems);
    request.DeSynthEquipmentIfPossible = desythEquipment;
    auto response = co_await Ask(SELL_ITEMS, std::move(request));
    if (response.IsSuccessful())
        Report([&] {
            Properties properties{{"Items", ToJson(ids, ClassNames::Left)}};
            if (response.Value && !response.Value->Loot.empty())
                properties["SoldAmount"] = NumberText(response.Value->Loot.front()._amount);
            Track("SellItems", properties);
        });
    co_return response;
}

Task<HttpResponse<UserAccount>> HttpManager::CraftItemAndEquipCharacter(Shared<Character> character, EquipmentData* equipment,
                                                                        bool useGearCurrency) {
    auto request = About<CraftEquipRequest>(*character);
    request.Equipment = equipment;
    request.UseGearCurrency = useGearCurrency;
    return Ask(CRAFT_AND_EQUIP, std::move(request),
               {{"Character", character->UnitDataID},
                {"Equipment", equipment->_guid},
                {"EquipmentTier", NumberText(equipment->_equipmentTier)},
                {"UseGearCurrency", NumberText(useGearCurrency)}});
}

Task<HttpResponse<UserAccount>> HttpManager::AddTrainingXP(Shared<Character> character, int amount) {
    auto request = About<AddTrainingXPToCharacterRequest>(*character);
    request.TrainingXPAmount = amount;
    return Ask(ADD_TRAINING_XP, std::move(request),
               {{"Character", character->UnitDataID},
                {"TXPAmount", NumberText(amount)},
                {"TXPTotal", NumberText(CurrentAccount().TrainingXPInfo->TrainingXP)},
                {"CharacterLevel", NumberText(character->CurrentLevel)}});
}

Task<HttpResponse<UserAccount>> HttpManager::TierUpCharacter(Shared<Character> character) {
    return Ask(TIER_UP_CHARACTER, About<TierUpCharacterRequest>(*character),
               {{"Character", character->UnitDataID}, {"CharacterTier", NumberText(character->CurrentTier)}});
}

Task<HttpResponse<UpgradeAbilityResponse>> HttpManager::UpgradeAbility(Shared<Character> character, std::string abilityId) {
    auto request = About<UpgradeAbilityRequest>(*character);
    request.AbilityId = abilityId;
    auto response = co_await Ask(UPGRADE_ABILITY, std::move(request));
    if (!response.Value || !response.Value->UserAccount || !response.Value->UserAccount->Characters)
        co_return response;
    Report([&] {
        for (auto& upgraded : *response.Value->UserAccount->Characters)
            if (upgraded && upgraded->UnitDataID == character->UnitDataID)
                Track("UpgradeAbility", {{"Character", upgraded->UnitDataID},
                                         {"AbilityId", abilityId},
                                         {"AbilityLevel", NumberText(upgraded->AbilityUpgrades.Get(abilityId))}});
    });
    co_return response;
}

Task<HttpResponse<UserAccount>> HttpManager::AssignCharacterSkin(Shared<Character> character, const SkinData* skin) {
    auto request = About<AssignCharacterSkinRequest>(*character);
    request.SkinId = skin->_guid;
    return Ask(ASSIGN_CHARACTER_SKIN, std::move(request), {{"Character", character->UnitDataID}, {"Skin", skin->_guid}});
}

Task<HttpResponse<UnlockCharacterSkinResponse>> HttpManager::UnlockCharacterSkin(Shared<Character> character,
                                                                                 const SkinData* skin, bool useCurrency) {
    auto request = About<UnlockCharacterSkinRequest>(*character);
    request.SkinId = skin->_guid;
    request.UseCurrency = useCurrency;
    return Ask(UNLOCK_CHARACTER_SKIN, std::move(request), {{"Character", character->UnitDataID}, {"Skin", skin->_guid}});
}

Task<HttpResponse<EquipModResponse>> HttpManager::EquipMod(Shared<Character> character, const ModBoardData* modBoard,
                                                           Shared<Mod> mod, int slotIndex) {
    auto request = About<EquipModRequest>(*character, *modBoard);
    request.ModId = mod->ModId;
    request.SlotIndex = slotIndex;
    auto response = co_await Ask(EQUIP_MOD, std::move(request));
    if (const ModData* data = ModsUtility::ModData(mod.get()); data && response.IsSuccessful())
        Report([&] {
            Track("EquipMod", {{"Character", character->UnitDataID},
                               {"ModTier", NumberText(data->_tier)},
                               {"ModShape", MemberName(data->_modShape)}});
        });
    co_return response;
}

Task<HttpResponse<UnequipModResponse>> HttpManager::UnequipMod(Shared<Character> character, const ModBoardData* modBoard,
                                                               int slotIndex) {
    auto request = About<UnequipModRequest>(*character, *modBoard);
    request.SlotIndex = slotIndex;
    return Ask(UNEQUIP_MOD, std::move(request), {{"Character", character->UnitDataID}});
}

Task<HttpResponse<FuseModResponse>> HttpManager::FuseMods(IntIntListDictionary modsToFuse) {
    FuseModRequest request;
    request.ModsToFuse = modsToFuse;
    auto response = co_await Ask(FUSE_MOD, std::move(request));
    if (response.IsSuccessful())
        Report([&] {
            for (auto& [modId, consumed] : modsToFuse)
                if (const ModData* data = ModsUtility::ModData(CurrentAccount().Mods->GetMod(modId).get()))
                    Track("FuseMod", {{"ModTier", NumberText(data->_tier)}});
        });
    co_return response;
}

Task<HttpResponse<EnhanceModResponse>> HttpManager::EnhanceMod(int modId, int modStatIndex) {
    EnhanceModRequest request;
    request.ModId = modId;
    request.StatIndex = modStatIndex;
    auto response = co_await Ask(ENHANCE_MOD, std::move(request));
    if (response.IsSuccessful())
        Report([&] {
            const Shared<Mod> mod = CurrentAccount().Mods->GetMod(modId);
            const ModData* data = ModsUtility::ModData(mod.get());
            if (!data || size_t(modStatIndex) > mod->SubStats.size())
                return;
            StatType stat = modStatIndex == 0 ? data->_primaryStat : (mod->SubStats.begin() + modStatIndex - 1)->first;
            Track("EnhanceMod", {{"ModTier", NumberText(data->_tier)}, {"StatType", MemberName(stat)}});
        });
    co_return response;
}

Task<HttpResponse<LockModResponse>> HttpManager::LockMod(Shared<Mod> mod, bool locked) {
    LockModRequest request;
    request.ModId = mod->ModId;
    request.Lock = locked;
    return Ask(LOCK_MOD, std::move(request), {{"Lock", NumberText(locked)}});
}

Task<HttpResponse<AssignModBoardResponse>> HttpManager::AssignModboard(Shared<Character> character,
                                                                       const ModBoardData* modBoard) {
    return Ask(ASSIGN_MOD_BOARD, About<AssignModBoardRequest>(*character, *modBoard),
               {{"Character", character->UnitDataID}, {"ModBoard", modBoard->_guid}});
}

Task<HttpResponse<UpgradeModBoardResponse>> HttpManager::UpgradeModboard(Shared<Character> character,
                                                                         const ModBoardData* modBoard) {
    return Ask(UPGRADE_MOD_BOARD, About<UpgradeModBoardRequest>(*character, *modBoard),
               {{"Character", character->UnitDataID}, {"ModBoard", modBoard->_guid}});
}

Task<HttpResponse<UserAccount>> HttpManager::DebugCharacter(std::string unitDataId, int shards, int xp, int loyaltyHearts,
                                                            int gearTiersHead, int gearTiersBody, int gearTiersLegs,
                                                            int gearTiersWeapon, int gearTiersAccessory) {
    DebugCharacterRequest request;
    request.UnitDataId = unitDataId;
    request.Shards = shards;
    request.CharacterXP = xp;
    request.LoyaltyHearts = loyaltyHearts;
    request.GearHead = gearTiersHead;
    request.GearBody = gearTiersBody;
    request.GearLegs = gearTiersLegs;
    request.GearWeapon = gearTiersWeapon;
    request.GearAccesory = gearTiersAccessory;
    return Ask(DEBUG_CHARACTER, std::move(request),
               {{"Character", unitDataId},
                {"ShardsAdded", NumberText(shards)},
                {"XpAdded", NumberText(xp)},
                {"LoyaltyAdded", NumberText(loyaltyHearts)}});
}
