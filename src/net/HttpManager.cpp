#include "net/HttpManager.h"
#include "account/AccountManager.h"
#include "engine/base/MemberName.h"
#include "model/account/UserAccount.h"
#include "model/account/UserInfo.h"
#include "model/loot/LootData.h"
#include "model/net/BaseRequest.h"
#include "net/NetworkRetryPanel.h"
#include "services/AnalyticsManager.h"
#include "services/MemoryMonitor.h"
#include "ui/boxes/MessageBoxPanel.h"
#include "ui/UIManager.h"

FIELDS(HttpManager, _ramMonitor)

void HttpManager::Initialize() { ServiceLocator::Populate(_accountManager, _analyticsManager); }

// Sending.

static void RequireSession(const AnyResponse& response) {
    if (response.ResponseCode != SESSION_EXPIRED)
        return;
    const char* text =
        "Your session has expired or another device login was detected. The game will now close. Please restart the game.";
    MessageBoxPanel::ShowMessageBox("Session Expired", text, true);
    throw std::runtime_error(text);
}

Task<AnyResponse> HttpManager::SendOnce(ServerCall call) {
    call.Era = _era;
    AnyResponse response = co_await ServerCall::MakeRequestAsync(std::move(call));
    RequireSession(response);
    co_return response;
}

/// Whoever waits for it hasn't given it up: if it comes too late only because of another that was, it is sent again.
Task<AnyResponse> HttpManager::SendAwaited(ServerCall call) {
    AnyResponse response;
    do {
        call.Era = _era;
        response = co_await ServerCall::MakeRequestAsync(call);
    } while (response.ResponseCode == ASK_AGAIN && call.Era != _era);
    co_return response;
}

Task<AnyResponse> HttpManager::MakeRequest(ServerCall call, bool allowRetry) {
    AnyResponse response = co_await SendAwaited(call);
    RequireSession(response);
    if (response.ResponseCode != ASK_AGAIN && !(allowRetry && response.IsCut()))
        co_return response;
    auto* uiManager = ServiceLocator::Get<UIManager>();
    auto* panel = uiManager->Get<NetworkRetryPanel>();
    if (call.Body.empty() && panel->IsNeeded())  // a mere question can be asked anew
        co_return response;
    co_await panel->WaitForTurn();
    const bool changesThings = !call.Body.empty();
    std::optional<AnyResponse> repeated = co_await uiManager->Open<NetworkRetryPanel>()->Init(std::move(call));
    if (repeated)
        response = std::move(*repeated);
    response.WasLost = repeated || changesThings;  // the last try may still be under way
    co_return response;
}

void HttpManager::ForgetWhatWasSeen() {
    const auto* accounts = ServiceLocator::Get<AccountManager>();
    if (accounts->UserAccount() && !accounts->IsBehind() && _keepsCalls.use_count() == 1)
        _unanswered.clear();
}

std::shared_ptr<void> HttpManager::KeepCalls() {
    ForgetWhatWasSeen();
    return _keepsCalls;
}

Task<AnyResponse> HttpManager::Send(ServerCall call) {
    const Retry retry = call.Endpoint.OnFailure;
    auto* accounts = ServiceLocator::Get<AccountManager>();
    const int changes = accounts->Changes();
    const std::string question = call.Body.empty() ? "" : call.Path + call.Body;
    ForgetWhatWasSeen();
    const std::string* lost = _unanswered.Find(question);
    const bool wasLost = lost;
    if (lost)
        call.Id = *lost;
    const std::string id = call.Id;
    AnyResponse response = co_await (retry == Retry::None       ? SendAwaited(std::move(call))
                                     : retry == Retry::ByItself ? SendOnce(std::move(call))
                                                                : MakeRequest(std::move(call), retry == Retry::Offered));
    response.IsOvertaken = accounts->Changes() != changes;
    response.WasLost |= wasLost;
    if (!question.empty() && (response.IsLost() || response.ResponseCode == ASK_AGAIN)) {
        _unanswered[question] = id;
        _era++;  // it may still be on its way, and must not be done once the account has come without it
    } else {
        _unanswered.Remove(question);
    }
    co_return response;
}

const UserAccount& HttpManager::CurrentAccount() {
    const ::UserAccount* account = ServiceLocator::Get<AccountManager>()->UserAccount();
    if (!account)
        throw std::logic_error("nobody is signed in");
    return *account;
}

void HttpManager::Identify(BaseRequest& request) {
    request.SessionId = CurrentAccount().SessionId;
    if (std::string* id = AccountIdOf(request))
        *id = CurrentAccount().Id;
}

// What analytics are told.

void HttpManager::Report(const std::function<void()>& tell) {
    try {
        tell();
    } catch (const std::exception&) {
        Log::Unhandled("analytics of a server action");
    }
}

void HttpManager::Track(const char* event, const Properties& properties) const {
    if (!_analyticsManager)
        return;
    Properties all = CreateAnalyticsBaseProperties();
    for (auto& [key, value] : properties)
        all[key] = value;
    _analyticsManager->TrackEvent(event, all);
}

HttpManager::Properties HttpManager::CreateAnalyticsBaseProperties() const {
    Properties properties;
    if (const ::UserAccount* account = _accountManager ? _accountManager->UserAccount() : nullptr) {
        properties["Username"] = account->UserInfo->GuildName;
        properties["UserId"] = account->Id;
    }
    if (_ramMonitor)  // the last figure is that of a managed heap, which this client doesn't have
        properties["MemoryUsage"] =
            Format("Allocated: {0} Reserved: {1} Mono: {2}", _ramMonitor->Allocated(), _ramMonitor->Reserved(), 0);
    return properties;
}

void HttpManager::AddLootAnalytics(const std::vector<LootData>& lootEarned, RewardSource rewardSource,
                                   const std::string& rewardSourceId, const std::string& secondarySourceType) const {
    for (const LootData& loot : lootEarned) {
        if (loot._lootType != LootType::Currency)
            continue;
        Properties properties{{"RewardSource", MemberName(rewardSource)},
                              {"CurrencyId", loot._data._guid},
                              {"CurrencyAmount", NumberText(loot._amount)}};
        if (!rewardSourceId.empty())
            properties["RewardSourceId"] = rewardSourceId;
        if (!secondarySourceType.empty())
            properties["RewardSourceSubType"] = secondarySourceType;
        Track("CurrencyEarned", properties);
    }
}

std::string HttpManager::UnwrapListToString(const std::vector<std::string>& stringList, bool truncateIndividualStrings) {
    std::string text;
    for (const std::string& element : stringList)
        text += (element.empty() ? "NULL" : truncateIndividualStrings ? element.substr(0, 5) : element) + ",";
    return text;
}
