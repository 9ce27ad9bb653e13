/*
 * Each coroutine awaits one server call and passes the reply to Finish or FinishWithLoot, with the
 * words for a complaint. Starting answers with a bool and collecting with the loot. Speeding up,
 * cancelling and upgrading return nothing, so their callers can't tell from the result whether the
 * server agreed.
 */
#include "account/ServerAction.h"
#include "model/net/ExpeditionRequests.h"
#include "net/HttpManager.h"

// The dictionary is moved on into the request, so it is empty of use here afterwards.
Task<bool> AccountManager::StartExpedition(StringStringArrayDictionary expeditions) {
    co_return Finish(co_await _networkManager->ExpeditionStart(std::move(expeditions)), {"Expedition Start Error"});
}

Task<std::optional<std::vector<LootData>>> AccountManager::CollectExpedition(std::string expeditionId, bool collectAll) {
    co_return FinishWithLoot(co_await _networkManager->ExpeditionCollect(expeditionId, collectAll), {"Expedition Collect Error"});
}

Task<> AccountManager::SpeedUpExpedition(std::string expeditionId) {
    Finish(co_await _networkManager->ExpeditionSpeedUp(expeditionId), {"Expedition Speed Up Error"});
}

Task<> AccountManager::CancelExpedition(std::string expeditionId) {
    Finish(co_await _networkManager->ExpeditionCancel(expeditionId), {"Expedition Cancel Error"});
}

Task<> AccountManager::UpgradeExpeditionLevel(std::string expeditionId, ExpeditionUpgradeType type) {
    Finish(co_await _networkManager->ExpeditionUpgrade(expeditionId, type), {"Expedition Upgrade Error"});
}
