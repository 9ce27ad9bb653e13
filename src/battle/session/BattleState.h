#pragma once
#include "battle/cinematics/CinematicBattleSequenceType.h"
#include "battle/session/BattleStartParameters.h"
#include "engine/base/AssetReference.h"
#include "model/battle/BattleType.h"
#include "services/GameState.h"

class BattleStateMachine;
class BattleSubState;
class CinematicBattleSequence;
struct BattleResult;
struct LeaderboardEntry;

enum class BattlePhaseState { NotStarted, InProgress, Completed };

/// A battle, from its first frame of loading until it hands over to what follows. Holds what lasts through its phases; its
/// sub-states do the work. Whoever starts a battle changes to this state and then calls LoadBattle.
class BattleState : public GameState {
public:
    // In this order for each phase. Their listeners stay from battle to battle.
    Signal<> OnLoadComplete, OnBattleActive, OnBattleComplete;

    // These stay readable after the battle, until the next.
    std::shared_ptr<BattleStartParameters> BattleParameters;
    std::shared_ptr<::BattleResult> BattleResult;
    AssetReference BattleScene;
    double BattleStartTime = 0;  // by the server's clock
    BattlePhaseState PhaseState = BattlePhaseState::NotStarted;
    bool FirstWinForThisBattle = false;

    void Enter() override;
    void Update() override;
    void Step();
    void Exit() override;
    void TearDown() override;

    void LoadBattle(std::shared_ptr<BattleStartParameters> battleParams);
    void StartBattle();
    void StartNextBattlePhase(std::shared_ptr<BattleStartParameters> battleParams);
    void EndBattle() { OnBattleComplete.Invoke(); }
    void GoToRewards(const std::vector<LeaderboardEntry>& leaderboardEntries);

    /// The one that was loaded last, if any.
    ::BattleData* BattleData() const { return BattleParameters ? BattleParameters->BattleData : nullptr; }
    ::BattleType BattleType() const { return _battleType; }
    /// Nothing before LoadBattle, and outside a battle.
    BattleSubState* CurrentState() const;
    std::string_view CurrentStateName() const;
    bool Initializing() const;

    void RegisterCinematicSequences(const std::vector<CinematicBattleSequence*>& sequences);
    /// The first of that type that was registered for this phase, or nothing.
    CinematicBattleSequence* CinematicSequence(CinematicBattleSequenceType type) const;

    /// The panels of a fight, as this kind of battle has them.
    void ShowUI(bool visible);
    /// Once the film at its beginning is over.
    void PlayStartAnimation();
    /// All panels that a battle opens, its films' and lessons' too: none outlasts a phase.
    void CloseHud();

private:
    void OnLoad();

    std::shared_ptr<BattleStateMachine> _stateMachine;
    std::vector<Ref<CinematicBattleSequence>> _cinematicSequences;
    ::BattleType _battleType = ::BattleType::Campaign;
};
