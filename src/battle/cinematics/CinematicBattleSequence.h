#pragma once
#include "battle/cinematics/CinematicBattleSequenceType.h"
#include "engine/animation/Animator.h"
#include "engine/cameras/VirtualCamera.h"

class BattleState;
class CameraBrain;
class UIManager;
class UnitManager;

/// A short scene in a battle: its camera takes over, the units act, and black bars take the HUD's place. In the midst of a fight
/// it goes by the battle's steps, since its end lets the units fight on.
class CinematicBattleSequence final : public Component {
    OBJECT(CinematicBattleSequence, Component)
public:
    CinematicBattleSequenceType BattleSequenceType = CinematicBattleSequenceType::Intro;
    /// Once for each run, when the camera and the units are back.
    Signal<> OnCinematicComplete;

    const std::string& SequenceId() const { return _sequenceId; }
    const std::string& ParameterName() const { return _parameterName; }
    int ParameterValue() const { return _parameterValue; }

    /// Whether any film hides the HUD.
    static bool IsShown();
    void BeginSequence();
    /// Nothing for one that doesn't run.
    void EndSequence();
    void OnSkip();

protected:
    void OnCreated() override;
    void OnFrame() override;

private:
    void OnStep();
    void Advance(float seconds);
    void StartCameraTransiiton();
    void CutCameraBlend();
    void SkipCameraBlend();
    void End();
    bool FightGoesOn() const;
    bool HasLetterBox() const;
    bool HidesHudAlone() const;

    std::string _sequenceId, _parameterName = "intro";
    int _parameterValue = 1;
    float _duration = 10;  // without one it lasts until it is ended
    Optional<VirtualCamera> _camera;
    int _cameraPriority = 2;
    bool _resetPriorityToOriginalValue = true, _ignorePriorityReset = false;
    Optional<Animator> _cameraAnimator;
    bool _showLetterBox = true, _allowSkip = true;
    std::string _cameraAnimationTrigger = "Intro", _enemyAnimationTrigger = "Intro", _characterAnimationTrigger = "Intro";

    UnitManager* _unitManager = nullptr;
    UIManager* _uiManager = nullptr;
    BattleState* _battleState = nullptr;
    Ref<CameraBrain> _brain;
    std::optional<float> _timeLeft, _blendTimeLeft;  // until the camera goes back, and until it is there
    int _originalCamPriority = 0;
    bool _isRunning = false, _skipBlend = false;
};
