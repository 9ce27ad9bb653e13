/*
 * Combines an expedition as the account stores it with the clock and the global tables to tell its
 * state, prices and caps. Nothing here changes the account: a run that is over is only reported as
 * ready, while its stored state stays as it was. Levels and slot indexes count from 0, and the
 * tables are read with at(), which throws on an index outside them.
 */
#include "model/modes/ExpeditionUtils.h"
#include "model/account/AccountProgressInfo.h"
#include "model/account/ExpeditionInfo.h"
#include "model/account/UserAccount.h"
#include "model/characters/ClientCharacterUtility.h"
#include "model/data/Records.h"
#include "model/loot/LootUtility.h"
#include "model/modes/ExpeditionGlobalsData.h"
#include "model/modes/ExpeditionSlotData.h"
#include "model/stats/StatCurveData.h"
#include "model/time/UnixTimeUtility.h"

static const ExpeditionGlobalsData& Globals() { return *Records().Get<ExpeditionGlobalsData>(); }

// A start at 1000 with 3600 seconds for its level ends at 4600.
static double EndTime(const Expedition& expedition) {
    return expedition.StartTime + Globals()._durationPerUpgrade.at(expedition.Level);
}

// At the exact end time it still gives the stored state; only a later clock makes it ready.
ExpeditionState ExpeditionUtils::GetSimulatedState(const Expedition& expedition, const UserAccount&) {
    if (expedition.State != ExpeditionState::Available && UnixTimeUtility::Now() > EndTime(expedition))
        return ExpeditionState::ReadyToCollect;
    return expedition.State;
}

// An expedition that hasn't begun has no start to count from, so it gives the full duration. Once
// the end has passed, the clamp keeps the answer at 0.
int ExpeditionUtils::TimeRemaining(const Expedition& expedition, const UserAccount&) {
    if (expedition.State == ExpeditionState::Available)
        return Globals()._durationPerUpgrade.at(expedition.Level);
    return RoundToInt(std::max(0.0, EndTime(expedition) - UnixTimeUtility::Now()));
}

// Parts of an hour count, because the division is in float: at 25 an hour, 7200 seconds cost 50
// and 720 cost 5.
int ExpeditionUtils::SpeedUpCost(const Expedition& expedition, const UserAccount& account) {
    return RoundToInt(float(TimeRemaining(expedition, account)) / 3600 * float(Globals()._speedUpPricePerHour));
}

bool ExpeditionUtils::CanEmbark(const Character* character) { return !ClientCharacterUtility::IsEpic(character); }

// The account still owns what is returned, so the pointer must not outlive the entry there.
const Expedition* ExpeditionUtils::GetExpeditionById(const UserAccount& account, const std::string& expeditionId) {
    for (auto& expedition : account.ExpeditionInfo->Expeditions)
        if (expedition->GUID == expeditionId)
            return expedition.get();
    return nullptr;
}

// The account level is checked first. With 2 slots owned, index 2 is the next and can be bought,
// while index 3 has to wait for it.
ExpeditionUtils::SlotState ExpeditionUtils::GetSlotState(const UserAccount& account, int slotIndex, int* unlockLevel) {
    int level = Globals()._additionalSlotUnlockLevels.at(slotIndex);
    if (unlockLevel)
        *unlockLevel = level;
    if (account.AccountProgress->AccountLevel < level)
        return SlotState::LevelTooLow;
    return slotIndex == account.ExpeditionInfo->CurrentMaxExpeditions ? SlotState::Buyable : SlotState::PreviousSlotFirst;
}

std::string ExpeditionUtils::GetSlotLockText(const UserAccount& account, int slotIndex) {
    // Left unset here because GetSlotState fills it before it returns.
    int level;
    switch (GetSlotState(account, slotIndex, &level)) {
    case SlotState::LevelTooLow: return Format("Unlock at account level {0}", level);
    case SlotState::PreviousSlotFirst: return "Purchase previous slot first";
    default: return "";
    }
}

// The first cost is that of the second slot, hence the 1 taken off: who owns 1 slot pays entry 0.
// Call it only while a further slot has a cost, or at() throws.
const CostData& ExpeditionUtils::NextSlotCost(const UserAccount& account) {
    return Globals()._additionalSlotCosts._costs.at(account.ExpeditionInfo->CurrentMaxExpeditions - 1);
}

// The curve gives a number of levels while Level counts from 0, so 3 allowed levels mean a cap at
// level 2. The lower of this cap and that of the cost table holds.
bool ExpeditionUtils::IsAtMaxLevel(const Expedition& expedition, const UserAccount& account, int* accountLevelToRaise) {
    const ExpeditionGlobalsData& globals = Globals();
    const StatCurveData& levels = *globals._maxUpgradeLevels;
    int allowed = levels.Evaluate(account.AccountProgress->AccountLevel);
    // This is written below the cap too, so callers must look at the return value first.
    if (accountLevelToRaise) {
        // The curve is searched by value: if 3 levels are allowed now, this finds the first entry
        // that allows 4, and its key is the account level to reach.
        auto next = std::ranges::find(levels._values, allowed + 1, [](auto& entry) { return entry.second; });
        *accountLevelToRaise = next == levels._values.end() ? 0 : next->first;
    }
    return expedition.Level >= globals.MaxSlotUpgrades() - 1 || expedition.Level >= allowed - 1;
}

std::string ExpeditionUtils::GetMaxLevelText(const Expedition& expedition, const UserAccount& account) {
    int level;
    if (!IsAtMaxLevel(expedition, account, &level))
        return "";
    return level ? Format("Reach account level {0} to increase max level", level) : "Maximum level reached";
}

// At level 0 the price is entry 0. Ask IsAtMaxLevel first, as at() throws past the last cost.
const CostData& ExpeditionUtils::LevelUpCost(const Expedition& expedition) {
    return Globals()._slotUpgradeCosts._costs.at(expedition.Level);
}

// A slot that isn't owned is judged by its level 0 rewards, and there shards count even with an
// amount of 0. An owned one must pay more than 0 at its own level.
bool ExpeditionUtils::IsShardSlot(const ExpeditionSlotData* slot, const Expedition* expedition) {
    const LootBoxData* rewards = slot->_rewardsPerUpgrade.at(expedition ? expedition->Level : 0);
    auto shards = LootUtility::GetBestLootOfType(rewards, LootType::CharacterShards, nullptr, false);
    return shards && shards->_lootType == LootType::CharacterShards && (!expedition || shards->_amount > 0);
}
