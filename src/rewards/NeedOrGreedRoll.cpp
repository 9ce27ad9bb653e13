/*
 * Decides for each dropped piece of gear which character gets it, and puts what nobody needs up
 * for sale. DetermineNeedOrGreed finds the eligible characters once per loot entry and then rolls
 * copy by copy until no candidate is left. The account isn't changed meanwhile, so the growing Won
 * list is what keeps a character from winning the same slot and tier twice, across entries too.
 * Need later groups those wins by character for the equip request.
 */
#include "rewards/NeedOrGreedRoll.h"
#include "model/account/UserAccount.h"
#include "model/characters/Character.h"
#include "model/characters/CharacterUtils.h"
#include "model/characters/EquipmentData.h"
#include "model/data/ListUtility.h"
#include "model/loot/LootData.h"

using Characters = std::vector<Shared<Character>>;

/// So many of a kind are sold and shown one by one, more of them as one lot.
static constexpr int MOST_SINGLE_PIECES = 10;

static Characters DetermineElegibility(const UserAccount& account, EquipmentData* piece) {
    Characters eligible = account.UnlockedCharacters();
    std::erase_if(eligible, [&](const Shared<Character>& character) {
        // A character stays only if he can equip the piece and it is, in the form meant for him,
        // the very next one he should get for that slot.
        return !CharacterUtils::CanEquip(character.get(), piece, false, false) ||
               CharacterUtils::GetNextBestEquipment(character.get(), piece->_equipmentSlotType) !=
                   CharacterUtils::GetEquipmentForGeneric(character.get(), piece);
    });
    return eligible;
}

/// The piece itself and what it stands for are both of its tier and slot.
static bool HasWonItsLike(const std::vector<EquipInfoToShow>& won, const Shared<Character>& character,
                          const EquipmentData& piece) {
    return std::ranges::any_of(won, [&](const EquipInfoToShow& info) {
        return info.WinnerOfThisLoot == character && info.Equipment->_equipmentTier == piece._equipmentTier &&
               info.Equipment->_equipmentSlotType == piece._equipmentSlotType;
    });
}

/// Nobody, if there is no candidate.
static Shared<Character> DrawWinner(const Characters& candidates, const Characters& charactersUsed) {
    Characters preferred = candidates;
    std::erase_if(preferred, [&](const Shared<Character>& candidate) {
        // Characters are matched by unit id and not by pointer, so those used may be other objects
        // than the account's.
        return std::ranges::find(charactersUsed, candidate->UnitDataID, &Character::UnitDataID) == charactersUsed.end();
    });
    // Those who fought go first; the other candidates have a chance only if none of the fighters
    // is among them.
    return ListUtility::GetRandom(preferred.empty() ? candidates : preferred);
}

/// False if nobody needs it.
static bool RollFor(NeedOrGreedRoll& roll, EquipmentData* piece, Characters eligible, const Characters& charactersUsed,
                    int mostLosers) {
    Characters candidates = eligible;
    std::erase_if(candidates, [&](const Shared<Character>& candidate) { return HasWonItsLike(roll.Won, candidate, *piece); });
    const Shared<Character> winner = DrawWinner(candidates, charactersUsed);
    if (!winner)
        return false;
    // The winner is taken out before the losers are drawn, so he can't turn up among his own
    // rivals.
    std::erase(eligible, winner);
    roll.Won.push_back({piece, winner, ListUtility::TakeRandom(eligible, mostLosers)});
    return true;
}

NeedOrGreedRoll NeedOrGreedRoll::DetermineNeedOrGreed(const UserAccount& account, const std::vector<LootData>& loot,
                                                      const Characters& charactersUsed, int mostLosers) {
    NeedOrGreedRoll roll;
    for (const LootData& entry : loot) {
        auto* piece = entry._lootType == LootType::Equipment ? dynamic_cast<EquipmentData*>(entry._data.Data()) : nullptr;
        if (!piece)
            continue;
        const Characters eligible = DetermineElegibility(account, piece);
        // A negative amount counts as none, since it would become a huge count in the insert
        // below.
        int left = std::max(entry._amount, 0);
        // Each win removes a candidate, so the loop ends even for large amounts: 5 copies with 2
        // candidates give 2 wins and leave 3 to sell.
        while (left > 0 && RollFor(roll, piece, eligible, charactersUsed, mostLosers))
            left--;
        // With 10 left there are ten entries of 1, with 12 a single entry of 12, and with 0
        // nothing is added.
        const bool isLot = left > MOST_SINGLE_PIECES;
        roll.Greed.insert(roll.Greed.end(), isLot ? 1 : left, {LootType::Equipment, isLot ? left : 1, piece});
    }
    return roll;
}

AccountManager::CharacterEquipment NeedOrGreedRoll::Need() const {
    // One character may win several pieces, for different slots or tiers, and they have to reach
    // the request under a single key.
    OrderedMap<Shared<Character>, std::vector<EquipmentData*>> need;
    for (const EquipInfoToShow& info : Won)
        need[info.WinnerOfThisLoot].push_back(info.Equipment);
    return {need.begin(), need.end()};
}
