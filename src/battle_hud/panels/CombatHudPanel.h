#pragma once
#include "ui/Panel.h"

class BattleInputManager;
class ClipPlayer;
class EncounterManager;

/// The upper edge of a battle: its clock, pause, speed and auto-play.
class CombatHudPanel : public Panel {
    OBJECT(CombatHudPanel, Panel)
public:
    void Init() override;
    /// When the intro is over.
    void PlayStartAnimation() { _startAnimation->SetActive(true); }

protected:
    void OnOpen() override;
    void OnClose() override;
    void OnFrame() override;

private:
    void OnOptionsButton();
    void OnPauseButton();
    void ShowPause(bool show);
    void OnQuitButton();
    void OnCharacterDetailsButton();
    void On1xButton(bool isOn) { OnSpeedToggle(0, isOn); }
    void On2xButton(bool isOn) { OnSpeedToggle(1, isOn); }
    void On4xButton(bool isOn) { OnSpeedToggle(2, isOn); }
    void OnSpeedToggle(int index, bool isOn);
    void OnAutoToggle(bool isOn);

    bool IsAtFirstBattle() const;
    void ApplyPreferences();
    void ShowTime();
    void ShowBonusTime();

    Ref<Text> _battleTime, _autoButtonoText, _timerCountdown, _miniBossTimerCountdown;
    Ref<Button> _pauseButton, _quitButton, _optionsButton, _closeButton, _characterDetailsButton;
    Ref<Toggle> _1xButton, _2xButton, _4xButton, _autoButton;
    Ref<Object> _pauseGroup, _autoGroup, _speedUpGroup, _timerCountDownGroup, _turnOffForFTUEGroup, _miniBossTimerCountDownGroup;
    Ref<Animator> _startAnimation;
    Ref<ClipPlayer> _timerCountdownAnimation, _miniBossTimerCountdownAnimation;

    EncounterManager* _encounterManager = nullptr;
    BattleInputManager* _battleInputManager = nullptr;
    bool _shouldAnimateTimer = false;
};
