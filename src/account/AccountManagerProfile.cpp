/*
 * Keeps the player's account in step with the server and notices when a new day begins.
 * FetchAccount does the asking; CatchUp starts it when the account is known to be behind,
 * BringUpToDate waits for the outcome, and RefreshAccount adds the change of day and the news.
 * They share _isBehind, which says that the server may know more than this device, and the count
 * of running fetches. The rest changes the profile or reads another player's.
 */
#include "account/AccountSections.h"
#include "account/PrefsWrapper.h"
#include "account/ServerAction.h"
#include "engine/base/CountGuard.h"
#include "model/account/UserNameUtility.h"
#include "model/data/StaticDataManager.h"
#include "model/net/AccountRequests.h"
#include "model/time/UnixTimeUtility.h"
#include "net/HttpManager.h"
#include "ui/boxes/MessageBoxPanel.h"
#include "ui/boxes/WaitingGuard.h"

bool AccountManager::IsOfToday() const { return _day >= UnixTimeUtility::Today(); }

Task<HttpResponse<UserAccount>> AccountManager::FetchAccount() {
    // Counted before the first wait, so a fetch held up by a trade already counts as running and
    // CatchUp doesn't start a second.
    const CountGuard fetching(_fetches);
    co_await Until([this] { return !_isTrading; });  // or, asked again, the server would sell him what is new in that place
    bool wasBehind = false;
    HttpResponse<::UserAccount> reply;
    do {
        reply = co_await _networkManager->Login(_userAccount->Id, false, false, _userAccount->SessionId);
        // Collected over the rounds, since the next line overwrites the flag.
        wasBehind |= _isBehind;  // perhaps only since it was asked
        // Success settles the flag by whether the reply was overtaken. A lost reply sets it, and
        // any other failure leaves it as it was.
        _isBehind = reply.IsSuccessful() ? reply.IsOvertaken : _isBehind || reply.IsLost();
    } while (reply.IsSuccessful() && reply.IsOvertaken);
    UpdateUserAccount(reply.Value, false, true);
    if (wasBehind && reply.Value)
        OnUserAccountUpdated.Invoke(*_userAccount);  // nobody has heard what had changed
    co_return reply;
}

void AccountManager::CatchUp() {
    _isBehind = true;
    _changes++;
    // A fetch that is already running isn't doubled; it sees the flag when its reply arrives.
    if (_userAccount && !IsFetching())
        Start(FetchAccount());
}

Task<bool> AccountManager::BringUpToDate() {
    // Noted before waiting, because afterwards no fetch is running in either case. One that was
    // under way will do if it left the account up to date; otherwise one more is started.
    const bool isComing = IsFetching();
    co_await Until([this] { return !IsFetching(); });
    if (!isComing || _isBehind) {  // it may have been asked for while there was no connection
        CatchUp();
        co_await Until([this] { return !IsFetching(); });
    }
    co_return !_isBehind;
}

Task<> AccountManager::RefreshAccount() {
    std::optional<WaitingGuard> waiting;
    if (!IsOfToday() && !_isBehind)  // the server would refuse what was yesterday's; without a connection he may look around
        waiting.emplace();
    const HttpResponse<::UserAccount> reply = co_await FetchAccount();
    // The waiting ends with the fetch and doesn't cover the listeners or the news.
    waiting.reset();
    if (Refused(reply, {.Log = "Failed to refresh account"}))
        co_return;
    if (!IsOfToday()) {
        // Set before the event, so that listeners who ask IsOfToday hear yes. After a refused
        // fetch the old day stays, and the next refresh tries again.
        _day = UnixTimeUtility::Today();
        DayBegan.Invoke();
    }
    co_await CheckNews();
}

Task<bool> AccountManager::ChangeUserName(std::string username) {
    // A name that breaks the rules is turned down here, without asking the server.
    if (auto objection = UserNameUtility::Check(username, *_dataManager->Globals())) {
        MessageBoxPanel::ShowMessageBox(objection->Title, objection->Text);
        co_return false;
    }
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
    auto reply = co_await _networkManager->GetPlayerProfile(userId);
    // Another player's account doesn't pass through Finish, so its missing sections are filled
    // here. The result can be null, and no complaint is made about that here.
    if (reply.Value && reply.Value->UserAccount)
        FillMissingSections(*reply.Value->UserAccount);
    co_return reply.Value;
}

Task<> AccountManager::UpdateFeatureUnlocks(std::vector<FeatureUnlockData*> featureUnlocks) {
    if (Finish(co_await _networkManager->FeatureUnlock(featureUnlocks), {"Error"}))
        OnFeatureUnlock.Invoke();
}

Task<> AccountManager::ResetEvents() {
    auto reply = co_await _networkManager->ResetEvents(_userAccount->Id);
    if (Refused(reply, {.Log = "Failed to reset events "}))
        co_return;
    // Forgotten only once the server has agreed; after a refusal the marks stay.
    _userPrefs->EventsViewed.clear();
    SaveUserPrefs();
    UpdateUserAccount(reply.Value, false, true);
}
