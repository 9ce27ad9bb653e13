#pragma once
#include "engine/base/Ref.h"
#include "engine/content/Operation.h"
#include "services/GameState.h"
#include <optional>

class FirstTimeIntroPanel;
class GameStateLoadingPanel;

/// The first state: asks the server whether this client may play, then brings the content up to date and loads the records. A new
/// player reads the intro meanwhile.
class InitialLoadingState : public GameState {
public:
    void Enter() override;
    void Update() override;
    void Exit() override;

    bool IsFirstTimeBoot() const { return _isFirstTime; }

    /// -1 when the current version is older than the latest, 1 when it is newer. Throws for texts that can't be compared.
    static int IsVersionOutOfDate(std::string_view currentVersion, std::string_view latestVersion);
    /// Removes the cached bundles that no catalogue names any more.
    static void ClearOldData();

private:
    void Track(const char* event) const;
    void ShowText(const std::string& text, std::optional<float> progress);
    void TrackDownload(float fraction);

    Task<> MakePanels();
    Task<> CheckUpdateRequired();
    /// False when the start ends here.
    Task<bool> CheckVersion();
    Task<bool> IsAdmin();
    Task<> OfferStaging();
    Task<bool> AskForUserInput(std::string message);

    Task<> StartContent();
    void OnBundlesDownloaded();
    Task<> OnStaticDataLoadCompleteAsync();
    void OnStaticDataLoadFailed();

    void OnFirstTimePreChatClose();
    void OnFirstTimePanelClose();
    void FinishAndExit();

    Ref<GameStateLoadingPanel> _loadingPanel;
    Ref<FirstTimeIntroPanel> _firstTimePanel;
    Operation _initOp;
    bool _isFirstTime = false, _dataReady = false, _firstTimeCutsceneDone = false;
    size_t _downloadMarksPassed = 0;
};
