#pragma once
#include "battle/session/BattleSubState.h"
#include "engine/base/Common.h"
#include "ui/toasts/ToastPause.h"

struct BattleCompleteResponse;

/// After a battle or one of its phases: stops the fight, tells the server, lets the camera finish, and moves on.
class BattleEndSubState final : public BattleSubState {
public:
    void Enter() override;
    void Exit() override;

    void BattleCompleteCleanUp();
    /// Along the history, or home when there is none.
    void GoBack();

private:
    static constexpr double _timeoutSeconds = 20;  // of real time

    Task<> BattleComplete();
    Task<> LoadPostCombatAssets();
    Task<> EndBattleSequence(double delaySeconds);
    Task<> WaitForEverything();
    void GiveUpWaiting();
    bool IsWin() const;
    void OnCameraComplete() { _cameraComplete = true; }
    void OnEverythingComplete();
    void LoadNextPhase();
    void FirstTimeeFTUECombat();
    void ReleaseContent();

    Routine _sequence;
    std::optional<ToastHold> _toasts;
    Shared<BattleCompleteResponse> _networkResponse;
    double _battleCompleteStartTime = 0;
    bool _cameraComplete = false, _networkCallComplete = false, _assetLoadingComplete = false;
    bool _isActive = false;  // until it moves on
};
