#pragma once
#include "engine/base/Common.h"
#include "model/loot/LootData.h"

class RewardState;
struct BattleData;
struct BattleResult;
struct BattleStartParameters;
struct Character;
struct DeepLinkReward;
struct LeaderboardEntry;
struct StoreEntryData;
enum class RewardDisplayType : int;

/// Loot that the player was given in one go, what belongs to it, and how far it has been shown.
struct RewardFlow {
    std::vector<LootData> Rewards;
    std::vector<Shared<Character>> Characters;
    Shared<DeepLinkReward> DeepLink;
    const ::StoreEntryData* StoreEntryData = nullptr;
    bool PopBreadcrumOnComplete = false;

    // After a battle only.
    BattleData* Battle = nullptr;
    Shared<::BattleResult> BattleResult;
    Shared<BattleStartParameters> StartParams;
    Shared<std::vector<LeaderboardEntry>> LeaderboardEntries;  // the player's, after it
    bool FirstWinForThisBattle = false;
    BattleData* ChosenBattle = nullptr;  // the same again, or the next

    void (RewardState::*Next)() = nullptr;

    RewardDisplayType DisplayType() const;
    std::vector<LootData> RewardsOfType(LootType type) const;
    /// Without any characters, it is scrolls that the hall is to use up.
    bool HaveCharacterRewards(std::vector<LootData>& characterLoot, bool newUnlocksOnly) const;
    /// There is more to it than can be shown elsewhere.
    bool LeadsHome() const;

    bool ShowsBossDefeat() const;
    BattleData* GetRepeatBattleData(bool isNeedOrGreedPanel) const;
    BattleData* GetNextStageBattleData(bool isNeedOrGreedPanel) const;
    void ChooseBattle(bool repeat, bool next);

private:
    bool CanTransitionToCombat(bool isNeedOrGreedPanel) const;
};
