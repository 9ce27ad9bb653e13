/*
 * Signs the player in to the realtime server and hands out a session that hasn't expired.
 * Authenticate turns a social sign-in into an identity, has the client exchange it for a session,
 * and keeps the result twice: the token in the preferences, which outlast the run, and the whole
 * session in _issued. GetSession prefers what is kept and falls back on Authenticate with the
 * saved kind of sign-in. RenewSession is the client's hook for a refused session and goes through
 * GetSession again.
 */
#include "realtime/SessionManager.h"
#include "account/AccountManager.h"
#include "account/SocialAuthentication.h"
#include "engine/device/Preferences.h"
#include "model/account/UserAccount.h"
#include "net/NetworkSettings.h"
#include "services/ClientBootstrap.h"
#include "services/ServiceLocator.h"
#include "ui/boxes/MessageBoxPanel.h"

static constexpr int TIMEOUT_MILLISECONDS = 15000;
static constexpr const char* AUTHENTICATION_ERROR = "Authentication Error";
static constexpr const char* NO_SESSION = "Failed to successfully authenticate and no valid session was found.";

// _accountManager is null until this has run. UpdateAccount and SendChatMessage use it without a
// check, so this has to come before them.
void SessionManager::Initialize() {
    _accountManager = ServiceLocator::Get<AccountManager>();
    _accountManager->OnUserAccountUpdated.AddListener(this, &SessionManager::UpdateAccount);
    _accountManager->OnAllianceUpdated.AddListener(this, &SessionManager::UpdateAllianceChat);
    _accountManager->OnAllianceDataUpdated.AddListener(this, &SessionManager::OnAllianceDataUpdated);
}

// Authenticate makes the client, but GetSession can answer from a kept token without going there,
// so a session may exist while the client doesn't. Throwing turns that case into an ordinary
// failure for callers that already catch exceptions.
RealtimeClient& SessionManager::RequireClient() const {
    if (!_client)
        throw RealtimeError("Nobody has signed in yet.");
    return *_client;
}

static RealtimeIdentity GameCenterIdentity(const std::optional<GameCenterAuthInfo>& info) {
    // A missing proof is thrown, not answered as nullopt, because nullopt from IdentityOf means a
    // kind of sign-in it doesn't know.
    if (!info)
        throw RealtimeError("Game Center gave no proof of the player.");
    RealtimeGameCenterProof proof;
    proof.bundle_id = info->BundleID;
    proof.player_id = info->PlayerID;
    proof.public_key_url = info->PublicKeyUrl;
    proof.salt = info->Salt;
    proof.signature = info->Signature;
    proof.timestamp_seconds = std::to_string(uint64_t(info->Timestamp));
    return RealtimeIdentity::OfGameCenter(proof);
}

std::optional<RealtimeIdentity> SessionManager::IdentityOf(SocialPlatformType social, const AuthenticationResult& result) {
    switch (social) {
    case SocialPlatformType::Guest: return RealtimeIdentity::OfId("device", SocialAuthentication::GetDeviceId());
    case SocialPlatformType::GooglePlay: return RealtimeIdentity::OfToken("google", result.AuthId);
    case SocialPlatformType::iOSGameCenter: return GameCenterIdentity(result.GameCenterInfo);
    case SocialPlatformType::Facebook: {
        RealtimeIdentity identity = RealtimeIdentity::OfToken("facebook", result.AuthId);
        identity.ImportsFriends = true;
        return identity;
    }
    case SocialPlatformType::Custom: return RealtimeIdentity::OfId("custom", result.AuthId);
    case SocialPlatformType::AppleSignIn: return RealtimeIdentity::OfToken("apple", result.AuthId);
    }
    // Reached by a value that none of the cases names. Authenticate then logs it and answers no
    // session, while LinkAccount and UnlinkAccount answer false.
    return std::nullopt;
}

Task<std::optional<RealtimeSession>> SessionManager::Authenticate(SocialPlatformType social, AuthenticationResult result) {
    // Made once and kept through later sign-ins, since the socket holds a plain pointer to it.
    if (!_client) {
        _client = std::make_unique<RealtimeClient>(NetworkSettings::NakamaScheme(), NetworkSettings::NakamaUrl(),
                                                   NetworkSettings::NakamaPort(), NetworkSettings::NakamaKey());
        _client->TimeoutMilliseconds = TIMEOUT_MILLISECONDS;
        _client->Renew = std::bind_front(&SessionManager::RenewSession, this);
    }
    std::optional<RealtimeSession> session;
    try {
        // The identity is built inside the try so that a missing Game Center proof is shown to the
        // player just as a refusal by the server is.
        if (std::optional<RealtimeIdentity> identity = IdentityOf(social, result))
            session = co_await _client->Authenticate(*identity, true);
        else
            Log::Error("SOCIAL TYPE: {0} HAS NOT BEEN IMPLEMENTED", NameOf(social));
    } catch (const std::exception& error) {
        Log::Error("Failed to authenticate: " + Log::CurrentException());
        MessageBoxPanel::ShowMessageBox(AUTHENTICATION_ERROR, ForPlayer(error));
        throw;
    }
    if (session) {
        Preferences::SetString(LoginKeys::SessionTokenKey, session->AuthToken);
        _issued = *session;
    } else
        Log::Error("Error authenticating with Nakama. Session could not be established");
    co_return session;
}

Task<RealtimeSession> SessionManager::GetSession() {
    std::optional<RealtimeSession> session = RealtimeSession::Restore(Preferences::GetString(LoginKeys::SessionTokenKey));
    // The preferences hold nothing but the token. If it is the one issued in this run, the full
    // session takes its place; after a restart there is no match, and the end read from the token
    // decides.
    if (session && session->AuthToken == _issued.AuthToken)
        session = _issued;
    if (session && !session->IsExpired())
        co_return *session;

    if (!Preferences::Has(LoginKeys::SocialPlatformKey))
        MessageBoxPanel::ShowMessageBox(AUTHENTICATION_ERROR, "No authentication method is present. Client must be restarted.")
            ->OnPanelClose.AddListenerOneShot(ClientBootstrap::SoftReset);
    auto social = SocialPlatformType(Preferences::GetInt(LoginKeys::SocialPlatformKey));
    AuthenticationResult result = co_await SocialAuthentication::Authenticate(social, true);
    if (!result.Success)
        Log::Error("{0} {1}", NO_SESSION, result.Error);
    session = co_await Authenticate(social, result);
    if (!session || session->IsExpired())
        throw RealtimeError(NO_SESSION);
    co_return *session;
}

// The token is deleted only while it is still the refused one. Say two requests are refused with
// token A: the first renewal deletes A and stores B, and a second one that starts afterwards finds
// B, leaves it alone and gets it from GetSession without another sign-in.
Task<std::optional<RealtimeSession>> SessionManager::RenewSession(RealtimeSession refused) {
    if (Preferences::GetString(LoginKeys::SessionTokenKey) == refused.AuthToken)
        Preferences::Delete(LoginKeys::SessionTokenKey);
    RealtimeSession session = co_await GetSession();
    // A request begun for one user must not be repeated in the name of another.
    co_return session.UserId == refused.UserId ? std::optional(session) : std::nullopt;
}
