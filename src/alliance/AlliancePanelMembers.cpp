/*
 * Draws the alliance tab and carries out what the player does there: sorting members, answering
 * join requests, changing roles, leaving, and editing motto, emblem and privacy. InitMembers wires
 * the controls once, and InitializeAllianceTab then redraws everything from the current alliance.
 * Each change is a coroutine that holds a WaitingGuard while the request runs. Afterwards the
 * panel is drawn from the alliance's own data and not from what was asked for, and steps that
 * touch the display first check that the panel is still open or the player still in an alliance.
 */
#include "account/AccountManager.h"
#include "account/PrefsWrapper.h"
#include "alliance/AllianceMemberInfoItem.h"
#include "alliance/AllianceMemberInfoPopup.h"
#include "alliance/AlliancePanel.h"
#include "alliance/emblems/EmblemEditorPanel.h"
#include "alliance/emblems/GravemoorEmblemManager.h"
#include "assets/ClientStaticDataManager.h"
#include "engine/base/DateText.h"
#include "engine/base/Json.h"
#include "engine/base/MemberName.h"
#include "model/alliance/Alliance.h"
#include "model/alliance/AllianceUtility.h"
#include "model/data/Records.h"
#include "model/globals/GlobalsData.h"
#include "model/net/AllianceRequests.h"
#include "realtime/SessionManager.h"
#include "services/ServiceLocator.h"
#include "ui/boxes/ConfirmYesNoPanel.h"
#include "ui/boxes/MessageBoxPanel.h"
#include "ui/boxes/WaitingGuard.h"
#include "ui/controls/QLVButton.h"
#include "ui/controls/QLVDropdown.h"
#include "ui/controls/QLVFancyButtonToggle.h"
#include "ui/controls/QLVToggle.h"
#include "ui/FillRows.h"
#include "ui/Reopen.h"

using Sorting = AllianceMemberSortMethod;

// The group's state number holds the role, so somebody who has only asked to join is in the same
// list as the real members and has to be told apart by it.
static bool IsPending(const Shared<AllianceMemberInfo>& member) {
    return member->GroupUserInfo.state == int(AllianceRole::PendingRequest);
}

void AlliancePanel::InitMembers() {
    // Acts only for the tab that is switched on, so the one switched off causes no second redraw.
    // While the panel is not open the list is left alone.
    auto redraw = [this](bool isOn) {
        if (isOn && State() == PanelState::Open)
            RedrawUserList();
    };
    _showRequestTab->OnValueChanged.AddListener(this, redraw);
    _showMembersTab->OnValueChanged.AddListener(this, redraw);
    std::vector<std::string> sortings;
    // The dropdown gives back a number that RedrawUserList casts straight to the enum, so the
    // names must be listed in the order of their values, from 0 and without gaps.
    for (const auto& [name, value] : NamesOf(Sorting()).Entries)
        sortings.push_back(name);
    _memberSortDropdown->SetOptions(sortings);
    _memberSortDropdown->OnValueChanged.AddListener(this, [this](int) { RedrawUserList(); });

    _leaveButton->OnClick.AddListener(this, [this] { AskToLeave([this] { Start(LeaveAllianceAsync()); }); });
    // The field is made interactable first, because ShowMotto takes that as the sign of editing:
    // it then leaves the text alone and swaps the edit button for the confirm button.
    _editMottoButton->OnClick.AddListener(this, [this] {
        _mottoInputTxt->SetInteractable(true);
        _mottoInputTxt->Focus();
        ShowMotto();
    });
    _confirmMottoButton->OnClick.AddListener(this, &AlliancePanel::OnConfirmMottoButton);
    _emblemEditor->OnClick.AddListener(
        this, [this] { Reopen<EmblemEditorPanel>()->OnEmblemSelected.AddListener(this, &AlliancePanel::OnEmblemSelected); });
    // The button says "private" while the group stores "open", hence the negation here and in
    // InitializeAllianceTab. Switching it on asks for open = false.
    _privateButton->OnValueChanged.AddListener(this, [this](bool isPrivate) { Start(TogglePrivacyAsync(!isPrivate)); });

    // The inner listener copies the action, since it runs long after bind has returned. It hides
    // the popup before the request starts, so no second action can be picked for the same member
    // meanwhile.
    auto bind = [this](Signal<std::string>& chosen, AllianceRoleManageAction action) {
        chosen.AddListener([this, action](const std::string& userId) {
            _memberOptionsPopup->SetActive(false);
            Start(ManageAllianceRole(userId, action));
        });
    };
    bind(_memberOptionsPopup->OnPromote, AllianceRoleManageAction::Promote);
    bind(_memberOptionsPopup->OnDemote, AllianceRoleManageAction::Demote);
    bind(_memberOptionsPopup->OnKick, AllianceRoleManageAction::Kick);
}

void AlliancePanel::InitializeAllianceTab() {
    const Alliance& alliance = OwnAlliance();
    const ApiGroup& group = *alliance.ApiGroup;
    const bool isOfficer = _accountManager->IsAllianceOfficer();
    const auto updated = ReadDate(group.updateTime);
    _lastUpdatedMottoText->SetText(
        "Last Updated: " + (updated ? LocalDateText(*updated, SHORT_DATE) + " " + LocalDateText(*updated, SHORT_TIME) : "???"));
    _privateButton->SetValue(!group.open, true);
    _privateButton->SetInteractable(isOfficer);
    _allianceNameTxt->SetPlainText(group.name);
    _allianceMembersTxt->SetText(Format("MEMBERS: ({0}/{1})", group.edgeCount, group.maxCount));
    // Ends an edit in progress if the player is no longer an officer. This must come before
    // ShowMotto, which would otherwise still see an edit and keep the unsaved text. An officer's
    // edit goes on undisturbed.
    if (!isOfficer)
        _mottoInputTxt->SetInteractable(false);
    ShowMotto();
    ShowEmblem();

    // An open group has no request tab, so the member tab is selected in its place. That is done
    // silently because RedrawUserList runs below anyway.
    _showRequestTab->SetActive(!group.open);
    if (group.open)
        _showMembersTab->SetIsOnSilently(true);
    // Only officers get the badges, even though the pending entries are in everyone's list.
    const bool someoneAsks = isOfficer && std::ranges::any_of(Members(), IsPending);
    _allianceTabBadge->SetActive(someoneAsks);
    _requestsTabBadge->SetActive(someoneAsks);
    RedrawUserList();
    // The check matters because OnMemberOptions turns the popup on for any member it finds, which
    // would open it for a player who has closed it.
    if (_memberOptionsPopup->Owner().ActiveSelf())  // he may have left, or risen
        OnMemberOptions(_memberOptionsPopup->MemberId());
}

// The members.

void AlliancePanel::RedrawUserList() {
    // The request tab may still be on from when the group was closed, so the group's own setting
    // is asked too. Requests always use the default order, whatever the dropdown says.
    const bool showsRequests = !OwnAlliance().ApiGroup->open && _showRequestTab->IsOn();
    const Sorting sorting = showsRequests ? Sorting::Default : Sorting(_memberSortDropdown->Value());
    std::vector<Shared<AllianceMemberInfo>> members = Members();
    // Keeps the pending entries for the request tab and the others for the member tab.
    std::erase_if(members, [&](auto& member) { return IsPending(member) != showsRequests; });
    // Sorts by ascending key, so the values that should lead are negated: powers 300 and 500
    // become -300 and -500, and 500 comes first. The default key is the role's number, which puts
    // leaders (0) before officers (1) and members (2). The sort is stable, so equal members keep
    // the order they came in.
    std::ranges::stable_sort(members, {}, [sorting](auto& member) -> double {
        switch (sorting) {
        case Sorting::Power: return -member->PowerRating;
        case Sorting::Level: return -member->AccountProgressInfo.AccountLevel;
        case Sorting::Tribute: return -AllianceMemberInfoItem::TributeOf(*member);
        case Sorting::Default: break;
        }
        return member->GroupUserInfo.state;
    });

    _memberSortGroup->SetActive(!showsRequests);
    _noRequestsText->SetActive(showsRequests && members.empty());
    // Null if the alliance has no entry for the raid currency; the reset time is then taken as 0.
    const AllianceInventoryItem* tokens =
        OwnAlliance().Currencies.Items.Find(_staticDataManager->Globals()->_allianceRaidCurrency._guid);
    _tributeResetTime->SetText(sorting == Sorting::Tribute ? "Last Reset: " + DateText(tokens ? tokens->LastReset : 0, SHORT_DATE)
                                                           : "");
    FillRows(_memberInfos, members, [&](AllianceMemberInfoItem& row, const Shared<AllianceMemberInfo>& member) {
        row.Init(member, sorting, true);
        row.OnAcceptRequest.AddListener(this, &AlliancePanel::AcceptJoinRequest);
        row.OnRejectRequest.AddListener(this, &AlliancePanel::RejectJoinRequest);
        row.OnMemberOptions.AddListener(this, &AlliancePanel::OnMemberOptions);
    });
}

std::string AlliancePanel::GetRole(const AllianceMemberInfo& member) {
    static constexpr const char* ROLES[] = {"Leader", "Officer", "Member", "Pending"};
    // A negative state turns into a huge number in this cast, so the single test below catches
    // values on both sides of the list.
    const auto role = size_t(member.GroupUserInfo.state);
    if (role >= std::size(ROLES))
        return "";
    return std::string(ROLES[role]) + (AllianceUtility::IsOnCooldown(member.AllianceInfo, Records()) ? " (NEW)" : "");
}

void AlliancePanel::OnMemberOptions(std::string userId) {
    // Looks the member up again by id, so the popup gets his current data. If he is no longer in
    // the list, it is hidden instead.
    const auto members = Members();
    const auto member = std::ranges::find(members, userId, [](auto& info) { return info->Id; });
    _memberOptionsPopup->SetActive(member != members.end());
    if (member != members.end())
        _memberOptionsPopup->Init(*member);
}

Task<> AlliancePanel::ManageAllianceRole(std::string userId, AllianceRoleManageAction action) {
    const WaitingGuard waiting;
    co_await _accountManager->ManageAllianceRole(std::move(userId), action);
    // The player may have closed the panel while the request ran, and it should not be worked on
    // then.
    if (State() == PanelState::Open)
        OpenAllianceTab();
}

Task<> AlliancePanel::HandleJoinRequest(std::string userId, bool accept) {
    const WaitingGuard waiting;
    co_await _accountManager->HandleAllianceJoinRequest(std::move(userId), accept);
    if (State() == PanelState::Open)
        OpenAllianceTab();
}

// Static, so it can be called without a panel; that is why the account comes from the
// ServiceLocator and the leaving itself is passed in. The action runs only if the player confirms.
void AlliancePanel::AskToLeave(Action leave) {
    const auto* account = ServiceLocator::Get<AccountManager>();
    if (!account->IsInAlliance())
        return;
    const AllianceInfo& info = *account->AllianceInfo();
    const auto leaders = std::ranges::count(*info.AllianceMembers, int(AllianceRole::Leader),
                                            [](auto& member) { return member->GroupUserInfo.state; });
    // The lone member is asked about first. With one member who is also the one leader, both this
    // test and the next hold, and he must be able to end the alliance rather than be told to
    // promote someone. With five members and one leader, that leader is refused, while the other
    // four get the plain question.
    if (info.Alliance->ApiGroup && info.Alliance->ApiGroup->edgeCount == 1)
        ConfirmYesNoPanel::ShowConfirmPanel("End Alliance", "If you leave your alliance it will be deleted. Proceed?",
                                            std::move(leave));
    else if (leaders == 1 && account->AllianceMemberInfo()->GroupUserInfo.state == int(AllianceRole::Leader))
        MessageBoxPanel::ShowMessageBox("Alliance Ownership", "You are the last Leader in the alliance. You must promote someone "
                                                              "else if you wish to leave the alliance.");
    else
        ConfirmYesNoPanel::ShowConfirmPanel("Leave Alliance", "Are you sure you want to leave?", std::move(leave));
}

Task<> AlliancePanel::LeaveAllianceAsync() {
    {
        // The inner block ends the guard before the panel closes, so the waiting display does not
        // last into Close.
        const WaitingGuard waiting;
        co_await _accountManager->LeaveAlliance();
    }
    Close(true);
}

// Its motto and emblem, and who may come in.

/// What the alliance has, unless the player is just writing another.
void AlliancePanel::ShowMotto() {
    const bool isEditing = _mottoInputTxt->Interactable();
    if (!isEditing)
        _mottoInputTxt->SetTextSilently(OwnAlliance().Settings.Motto);
    _editMottoButton->SetActive(!isEditing && _accountManager->IsAllianceOfficer());
    _confirmMottoButton->SetActive(isEditing);
}

void AlliancePanel::OnConfirmMottoButton() {
    // Editing ends before anything is sent, so the ShowMotto after the answer may overwrite the
    // field. An unchanged motto sends nothing and only brings the edit button back.
    _mottoInputTxt->SetInteractable(false);
    _confirmMottoButton->SetActive(false);
    if (_accountManager->IsInAlliance() && _mottoInputTxt->Value() != OwnAlliance().Settings.Motto)
        Start(UpdateMotto(_mottoInputTxt->Value()));
    else
        ShowMotto();
}

Task<> AlliancePanel::UpdateMotto(std::string motto) {
    const WaitingGuard waiting;
    co_await _accountManager->ChangeAllianceSettings(std::move(motto), nullptr, {});
    // Puts the alliance's motto into the field, so if the change was not taken the old text
    // returns. By now the player may be in no alliance, and then there is nothing to show.
    if (_accountManager->IsInAlliance())
        ShowMotto();
}

Task<> AlliancePanel::TogglePrivacyAsync(bool open) {
    // Nothing to ask for when the group already is as wanted, for instance when the button has
    // only been brought in line with it.
    if (OwnAlliance().ApiGroup->open == open)
        co_return;
    const WaitingGuard waiting;
    co_await _sessionManager->SetAlliancePrivacy(open);
    if (State() == PanelState::Open)
        OpenAllianceTab();
}

/// It may have many layers, and the alliance's data come often.
void AlliancePanel::ShowEmblem() {
    static const EmblemStorage none;
    // Holding the shared pointer keeps the emblem alive for as long as the reference below is
    // used. An alliance without one is drawn from the static default.
    const Shared<EmblemStorage> kept = OwnAlliance().Settings.Emblem;
    const EmblemStorage& emblem = kept ? *kept : none;
    const std::string json = ToJson(emblem);
    // Stores the new text and compares the old one in a single step, so a second call with the
    // same emblem loads nothing.
    if (std::exchange(_drawnEmblem, json) != json)
        _emblemManager->LoadFromStorage(emblem, *_emblemParent);
}

void AlliancePanel::OnEmblemSelected(std::string emblemFileName) {
    // The editor hands over only a file name; the emblem itself is looked up among the player's
    // saved ones.
    const auto* emblem = _accountManager->UserPrefs()->SavedEmblems.Find(emblemFileName);
    if (emblem)
        Start(UpdateEmblem(*emblem));
    else
        MessageBoxPanel::ShowMessageBox("Emblem Error", Format("No emblem {0} found.", Literal(emblemFileName)));
}

Task<> AlliancePanel::UpdateEmblem(Shared<EmblemStorage> emblem) {
    const WaitingGuard waiting;
    co_await _accountManager->ChangeAllianceSettings({}, std::move(emblem), {});
}
