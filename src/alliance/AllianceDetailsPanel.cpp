/*
 * Fetches an alliance by its id and shows its name, level, last raid and members. Initialize holds
 * the waiting guard while PopulateAllianceMembers hides the main panel, awaits the reply and
 * passes it to ShowAlliance and ShowMembers. The panel must be open before Initialize is called,
 * or the reply is dropped.
 */
#include "alliance/AllianceDetailsPanel.h"
#include "alliance/AllianceMemberInfoItem.h"
#include "assets/ClientStaticDataManager.h"
#include "engine/base/DateText.h"
#include "model/alliance/Alliance.h"
#include "model/alliance/AllianceRaidData.h"
#include "model/alliance/AllianceUtility.h"
#include "net/HttpManager.h"
#include "ui/boxes/MessageBoxPanel.h"
#include "ui/boxes/WaitingGuard.h"
#include "ui/CloseBy.h"
#include "ui/FillRows.h"

FIELDS(AllianceDetailsPanel, _mainPanel, _closeButtons, _nameText, _levelText, _membersText, _createdDateText, _descritionText,
       _members, _raidInfo)

void AllianceDetailsPanel::Init() {
    Panel::Init();
    CloseBy(_closeButtons, this);
}

Task<> AllianceDetailsPanel::Initialize(std::string allianceId) {
    const WaitingGuard waiting;
    co_await PopulateAllianceMembers(std::move(allianceId));
}

Task<> AllianceDetailsPanel::PopulateAllianceMembers(std::string allianceId) {
    // Numbers the requests so that a late reply can't overwrite a newer one: if a second alliance
    // is asked for during the first request, the first resumes with 1 against a count of 2 and
    // gives up.
    const int request = ++_requests;
    _mainPanel->SetActive(false);
    const auto reply = co_await _networkManager->GetAllianceInfoById(std::move(allianceId), true);
    if (request != _requests || State() != PanelState::Open)
        co_return;
    // Success alone isn't enough: ShowAlliance needs the alliance itself. On failure the panel
    // closes, as it has nothing to show.
    if (!reply.IsSuccessful() || !reply.Value || !reply.Value->Alliance) {
        MessageBoxPanel::ShowMessageBox("Alliance Info Error", "Failed to get info for this alliance. Please try again.");
        co_return Close(true);
    }
    _mainPanel->SetActive(true);
    ShowAlliance(*reply.Value->Alliance);
    ShowMembers(*reply.Value);
}

void AllianceDetailsPanel::ShowAlliance(const Alliance& alliance) {
    // Stands in when the alliance comes without a group, so the lines below need no null checks.
    // It is static because group only refers to it.
    static const ApiGroup unknown;
    const ApiGroup& group = alliance.ApiGroup ? *alliance.ApiGroup : unknown;
    _nameText->SetPlainText(group.name);
    _membersText->SetText(Format("MEMBERS: ({0}/{1})", group.edgeCount, AllianceUtility::MOST_MEMBERS));
    const auto created = ReadDate(group.createTime);
    _createdDateText->SetText(
        "Created On: " + (created ? LocalDateText(*created, SHORT_DATE) + " " + LocalDateText(*created, SHORT_TIME) : "???"));

    _descritionText->SetTextSilently(alliance.Settings.Motto);
    _levelText->SetText(Format("Lv.{0:N0}", alliance.AllianceProgression.CurrentLevel));
    const AllianceRaid* last = alliance.LastRaidInfo.get();
    const auto* raid = last ? _staticDataManager->Get<AllianceRaidData>(last->RaidId, true) : nullptr;
    // raid is null both when there was no last raid and when its id isn't found in the static
    // data; either way the text says so.
    _raidInfo->SetText(raid
                           ? Format("Last Raid:\n{0}\nCompleted on: {1}\n", raid->_name, LocalDateText(last->EndTime, SHORT_DATE))
                           : "No raid data");
}

void AllianceDetailsPanel::ShowMembers(const AllianceInfo& info) {
    // A copy, so that sorting leaves the reply as it was. Without a member list it stays empty,
    // and FillRows still runs.
    std::vector<Shared<AllianceMemberInfo>> members;
    if (info.AllianceMembers)
        members = *info.AllianceMembers;
    // Lower states come first; members with the same state keep the server's order, since the sort
    // is stable.
    std::ranges::stable_sort(members, {}, [](auto& member) { return member->GroupUserInfo.state; });
    FillRows(_members, members, [](AllianceMemberInfoItem& row, const Shared<AllianceMemberInfo>& member) {
        // Power selects the column shown beside the name, and false hides the buttons that are
        // meant for the player's own alliance.
        row.Init(member, AllianceMemberSortMethod::Power, false);
    });
}
