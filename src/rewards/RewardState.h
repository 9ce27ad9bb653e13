#pragma once
#include "engine/base/Signal.h"
#include "engine/base/Task.h"
#include "rewards/RewardFlow.h"
#include "services/GameState.h"

struct LeaderboardEntry;

/// Shows all loot that the player is given, panel after panel, and then decides where he goes. Whatever is handed in waits until
/// he can see it: one flow at a time, and none from a battle's start until that battle's own. It is the current state only after
/// a battle; otherwise it works over the one that is.
class RewardState : public GameState {
public:
    /// After each flow, but not when it ends in the recruit hall or at an event.
    Signal<> RewardsCompleted;

    RewardState();

    // At any time, wherever the player is.

    /// Shards get a card for each of `characters`; the cards show how far the player is with `deeplink`. A flow that had to wait
    /// takes no step back.
    void EnterState(const std::vector<LootData>& rewards, std::vector<Shared<Character>> characters,
                    Shared<DeepLinkReward> deeplink, bool popBreadcrumbOnComplete);
    void EnterState(BattleData* battle, Shared<BattleResult> battleResult, Shared<BattleStartParameters> startParams,
                    const std::vector<LeaderboardEntry>& leaderboardEntries, bool firstWinForThisBattle);
    /// What was bought. The entry may be none.
    void EnterState(const StoreEntryData* storeEntryData, const std::vector<LootData>& rewards);

    /// Until everything that was handed in has been shown.
    bool RewardsInProgress() const { return _flow || _battleFlow || !_waiting.empty(); }

    /// At home no further flow begins while anybody keeps what this answers: for what none may cover, such as a recruit's
    /// reveal.
    std::shared_ptr<void> HoldBack() const { return _holdBack; }

    void Enter() override;
    void Exit() override;

private:
    using Step = void (RewardState::*)();

    void Add(RewardFlow flow);
    void ShowNextFlow();
    Task<> ShowNextFlowLater();
    std::vector<RewardFlow>::iterator FindNextFlow();
    bool CanShow() const;
    RewardFlow TakeFlow() { return *std::exchange(_flow, std::nullopt); }
    void PutBack(Step next);
    template <class T> T* Open(Step next, Step again);

    // The steps, in their order.
    void ShowPostCombat();
    void ShowRewardsPanel();
    void GoToNeedOrGreed();
    void GoToSkinDuplicates();
    void ShowGachaShop();
    void DoGachaMoment(const RewardFlow& flow, const std::vector<LootData>& characterLoot);
    void ShowEvent();
    void GoToAccountLevelUp();
    void GoToMQChapterSwap();
    void NextState();

    void LeaveBattle(const RewardFlow& flow);
    void GoToBossDefeat(BattleData* battle);
    void GoBack();
    bool IsAtHome() const;

    std::optional<RewardFlow> _flow;  // whose panels are open
    std::vector<RewardFlow> _waiting;
    std::optional<RewardFlow> _battleFlow;  // has been shown, and goes on when the others have been, too
    bool _isWaiting = false;
    std::shared_ptr<void> _holdBack;
    Shared<DeepLinkReward> _deeplink;  // of the last flow; it outlasts a battle, which may have been fought for it
};
