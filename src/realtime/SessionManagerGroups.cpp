/*
 * Looks up alliances on the realtime server, where they are groups, and opens or closes the
 * player's own. The fetching methods share one pattern: take a session, ask the client for a
 * single page, and turn an exception into a log entry and an empty result. SetAlliancePrivacy
 * works on the alliance held by the account manager and has it fetched anew at the end.
 */
#include "account/AccountManager.h"
#include "model/alliance/Alliance.h"
#include "realtime/SessionManager.h"
#include "ui/boxes/MessageBoxPanel.h"

// These limit one request, not the whole result. Where a method takes a cursor, the caller passes
// it to get a further page.
static constexpr int USER_GROUPS_PAGE = 15, GROUP_USERS_PAGE = 50, SEARCH_PAGE = 10;

Task<std::optional<RealtimeUserGroupList>> SessionManager::FetchAllPendingGroups(std::string cursor) {
    try {
        RealtimeSession session = co_await GetSession();
        co_return co_await RequireClient().ListUserGroups(session, int(AllianceRole::PendingRequest), USER_GROUPS_PAGE, cursor);
    } catch (const std::exception& error) {
        Log::Error(error);
        co_return std::nullopt;
    }
}

Task<std::optional<RealtimeGroup>> SessionManager::FetchAllianceInfo(std::string allianceId) {
    try {
        RealtimeSession session = co_await GetSession();
        // The player's groups are listed without a filter by state and searched for the id.
        // Nothing found and a failed request give the same answer; only the failure is logged.
        for (auto& entry : (co_await RequireClient().ListUserGroups(session, std::nullopt, USER_GROUPS_PAGE, {})).user_groups)
            if (entry.group.id == allianceId)
                co_return entry.group;
    } catch (const std::exception& error) {
        Log::Error(error);
    }
    co_return std::nullopt;
}

Task<std::optional<RealtimeGroupUserList>> SessionManager::FetchAllianceMembers(std::string allianceId) {
    try {
        RealtimeSession session = co_await GetSession();
        co_return co_await RequireClient().ListGroupUsers(session, allianceId, GROUP_USERS_PAGE);
    } catch (const std::exception& error) {
        Log::Error(error);
        co_return std::nullopt;
    }
}

Task<std::optional<RealtimeGroupList>> SessionManager::SearchAlliances(std::string allianceFilter, std::string cursor) {
    // A filter of nothing but spaces, tabs or line breaks counts as blank and gets no wildcards.
    // Otherwise "wolf" is sent as "%wolf%", which matches it anywhere in a name.
    const bool isBlank = allianceFilter.find_first_not_of(" \t\r\n") == std::string::npos;
    try {
        RealtimeSession session = co_await GetSession();
        co_return co_await RequireClient().ListGroups(session, isBlank ? "" : "%" + allianceFilter + "%", SEARCH_PAGE, cursor);
    } catch (const std::exception& error) {
        Log::Error(error);
        co_return std::nullopt;
    }
}

Task<> SessionManager::SetAlliancePrivacy(bool isOpen) {
    try {
        RealtimeSession session = co_await GetSession();
        const AllianceInfo* alliance = _accountManager->AllianceInfo();
        // Thrown so that a player without a loaded alliance gets the same message as one whose
        // request failed.
        if (!alliance || !alliance->Alliance || !alliance->Alliance->ApiGroup)
            throw std::runtime_error("The player is in no alliance.");
        // Shared ownership keeps the group alive through the waits below, even if the account
        // manager replaces its alliance meanwhile.
        Shared<ApiGroup> group = alliance->Alliance->ApiGroup;
        // With nothing to change, no request is sent and nobody is taken in.
        if (group->open == isOpen)
            co_return;
        RealtimeGroupUpdate update;
        update.name = group->name;
        update.open = isOpen;
        co_await RequireClient().UpdateGroup(session, group->id, std::move(update));
        // The pointer from before the request may be out of date by now, so it is asked for and
        // checked again.
        alliance = _accountManager->AllianceInfo();
        if (isOpen && alliance && alliance->AllianceMembers) {
            auto members = alliance->AllianceMembers;  // each answer replaces them
            // The requests are answered one after another, each awaited before the next. Members
            // in another state are passed over.
            for (auto& member : *members)
                if (member->GroupUserInfo.state == int(AllianceRole::PendingRequest))
                    co_await _accountManager->HandleAllianceJoinRequest(member->Id, true);
        }
        co_await _accountManager->GetAlliance(false);
    } catch (const std::exception& error) {
        Log::Error(error);
        MessageBoxPanel::ShowMessageBox("Alliance Privacy", "Alliance privacy setting failed. Please try again.");
    }
}
