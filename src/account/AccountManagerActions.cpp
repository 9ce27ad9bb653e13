/*
 * Sends the account's profile, event, mail and news requests and applies what comes back to the
 * shared _userAccount, _userPrefs and _currentNews. Refused is the gate for replies handled by
 * hand: it reports a failure and tells the caller to stop. Finish and FinishWithLoot instead take
 * the reply together with the texts for a failure. Local state and events that follow a request
 * are touched here only after it succeeded.
 */
#include "account/PrefsWrapper.h"
#include "account/ServerAction.h"
#include "engine/canvas/Sign.h"
#include "meta/rules/News.h"
#include "model/GlobalsData.h"
#include "model/StaticDataManager.h"
#include "net/HttpManager.h"
#include "net/rules/AccountRequests.h"
#include "net/rules/MailRequests.h"
#include "ui/MessageBoxPanel.h"

// Returns true when the caller must stop. Log and Title work independently, and a null one skips
// that report. In Text, {0} is the response code, {1} the message and {2} the error code, so "{2}:
// {1}" with code 7 and message "Too late" shows "7: Too late".
bool Refused(const HttpResponse<>& reply, const Refusal& refusal) {
    if (reply.IsSuccessful())
        return false;
    auto& [code, message, exception] = reply.ErrorDetails;
    if (refusal.Log)
        Log::Error(refusal.Log + exception);
    if (refusal.Title)
        MessageBoxPanel::ShowMessageBox(refusal.Title, Format(refusal.Text, reply.ResponseCode, message, code));
    return true;
}

// Sign-in and profile.

Task<> AccountManager::RefreshAccount() {
    auto reply = co_await _networkManager->Login(_userAccount->Id, false, false, _userAccount->SessionId);
    if (Refused(reply, {.Log = "Failed to refresh account"}))
        co_return;
    // The account is applied before the news is fetched. A failed news check does not undo it, and
    // its result is dropped.
    UpdateUserAccount(reply.Value, false, true);
    co_await CheckNews();
}

static bool IsUserNameAllowed(const std::string& username, const GlobalsData& globals) {
    // Both strings are split into signs, so length and symbol lookup work on whole characters: a
    // letter stored in two bytes counts once. Next has to move the index forward, since the loops
    // have no step of their own.
    std::u32string name, symbols;
    for (size_t at = 0; at < username.size();)
        name += Sign::Next(username, at);
    for (size_t at = 0; at < globals._usernameAllowedSymbols.size();)
        symbols += Sign::Next(globals._usernameAllowedSymbols, at);
    auto fits = [&](char32_t sign) { return Sign::IsLetterOrDigit(sign) || symbols.find(sign) != symbols.npos; };

    int length = int(name.size());
    // Both limits are inclusive: with 3 and 12, lengths 3 and 12 pass while 2 and 13 are refused.
    // The chain stops at the first failed test, so one box appears at most.
    if (length < globals._usernameMinLength || length > globals._usernameMaxLength)
        MessageBoxPanel::ShowMessageBox("Username Length", Format("Username length must be between {0} and {1}",
                                                                  globals._usernameMinLength, globals._usernameMaxLength));
    else if (Sign::IsBlank(username))
        MessageBoxPanel::ShowMessageBox("Username Invalid", "Username must contain more than just spaces.");
    else if (!std::ranges::all_of(name, fits))
        MessageBoxPanel::ShowMessageBox("Username Invalid", "Username can only contain letters, numbers, or (" +
                                                                globals._usernameAllowedSymbols + ").");
    else
        return true;
    return false;
}

Task<bool> AccountManager::ChangeUserName(std::string username) {
    // The local rules come first, so a name that breaks them costs no request.
    if (!IsUserNameAllowed(username, *_dataManager->Globals()))
        co_return false;
    if (!Finish(co_await _networkManager->ChangeUserName(username), {"Username Error", "{1}", nullptr}))
        co_return false;
    OnUserAccountUpdated.Invoke(*_userAccount);
    co_return true;
}

Task<> AccountManager::ChangePortrait(std::string iconId) { Finish(co_await _networkManager->ChangePortrait(iconId), SILENT); }

Task<> AccountManager::ChangeTitle(std::string titleId) { Finish(co_await _networkManager->ChangeTitle(titleId), SILENT); }

Task<> AccountManager::ClientAction(ClientActionType actionType, int actionAmount) {
    Finish(co_await _networkManager->ClientAction(actionType, actionAmount), SILENT);
}

Task<std::shared_ptr<PlayerProfileResponse>> AccountManager::GetPlayerProfile(std::string userId) {
    // Success is not tested and nothing is reported here, so callers must be ready for a null
    // profile.
    co_return (co_await _networkManager->GetPlayerProfile(userId)).Value;
}

Task<> AccountManager::UpdateFeatureUnlocks(std::vector<FeatureUnlockData*> featureUnlocks) {
    if (Finish(co_await _networkManager->FeatureUnlock(featureUnlocks), {"Error"}))
        OnFeatureUnlock.Invoke();
}

Task<> AccountManager::ResetEvents() {
    auto reply = co_await _networkManager->ResetEvents(_userAccount->Id);
    if (Refused(reply, {.Log = "Failed to reset events "}))
        co_return;
    // Reached only once the server agreed, so a refusal leaves the viewed events as they were,
    // both in memory and in the saved prefs.
    _userPrefs->EventsViewed.clear();
    SaveUserPrefs();
    UpdateUserAccount(reply.Value, false, true);
}

// Mail and news.

Task<bool> AccountManager::CheckNews() {
    auto reply = co_await _networkManager->CheckNews(true);
    if (Refused(reply, {"News Error"}))
        co_return false;
    // A successful reply without a value empties the list, while a refused one has already
    // returned and keeps the old news. Null entries are then dropped so that readers can use each
    // item directly.
    _currentNews = reply.Value ? reply.Value->CurrentNews : std::vector<Shared<News>>();
    std::erase(_currentNews, nullptr);
    co_return true;
}

Task<Shared<MailBox>> AccountManager::GetMail() {
    if (!Finish(co_await _networkManager->GetMail(), SILENT))
        co_return nullptr;
    // The mailbox comes from the account, not from the reply, so it is read only after Finish has
    // handled that reply.
    co_return _userAccount->MailBox;
}

Task<std::optional<std::vector<LootData>>> AccountManager::ClaimMail(std::string mailGuid, bool deleteAfterClaim) {
    co_return FinishWithLoot(co_await _networkManager->ClaimMail(mailGuid, false, deleteAfterClaim), {"Claim Mail Error"});
}

Task<std::optional<std::vector<LootData>>> AccountManager::ClaimAllMail(bool deleteAfterClaim) {
    // Uses the same request as ClaimMail. The second argument tells them apart: true here, false
    // there.
    co_return FinishWithLoot(co_await _networkManager->ClaimMail("", true, deleteAfterClaim), {"Claim All Mail Error"});
}

Task<> AccountManager::DeleteMail(std::string mailGuid) {
    Finish(co_await _networkManager->DeleteMail(mailGuid), {"Delete Mail Error"});
}
