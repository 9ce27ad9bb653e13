/*
 * Winds up a fight and decides where the game goes next. Enter ends the battle and starts
 * BattleComplete, which stops the units, starts EndBattleSequence beside itself, reports the
 * result and loads the reward sprites. The two meet in three flags, for the camera, the server
 * call and the assets: WaitForEverything looks at them once a frame and gives up on them after a
 * timeout. OnEverythingComplete then picks the next phase, the tutorial's continuation, the
 * rewards or the way back.
 */
#include "battle/session/BattleEndSubState.h"
#include "account/AccountManager.h"
#include "assets/AssetManager.h"
#include "assets/ClientStaticDataManager.h"
#include "battle/cinematics/CinematicBattleSequence.h"
#include "battle/encounters/EncounterManager.h"
#include "battle/session/BattleBridgeState.h"
#include "battle/session/BattleState.h"
#include "battle/session/BattleStateMachine.h"
#include "battle/session/KeptFight.h"
#include "battle_hud/input/BattleInputManager.h"
#include "combat/abilities/HazardManager.h"
#include "combat/abilities/ProjectileManager.h"
#include "combat/ai/UnitStrategyDriver.h"
#include "combat/movement/CinematicState.h"
#include "combat/movement/UnitStateMachine.h"
#include "combat/units/UnitManager.h"
#include "meta/home/HomeState.h"
#include "model/campaign/CampaignUtility.h"
#include "model/net/BattleRequests.h"
#include "model/story/TutorialGlobalsData.h"
#include "net/NetworkRetryPanel.h"
#include "services/GameStateManager.h"
#include "ui/boxes/MessageBoxPanel.h"
#include "ui/boxes/WaitingGuard.h"
#include "ui/BreadcrumbManager.h"
#include "ui/UIManager.h"

static constexpr double PAUSE_WITHOUT_CINEMATIC = 0.5;

void BattleEndSubState::Enter() {
    // An answer left from an earlier battle would otherwise lead to its rewards in
    // OnEverythingComplete.
    _networkResponse = nullptr;
    _cameraComplete = _networkCallComplete = _assetLoadingComplete = false;
    // Set before EndBattle, whose listeners may leave this state: Exit then clears it, and the
    // check below sees that.
    _isActive = true;
    _toasts.emplace();
    _battleState->EndBattle();
    if (_isActive)  // or a listener has left the battle
        Start(BattleComplete());
}

void BattleEndSubState::Exit() {
    _isActive = false;
    _toasts.reset();
    // Only the closing sequence is stopped. BattleComplete runs on until its answer comes and then
    // finds _isActive false.
    _sequence.Stop();
}

// Whatever isn't NotCompleted counts as a win.
bool BattleEndSubState::IsWin() const { return _battleState->BattleResult->Result != BattleProgressState::NotCompleted; }

void BattleEndSubState::BattleCompleteCleanUp() {
    ServiceLocator::Get<ProjectileManager>()->Clear();
    for (Unit* unit : _unitManager->Units())
        if (unit->IsAlive() && !unit->IsDestroyed()) {
            unit->StrategyDriver->ClearCurrentCommands();
            unit->StateMachine->GetState<CinematicState>()->EnterCinematicState({}, {});
        }
    _battleInputManager->OnBattleEnd();
    _hazardManager->Clear();
    _encounterManager->SetNormalTimeScale(1);
    _encounterManager->Clear();
}

Task<> BattleEndSubState::BattleComplete() {
    // Keeps the state machine, and this state with it, alive while the coroutine waits.
    const auto keep = _stateMachine->shared_from_this();
    // Held on its own, so that the rewards go into the result that was sent, whatever the battle
    // state holds by then.
    const std::shared_ptr<BattleResult> result = _battleState->BattleResult;
    _battleCompleteStartTime = Time::Unscaled();
    BattleCompleteCleanUp();
    // Worked out before the result is sent, so that the account is asked as it was before this
    // win.
    _battleState->FirstWinForThisBattle =
        IsWin() && !CampaignUtility::IsBattleComplete(*_accountManager->UserAccount(), _battleState->BattleData());
    // Runs at the same time as the server call, so the player waits for the longer of the two and
    // not for their sum.
    _sequence = _gameStateManager->StartRoutine(EndBattleSequence(PAUSE_WITHOUT_CINEMATIC));

    // Between phases nothing is sent, and the flag for the call is set at once.
    if (_battleState->PhaseState == BattlePhaseState::Completed) {
        _networkResponse = co_await _accountManager->BattleComplete(result);
        if (!_isActive)  // whoever claims the fight gets the same answer
            co_return Log::Error("Battle Complete call finally completed after waiting {0} seconds",
                                 float(Time::Unscaled() - _battleCompleteStartTime));
        // Without an answer the kept fight isn't forgotten, and the empty rewards make
        // OnEverythingComplete go back instead of showing them.
        if (_networkResponse) {
            KeptFight::Forget();
            result->Rewards = _networkResponse->Loot;
        } else
            result->Rewards.SetNull();
    }
    _networkCallComplete = true;
    co_await LoadPostCombatAssets();
}

Task<> BattleEndSubState::LoadPostCombatAssets() {
    std::vector<StaticData*> records;
    _staticDataManager->GetAll(records);
    co_await _assetManager->PreloadSprites(std::move(records), SpritePreloadTag::Rewards);
    _assetLoadingComplete = true;
}

Task<> BattleEndSubState::EndBattleSequence(double delaySeconds) {
    const auto keep = _stateMachine->shared_from_this();
    const bool hasQuit = _encounterManager->ForceQuit();
    const auto cinematic = IsWin() ? CinematicBattleSequenceType::Victory : CinematicBattleSequenceType::Defeat;
    // A victory is shown even after quitting; a defeat only if the player hasn't quit. Otherwise a
    // short pause stands in for the cinematic, and none at all after quitting.
    if (CinematicBattleSequence* sequence = _battleState->CinematicSequence(cinematic); sequence && (IsWin() || !hasQuit)) {
        // Listens before the sequence begins, so that one which completes at once isn't missed.
        sequence->OnCinematicComplete.AddListenerOneShot(this, &BattleEndSubState::OnCameraComplete);
        sequence->BeginSequence();
    } else {
        co_await RealSeconds(hasQuit ? 0 : delaySeconds);
        OnCameraComplete();
    }
    co_await WaitForEverything();
    OnEverythingComplete();
}

Task<> BattleEndSubState::WaitForEverything() {
    std::optional<WaitingGuard> waiting;
    while (!(_cameraComplete && _networkCallComplete && _assetLoadingComplete)) {
        // The waiting sign comes up once the camera is done and only the call holds things up; it
        // goes when this coroutine ends.
        if (_cameraComplete && !_networkCallComplete && !waiting)
            waiting.emplace();
        // Time spent in front of these panels doesn't count: the timeout starts anew each frame
        // they are open.
        if (_uiManager->Get<NetworkRetryPanel>()->State() == PanelState::Open || _uiManager->Get<MessageBoxPanel>()->EndsGame())
            _battleCompleteStartTime = Time::Unscaled();
        if (Time::Unscaled() >= _battleCompleteStartTime + _timeoutSeconds)
            GiveUpWaiting();
        co_await NextFrame();
    }
}

/// For one thing a frame.
void BattleEndSubState::GiveUpWaiting() {
    auto giveUp = [](bool& isComplete, const char* name) {
        Log::Error("{0} not set to true after 20 seconds. Something went wrong", name);
        isComplete = true;
    };
    // The call comes first, and only for it the player gets a message. If call and assets are both
    // missing at second 20, the call is given up in one frame and the assets in the next.
    if (!_networkCallComplete) {
        giveUp(_networkCallComplete, "_networkCallComplete");
        MessageBoxPanel::ShowMessageBox("Error", "Combat network call timed out. Completion may have not be recorded.");
    } else if (!_assetLoadingComplete)
        giveUp(_assetLoadingComplete, "_assetLoadingComplete");
    else
        giveUp(_cameraComplete, "_cameraComplete");
}

void BattleEndSubState::OnEverythingComplete() {
    // From here on a late answer from the server is only logged.
    _isActive = false;
    if (_battleState->PhaseState == BattlePhaseState::InProgress)
        return LoadNextPhase();
    if (_battleState->BattleType() == BattleType::FtueBattle) {
        _gameStateManager->ChangeToFirstTimeLogin();
        return ReleaseContent();
    }
    // Goes on only when the player closes the message.
    if (_battleState->BattleType() == BattleType::FirstTime) {
        const auto* tutorials = _staticDataManager->Get<TutorialGlobalsData>();
        return MessageBoxPanel::ShowMessageBox(tutorials->_leaveGuildTitle, tutorials->_leaveGuildText)
            ->OnPanelClose.AddListenerOneShot(this, &BattleEndSubState::FirstTimeeFTUECombat);
    }
    if (_networkResponse && !_battleState->BattleResult->Rewards.IsNull())
        return _battleState->GoToRewards(_networkResponse->LeaderboardEntries);
    GoBack();
}

void BattleEndSubState::GoBack() {
    auto* history = ServiceLocator::Get<BreadcrumbManager>();
    const std::shared_ptr<Breadcrumb> next = history->PeekNextBreadCrumb();
    // A panel without a state of its own needs the home state under it, so that is entered first
    // and the panel opened from there. Other entries are loaded directly.
    const auto* panel = dynamic_cast<BreadcrumbPanel*>(next.get());
    if (!next) {
        ReleaseContent();
        _gameStateManager->ChangeState<HomeState>();
    } else if (panel && !panel->OverrideState) {
        ReleaseContent();
        HomeState::EnterStateWithAction([history] { history->LoadNextBreadcrumb(); });
    } else
        history->LoadNextBreadcrumb();
}

void BattleEndSubState::LoadNextPhase() {
    _battleState->StartNextBattlePhase(_battleState->BattleParameters);
    ReleaseContent();
}

void BattleEndSubState::FirstTimeeFTUECombat() {
    if (_staticDataManager->Get<TutorialGlobalsData>()->_showTutorialDungeon)
        _gameStateManager->GetState<BattleBridgeState>()->LoadFirstTimeBattle();
    else
        _gameStateManager->ChangeToFirstTimeLogin();
    ReleaseContent();
}

void BattleEndSubState::ReleaseContent() { _assetManager->ReleaseTag(AssetManager::TAG_BATTLE); }
