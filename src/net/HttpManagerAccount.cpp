#include "engine/base/MemberName.h"
#include "engine/device/Analytics.h"
#include "engine/device/Device.h"
#include "model/account/UserInfo.h"
#include "model/net/AccountRequests.h"
#include "net/HttpManager.h"

Task<HttpResponse<UserAccount>> HttpManager::Login(std::string loginId, bool createNew, bool allowRetry, std::string sessionId) {
    ServerCall call = CallOf(LOGIN, {loginId, createNew, Device::SandboxCode()}).With(allowRetry);
    if (!sessionId.empty())
        call.Path += FillPath(_era > 1 ? "&sessionId={0}&era={1}" : "&sessionId={0}", {sessionId, _era});
    auto response = co_await Ask<UserAccount>(std::move(call));
    if (auto& account = response.Value; account && allowRetry)
        Report([&] {
            Analytics::First.TrackEvent(
                "Login", {{{"Username", account->UserInfo ? account->UserInfo->GuildName : ""}, {"UserId", account->Id}}});
        });
    co_return response;
}

Task<HttpResponse<UserAccount>> HttpManager::CreateAccount(std::string newId, std::string oldAccount) {
    CreateNewAccountRequest request;
    request.AccountID = std::move(newId);
    request.LegacyAccountID = std::move(oldAccount);
    return Ask<UserAccount>(CallOf(CREATE_ACCOUNT, request));
}

Task<HttpResponse<GameVersionResponse>> HttpManager::GameVersion(bool allowRetry) {
    return Ask<GameVersionResponse>(CallOf(GAME_VERSION, {}).With(allowRetry));
}

Task<std::optional<bool>> HttpManager::GetMaintenanceMode() {
    auto response = co_await GameVersion(true);
    co_return response.Value ? std::optional(response.Value->MaintenanceModeEnabled) : std::nullopt;
}

Task<HttpResponse<bool>> HttpManager::IsAdmin(std::string id) { return Ask<bool>(CallOf(IS_ADMIN, {id})); }

Task<HttpResponse<UserAccount>> HttpManager::ChangeUserName(std::string username) {
    ChangeUserNameRequest request;
    request.Username = username;
    return Ask(CHANGE_USER_NAME, std::move(request), {{"Username", username}});
}

Task<HttpResponse<PlayerProfileResponse>> HttpManager::GetPlayerProfile(std::string userId) {
    return Ask<PlayerProfileResponse>(CallOf(GET_PROFILE, {userId}));
}

Task<HttpResponse<UserAccount>> HttpManager::ChangePortrait(std::string iconId) {
    ChangePortraitRequest request;
    request.IconId = iconId;
    return Ask(CHANGE_PORTRAIT, std::move(request), {{"PortraitId", iconId}});
}

Task<HttpResponse<UserAccount>> HttpManager::ChangeTitle(std::string titleId) {
    ChangeTitleRequest request;
    request.TitleId = titleId;
    return Ask(CHANGE_TITLE, std::move(request), {{"TitleId", titleId}});
}

Task<HttpResponse<UserAccount>> HttpManager::ClientAction(ClientActionType actionType, int actionAmount) {
    ClientActionRequest request;
    request.ClientAction = actionType;
    request.ActionAmount = actionAmount;
    return Ask(CLIENT_ACTION, std::move(request), {{"ClientAction", MemberName(actionType)}});
}

Task<HttpResponse<UserAccount>> HttpManager::FeatureUnlock(std::vector<FeatureUnlockData*> featureUnlocks) {
    FeatureUnlockRequest request;
    request.FeatureUnlocks.assign(featureUnlocks.begin(), featureUnlocks.end());
    return Ask(FEATURE_UNLOCK, std::move(request));
}

Task<HttpResponse<FindAccountsResponse>> HttpManager::FindAccounts(std::string search) {
    return Ask<FindAccountsResponse>(CallOf(FIND_ACCOUNTS, {search}), {{"SearchQuery", search}});
}

Task<HttpResponse<UserAccount>> HttpManager::ResetEvents(std::string id) { return Ask<UserAccount>(CallOf(RESET_EVENTS, {id})); }

Task<HttpResponse<DebugServerTimeOffsetResponse>> HttpManager::DebugServerTimeOffset(double offset) {
    DebugServerTimeOffsetRequest request;
    request.ServerOffset = offset;
    return Ask(SERVER_TIME_OFFSET, std::move(request));
}
