#include "model/account/ExpeditionInfo.h"
#include "model/modes/ExpeditionUtils.h"
#include "model/net/ExpeditionRequests.h"
#include "net/HttpManager.h"

template <class Request> static Request About(std::string expeditionId) {
    Request request;
    request.ExpeditionId = std::move(expeditionId);
    return request;
}

static const Expedition& Require(const UserAccount& account, const std::string& id) {
    if (const Expedition* expedition = ExpeditionUtils::GetExpeditionById(account, id))
        return *expedition;
    throw std::out_of_range("there is no expedition " + id);
}

static HttpManager::Properties Describe(const Expedition& expedition) {
    return {{"Character", expedition.Characters.at(0)}, {"ExpeditionLevel", NumberText(expedition.Level)}};
}

Task<HttpResponse<ExpeditionStartResponse>> HttpManager::ExpeditionStart(StringStringArrayDictionary expeditions) {
    ExpeditionStartRequest request;
    request.ExpeditionsToStartWithCharacters = std::move(expeditions);
    return Ask(EXPEDITION_START, std::move(request));
}

Task<HttpResponse<ExpeditionCollectResponse>> HttpManager::ExpeditionCollect(std::string expeditionId, bool collectAll) {
    auto request = About<ExpeditionCollectRequest>(expeditionId);
    request.CollectAll = collectAll;
    const Section<ExpeditionInfo> before = CurrentAccount().ExpeditionInfo;  // keeps the expedition as it was
    const Expedition* collected = ExpeditionUtils::GetExpeditionById(CurrentAccount(), expeditionId);
    auto response = co_await Ask(EXPEDITION_COLLECT, std::move(request));
    if (response.IsSuccessful())
        Report([&] {
            if (!collectAll && !collected)
                throw std::out_of_range("there is no expedition " + expeditionId);
            Track("ExpeditionCollect", collectAll ? Properties() : Describe(*collected));
        });
    co_return response;
}

Task<HttpResponse<ExpeditionSpeedUpResponse>> HttpManager::ExpeditionSpeedUp(std::string expeditionId) {
    const Section<ExpeditionInfo> before = CurrentAccount().ExpeditionInfo;
    const Expedition& hurried = Require(CurrentAccount(), expeditionId);
    auto response = co_await Ask(EXPEDITION_SPEED_UP, About<ExpeditionSpeedUpRequest>(expeditionId));
    if (response.IsSuccessful())
        Report([&] { Track("ExpeditionSpeedUp", Describe(hurried)); });
    co_return response;
}

Task<HttpResponse<ExpeditionCancelResponse>> HttpManager::ExpeditionCancel(std::string expeditionId) {
    return Ask(EXPEDITION_CANCEL, About<ExpeditionCancelRequest>(std::move(expeditionId)));
}

Task<HttpResponse<ExpeditionUpgradeResponse>> HttpManager::ExpeditionUpgrade(std::string expeditionId,
                                                                             ExpeditionUpgradeType type) {
    auto request = About<ExpeditionUpgradeRequest>(expeditionId);
    request.UpgradeType = type;
    auto response = co_await Ask(EXPEDITION_UPGRADE, std::move(request));
    if (response.IsSuccessful())
        Report([&] {
            const bool isNewSlot = expeditionId.empty();
            const UserAccount* changed = response.Value ? response.Value->UserAccount.get() : nullptr;
            const UserAccount& account = changed && changed->ExpeditionInfo ? *changed : CurrentAccount();
            const int level = isNewSlot ? 0 : Require(account, expeditionId).Level;
            Track("ExpeditionUpgrade", {{"ExpeditionLevel", NumberText(level)}, {"NewSlot", NumberText(isNewSlot)}});
        });
    co_return response;
}
