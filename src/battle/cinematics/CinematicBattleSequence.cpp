/*
 * Runs a scripted scene in up to three stages: it plays while _timeLeft counts down, waits in
 * _blendTimeLeft for the camera to go back, then hands units and HUD back in End. Advance drives
 * the countdowns, fed by frames or, for the Encounter type, by the battle clock. BeginSequence has
 * to come first, since it fetches the managers that the later stages use. All sequences share
 * BehindBars, by which overlapping ones agree on who may bring the HUD back.
 */
#include "battle/cinematics/CinematicBattleSequence.h"
#include "battle/cinematics/LetterBoxPanel.h"
#include "battle/encounters/EncounterManager.h"
#include "battle/session/BattleClock.h"
#include "battle/session/BattleState.h"
#include "battle_hud/input/BattleInputManager.h"
#include "combat/clock/BattleTime.h"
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
    // After a Victory or Defeat scene, End neither sends the units back to searching nor shows the
    // HUD.
    return (BattleSequenceType == CinematicBattleSequenceType::Intro ||
            BattleSequenceType == CinematicBattleSequenceType::Encounter) &&
           ServiceLocator::Get<EncounterManager>()->BattleData();
}

// An empty trigger leaves the whole group as it is, so a scene can move one side only.
static void Act(const FilterableScope<Unit*>& units, const std::string& trigger) {
    for (Unit* unit : units)
        if (!trigger.empty() && !unit->IsDestroyed() && unit->IsAlive())
            unit->StateMachine->GetState<CinematicState>()->EnterCinematicState({}, trigger);
}

/// Those that have the HUD's place. One may begin before another ends.
static std::vector<Ref<CinematicBattleSequence>> BehindBars;

bool CinematicBattleSequence::IsShown() {
    // References that have become empty are dropped first, or a sequence destroyed in mid-run
    // would count as shown for good.
    std::erase_if(BehindBars, std::logical_not());
    return !BehindBars.empty();
}

bool CinematicBattleSequence::HidesHudAlone() const {
    std::erase_if(BehindBars, std::logical_not());
    // This holds for an empty list too, so a sequence without bars counts as alone while no other
    // one hides the HUD.
    return std::ranges::all_of(BehindBars, [this](const Ref<CinematicBattleSequence>& other) { return other.Get() == this; });
}

void CinematicBattleSequence::OnCreated() {
    if (auto* clock = ServiceLocator::Get<BattleClock>())  // or the scene is only drawn
        clock->OnStep.AddListener(this, &CinematicBattleSequence::OnStep);
}

void CinematicBattleSequence::BeginSequence() {
    ServiceLocator::Populate(_unitManager, _uiManager);
    _battleState = ServiceLocator::Get<GameStateManager>()->GetState<BattleState>();
    _brain = SceneObjectUtility::FindObjectOfType<CameraBrain>();
    if (auto* hand = ServiceLocator::Get<BattleInputManager>(); hand->SelectedSquad())  // which slows the battle down
        hand->DeselectSquad();
    // Without a positive duration there is no countdown, and Advance does nothing until
    // EndSequence is called.
    _timeLeft = _duration > 0 ? std::optional(_duration) : std::nullopt;
    if (_camera) {
        // On a restart in mid-play the camera still has the raised priority. Saving that would
        // make it permanent: with 0 raised to 2, End would later restore 2. During the blend back
        // the old value is already in place and can be read again.
        if (!_isRunning || _blendTimeLeft)  // or else it has been raised already
            _originalCamPriority = _camera->_priority;
        _camera->_priority = _cameraPriority;
        if (_cameraAnimator)
            _cameraAnimator->SetTrigger(_cameraAnimationTrigger);
    }
    Act(_unitManager->Units().Filter(&Unit::IsCharacter), _characterAnimationTrigger);
    Act(_unitManager->Units().Filter(std::not_fn(&Unit::PlayerControlled)), _enemyAnimationTrigger);
    if (HasLetterBox())
        _uiManager->Open<LetterBoxPanel>()->OnSkip.AddListener(this, &CinematicBattleSequence::OnSkip);
    if (_showLetterBox) {
        BehindBars.emplace_back(this);
        _battleState->ShowUI(false);
    }
    _isRunning = true;
    // A restart during the blend back drops what is left of it, which would otherwise end the new
    // run.
    _blendTimeLeft.reset();
    _skipBlend = false;
}

void CinematicBattleSequence::EndSequence() {
    if (!_isRunning)
        return;
    const bool showsHud = HidesHudAlone();
    StartCameraTransiiton();
    // Shows the HUD as soon as the camera starts back, and for every type, where End waits for the
    // blend.
    if (showsHud && ServiceLocator::Get<EncounterManager>()->BattleData())
        _battleState->ShowUI(true);
}

void CinematicBattleSequence::StartCameraTransiiton() {
    _timeLeft.reset();
    if (!_camera || _ignorePriorityReset)
        return End();
    // Has to be read before the priority drops. There is a blend to wait for only if this camera
    // was the highest and another one is now; otherwise the sequence ends at once.
    const bool isSeen = _brain && VirtualCamera::Highest() == _camera.Get();
    _camera->_priority = _resetPriorityToOriginalValue ? _originalCamPriority : 0;
    const VirtualCamera* next = VirtualCamera::Highest();
    if (!isSeen || next == _camera.Get())
        return End();
    _blendTimeLeft = next->_blendTime;
}

void CinematicBattleSequence::OnFrame() {
    if (BattleSequenceType != CinematicBattleSequenceType::Encounter)
        Advance(Time::Delta());
}

void CinematicBattleSequence::OnStep() {
    // The steps arrive through the clock's signal and not through OnFrame, so whether this
    // component is active is asked here.
    if (BattleSequenceType == CinematicBattleSequenceType::Encounter && ActiveAndEnabled())
        Advance(BattleTime::Delta());
}

void CinematicBattleSequence::Advance(float seconds) {
    if (_timeLeft) {
        // Playing time must fall below zero, while the blend ends at zero: 10 seconds in steps of
        // 0.5 reach 0 at the twentieth step, and the next one starts the transition.
        if ((*_timeLeft -= seconds) < 0)
            StartCameraTransiiton();
    } else if (_blendTimeLeft && _skipBlend)
        CutCameraBlend();
    else if (_blendTimeLeft && (*_blendTimeLeft -= seconds) <= 0)
        End();
}

void CinematicBattleSequence::OnSkip() {
    if (!_allowSkip)
        return;
    if (_timeLeft)
        StartCameraTransiiton();
    // The brain may still be blending, perhaps toward this very camera, and that can be cut now.
    // Otherwise the wish is kept, and Advance cuts once it finds a blend to wait for.
    if (_camera && _brain && _brain->IsBlending())
        SkipCameraBlend();
    else
        _skipBlend = true;
}

void CinematicBattleSequence::CutCameraBlend() {
    if (_brain && _brain->IsBlending())
        return SkipCameraBlend();
    if (_brain)  // it hasn't seen the change yet
        _brain->Cut();
    End();
}

void CinematicBattleSequence::SkipCameraBlend() {
    // Callers must have asked IsBlending first, since the active blend is read without a check.
    const CameraBrain::Blend blend = *_brain->ActiveBlend();
    if (!blend.CamA && !blend.CamB) {
        Log::Error("somehow active blending between two null cameras");
        return End();
    }
    // The side of the blend that isn't this sequence's camera, or the only side there is.
    const Ref<VirtualCamera> destination = !blend.CamB || blend.CamB.Get() == _camera.Get() ? blend.CamA : blend.CamB;
    // Both sides go off and only the destination comes on again, so the other camera stays
    // inactive.
    for (const Ref<VirtualCamera>& camera : {blend.CamA, blend.CamB})
        if (camera)
            camera->SetActive(false);
    if (destination)
        destination->SetActive(true);
    _brain->Cut();
    End();
}

void CinematicBattleSequence::End() {
    _blendTimeLeft.reset();
    // Timer, skip and cut can each lead here, even twice for one run. The exchange lets only the
    // first through, which keeps OnCinematicComplete to once a run.
    if (!std::exchange(_isRunning, false))
        return;
    const bool fightGoesOn = FightGoesOn();
    for (Unit* unit : _unitManager->Units())
        if (fightGoesOn && !unit->IsDestroyed() && unit->IsAlive()) {
            unit->UnitAnimationController()->ResetAnimation();
            unit->StateMachine->ChangeToSearching();
        }
    // While another sequence still hides the HUD, the bars stay open and the HUD stays away; that
    // is left to the last one.
    const bool isLast = HidesHudAlone();
    // Erases every entry of this sequence, since one that was begun again while running is listed
    // twice.
    std::erase(BehindBars, Ref(this));
    if (HasLetterBox()) {
        _uiManager->Get<LetterBoxPanel>()->OnSkip.RemoveListener(this, &CinematicBattleSequence::OnSkip);
        if (isLast)
            _uiManager->Close<LetterBoxPanel>(false);
    }
    if (_showLetterBox && fightGoesOn && isLast)
        _battleState->ShowUI(true);
    // Running state, bars and HUD are settled by now, so a listener may begin a sequence from
    // here.
    OnCinematicComplete.Invoke();
    if (BattleSequenceType == CinematicBattleSequenceType::Intro)
        _battleState->PlayStartAnimation();
}
