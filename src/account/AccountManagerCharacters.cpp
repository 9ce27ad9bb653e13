/*
 * Sends changes to characters, their equipment, skins and mods, and raises the matching update
 * events. Some methods test local rules before asking the server. Events follow one of two
 * patterns: some are raised only after success, others after either outcome, so listeners should
 * not take an event as proof of a change. The returned bool or loot carries the actual result.
 */
#include "account/ServerAction.h"
#include "model/characters/Character.h"
#include "model/characters/CharacterUtils.h"
#include "model/characters/ClientCharacterUtility.h"
#include "model/characters/EquipmentData.h"
#include "model/characters/Mod.h"
#include "model/net/CharacterRequests.h"
#include "net/HttpManager.h"
#include "ui/boxes/MessageBoxPanel.h"

// Under the placeholder order in Refused, code 5 and message "Locked" give "5 Locked" here and "5:
// Locked" with the text of PLAIN_ERROR.
static constexpr const char* CODE_AND_MESSAGE = "{2} {1}";
static constexpr Complaint PLAIN_ERROR{"Error ", "{2}: {1}"};

Task<bool> AccountManager::EquipCharacter(Shared<Character> character, EquipmentData* equipment) {
    // This is a plain function, not a coroutine: it wraps one piece for one character and hands
    // back the inner Task. That works because EquipCharacters takes its argument by value, so the
    // temporary need not outlive this call.
    return EquipCharacters({{character, {equipment}}});
}

Task<bool> AccountManager::EquipCharacters(CharacterEquipment characterEquipment) {
    StringStringArrayDictionary ids;
    for (auto& [character, pieces] : characterEquipment) {
        // The lookup creates the entry, so a character without pieces is still sent, with an empty
        // list. Pieces "a" and "b" for unit "X" become X: [a, b]. Entries with the same UnitDataID
        // share one list. Characters and pieces must not be null.
        auto& worn = ids[character->UnitDataID];
        for (const EquipmentData* piece : pieces)
            worn.push_back(piece->_guid);
    }
    auto reply = co_await _networkManager->EquipCharacters(ids);
    // The fallback text has to be set before Finish receives the reply, which is why the reply is
    // held in a variable.
    if (reply.ErrorDetails.Exception.empty())
        reply.ErrorDetails.Exception = "UKNOWN ERROR IN EQUIP CHARACTERS";
    bool done = Finish(reply, {"Equip Error", CODE_AND_MESSAGE});
    // Raised after a refusal as well, once Finish is through with the reply.
    OnCharacterEquipmentUpdated.Invoke();
    co_return done;
}

Task<bool> AccountManager::CraftEquipment(Shared<Character> character, EquipmentData* data, bool useGearCurrency) {
    // Paying with gear currency skips the resource test, since the left side is then already
    // false. Otherwise it runs first, so a player who fails both tests sees the resource message.
    // Either early exit sends no request and raises no event.
    if (!useGearCurrency && !ClientCharacterUtility::CanCraftEquipment(*_userAccount, data)) {
        MessageBoxPanel::ShowMessageBox("Craft Fail", "You can't craft that! You don't have enough resources.");
        co_return false;
    }
    if (!CharacterUtils::CanEquip(character.get(), data, false, true)) {
        MessageBoxPanel::ShowMessageBox("Craft Fail", "You can't craft that! This character can't use this right now.");
        co_return false;
    }
    bool done = Finish(co_await _networkManager->CraftItemAndEquipCharacter(character, data, useGearCurrency),
                       {"Crafting failed", "{2}: {1}"});
    OnCharacterEquipmentUpdated.Invoke();
    co_return done;
}

Task<std::optional<std::vector<LootData>>> AccountManager::SellItems(std::vector<SellItemInfo> sellItems, bool desythEquipment) {
    co_return FinishWithLoot(co_await _networkManager->SellItems(sellItems, desythEquipment),
                             {"Sell Items Error", CODE_AND_MESSAGE});
}

Task<bool> AccountManager::AddTrainingXP(Shared<Character> character, int amount) {
    // The outcome is stored first because the event is raised either way and must come after
    // Finish.
    bool done = Finish(co_await _networkManager->AddTrainingXP(character, amount), PLAIN_ERROR);
    OnCharacterXPUpdated.Invoke();
    co_return done;
}

Task<bool> AccountManager::TierUpCharacter(Shared<Character> character) {
    // Unlike AddTrainingXP, a refusal returns before the event, so listeners hear only of tier
    // changes that went through.
    if (!Finish(co_await _networkManager->TierUpCharacter(character), PLAIN_ERROR))
        co_return false;
    OnCharacterTierUpdated.Invoke();
    co_return true;
}

Task<bool> AccountManager::UpgradeAbility(Shared<Character> character, std::string abilityId) {
    bool done = Finish(co_await _networkManager->UpgradeAbility(character, abilityId), PLAIN_ERROR);
    OnCharacterAbilityUpgraded.Invoke();
    co_return done;
}

Task<bool> AccountManager::AssignCharacterSkin(Shared<Character> character, const SkinData* skin) {
    co_return Finish(co_await _networkManager->AssignCharacterSkin(character, skin), PLAIN_ERROR);
}

Task<bool> AccountManager::UnlockCharacterSkin(Shared<Character> character, const SkinData* skin, bool useCurrency) {
    co_return Finish(co_await _networkManager->UnlockCharacterSkin(character, skin, useCurrency), PLAIN_ERROR);
}

Task<bool> AccountManager::EquipMod(Shared<Character> character, const ModBoardData* modBoard, Shared<Mod> mod, int slotIndex) {
    // Equipping raises the event on success alone, whereas UnequipMod, AssignModBoard and
    // UpgradeModBoard raise the same event after a refusal too.
    if (!Finish(co_await _networkManager->EquipMod(character, modBoard, mod, slotIndex), {"Equip Mod Error", CODE_AND_MESSAGE}))
        co_return false;
    OnCharacterModsUpdated.Invoke();
    co_return true;
}

Task<bool> AccountManager::UnequipMod(Shared<Character> character, const ModBoardData* modBoard, int slotIndex) {
    bool done =
        Finish(co_await _networkManager->UnequipMod(character, modBoard, slotIndex), {"Unequip Mod Error", CODE_AND_MESSAGE});
    OnCharacterModsUpdated.Invoke();
    co_return done;
}

Task<bool> AccountManager::AssignModBoard(Shared<Character> character, const ModBoardData* modBoard) {
    bool done =
        Finish(co_await _networkManager->AssignModboard(character, modBoard), {"Assign Mod board Error", CODE_AND_MESSAGE});
    OnCharacterModsUpdated.Invoke();
    co_return done;
}

Task<bool> AccountManager::UpgradeModBoard(Shared<Character> character, const ModBoardData* modBoard) {
    bool done =
        Finish(co_await _networkManager->UpgradeModboard(character, modBoard), {"Upgrade Mod board Error", CODE_AND_MESSAGE});
    OnCharacterModsUpdated.Invoke();
    co_return done;
}

Task<bool> AccountManager::FuseMods(IntIntListDictionary modsToFuse) {
    // Fusing, enhancing and locking raise no event of their own here, so the caller has to act on
    // the returned bool.
    co_return Finish(co_await _networkManager->FuseMods(modsToFuse), {"Fuse Mod Error", CODE_AND_MESSAGE});
}

Task<bool> AccountManager::EnhanceMod(int modId, int modStatIndex) {
    co_return Finish(co_await _networkManager->EnhanceMod(modId, modStatIndex), {"Enhance Mod Error", CODE_AND_MESSAGE});
}

Task<bool> AccountManager::LockMod(Shared<Mod> mod, bool locked) {
    co_return Finish(co_await _networkManager->LockMod(mod, locked), {"Lock Mod Error", CODE_AND_MESSAGE});
}

Task<std::optional<std::vector<LootData>>> AccountManager::SellMod(Shared<Mod> mod) {
    // A mod is sold as a batch of one through SellItems, so a refusal appears under the "Sell
    // Items Error" title. The fields are read before the Task is returned, and mod must not be
    // null.
    SellItemInfo item;
    item.ItemType = LootType::Mod;
    item.Id = mod->ModDataId;
    item.SecondaryId = mod->ModId;
    item.Amount = 1;
    return SellItems({item}, false);
}

Task<bool> AccountManager::DebugCharacter(std::string unitDataId, int shards, int xp, int loyaltyhearts, int gearTiersHead,
                                          int gearTiersBody, int gearTiersLegs, int gearTiersWeapon, int gearTiersAccessory) {
    // Eight ints stand side by side, so the compiler cannot catch two that are swapped. Keep this
    // order equal to the one in the request.
    co_return Finish(co_await _networkManager->DebugCharacter(unitDataId, shards, xp, loyaltyhearts, gearTiersHead, gearTiersBody,
                                                              gearTiersLegs, gearTiersWeapon, gearTiersAccessory),
                     {"Debug Character Error", CODE_AND_MESSAGE});
}
