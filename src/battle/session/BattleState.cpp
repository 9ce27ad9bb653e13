#include "battle/session/BattleState.h"
#include "assets/AssetManager.h"
#include "assets/TemplatePoolManager.h"
#include "battle/cinematics/CinematicBattleSequence.h"
#include "battle/encounters/EncounterManager.h"
#include "battle/session/BattleEndSubState.h"
#include "battle/session/BattleInProgressState.h"
#include "battle/session/BattleLoadSubState.h"
#include "battle/session/BattlePhaseTransitionSubState.h"
#include "battle/session/BattleStateMachine.h"
#include "combat/clock/BattleTime.h"
#include "combat/movement/BattleRedZoneManager.h"
#include "combat/units/UnitManager.h"
#include "engine/device/Device.h"
#include "model/battle/BattleUtility.h"
#include "model/time/UnixTimeUtility.h"
#include "rewards/RewardState.h"
#include "services/AnalyticsManager.h"
#include "services/GameStateManager.h"
#include "services/SceneUtility.h"
#include "services/ServiceLocator.h"
#include "tutorials/TutorialManager.h"

void BattleState::Enter() {
    BattleStartTime = UnixTimeUtility::Now();
    Device::SetKeepAwake(true);
    _stateMachine = std::make_shared<BattleStateMachine>(this);
    _stateMachine->GetState<BattleLoadSubState>()->OnLoadComplete.AddListener(this, &BattleState::OnLoad);
    _tutorialManager->SetEnableTutorialUpdate(false);
    PhaseState = BattlePhaseState::NotStarted;
    BattleResult = std::make_shared<::BattleResult>();
    FirstWinForThisBattle = false;
}

void BattleState::Update() {
    if (!Device::KeepsAwake() && !ServiceLocator::Get<EncounterManager>()->IsPaused())  // a download has ended
        Device::SetKeepAwake(true);
    std::shared_ptr(_stateMachine)->Update();
}

void BattleState::Step() {
    const auto keep = _stateMachine;
    if (BattleSubState* state = CurrentState())
        state->Step();
}

void BattleState::Exit() {
    Log::Debug("Exit battle state");
    _stateMachine->ChangeState(nullptr);
    if (ServiceLocator::Get<EncounterManager>()->BattleData())  // it is left before its end
        _stateMachine->GetState<BattleEndSubState>()->BattleCompleteCleanUp();
    ServiceLocator::Get<UnitManager>()->Clear(true);
    BattleTime::Restart();
    ServiceLocator::Get<TemplatePoolManager>()->ClearAllPools();
    ServiceLocator::Get<BattleRedZoneManager>()->Cleanup();
    Device::SetKeepAwake(false);
    CloseHud();
    _tutorialManager->SetEnableTutorialUpdate(true);
}

/// A soft reset leaves no state.
void BattleState::TearDown() { Device::SetKeepAwake(false); }

BattleSubState* BattleState::CurrentState() const { return _stateMachine ? _stateMachine->CurrentState() : nullptr; }
std::string_view BattleState::CurrentStateName() const { return CurrentState() ? _stateMachine->NameOf(CurrentState()) : ""; }
bool BattleState::Initializing() const { return !CurrentState() || _stateMachine->GetState<BattleLoadSubState>()->IsLoading(); }

void BattleState::LoadBattle(std::shared_ptr<BattleStartParameters> battleParams) {
    BattleParameters = std::move(battleParams);
    _battleType = BattleUtility::GetBattleType(BattleData());
    _cinematicSequences.clear();
    _stateMachine->GetState<BattleLoadSubState>()->EnterLoadState(BattleParameters);
}

void BattleState::OnLoad() {
    if (Scene* scene = nullptr; ServiceLocator::Get<SceneLoadingManager>()->TryGetLoadedScene(BattleScene, scene))
        RegisterCinematicSequences(SceneUtility::GetRootComponentsInChidren<CinematicBattleSequence>(scene));
    ServiceLocator::Get<BattleRedZoneManager>()->Init();
    OnLoadComplete.Invoke();
}

void BattleState::RegisterCinematicSequences(const std::vector<CinematicBattleSequence*>& sequences) {
    _cinematicSequences.insert(_cinematicSequences.end(), sequences.begin(), sequences.end());
}

CinematicBattleSequence* BattleState::CinematicSequence(CinematicBattleSequenceType type) const {
    for (const Ref<CinematicBattleSequence>& sequence : _cinematicSequences)
        if (sequence && sequence->BattleSequenceType == type)
            return sequence.Get();
    return nullptr;
}

void BattleState::StartBattle() {
    if (_battleType == BattleType::FirstTime) {
        _analyticsManager->TrackEvent("FirstTime_BattleLoaded");
        _assetManager->DownloadBundles(DownloadPreloadSet::HomeScene, [](bool) {}, true);
    }
    _stateMachine->ChangeState<BattleInProgressState>();
    OnBattleActive.Invoke();
}

void BattleState::StartNextBattlePhase(std::shared_ptr<BattleStartParameters> battleParams) {
    _stateMachine->GetState<BattlePhaseTransitionSubState>()->NextPhaseBattleParams = std::move(battleParams);
    _stateMachine->ChangeState<BattlePhaseTransitionSubState>();
}

void BattleState::GoToRewards(const std::vector<LeaderboardEntry>& leaderboardEntries) {
    Device::SetKeepAwake(false);
    _gameStateManager->GetState<RewardState>()->EnterState(BattleParameters->BattleData, BattleResult, BattleParameters,
                                                           leaderboardEntries, FirstWinForThisBattle);
}
