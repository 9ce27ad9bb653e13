/*
 * Keeps the realtime account in step with the game's account and manages the identities that can
 * sign in to it. The methods first take a session from GetSession, which may sign in anew, and
 * then send their requests through the client. The two sync methods make sure that this device and
 * the account's own user id lead to the account, moving an identity with Relink where one is in
 * the way. They and UpdateAccount end a failure in the log, whereas GetAccount, LinkAccount and
 * UnlinkAccount pass it on to the caller.
 */
#include "account/AccountManager.h"
#include "account/SocialAuthentication.h"
#include "engine/device/Preferences.h"
#include "model/account/UserAccount.h"
#include "model/account/UserInfo.h"
#include "realtime/SessionManager.h"
#include "ui/boxes/MessageBoxPanel.h"

static constexpr const char* LINKING_ERROR = "Linking Error";

static RealtimeIdentity CustomId(std::string id) { return RealtimeIdentity::OfId("custom", std::move(id)); }

/// Unlinks one identity and links another. After a failure the first one is linked back: belonging to nobody, it would make a
/// new account at the next sign-in.
static Task<> Relink(const RealtimeClient* client, RealtimeSession from, RealtimeIdentity given, RealtimeSession to,
                     RealtimeIdentity taken) {
    // C++ allows no co_await inside a catch block, so the failure is stored and the repair waits
    // until the block is left.
    std::exception_ptr failure;
    try {
        // The unlink has to come first: when a device moves between accounts, both identities are
        // the same one, and it must be free before the other account can have it.
        co_await client->Unlink(from, given);
        co_await client->Link(to, taken);
        co_return;
    } catch (const std::exception&) {
        failure = std::current_exception();
    }
    // This also runs when the unlink itself threw, because it may have taken effect although its
    // answer was lost. If linking back fails too, that exception reaches the caller in place of
    // the first.
    co_await client->Link(from, given);
    std::rethrow_exception(failure);
}

// The key's presence is the flag, one key for each user id. The preferences are written only when
// the state has changed.
static void RememberWhetherLinked(const RealtimeUser& user) {
    const std::string key = LoginKeys::LINKED_ACCOUNT + user.id;
    if (Preferences::Has(key) != user.IsLinked())
        user.IsLinked() ? Preferences::SetInt(key, 1) : Preferences::Delete(key);
}

Task<RealtimeAccount> SessionManager::GetAccount() {
    try {
        RealtimeSession session = co_await GetSession();
        RealtimeAccount account = co_await RequireClient().GetAccount(session);
        RememberWhetherLinked(account.user);
        co_return account;
    } catch (const std::exception& error) {
        Log::Error(error);
        throw;
    }
}

Task<> SessionManager::UpdateAccount() {
    try {
        RealtimeSession session = co_await GetSession();
        // Read after the wait for the session, so that the name and icon sent are the current
        // ones.
        const UserAccount* account = _accountManager->UserAccount();
        RealtimeAccountUpdate update;
        update.username = account->Id;
        update.display_name = account->UserInfo->GuildName;
        update.avatar_url = account->UserInfo->UserIcon;
        co_await RequireClient().UpdateAccount(session, std::move(update));
    } catch (const std::exception& error) {
        Log::Error(error);
    }
}

Task<bool> SessionManager::SyncDeviceToAccount() {
    std::string deviceId = SocialAuthentication::GetDeviceId();
    RealtimeSession session;
    try {
        session = co_await GetSession();
        // A kept token can give a session before this run has authenticated, and then there is no
        // client to ask.
        if (!_client)
            co_return false;
        RealtimeAccount account = co_await GetAccount();
        if (std::ranges::count(account.devices, deviceId, &RealtimeId::id))
            co_return true;
    } catch (const std::exception&) {
        Log::Error("Failed to sync device" + Log::CurrentException());
        co_return false;
    }

    RealtimeIdentity device = RealtimeIdentity::OfId("device", deviceId);
    // Tells a clear refusal from a failure whose outcome is unknown, such as a lost answer.
    // TakeDeviceFromOtherAccount moves the device only after a refusal.
    bool isRefused = false;
    try {
        co_await _client->Link(session, device);
        co_return false;
    } catch (const RealtimeError&) {  // most likely, another account has it
        isRefused = true;
    } catch (const std::exception&) {  // it may have been linked all the same
    }
    try {
        co_return co_await TakeDeviceFromOtherAccount(session, device, isRefused);
    } catch (const std::exception&) {
        Log::Error("Unlinking failed. " + Log::CurrentException());
        co_return false;
    }
}

// Say the session is for account A and the device signs in to B. B first gets its own user id as
// custom id, then the device is unlinked from B and linked to A, and B's id is added to the
// displaced accounts. From then on the device leads to A, and B can still be reached by its id.
Task<bool> SessionManager::TakeDeviceFromOtherAccount(RealtimeSession session, RealtimeIdentity device, bool isRefused) {
    // False keeps the server from making an account when the device belongs to nobody, so that
    // asking who owns it changes nothing.
    std::optional<RealtimeSession> other = co_await _client->Authenticate(device, false);
    if (!other)
        co_return false;
    std::string otherId = (co_await _client->GetAccount(*other)).user.id;
    if (otherId == session.UserId)  // the link was made, and only its answer was lost
        co_return true;
    if (!isRefused)  // while links get lost, it could end up with nobody
        co_return false;

    // This must succeed before the device is taken away. If it throws, nothing has been moved yet.
    co_await _client->Link(*other, CustomId(otherId));  // so that it can be reached without the device
    co_await Relink(Client(), *other, device, session, device);
    // A mistyped id must not lose that account for good. Its id suffices to sign in, so it stays out of the log.
    Preferences::SetString(LoginKeys::DISPLACED_ACCOUNTS, Preferences::GetString(LoginKeys::DISPLACED_ACCOUNTS) + otherId + "\n");
    Log::Warn("This device now signs in to another account. The preferences keep the old id as {0}.",
              LoginKeys::DISPLACED_ACCOUNTS);
    co_return true;
}

Task<bool> SessionManager::SyncCustomToAccount() {
    RealtimeSession session;
    RealtimeAccount account;
    try {
        session = co_await GetSession();
        if (!_client)
            co_return false;
        account = co_await GetAccount();
    } catch (const std::exception&) {
        Log::Error("Failed to sync custom id" + Log::CurrentException());
        co_return false;
    }
    if (account.custom_id == account.user.id)
        co_return true;

    try {
        // An account without a custom id has nothing to give up, so a plain link will do.
        // Otherwise the old id is swapped for the new one, and Relink restores the old one if that
        // fails.
        if (account.custom_id.empty())
            co_await _client->Link(session, CustomId(account.user.id));
        else
            co_await Relink(Client(), session, CustomId(account.custom_id), session, CustomId(account.user.id));
        // A player who signs in by custom id has the old one saved, which no longer leads to this
        // account. The saved sign-in is replaced only once the server has accepted the new id,
        // since a failure above skips this.
        if (Preferences::GetInt(LoginKeys::SocialPlatformKey) == int(SocialPlatformType::Custom))
            AuthenticationResult::CreateCustomAuth(account.user.id).Save();
    } catch (const std::exception&) {
        Log::Error("Linking custom failed. " + Log::CurrentException());
    }
    co_return false;
}

// False means that nothing was sent, for want of a client or a known identity. A failure is thrown
// whether or not it is shown, so a caller that turns the message box off still learns of it.
Task<bool> SessionManager::LinkAccount(SocialPlatformType social, AuthenticationResult result, bool showMessageBox) {
    try {
        RealtimeSession session = co_await GetSession();
        std::optional<RealtimeIdentity> identity = IdentityOf(social, result);
        if (!_client || !identity)
            co_return false;
        co_await _client->Link(session, *identity);
        co_return true;
    } catch (const std::exception& error) {
        Log::Error("Failed to link account" + Log::CurrentException());
        if (showMessageBox)
            MessageBoxPanel::ShowMessageBox(LINKING_ERROR, ForPlayer(error));
        throw;
    }
}

Task<bool> SessionManager::UnlinkAccount(SocialPlatformType social, AuthenticationResult result) {
    try {
        RealtimeSession session = co_await GetSession();
        std::optional<RealtimeIdentity> identity = IdentityOf(social, result);
        if (!_client || !identity)
            co_return false;
        // The saved sign-in may be the very identity that is about to go. A guest sign-in, which
        // goes by the device id, is saved in its place before the unlink, and without one nothing
        // is unlinked.
        if (social != SocialPlatformType::Guest && social != SocialPlatformType::Custom) {
            AuthenticationResult guest = co_await SocialAuthentication::Authenticate(SocialPlatformType::Guest, true);
            if (!guest.Success)
                co_return false;
            guest.Save();
        }
        co_await _client->Unlink(session, *identity);
        co_return true;
    } catch (const std::exception& error) {
        Log::Error("Failed to link account");
        MessageBoxPanel::ShowMessageBox(LINKING_ERROR, ForPlayer(error));
        throw;
    }
}
