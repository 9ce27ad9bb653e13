#pragma once
#include "engine/base/Common.h"
#include "model/loot/LootData.h"
#include "services/GameState.h"

struct BattleResult;
struct BattleStartParameters;
struct Character;
struct DeepLinkReward;
struct LeaderboardEntry;

/// Shows all loot that the player is given, panel after panel, and then decides where he goes. It is the current state only
/// after a battle; otherwise it works over the one that is.
class RewardState : public GameState {
public:
    /// Not when a flow ends in the recruit hall or at an event.
    Signal<> RewardsCompleted;

    /// Shards get a card for each of `characters`; the cards show how far the player is with `deeplink`.
    void EnterState(const std::vector<LootData>& rewards, std::vector<Shared<Character>> characters,
                    Shared<DeepLinkReward> deeplink, bool popBreadcrumbOnComplete);
    void EnterState(BattleData* battle, Shared<BattleResult> battleResult, Shared<BattleStartParameters> startParams,
                    const std::vector<LeaderboardEntry>& leaderboardEntries, bool firstWinForThisBattle);
    /// What was bought. The entry may be none.
    void EnterState(const StoreEntryData* storeEntryData, const std::vector<LootData>& rewards);

    bool RewardsInProgress() const { return _rewardsInProgress; }

    void Enter() override;
    void Exit() override;

private:
    void ForgetBattle();
    void BeginFlow();

    // The steps, in their order.
    void ShowPostCombat();
    void ShowRewardsPanel();
    void GoToNeedOrGreed();
    void GoToSkinDuplicates();
    void ShowGachaShop();
    void DoGachaMoment(const std::vector<LootData>& characterLoot);
    void ShowEvent();
    void GoToAccountLevelUp();
    void GoToMQChapterSwap();
    void NextState();

    BattleData* ChosenBattle() const;
    void GoToBossDefeat();
    void LoadBossDefeatPanel();
    void GoBack();

    bool IsAtHome() const;
    bool ShowsBossDefeat() const;
    std::vector<LootData> RewardsOfType(LootType type) const;
    bool HaveCharacterRewards(std::vector<LootData>& characterLoot, bool newUnlocksOnly) const;
    bool CanTransitionToCombat(bool isNeedOrGreedPanel) const;
    BattleData* GetRepeatBattleData(bool isNeedOrGreedPanel) const;
    BattleData* GetNextStageBattleData(bool isNeedOrGreedPanel) const;
    static BattleData* GetNextBattleData(const BattleData* battle);

    std::vector<LootData> _rewards;
    std::vector<Shared<Character>> _characters;
    Shared<DeepLinkReward> _deeplink;  // outlasts a battle, which may have been fought for it
    const StoreEntryData* _storeEntryData = nullptr;
    BattleData* _battle = nullptr;
    Shared<BattleResult> _battleResult;
    Shared<BattleStartParameters> _startParams;
    bool _skipStars = false, _firstWinForThisBattle = false, _popBreadcrumOnComplete = false;
    bool _showedRewardPanel = false, _showedNeedOrGreed = false, _rewardsInProgress = false;
};
