#pragma once
#include "engine/base/Ref.h"
#include "engine/base/Task.h"
#include "services/GameState.h"

class GameStateLoadingPanel;

/// Leads a new player through the first messages, the choice of a name and the terms, while his home is downloaded.
class FirstTimeLoginState : public GameState {
public:
    static inline bool Debug_ForceBlankSceneLoadFailure = false;

    /// The game was ended between the player's name and his consent.
    static bool WasCutShort();

    void Enter() override;
    void Update() override;
    void Exit() override;

private:
    Task<> LoadScene();
    void ShowFirstTimeMessage();
    void ShowChangeUsername();
    Task<> CheckGDPR();
    void ShowGDPR(bool show);
    void HandleGDPR();
    void OnIntroComplete();
    void OnLoadingComplete(bool success);
    void GoHome();

    size_t _firstTimeMessageIndex = 0;
    Ref<GameStateLoadingPanel> _loadingPanel;  // only while the player waits for the download
    bool _assetLoadingComplete = false, _assetLoadingError = false, _introComplete = false;
};
