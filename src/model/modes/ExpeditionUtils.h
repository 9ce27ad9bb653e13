#pragma once
#include "model/modes/Expedition.h"

struct Character;
struct CostData;
struct ExpeditionSlotData;
struct UserAccount;

/// How an expedition stands by the clock, and what its slot costs and pays.
struct ExpeditionUtils {
    enum class SlotState { Buyable, LevelTooLow, PreviousSlotFirst };

    static ExpeditionState GetSimulatedState(const Expedition& expedition, const UserAccount& account);
    /// Seconds; of an expedition that hasn't begun, all that it takes.
    static int TimeRemaining(const Expedition& expedition, const UserAccount& account);
    static int SpeedUpCost(const Expedition& expedition, const UserAccount& account);
    /// Epic heroes can't.
    static bool CanEmbark(const Character* character);
    static const Expedition* GetExpeditionById(const UserAccount& account, const std::string& expeditionId);

    /// Of a slot that the account doesn't own; `unlockLevel` is that of the account.
    static SlotState GetSlotState(const UserAccount& account, int slotIndex, int* unlockLevel = nullptr);
    /// Why it can't be bought; nothing if it can.
    static std::string GetSlotLockText(const UserAccount& account, int slotIndex);
    static const CostData& NextSlotCost(const UserAccount& account);
    /// At the cap, `accountLevelToRaise` is the account level that lifts it, or 0 if none does.
    static bool IsAtMaxLevel(const Expedition& expedition, const UserAccount& account, int* accountLevelToRaise = nullptr);
    /// What lifts the cap; nothing below it.
    static std::string GetMaxLevelText(const Expedition& expedition, const UserAccount& account);
    static const CostData& LevelUpCost(const Expedition& expedition);
    /// Does it pay shards rather than experience? `expedition` is none for a slot that the account doesn't own.
    static bool IsShardSlot(const ExpeditionSlotData* slot, const Expedition* expedition);
};
