/*
 * Leads a new player through messages, the choice of a name and the terms while the home scene's
 * assets download. The two run side by side: OnIntroComplete ends one and OnLoadingComplete the
 * other, each sets its flag, and whichever comes last goes home or shows the download error. The
 * steps of the intro are chained by the closing of their panels, each of which starts the next.
 */
#include "start/first_time/FirstTimeLoginState.h"
#include "account/LPSKManager.h"
#include "account/NameYourselfPanel.h"
#include "account/PlayerAccount.h"
#include "assets/AssetManager.h"
#include "assets/AudioManager.h"
#include "assets/ClientStaticDataManager.h"
#include "assets/ContentCacheUtility.h"
#include "engine/device/Preferences.h"
#include "engine/device/Publisher.h"
#include "meta/home/HomeState.h"
#include "model/account/UserAccount.h"
#include "model/account/UserInfo.h"
#include "model/globals/GlobalsData.h"
#include "model/story/TutorialData.h"
#include "model/story/TutorialGlobalsData.h"
#include "services/AnalyticsManager.h"
#include "services/DebugMember.h"
#include "services/GameStateManager.h"
#include "services/SceneLoadingManager.h"
#include "start/first_time/FirstTimeBackdropPanel.h"
#include "tutorials/StoryDialogWindow.h"
#include "tutorials/TutorialManager.h"
#include "ui/BackKey.h"
#include "ui/boxes/GameStateLoadingPanel.h"
#include "ui/boxes/MessageBoxPanel.h"
#include "ui/Reopen.h"

// Makes LoadScene treat a scene that has loaded as a failed one.
DEBUG_MEMBER(FirstTimeLoginState::Debug_ForceBlankSceneLoadFailure,
             DebugToggleAttribute("Debug/Force first time blank scene load failure"))

static constexpr const char* UNFINISHED = "FirstTimeLoginUnfinished";

// The mark is set in Enter and deleted when the intro is complete, so it outlives a game closed in
// between. LoginState then comes back here, even if the player has a name by now.
bool FirstTimeLoginState::WasCutShort() { return Preferences::Has(UNFINISHED); }

void FirstTimeLoginState::Enter() {
    Preferences::SetInt(UNFINISHED, 1);
    // Cleared before the download is asked for, as its callback sets one of them and may come
    // early.
    _introComplete = _assetLoadingComplete = false;
    _tutorialManager->SetEnableTutorialUpdate(false);
    _uiManager->Open<FirstTimeBackdropPanel>();
    auto onLoadingComplete = [this](bool success) { OnLoadingComplete(success); };
    // A download that is already running is joined rather than started a second time.
    if (_assetManager->IsDownloading())
        _assetManager->OnDownloadComplete.AddListenerOneShot(onLoadingComplete);
    else
        _assetManager->DownloadBundles(DownloadPreloadSet::HomeScene, onLoadingComplete, true);
    Start(LoadScene());
}

void FirstTimeLoginState::Update() {
    if (_loadingPanel)
        _loadingPanel->SetProgress(_assetLoadingComplete ? 1 : _assetManager->PercentComplete());
}

void FirstTimeLoginState::Exit() {
    _uiManager->Close<FirstTimeBackdropPanel>(false);
    _tutorialManager->SetEnableTutorialUpdate(true);
}

Task<> FirstTimeLoginState::LoadScene() {
    const GlobalsData* globals = _staticDataManager->Globals();
    try {
        co_await _sceneManager->LoadScene(globals->_emptyScene);
        if (!Debug_ForceBlankSceneLoadFailure) {
            // The music isn't awaited, so the first message doesn't have to wait for it.
            Start(_audioManager->PlayMusic(globals->_firstTimePostBattleMusic));
            co_return ShowFirstTimeMessage();
        }
    } catch (const std::exception& error) {
        Log::Error(error);
    }
    Log::Error("Failed to load empty scene");
    // A catch block can't contain co_await, so the exception and the forced failure both end up
    // here.
    co_await ContentCacheUtility::FailAndRestart(globals->_emptyScene.Path);
}

void FirstTimeLoginState::ShowFirstTimeMessage() {
    const UserAccount& account = PlayerAccount();
    // Someone with a name, back after an interruption, needs only the terms.
    if (account.UserInfo->GuildName != account.Id)
        return void(Start(CheckGDPR()));
    const auto& messages = _staticDataManager->Get<TutorialGlobalsData>()->_firstTimeMessages;
    // With two messages, the calls show index 0 and 1, and the third finds 2 and asks for the
    // name. An empty list asks at once.
    if (_firstTimeMessageIndex >= messages.size())
        return ShowChangeUsername();
    auto* window = Reopen<StoryDialogWindow>();
    // Attached before Init, or a window that closes at once would end the chain.
    window->OnPanelClose.AddListenerOneShot([this] { ShowFirstTimeMessage(); });
    window->Init(messages[_firstTimeMessageIndex++]);  // may close at once, and must find the index advanced
}

void FirstTimeLoginState::ShowChangeUsername() {
    _uiManager->Open<NameYourselfPanel>()->OnPanelClose.AddListenerOneShot([this] { Start(CheckGDPR()); });
}

Task<> FirstTimeLoginState::CheckGDPR() {
    _analyticsManager->TrackEvent("FirstTime_CheckTOSEvent");
    bool show = true;  // without an answer, asking once too often does no harm
    try {
        // If this throws, show keeps its true and the terms are put to the player.
        show = co_await Consent::MustBeShown(LPSKManager::AppId_Android(), false);
    } catch (const std::exception& error) {
        Log::Error(error);
    }
    ShowGDPR(show);
}

static std::string Link(std::string_view text, const std::string& address) {
    return Format("<link=\"{0}\"><color=yellow>{1}</color></link>", address, text);
}

void FirstTimeLoginState::ShowGDPR(bool show) {
    _analyticsManager->TrackEvent("FirstTime_TOSEvent");
    // Nothing to ask, so the intro ends here just as it does after OK.
    if (!show)
        return OnIntroComplete();
    const GlobalsData* globals = _staticDataManager->Globals();
    std::string text = Format("By tapping OK, you confirm that you have read carefully and agree to our {0} and our {1}.",
                              Link("Terms", globals->_eulaLink), Link("Privacy Policy", globals->_privacyPolicyLink));
    auto* box = MessageBoxPanel::ShowMessageBoxWithAction("Terms and Privacy", std::move(text), [this] { HandleGDPR(); });
    box->Owner().GetInChildren<BackKey>()->SetEnabled(false);  // who agrees does it with his finger
    // The question returns for as long as this state is active and _introComplete is unset;
    // HandleGDPR sets it by way of OnIntroComplete.
    box->OnPanelClose.AddListenerOneShot([this] {
        if (Active() && !_introComplete)  // another message has taken the place of the question
            ShowGDPR(true);
    });
}

void FirstTimeLoginState::HandleGDPR() {
    _analyticsManager->TrackEvent("FirstTime_TOSAcceptedEvent");
    // atoi turns the id's text into the number expected here; text that doesn't begin with a
    // number gives 0.
    Consent::Accepted(true, true, std::atoi(LPSKManager::AppId_Android().c_str()));
    OnIntroComplete();
}

void FirstTimeLoginState::OnIntroComplete() {
    // Deleted before any waiting for the download, so a game closed during the wait doesn't repeat
    // the intro.
    Preferences::Delete(UNFINISHED);
    _introComplete = true;
    _analyticsManager->TrackEvent("FirstTime_OnIntroComplete_StartEvent");
    // The intro was faster. The panel bridges the wait, Update moves its bar, and
    // OnLoadingComplete does the rest.
    if (!_assetLoadingComplete) {
        _analyticsManager->TrackEvent("FirstTime_OnIntroComplete_WaitingForDownloadEvent");
        _loadingPanel = _uiManager->Open<GameStateLoadingPanel>();
        _loadingPanel->SetLoadingText("Loading...");
        _loadingPanel->SetProgress(_assetManager->PercentComplete());
        return;
    }
    // An error that came during the intro was only noted, and is shown now that nothing is
    // interrupted by it.
    if (_assetLoadingError)
        return _assetManager->ShowDownloadErrorPanel();
    _analyticsManager->TrackEvent("FirstTime_OnIntroComplete_EndEvent");
    GoHome();
}

void FirstTimeLoginState::OnLoadingComplete(bool success) {
    _assetLoadingComplete = true;
    _assetLoadingError = !success;
    // Both flags are already set, so OnIntroComplete can act on the result later.
    if (!_introComplete)
        return;
    if (success)
        GoHome();
    else
        _assetManager->ShowDownloadErrorPanel();
}

void FirstTimeLoginState::GoHome() {
    _uiManager->Close<GameStateLoadingPanel>(true);
    // Emptied so that Update no longer touches the closed panel.
    _loadingPanel = {};
    _gameStateManager->ChangeState<HomeState>();
}
