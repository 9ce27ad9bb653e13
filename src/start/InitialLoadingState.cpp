/*
 * Takes the client from its first state to the login. Enter opens the loading screen and starts
 * one task, which builds the panels, asks the server about version and maintenance, and then runs
 * StartContent. A new player meanwhile goes through the chat and intro panels. The two paths meet
 * in _dataReady and _firstTimeCutsceneDone, and the one that ends last calls FinishAndExit. Update
 * polls the managers each frame and shows their progress.
 */
#include "start/InitialLoadingState.h"
#include "account/AccountManager.h"
#include "account/SocialAuthentication.h"
#include "assets/AssetManager.h"
#include "assets/ClientStaticDataManager.h"
#include "engine/device/Device.h"
#include "engine/device/Preferences.h"
#include "model/achievements/AchievementCache.h"
#include "model/characters/CharacterUtils.h"
#include "model/net/AccountRequests.h"
#include "net/HttpManager.h"
#include "net/NetworkSettings.h"
#include "realtime/SessionManager.h"
#include "services/AnalyticsManager.h"
#include "services/DebugUtility.h"
#include "services/GameStateManager.h"
#include "start/first_time/FirstTimeIntroPanel.h"
#include "start/first_time/FirstTimePreChatMessagePanel.h"
#include "start/LoginState.h"
#include "ui/boxes/ConfirmYesNoPanel.h"
#include "ui/boxes/GameStateLoadingPanel.h"
#include "ui/boxes/MaintenanceBox.h"
#include "ui/boxes/MessageBoxPanel.h"
#include "ui/UIManager.h"
#include "ui/UIUtility.h"
#include <charconv>

static constexpr size_t VERSION_CHECK_DEPTH = 3;

void InitialLoadingState::Track(const char* event) const { _analyticsManager->TrackEvent(event, AnalyticsManager::Properties()); }

void InitialLoadingState::Enter() {
    _accountManager->Initialize();
    _loadingPanel = _uiManager->Open<GameStateLoadingPanel>();
    _loadingPanel->SetProgress(0);

    // New means that no sign-in has left a platform or an id on this device and no login is being
    // forced.
    _isFirstTime = !Preferences::Has(LoginKeys::SocialPlatformKey) && !Preferences::Has(LoginKeys::LAST_LOGIN_ID) &&
                   Preferences::GetInt(LoginKeys::OneTimeForceLogin) == 0;
    // A returning player sees no intro, so his half of the exit condition is met from the
    // beginning.
    _firstTimeCutsceneDone = !_isFirstTime;
    if (_isFirstTime) {
        Track("FirstTimeIntro");
        Track("FirstTimePreChat");
        _uiManager->Open<FirstTimePreChatMessagePanel>()->OnPanelClose.AddListener(this,
                                                                                   &InitialLoadingState::OnFirstTimePreChatClose);
    }
    // Started after the flags are set, because the task reads _isFirstTime when it chooses what to
    // download.
    Start(MakePanels());
}

Task<> InitialLoadingState::MakePanels() {
    co_await NextFrame();  // meanwhile the loading screen is seen
    _uiManager->InstantiatePanels();
    Track("FirstTimeInitPanels");
    co_await CheckUpdateRequired();
}

void InitialLoadingState::Exit() {
    _uiManager->Close<GameStateLoadingPanel>(true);
    _loadingPanel = {};
}

/// The bar belongs to the text beside it.
void InitialLoadingState::ShowText(const std::string& text, std::optional<float> progress) {
    // Without a progress value the loading panel's bar goes to 0, while the intro panel is given
    // the missing value itself.
    _loadingPanel->SetLoadingText(text);
    _loadingPanel->SetProgress(progress.value_or(0));
    if (_firstTimePanel)
        _firstTimePanel->SetLoadingText(text, progress);
}

void InitialLoadingState::Update() {
    // Tested first, so that finished records show a full bar whatever the other managers report.
    if (_staticDataManager->IsDone()) {
        _loadingPanel->SetProgress(1);
        if (_firstTimePanel)
            _firstTimePanel->SetLoadingText("Ready to Play", 1);
        return;
    }
    // An UpdateSize of 0 means there is nothing to fetch, and the text goes straight on to the
    // loading of records.
    const float downloaded = _assetManager->PercentComplete();
    if (!_initOp.IsDone())
        ShowText("Initializing...", 0);
    else if (_assetManager->UpdateSize() > 0 && downloaded < 1) {
        ShowText(_assetManager->ProgressText(), downloaded);
        TrackDownload(downloaded);
    } else
        ShowText("Loading Assets...", _staticDataManager->GetProgress());
}

// The loop catches up when progress jumps. From 0.05 to 0.6 it sends the 10, 25 and 50 percent
// events in one call and leaves _downloadMarksPassed at 3, so none is sent twice. A fraction of
// exactly 0.75 doesn't pass the last mark yet.
void InitialLoadingState::TrackDownload(float fraction) {
    static constexpr std::pair<float, const char*> MARKS[] = {{0.1f, "FirstTime_Download10Percent"},
                                                              {0.25f, "FirstTime_Download25Percent"},
                                                              {0.5f, "FirstTime_Download50Percent"},
                                                              {0.75f, "FirstTime_Download75Percent"}};
    while (_isFirstTime && _downloadMarksPassed < std::size(MARKS) && fraction > MARKS[_downloadMarksPassed].first)
        Track(MARKS[_downloadMarksPassed++].second);
}

static std::vector<int> NumbersOf(std::string_view version) {
    std::vector<int> numbers;
    // The <= gives a trailing dot its empty piece: "1.2." reaches from = 4 = size, and the empty
    // piece is refused. An empty text is refused the same way.
    for (size_t from = 0; from <= version.size();) {
        // For the last piece find returns npos, and npos - from is still longer than the rest, so
        // substr takes all that is left.
        std::string_view piece = version.substr(from, version.find('.', from) - from);
        // The number is parsed straight into the new element. Parsing must also reach the end of
        // the piece, or "3b" would pass as 3.
        auto [end, error] = std::from_chars(piece.begin(), piece.end(), numbers.emplace_back());
        if (error != std::errc() || end != piece.end())
            throw std::invalid_argument(Format("\"{0}\" is no version", version));
        from += piece.size() + 1;
    }
    return numbers;
}

// Compares number by number, not as text: 1.10.0 against 1.9.5 gives 1, because 10 is greater than
// 9.
int InitialLoadingState::IsVersionOutOfDate(std::string_view currentVersion, std::string_view latestVersion) {
    std::vector<int> current = NumbersOf(currentVersion), latest = NumbersOf(latestVersion);
    // A client version that is too short counts as old, even "1.2" against "1.2.0", and so leads
    // to the update message.
    if (current.size() < VERSION_CHECK_DEPTH)
        return -1;
    for (size_t i = 0; i < VERSION_CHECK_DEPTH; i++) {
        // Reached only while all numbers so far are equal: "2.0.0" against "1" gives 1, but
        // "1.0.0" against "1" throws.
        if (i == latest.size())
            throw std::invalid_argument(Format("the version \"{0}\" is too short", latestVersion));
        if (current[i] != latest[i])
            return current[i] < latest[i] ? -1 : 1;
    }
    return 0;
}

static void ShowVersionCheckFailed() {
    MessageBoxPanel::ShowMessageBox("Version Check Failed",
                                    "Could not retrieve game version info. Please check connection and reload the game.", true);
}

static void OpenStorePageAndClose(const std::string& url) {
    Device::OpenLink(url);
    Device::Quit();
}

static void ShowUpdateRequired() {
    std::string link = UIUtility::GetStoreLink();
    // Only the wording depends on this test, and every platform but the iPhone reads Google Play.
    // The link comes from GetStoreLink.
    const char* store = Device::Platform() == Device::PlatformKind::iPhone ? "the App Store" : "Google Play";
    MessageBoxPanel::ShowMessageBoxWithAction(
        "App Update Required",
        Format("Please update your app from <link=\"{0}\"><color=yellow>{1}</color></link>. Thank you!", link, store),
        [link] { OpenStorePageAndClose(link); });
}

Task<> InitialLoadingState::CheckUpdateRequired() {
    ShowText("Check for Updates...", std::nullopt);
    try {
        if (!co_await CheckVersion())
            co_return;
    } catch (const std::exception& error) {
        // Versions that can't be compared end up here too, since IsVersionOutOfDate throws through
        // CheckVersion.
        Log::Error(error);
        co_return ShowVersionCheckFailed();
    }
    if (_isFirstTime)
        Track("FirstTimeInitAssets");
    // Stands outside the try block, so that trouble with content isn't reported as a failed
    // version check.
    co_await StartContent();
}

Task<bool> InitialLoadingState::CheckVersion() {
    auto reply = co_await _networkManager->GameVersion(true);
    Track("FirstTimeVersionCheckResponse");
    // A successful reply without a value counts as failed, because everything below reads
    // reply.Value.
    if (!reply.IsSuccessful() || !reply.Value) {
        ShowVersionCheckFailed();
        Log::Error(reply.ErrorDetails.Exception);
        _analyticsManager->TrackEvent("FirstTimeVersionCheckResponseFailed",
                                      AnalyticsManager::Properties{{"Error", reply.ErrorDetails.Message}});
        co_return false;
    }

    Track("FirstTimeMaintenanceModeCheck");
    // The account is looked up only during maintenance. At other times isAdmin is false for
    // everyone, so OfferStaging is not reached.
    bool isAdmin = reply.Value->MaintenanceModeEnabled && co_await IsAdmin();
    if (reply.Value->MaintenanceModeEnabled) {
        // Admins see the box as well, but the start goes on for them.
        ShowMaintenanceBox(isAdmin);
        if (!isAdmin)
            co_return false;
    }

    Track("FirstTimeVersionOutOfDateCheck");
    // Leaves before the comparison, so neither the update message nor a switch to staging can
    // follow.
    if (DebugUtility::IgnoreClientVersion())
        co_return true;
    const std::string& latest = reply.Value->LatestClientVersion;
    int age = IsVersionOutOfDate(Device::AppVersion(), latest);
    // With server version 1.2.0, client 1.1.9 is sent to the store and the start ends, 1.2.0 goes
    // on, and 1.3.0 goes on against staging.
    if (age < 0)
        ShowUpdateRequired();
    else if (age > 0) {
        MessageBoxPanel::ShowMessageBox(
            "Staging Detected", Format("CLIENT {0} is ahead of SERVER {1}, connecting to STAGING", Device::AppVersion(), latest));
        NetworkSettings::SetEnvironment(URLEnvironment::Staging);
    } else if (isAdmin)
        co_await OfferStaging();
    co_return age >= 0;
}

// Signs in first, because the account id for the question comes from the session. A refused
// sign-in or any exception counts as no admin.
Task<bool> InitialLoadingState::IsAdmin() {
    try {
        if ((co_await SocialAuthentication::Authenticate(SocialAuthentication::GetSocialPlatform(), true)).Success) {
            auto account = co_await _sessionManager->GetAccount();
            co_return (co_await _networkManager->IsAdmin(account.user.id)).Value;
        }
        Log::Error("Authentication failed. IsAdmin check will not be allowed");
    } catch (const std::exception& error) {
        Log::Error(error);
    }
    co_return false;
}

// The second question is asked only after a no to the first. It changes just the path of the
// bundles and leaves the server as it is.
Task<> InitialLoadingState::OfferStaging() {
    if (co_await AskForUserInput("Do you want to connect to DEV SERVER + STAGING BUNDLES?"))
        NetworkSettings::SetEnvironment(URLEnvironment::Staging);
    else if (co_await AskForUserInput("Do you want to download STAGING BUNDLES?"))
        NetworkSettings::SetAddressablesPath(URLEnvironment::Staging);
}

Task<bool> InitialLoadingState::AskForUserInput(std::string message) {
    Later<bool> answer;
    // The callback holds a copy of answer, and resolving that copy wakes the task waiting below.
    _uiManager->Open<ConfirmYesNoPanel>()->ShowMessage("ADMIN", std::move(message), [answer](bool yes) { answer.Resolve(yes); });
    co_return co_await answer;
}

void InitialLoadingState::OnFirstTimePreChatClose() {
    _firstTimePanel = _uiManager->Open<FirstTimeIntroPanel>();
    // The data may have arrived while the chat was open. There was no intro panel to tell then, so
    // it is told now.
    if (_dataReady)
        _firstTimePanel->SetDownloadComplete(true);
    _firstTimePanel->OnPanelClose.AddListener(this, &InitialLoadingState::OnFirstTimePanelClose);
    Track("FirstTimeIntroPanelOpen");
}

void InitialLoadingState::OnFirstTimePanelClose() {
    _firstTimeCutsceneDone = true;
    // If the data isn't there yet, OnStaticDataLoadCompleteAsync finds the flag set and finishes
    // instead.
    if (_dataReady)
        FinishAndExit();
}

// Both caches are rebuilt before the login state is entered. An exception here is treated like
// records that failed to load, and the return keeps the login from starting on them.
void InitialLoadingState::FinishAndExit() {
    try {
        CharacterUtils::UpdateEquipmentCache();
        AchievementCache::UpdateAchievementCache();
    } catch (const std::exception& error) {
        Log::Error(error);
        return OnStaticDataLoadFailed();
    }
    Track("FirstTime_ChangeLoginState");
    _gameStateManager->ChangeState<LoginState>();
}
