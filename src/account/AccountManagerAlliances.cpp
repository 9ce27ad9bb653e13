/*
 * Turns alliance actions into server requests: membership, roles, settings, statues and raids.
 * Each method awaits one request and passes the reply to Finish or FinishWithLoot with its own
 * error texts. Methods returning a bool or loot let the caller react to the outcome, while those
 * returning a plain Task drop it. Leaving is the one action here that also changes local alliance
 * data itself.
 */
#include "account/ServerAction.h"
#include "model/net/AllianceRequests.h"
#include "net/HttpManager.h"

// Shared so that related actions fail under the same title. ALTAR_LOG ends in a space because
// Refused joins the log text and the exception with nothing between them. Each name in this
// declaration needs its own star to be a pointer.
static constexpr const char *RAID_ERROR = "Alliance Raid Error", *ALTAR_ERROR = "Alliance Altar Error",
                            *ALTAR_LOG = "Failed to change alliance altar ";

Task<bool> AccountManager::CreateNewAlliance(std::string allianceName) {
    // The name is taken by value, as in the other methods here, because a coroutine keeps its own
    // copy across the await. A reference could dangle if the caller's string were gone before the
    // reply came.
    co_return Finish(co_await _networkManager->CreateAlliance(allianceName),
                     {"Create Alliance Error", "{1}", "Failed to create alliance "});
}

Task<bool> AccountManager::JoinAlliance(std::string allianceId) {
    // With the placeholder order used by Refused, "{1}" shows the message alone, without the
    // codes. The null last entry means there is no log text.
    co_return Finish(co_await _networkManager->JoinAlliance(allianceId), {"Join Alliance Error", "{1}", nullptr});
}

Task<bool> AccountManager::LeaveAlliance() {
    if (!Finish(co_await _networkManager->LeaveAlliance(), {"Leave Alliance Error", "{1}", "Failed to leave alliance "}))
        co_return false;
    // The local alliance is cleared only after the server agreed. After a refusal the player is
    // still a member, so the data has to stay.
    UpdateAllianceInfo(nullptr);
    co_return true;
}

Task<> AccountManager::ChangeAllianceSettings(std::optional<std::string> motto, Shared<EmblemStorage> emblem,
                                              std::optional<bool> useRaidWaitTime) {
    // An absent optional differs from an empty motto or a false flag. It is passed on as it is, so
    // callers can leave a setting out.
    Finish(co_await _networkManager->ChangeAllianceSettings(motto, emblem, useRaidWaitTime),
           {RAID_ERROR, "{1}", "Failed to update alliance settings "});
}

Task<bool> AccountManager::ManageAllianceRole(std::string memberId, AllianceRoleManageAction action) {
    co_return Finish(co_await _networkManager->ManageAllianceRole(memberId, action),
                     {"Manage Alliance Error", "{1}", "Failed to leave manage alliance role "});
}

Task<bool> AccountManager::HandleAllianceJoinRequest(std::string joinRequestUserId, bool accept) {
    co_return Finish(co_await _networkManager->HandleAllianceJoinRequest(joinRequestUserId, accept),
                     {"Alliance Join Request", "{1}", "Failed to handle alliance join request "});
}

Task<> AccountManager::ChangeAllianceStatue(std::string statueSlotId, const AllianceStatueData* statueData) {
    // The result is dropped, so a caller cannot tell from this Task whether the statue changed.
    // The coroutine holds just the pointer, so statueData must outlive the use made of it.
    Finish(co_await _networkManager->ChangeAllianceStatue(statueSlotId, statueData), {ALTAR_ERROR, "{1}", ALTAR_LOG});
}

Task<> AccountManager::AddAllianceStatueXP(std::string statueSlotId, std::optional<StringIntDictionary> craftingmats,
                                           std::optional<StringIntDictionary> currencies, bool isDebug) {
    Finish(co_await _networkManager->AddAllianceStatueXP(statueSlotId, craftingmats, currencies, isDebug),
           {ALTAR_ERROR, "{1}", ALTAR_LOG});
}

Task<std::optional<std::vector<LootData>>> AccountManager::ClaimAllianceStatueRewards() {
    co_return FinishWithLoot(co_await _networkManager->ClaimAllianceStatueRewards(), {ALTAR_ERROR, "{1}", ALTAR_LOG});
}

Task<> AccountManager::StartAllianceRaid(std::string raidId, bool isSimmed) {
    Finish(co_await _networkManager->StartAllianceRaid(raidId, isSimmed), {RAID_ERROR, "{1}", "Failed to start alliance raid "});
}

Task<> AccountManager::JoinAllianceRaid() {
    Finish(co_await _networkManager->JoinAllianceRaid(), {RAID_ERROR, "{1}", "Failed to join alliance raid "});
}

Task<> AccountManager::AllianceRaidCancel() {
    Finish(co_await _networkManager->AllianceRaidCancel(), {RAID_ERROR, "{1}", "Failed to cancel alliance raid "});
}

Task<bool> AccountManager::AllianceRaidNodeInProgress(std::string nodeId, bool cancel) {
    // One request serves both selecting a node and giving it up, with cancel choosing between
    // them.
    co_return Finish(co_await _networkManager->AllianceRaidBattleSelection(nodeId, cancel),
                     {RAID_ERROR, "{1}", "Failed alliance raid node in progress "});
}

Task<bool> AccountManager::UpdateAllianceRaidNote(std::string nodeId, std::string text, AllianceRaidNodeOfficerCommand iconId) {
    co_return Finish(co_await _networkManager->UpdateAllianceRaidNote(nodeId, text, iconId), {"Error", "{1}", nullptr});
}

Task<bool> AccountManager::DebugSetAllianceJoinTime() {
    co_return Finish(co_await _networkManager->DebugSetAllianceJoinCooldown(), SILENT);
}
