#pragma once
#include "account/AccountManager.h"
#include "model/loot/LootData.h"

/// A piece of gear, who has won it, and who is shown losing the roll for it.
struct EquipInfoToShow {
    EquipmentData* Equipment = nullptr;
    Shared<Character> WinnerOfThisLoot;
    std::vector<Shared<Character>> OtherEligChrs;
};

/// Who gets the gear that has dropped: one for whom it is the next step, rather one who fought. The rest is to be sold.
struct NeedOrGreedRoll {
    std::vector<EquipInfoToShow> Won;
    std::vector<LootData> Greed;

    static NeedOrGreedRoll DetermineNeedOrGreed(const UserAccount& account, const std::vector<LootData>& loot,
                                                const std::vector<Shared<Character>>& charactersUsed, int mostLosers);
    /// What was won, by winner.
    AccountManager::CharacterEquipment Need() const;
};
