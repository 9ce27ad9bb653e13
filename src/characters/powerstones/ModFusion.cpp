/*
 * Decides which stones a fusion may consume, fills the food slots and sends the request.
 * WhyNotFood is the rule that AutoSlot applies to each candidate. CanFuse has to pass before Fuse,
 * because Fuse reads the stone of each slot without checking for an empty one. Nothing is stored
 * here: the slots themselves carry the choice.
 */
#include "characters/powerstones/ModFusion.h"
#include "account/PlayerAccount.h"
#include "characters/powerstones/ModPayments.h"
#include "characters/powerstones/ModSale.h"
#include "characters/roster/Affording.h"
#include "model/characters/Mod.h"
#include "model/characters/ModsUtility.h"
#include "model/characters/UpgradeCosts.h"
#include "model/data/Dictionaries.h"
#include "ui/boxes/ErrorStingerPanel.h"
#include "ui/boxes/MessageBoxPanel.h"
#include "ui/boxes/WaitingGuard.h"

namespace ModFusion {

bool IsFree(const Mod& mod) { return !mod.Locked && mod.CharacterEquipped.empty() && !ModSale::Holds(mod); }

const char* WhyNotFood(const Mod& mod, const Mod& target) {
    if (mod.Locked)
        return "Powerstone is Locked.";
    if (!mod.CharacterEquipped.empty())
        return "Powerstone is Equipped.";
    // Food must have the same tier as the target, whose own data has to exist. A stone that is
    // both locked and worn was already reported as locked, since the first reason found wins.
    if (const ModData* data = ModsUtility::ModData(&mod); !data || data->_tier != ModsUtility::ModData(&target)->_tier)
        return "Powerstone is not a valid Tier.";
    // The target matches its own tier, so it has to be ruled out by id.
    return mod.ModId == target.ModId ? "Powerstone is targeted Fuse Powerstone." : nullptr;
}

ModSlot* SlotHolding(Slots slots, int modId) {
    for (const Ref<ModSlot>& slot : slots)
        if (slot->Slotted() && slot->Slotted()->ModId == modId)
            return slot.Get();
    return nullptr;
}

ModSlot* FirstEmpty(Slots slots) {
    for (const Ref<ModSlot>& slot : slots)
        if (!slot->Slotted())
            return slot.Get();
    return nullptr;
}

void AutoSlot(Slots slots, const std::vector<Shared<Mod>>& mods, const Mod& target) {
    // The first empty slot is looked up again for each stone, as the previous one may have filled
    // it. With two slots, one holding 7, and the stones 7, 9 and 12, 7 is skipped as already
    // slotted, 9 goes in and 12 finds no room.
    for (const Shared<Mod>& mod : mods)
        if (ModSlot* empty = FirstEmpty(slots); empty && !WhyNotFood(*mod, target) && !SlotHolding(slots, mod->ModId))
            empty->SetSlotted(mod);
    if (FirstEmpty(slots))
        ErrorStingerPanel::Show(TOO_FEW_STONES_TEXT);
}

bool CanFuse(const ModData& target, Slots food) {
    const std::optional<CostData> price = UpgradeCosts::Fusion(target);
    if (FirstEmpty(food))
        MessageBoxPanel::ShowMessageBox("Error", "Not enough Powerstones selected");
    else if (!ModPayments::HasAll(UpgradeCosts::Materials(target._fusionRecipe)))
        MessageBoxPanel::ShowMessageBox("Error", "Not enough crafting materials");
    else
        return price && AffordsOrOffers(*price);
    return false;
}

Task<bool> Fuse(int modId, std::vector<Ref<ModSlot>> food) {
    IntIntListDictionary fusions;
    // Fusing 5 with 8 and 9 sends one entry, 5 with the list 8, 9. The reference points into the
    // dictionary and must not be used once that is moved.
    std::vector<int>& consumed = fusions[modId];
    for (const Ref<ModSlot>& slot : food)
        consumed.push_back(slot->Slotted()->ModId);
    // Lives in the coroutine's frame, so it lasts until the reply has come.
    WaitingGuard waiting;
    co_return co_await ServiceLocator::Get<AccountManager>()->FuseMods(std::move(fusions));
}

}  // namespace ModFusion
