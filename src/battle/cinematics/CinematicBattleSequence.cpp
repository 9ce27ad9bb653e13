#include "battle/cinematics/CinematicBattleSequence.h"
#include "battle/cinematics/LetterBoxPanel.h"
#include "battle/encounters/EncounterManager.h"
#include "battle/session/BattleState.h"
#include "battle_hud/panels/CombatHudPanel.h"
#include "combat/movement/CinematicState.h"
#include "combat/movement/UnitStateMachine.h"
#include "combat/units/UnitManager.h"
#include "combat/visuals/UnitAnimationController.h"
#include "engine/cameras/CameraBrain.h"
#include "services/GameStateManager.h"
#include "services/SceneObjectUtility.h"
#include "services/ServiceLocator.h"
#include "ui/UIManager.h"

FIELDS(CinematicBattleSequence, BattleSequenceType, _sequenceId, _parameterName, _parameterValue, _duration, _camera,
       _cameraPriority, _resetPriorityToOriginalValue, _ignorePriorityReset, _cameraAnimator, _showLetterBox, _allowSkip,
       _cameraAnimationTrigger, _enemyAnimationTrigger, _characterAnimationTrigger)

bool CinematicBattleSequence::HasLetterBox() const { return _showLetterBox && _uiManager->PanelsInstantiated(); }

/// Not when the battle has ended meanwhile.
bool CinematicBattleSequence::FightGoesOn() const {
    return (BattleSequenceType == CinematicBattleSequenceType::Intro ||
            BattleSequenceType == CinematicBattleSequenceType::Encounter) &&
           ServiceLocator::Get<EncounterManager>()->BattleData();
}

static void Act(const FilterableScope<Unit*>& units, const std::string& trigger) {
    for (Unit* unit : units)
        if (!trigger.empty() && !unit->IsDestroyed() && unit->IsAlive())
            unit->StateMachine->GetState<CinematicState>()->EnterCinematicState({}, trigger);
}

void CinematicBattleSequence::BeginSequence() {
    ServiceLocator::Populate(_unitManager, _uiManager);
    _battleState = ServiceLocator::Get<GameStateManager>()->GetState<BattleState>();
    _brain = SceneObjectUtility::FindObjectOfType<CameraBrain>();
    _endTime = _duration > 0 ? std::optional(Time::Now() + _duration) : std::nullopt;
    if (_camera) {
        if (!_isRunning || _checkCameraTransition)  // or else it has been raised already
            _originalCamPriority = _camera->_priority;
        _camera->_priority = _cameraPriority;
        if (_cameraAnimator)
            _cameraAnimator->SetTrigger(_cameraAnimationTrigger);
    }
    Act(_unitManager->Units().Filter(&Unit::IsCharacter), _characterAnimationTrigger);
    Act(_unitManager->Units().Filter(std::not_fn(&Unit::PlayerControlled)), _enemyAnimationTrigger);
    if (HasLetterBox())
        _uiManager->Open<LetterBoxPanel>()->OnSkip.AddListener(this, &CinematicBattleSequence::OnSkip);
    if (_showLetterBox)
        _battleState->ShowUI(false);
    _isRunning = true;
    _checkCameraTransition = _skipBlend = false;
}

void CinematicBattleSequence::EndSequence() {
    if (!_isRunning)
        return;
    StartCameraTransiiton();
    if (ServiceLocator::Get<EncounterManager>()->BattleData())
        _battleState->ShowUI(true);
}

void CinematicBattleSequence::StartCameraTransiiton() {
    _endTime.reset();
    if (!_camera || _ignorePriorityReset)
        return End();
    const int priority = _resetPriorityToOriginalValue ? _originalCamPriority : 0;
    if (std::exchange(_camera->_priority, priority) == priority)
        return End();
    _checkCameraTransition = true;
}

void CinematicBattleSequence::OnFrame() {
    if (_endTime && Time::Now() > *_endTime)
        StartCameraTransiiton();
    else if (_checkCameraTransition)
        WatchCameraTransition();
}

void CinematicBattleSequence::WatchCameraTransition() {
    if (_brain && _brain->IsBlending()) {
        if (_skipBlend)
            return SkipCameraBlend();
        _cameraTransitionHasStarted = true;
        return;
    }
    const bool noBlendWillCome = !_brain || _brain->ActiveVirtualCamera() != _camera.Get();
    if (!_cameraTransitionHasStarted && !noBlendWillCome && !(_skipBlend && _resetPriorityToOriginalValue))
        return;
    if (_skipBlend && _brain) {  // it hasn't seen the change yet
        _brain->SetEnabled(false);
        _brain->SetEnabled(true);
    }
    End();
}

void CinematicBattleSequence::OnSkip() {
    if (!_allowSkip)
        return;
    if (_endTime)
        StartCameraTransiiton();
    if (_camera && _brain && _brain->IsBlending())
        SkipCameraBlend();
    else
        _skipBlend = true;
}

void CinematicBattleSequence::SkipCameraBlend() {
    const CameraBrain::Blend blend = *_brain->ActiveBlend();
    if (!blend.CamA && !blend.CamB) {
        Log::Error("somehow active blending between two null cameras");
        return End();
    }
    const Ref<VirtualCamera> destination = !blend.CamB || blend.CamB.Get() == _camera.Get() ? blend.CamA : blend.CamB;
    _brain->SetEnabled(false);
    for (const Ref<VirtualCamera>& camera : {blend.CamA, blend.CamB})
        if (camera)
            camera->SetActive(false);
    if (destination)
        destination->SetActive(true);
    _brain->SetEnabled(true);
    End();
}

void CinematicBattleSequence::End() {
    _checkCameraTransition = false;
    if (!std::exchange(_isRunning, false))
        return;
    const bool fightGoesOn = FightGoesOn();
    for (Unit* unit : _unitManager->Units())
        if (fightGoesOn && !unit->IsDestroyed() && unit->IsAlive()) {
            unit->UnitAnimationController()->ResetAnimation();
            unit->StateMachine->ChangeToSearching();
        }
    if (HasLetterBox()) {
        _uiManager->Get<LetterBoxPanel>()->OnSkip.RemoveListener(this, &CinematicBattleSequence::OnSkip);
        _uiManager->Close<LetterBoxPanel>(false);
    }
    if (_showLetterBox && fightGoesOn)
        _battleState->ShowUI(true);
    OnCinematicComplete.Invoke();
    if (BattleSequenceType == CinematicBattleSequenceType::Intro && _uiManager->PanelsInstantiated())
        _uiManager->Get<CombatHudPanel>()->PlayStartAnimation();
}
