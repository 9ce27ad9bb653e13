/*
 * Turns a press on one of the sign-in buttons into a login attempt. The custom-account buttons
 * first store an id in the preferences, since only a platform is passed on; after that every
 * button goes through AsyncLogin, which hands the platform to LoginState and waits for it.
 * ShowSigningIn swaps two groups of the panel, so the click blocker is up while an attempt runs.
 */
#include "account/LoginPanel.h"
#include "account/AuthenticationResult.h"
#include "account/LoginKeys.h"
#include "assets/ClientStaticDataManager.h"
#include "core/states/GameStateManager.h"
#include "core/states/LoginState.h"
#include "engine/base/Sign.h"
#include "engine/device/Device.h"
#include "engine/device/Preferences.h"
#include "model/globals/GameVersionGlobalsData.h"
#include "ui/boxes/WaitingGuard.h"

FIELDS(LoginPanel, _loadingClickBlockerGroup, _tapToStartGroup, _createNewCustomAccount, _existingButton, _googleButton,
       _gamecenterButton, _facebookButton, _guestButton, _existingAccountInput, _versionInfo)

void LoginPanel::Init() {
    Panel::Init();
    ShowSigningIn(false);
    _createNewCustomAccount->OnClick.AddListener(this, &LoginPanel::OnNewCustomAccount);
    _existingButton->OnClick.AddListener(this, &LoginPanel::OnExistingAccount);
    _guestButton->OnClick.AddListener(this, &LoginPanel::OnGuest);
    _googleButton->OnClick.AddListener(this, [this] { Start(AsyncLogin(SocialPlatformType::GooglePlay)); });
    _facebookButton->OnClick.AddListener(this, [this] { Start(AsyncLogin(SocialPlatformType::Facebook)); });
    _gamecenterButton->OnClick.AddListener(this, [this] { Start(AsyncLogin(SocialPlatformType::AppleSignIn)); });
    _gamecenterButton->SetActive(false);

    std::string version = Device::AppVersion() + " ";
    // The panel may be set up before the static data is ready; the text then has the app version
    // alone.
    if (_staticDataManager->IsReady())
        version += " (" + _staticDataManager->Get<GameVersionGlobalsData>()->_gameDataVersion + ")";
    _versionInfo->SetText(std::move(version));
}

void LoginPanel::OnNewCustomAccount() {
    Preferences::Delete(LoginKeys::LAST_LOGIN_ID);  // or the account typed in an earlier attempt is recovered instead
    LoginWithCustomId(NewGuid());
}

void LoginPanel::OnExistingAccount() {
    std::string id = _existingAccountInput->Value();
    // A blank id ends here, before the remembered id is overwritten and before any login starts.
    if (Sign::IsBlank(id))
        return;
    Preferences::SetString(LoginKeys::LAST_LOGIN_ID, id);
    LoginWithCustomId(id);
}

void LoginPanel::OnGuest() { Start(AsyncLogin(SocialPlatformType(Preferences::GetInt(LoginKeys::SocialPlatformKey)))); }

void LoginPanel::LoginWithCustomId(const std::string& id) {
    // Must come before the login starts: AsyncLogin is told only that the platform is Custom, not
    // which id was meant.
    AuthenticationResult::CreateCustomAuth(id).Save();
    Start(AsyncLogin(SocialPlatformType::Custom));
}

Task<> LoginPanel::AsyncLogin(SocialPlatformType platform) {
    // Its destructor puts the panel back however the coroutine ends, by return or by exception, so
    // a failed login can't leave the blocker up. It holds a reference, so the panel must outlive
    // the task.
    struct SigningIn {
        LoginPanel& Shown;
        ~SigningIn() { Shown.ShowSigningIn(false); }
    } signingIn{*this};
    ShowSigningIn(true);
    WaitingGuard waiting;
    co_await _gameStateManager->GetState<LoginState>()->AuthenticateAndLogin(platform);
}

void LoginPanel::ShowSigningIn(bool signingIn) {
    _loadingClickBlockerGroup->SetActive(signingIn);
    _tapToStartGroup->SetActive(!signingIn);
}
