/*
 * Takes the player from the start of the game to the first screen he plays on: it authenticates
 * him, links the device, logs in, starts the services that need an account and picks the next
 * state. AuthenticateAndLogin, LogIn and AttemptLogin form one chain for guests and for other
 * platforms, and a good reply ends it in OnLoginSuccessful, whose steps depend on their order. A
 * failure in that chain is shown by BackToLoginPanel, which lets the player try again. The flag
 * _firstTimeBoot, read in Enter, decides which events are tracked and whether all assets are
 * downloaded before the home screen.
 */
#include "start/LoginState.h"
#include "account/AccountManager.h"
#include "account/PrefsWrapper.h"
#include "account/SocialAuthentication.h"
#include "alliance/emblems/GravemoorEmblemManager.h"
#include "assets/AssetManager.h"
#include "assets/ClientStaticDataManager.h"
#include "battle/session/BattleBridgeState.h"
#include "battle/session/BattleState.h"
#include "battle_hud/speech/SpeechBubbleManager.h"
#include "engine/base/MemberName.h"
#include "engine/base/Sign.h"
#include "engine/device/CrashService.h"
#include "engine/device/Preferences.h"
#include "meta/home/GravemoorNotificationManager.h"
#include "meta/home/HomeState.h"
#include "meta/home/PopupManager.h"
#include "model/account/AccountBattleProgress.h"
#include "model/account/UserAccount.h"
#include "model/account/UserInfo.h"
#include "model/battle/BattleData.h"
#include "model/battle/BattleUtility.h"
#include "model/globals/GlobalsData.h"
#include "model/story/TutorialGlobalsData.h"
#include "net/HttpManager.h"
#include "realtime/SessionManager.h"
#include "services/AnalyticsManager.h"
#include "services/DebugMember.h"
#include "services/DebugUtility.h"
#include "services/DynamicResolutionManager.h"
#include "services/GameStateManager.h"
#include "start/first_time/FirstTimeLoginState.h"
#include "start/InitialLoadingState.h"
#include "start/LoginPanel.h"
#include "store/IAPPurchasingManager.h"
#include "tutorials/TutorialManager.h"
#include "ui/boxes/GameStateLoadingPanel.h"
#include "ui/boxes/MessageBoxPanel.h"
#include "ui/UIManager.h"

DEBUG_MEMBER(LoginState::ClearAccountData, DebugButtonAttribute("Network/Clear Saved Account Id"))
DEBUG_MEMBER(LoginState::FreshInstall, DebugButtonAttribute("Network/Full Fresh Install"))

static constexpr const char* AUTHENTICATION_FAILED = "Authentication was not successful. Please try again or continue as guest.";

static std::string LoginFailedText(const HttpResponse<>& reply) {
    return "Account login failed : " + (reply.IsCut() ? CONNECTION_LOST : reply.ErrorDetails.ToString());
}

// Silent until Enter has set _firstTimeBoot, and on later starts, so these events describe a first
// boot only.
void LoginState::TrackFirstBoot(const char* event) const {
    if (_firstTimeBoot)
        _analyticsManager->TrackEvent(event);
}

void LoginState::Enter() {
    _loadingPanel = _uiManager->Open<GameStateLoadingPanel>();
    _uiManager->Close<LoginPanel>(true);
    _loadingPanel->SetLoadingText("Logging in...");
    _firstTimeBoot = _gameStateManager->GetState<InitialLoadingState>()->IsFirstTimeBoot();
    _loadingPanel->SetProgress(_firstTimeBoot ? 0 : 1);
    TrackFirstBoot("FirstTime_EnterLoginState");

    // The exchange limits the forced panel to the first entry; coming back to this state signs in
    // as a guest without asking. OneTimeForceLogin is set to 1 by the recovery button of
    // FirstTimeIntroPanel.
    if (std::exchange(_firstTimeEnteringThisState, false) &&
        (DebugUtility::ForceLoginPanel() || Preferences::GetInt(LoginKeys::OneTimeForceLogin) == 1)) {
        _uiManager->Open<LoginPanel>();
        _loadingPanel->Close(true);
        // Used up here, or the panel would come up at every start.
        Preferences::SetInt(LoginKeys::OneTimeForceLogin, 0);
        return;
    }
    // A typed id still stored is saved as a custom authentication before the guest sign-in begins.
    // The key itself stays: RecoverAccount, which deletes it, is called only for the Custom
    // platform.
    if (std::string typed = Preferences::GetString(LoginKeys::LAST_LOGIN_ID); !Sign::IsBlank(typed))
        AuthenticationResult::CreateCustomAuth(typed).Save();
    if (_firstTimeBoot)
        _analyticsManager->TrackEvent("FirstTime_AuthAndLogin", AnalyticsManager::Properties{{"SocialPlatform", "Guest"}});
    // Not awaited: Enter returns while the sign-in is still under way.
    Start(AuthenticateAndLogin(SocialPlatformType::Guest));
}

void LoginState::Update() {
    // Without a running download and a valid percentage, the panel keeps the text and progress it
    // was last given.
    if (_loadingPanel && _assetManager->IsDownloading() && _assetManager->IsBundlePercentValid()) {
        _loadingPanel->SetProgress(_assetManager->PercentComplete());
        _loadingPanel->SetLoadingText(_assetManager->ProgressText());
    }
}

// The loading panel needs no closing here: OnLoginSuccessful and OnAssetDownloadComplete close it
// before they change the state.
void LoginState::Exit() { _uiManager->Close<LoginPanel>(true); }

void LoginState::BackToLoginPanel(std::string header, std::string message) {
    MessageBoxPanel::ShowMessageBox(std::move(header), std::move(message));
    _uiManager->Close<GameStateLoadingPanel>(true);
    _uiManager->Open<LoginPanel>();
}

Task<bool> LoginState::AuthenticateAndLogin(SocialPlatformType platformType) {
    AuthenticationResult result = co_await SocialAuthentication::Authenticate(platformType, true);
    if (!result.Success) {
        BackToLoginPanel("Authentication", AUTHENTICATION_FAILED);
        TrackFirstBoot("FirstTime_AuthFailure");
        co_return false;
    }
    TrackFirstBoot("FirstTime_AuthSuccess");
    // Catches what LogIn throws, such as LinkDevice giving up, and also errors after the reply,
    // since AttemptLogin and OnLoginSuccessful run inside it.
    try {
        result.Save();
        co_await LogIn(platformType);
    } catch (const std::exception& error) {
        Log::Error(error);
        // By the time of the error the state may already have changed, and the sign-in panel must
        // not open over the next one.
        if (Active())
            BackToLoginPanel("Authentication", AUTHENTICATION_FAILED);
    }
    // Also true after a caught error, as false stands only for a refused authentication.
    co_return true;
}

Task<> LoginState::LogIn(SocialPlatformType platformType) {
    co_await LinkDevice(platformType);
    TrackFirstBoot("FirstTime_DeviceSynced");
    co_await _sessionManager->SyncCustomToAccount();
    TrackFirstBoot("FirstTime_CustomSynced");

    // Read after both syncs, so that a link they make is in place before the id is used to log in.
    std::string userId = (co_await _sessionManager->GetAccount()).user.id;
    // The wait happens only for a Custom sign-in with a typed id in store. On false the box is
    // already up, so the login is not attempted.
    if (platformType == SocialPlatformType::Custom && Preferences::Has(LoginKeys::LAST_LOGIN_ID) &&
        !co_await RecoverAccount(userId))
        co_return;
    co_await AttemptLogin(userId, true);
}

Task<> LoginState::LinkDevice(SocialPlatformType platformType) {
    const int TRIES = 3;
    // A custom sign-in that gets false and then true ends after two calls; three times false
    // throws, and AuthenticateAndLogin shows the box. A guest makes exactly one call, whose result
    // doesn't matter.
    for (int i = 0; i < TRIES; i++)  // the one after a new link confirms it
        if (co_await _sessionManager->SyncDeviceToAccount() || platformType == SocialPlatformType::Guest)
            co_return;
    throw std::runtime_error("This device couldn't be linked to the account.");
}

Task<bool> LoginState::RecoverAccount(std::string userId) {
    std::string typed = Preferences::GetString(LoginKeys::LAST_LOGIN_ID);
    // When the typed id is the player's own, no request is needed and the key is simply deleted.
    if (typed != userId) {
        // The false is createNew, as in AttemptLogin: a mistyped id must be looked up, not turned
        // into a new account.
        auto reply = co_await _networkManager->Login(typed, false, true);
        if (reply.IsSuccessful())
            reply = co_await _networkManager->CreateAccount(userId, typed);
        else if (!reply.IsCut())  // there is no such account
            co_return true;
        // Holds the reply of CreateAccount, or of a Login that was cut. Either way the key is
        // kept, so the typed id isn't lost and can be tried again.
        if (!reply.IsSuccessful()) {
            BackToLoginPanel("Account Error", LoginFailedText(reply));
            co_return false;
        }
    }
    Preferences::Delete(LoginKeys::LAST_LOGIN_ID);
    co_return true;
}

Task<> LoginState::AttemptLogin(std::string loginId, bool createNew) {
    auto reply = co_await _networkManager->Login(std::move(loginId), createNew, true);
    // A successful reply without an account counts as a failure too, because OnLoginSuccessful
    // reads the account at once.
    if (!reply.IsSuccessful() || !reply.Value)
        co_return BackToLoginPanel("Account Error", LoginFailedText(reply));
    // Awaited first, since OnLoginSuccessful already leads into the next state.
    co_await _accountManager->CheckNews();
    OnLoginSuccessful(reply.Value);
}

Task<> LoginState::CreateAccount(std::string newId) {
    // The empty second argument means there is no earlier account to take over; RecoverAccount
    // passes the typed id there.
    auto reply = co_await _networkManager->CreateAccount(std::move(newId), {});
    if (reply.IsSuccessful() && reply.Value)
        OnLoginSuccessful(reply.Value);
    else
        MessageBoxPanel::ShowMessageBox("Account Error", "Account creation failed.");
}

/// Another guild begins anew. Those that are nobody's yet go to the first who signs in.
void LoginState::TakePreferences() {
    // Must run after UpdateUserAccount, or the id would be that of the account before this login.
    const std::string owner = Preferences::GetString(LoginKeys::PREFS_OWNER), &id = _accountManager->UserAccount()->Id;
    // With no owner stored, the preferences stay and get this id. With owner A and id B they are
    // deleted; with A and A they stay as they are.
    if (!owner.empty() && owner != id) {
        // Deleted before Initialize, so that it can't find the other player's preferences under
        // this key.
        Preferences::Delete(AccountManager::UserPrefsKey);
        _accountManager->Initialize();
    }
    Preferences::SetString(LoginKeys::PREFS_OWNER, id);
}

// The order matters: the account's id is read before the pointer is moved away, the account is
// stored before TakePreferences compares owners, and the preferences are settled before
// InitializeAfterLogin reads the graphics quality.
void LoginState::OnLoginSuccessful(std::shared_ptr<UserAccount> account) {
    TrackFirstBoot("FirstTime_LoginSuccess");
    CrashService::SetUserId(account->Id);
    _accountManager->UpdateUserAccount(std::move(account), true, true);
    TakePreferences();
    InitializeAfterLogin();
    TrackFirstBoot("FirstTime_InitAfterLogin");
    // Closed before the next step, because ChooseNextState may open the same panel again for the
    // full download.
    _uiManager->Close<GameStateLoadingPanel>(true);
    ChooseNextState();
}

void LoginState::InitializeAfterLogin() {
    _sessionManager->Initialize();
    _networkManager->Initialize();
    ServiceLocator::Get<IAPPurchasingManager>()->Initialize();
    ServiceLocator::Get<GravemoorEmblemManager>()->Initialize();
    _analyticsManager->OnLogin(_firstTimeBoot);
    _tutorialManager->Initialize();
    ServiceLocator::Get<GravemoorNotificationManager>()->Initialize();
    ServiceLocator::Get<SpeechBubbleManager>()->Initialize();
    ServiceLocator::Get<PopupManager>()->Initialize();
    ServiceLocator::Get<DynamicResolutionManager>()->SetScreenRes(_accountManager->UserPrefs()->GraphicsQuality);
}

// The first case that fits wins: intro fight, tutorial dungeon, choice of a name, full download,
// home. A battle is skipped once the account's progress contains it or the tutorial data switches
// it off.
void LoginState::ChooseNextState() {
    const UserAccount& account = *_accountManager->UserAccount();
    const GlobalsData* globals = _staticDataManager->Globals();
    const auto* tutorials = _staticDataManager->Get<TutorialGlobalsData>();
    // An account whose guild still bears its own id as a name hasn't been named by the player.
    const bool isNameless = account.Id == account.UserInfo->GuildName;
    if (tutorials->_showIntroFight && !account.AccountBattleProgress->Contains(globals->_firstTimeIntroBattle._guid)) {
        _analyticsManager->TrackEvent("FirstTime_InitIntroBattle");
        LoadFirstTimeIntroBattle();
    } else if (tutorials->_showTutorialDungeon && !account.AccountBattleProgress->Contains(globals->_firstFtueBattle._guid) &&
               isNameless) {
        _analyticsManager->TrackEvent("FirstTime_InitTutorialBattle");
        _gameStateManager->GetState<BattleBridgeState>()->LoadFirstTimeBattle();
    } else if (isNameless || FirstTimeLoginState::WasCutShort()) {
        // A player who has a name comes here too if he left the first-time steps before their end.
        _analyticsManager->TrackEvent("FirstTime_InitChangeUserName");
        _gameStateManager->ChangeState<FirstTimeLoginState>();
    } else if (_firstTimeBoot) {
        _analyticsManager->TrackEvent("FirstTime_InitDownloadFullGameAssets");
        // Kept in _loadingPanel, so that Update shows the progress of this download as well.
        _loadingPanel = _uiManager->Open<GameStateLoadingPanel>();
        _assetManager->DownloadUntilDone(DownloadPreloadSet::Everything, [this] { OnAssetDownloadComplete(); });
    } else {
        _analyticsManager->TrackEvent("InitHomeState");
        _gameStateManager->ChangeState<HomeState>();
    }
}

void LoginState::LoadFirstTimeIntroBattle() {
    BattleData* battle = &*_staticDataManager->Globals()->_firstTimeIntroBattle;
    auto params = BattleBridgeState::ScriptedBattleParams(battle);
    auto properties = _networkManager->CreateAnalyticsBaseProperties();
    properties["BattleId"] = battle->_guid;
    properties["BattleType"] = MemberName(BattleUtility::GetBattleType(battle));
    _analyticsManager->TrackEvent("BattleStart", properties);
    // ChangeState returns the battle state, so the battle is loaded only after the switch.
    _gameStateManager->ChangeState<BattleState>()->LoadBattle(std::move(params));
}

void LoginState::OnAssetDownloadComplete() {
    _uiManager->Close<GameStateLoadingPanel>(true);
    _gameStateManager->ChangeState<HomeState>();
}

void LoginState::ClearAccountData() { SocialAuthentication::ForgetPlayer(true); }
void LoginState::FreshInstall() { SocialAuthentication::ForgetPlayer(false); }
