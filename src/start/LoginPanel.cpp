/*
 * Offers the ways to sign in and passes the chosen platform to AsyncLogin, which blocks the panel
 * while LoginState does the work. The custom paths first store in Preferences whom to sign in as,
 * so their writes must come before that call. LoginWithTypedId also notes what was stored earlier
 * and puts it back when the typed id is refused.
 */
#include "start/LoginPanel.h"
#include "account/AuthenticationResult.h"
#include "account/LoginKeys.h"
#include "assets/ClientStaticDataManager.h"
#include "engine/base/Sign.h"
#include "engine/device/Device.h"
#include "engine/device/Preferences.h"
#include "model/globals/GameVersionGlobalsData.h"
#include "services/GameStateManager.h"
#include "start/LoginState.h"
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
    // The button is wired like the others but hidden, and nothing in this class shows it again.
    _gamecenterButton->SetActive(false);

    std::string version = Device::AppVersion() + " ";
    // The data version can be read only once the records are ready; until then the app version
    // stands alone.
    if (_staticDataManager->IsReady())
        version += " (" + _staticDataManager->Get<GameVersionGlobalsData>()->_gameDataVersion + ")";
    _versionInfo->SetText(std::move(version));
}

void LoginPanel::OnNewCustomAccount() {
    Preferences::Delete(LoginKeys::LAST_LOGIN_ID);  // or the account typed in an earlier attempt is recovered instead
    AuthenticationResult::CreateCustomAuth(NewGuid()).Save();
    Start(AsyncLogin(SocialPlatformType::Custom));
}

void LoginPanel::OnExistingAccount() {
    // Blanks around the id are dropped, and an input of nothing but blanks starts no login.
    if (std::string id(Sign::Trimmed(_existingAccountInput->Value())); !id.empty())
        Start(LoginWithTypedId(std::move(id)));
}

void LoginPanel::OnGuest() { Start(AsyncLogin(SocialPlatformType(Preferences::GetInt(LoginKeys::SocialPlatformKey)))); }

// An empty value removes the key instead of storing it, because InitialLoadingState tells a new
// player by whether the key exists.
static void Restore(const char* key, const std::string& value) {
    value.empty() ? Preferences::Delete(key) : Preferences::SetString(key, value);
}

/// An id that is refused isn't kept: the guest button would send it again.
Task<> LoginPanel::LoginWithTypedId(std::string id) {
    using namespace LoginKeys;
    // Read before the writes below replace them; they are needed again if the sign-in fails.
    const std::string lastId = Preferences::GetString(LAST_LOGIN_ID), info = Preferences::GetString(SocialAuthInfo);
    // Optional, because GetInt alone can't tell a missing key from a stored number.
    const auto platform =
        Preferences::Has(SocialPlatformKey) ? std::optional(Preferences::GetInt(SocialPlatformKey)) : std::nullopt;
    Preferences::SetString(LAST_LOGIN_ID, id);
    AuthenticationResult::CreateCustomAuth(id).Save();
    // Set after Save, so that the remembered text is the one the sign-in finds.
    if (const auto before = _signIns.find(id); before != _signIns.end())  // his account may be bound to who he was then
        Preferences::SetString(SocialAuthInfo, before->second);
    if (co_await AsyncLogin(SocialPlatformType::Custom)) {
        // Read anew after the sign-in, so a later attempt with this id starts from what was stored
        // when it succeeded.
        _signIns[id] = Preferences::GetString(SocialAuthInfo);
        co_return;
    }
    // Reached when the login returns false. All three keys go back together, since the guest
    // button signs in by them.
    Restore(LAST_LOGIN_ID, lastId);
    Restore(SocialAuthInfo, info);
    platform ? Preferences::SetInt(SocialPlatformKey, *platform) : Preferences::Delete(SocialPlatformKey);
}

Task<bool> LoginPanel::AsyncLogin(SocialPlatformType platform) {
    // The destructor runs however the coroutine ends, by exception too, so the click blocker can't
    // stay up after a failed login.
    struct SigningIn {
        LoginPanel& Shown;
        ~SigningIn() { Shown.ShowSigningIn(false); }
    } signingIn{*this};
    ShowSigningIn(true);
    WaitingGuard waiting;
    co_return co_await _gameStateManager->GetState<LoginState>()->AuthenticateAndLogin(platform);
}

void LoginPanel::ShowSigningIn(bool signingIn) {
    // The two groups are switched as opposites, so the choices can't be tapped during a sign-in.
    _loadingClickBlockerGroup->SetActive(signingIn);
    _tapToStartGroup->SetActive(!signingIn);
}
