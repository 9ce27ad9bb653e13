/*
 * Runs the alliance screen with its two tabs, one for the alliance and one for its raids. OnOpen
 * refreshes currency and raid timers and then opens the alliance tab; later changes arrive through
 * the AccountManager's signals, which refresh the same parts and open the current tab again. What
 * is shown is read afresh through OwnAlliance and Members, which also answer when there is no
 * alliance. The panel closes itself when the player is no longer in one.
 */
#include "alliance/AlliancePanel.h"
#include "account/AccountManager.h"
#include "alliance/AllianceMemberInfoItem.h"
#include "alliance/AllianceMemberInfoPopup.h"
#include "alliance/AllianceRaidCard.h"
#include "alliance/AllianceRaidDifficultyCard.h"
#include "alliance/AllianceRaidFarmCard.h"
#include "alliance/AllianceRaidMemberScore.h"
#include "alliance/AllianceRewardProgressBar.h"
#include "alliance/emblems/GravemoorEmblemManager.h"
#include "assets/ClientStaticDataManager.h"
#include "model/account/UserAccount.h"
#include "model/alliance/Alliance.h"
#include "model/costs/CurrencyData.h"
#include "model/globals/GlobalsData.h"
#include "model/loot/LootData.h"
#include "model/net/AllianceRequests.h"
#include "model/time/UnixTimeUtility.h"
#include "realtime/ChatHUD.h"
#include "services/ServiceLocator.h"
#include "ui/boxes/ConfirmYesNoPanel.h"
#include "ui/boxes/MessageBoxPanel.h"
#include "ui/Breadcrumb.h"
#include "ui/controls/ImageFillHelper.h"
#include "ui/controls/QLVButton.h"
#include "ui/controls/QLVDropdown.h"
#include "ui/controls/QLVFancyButtonToggle.h"
#include "ui/controls/QLVToggle.h"
#include "ui/Screens.h"

FIELDS(AlliancePanel, _closeButton, _allianceInfoTab, _raidInfoTab, _allianceTabParent, _raidTabParent, _raidTabStatusText,
       _raidTabStatusGroup, _openAllianceBrowserButton, _chatHud, _raidCurrencyText, _raidCurrenyIcon, _raidCurrencyButton,
       _raidCurrency2Text, _raidCurreny2Icon, _raidCurrency2Button, _allianceNameTxt, _memberInfos, _allianceMembersTxt,
       _mottoInputTxt, _editMottoButton, _confirmMottoButton, _leaveButton, _privateButton, _showRequestTab, _showMembersTab,
       _emblemParent, _emblemEditor, _lastUpdatedMottoText, _allianceTabBadge, _requestsTabBadge, _memberSortGroup,
       _tributeResetTime, _memberSortDropdown, _memberOptionsPopup, _raidSelectParent, _raidGroupParent, _raidDifficultyParent,
       _raidFarmParent, _raidGroupItems, _raidDifficultyItems, _raidFarmItems, _raidDifficultyBackButton, _useWaitTime,
       _farmCooldown, _raidInProgressParent, _raidStatusText, _raidProgress, _raidProgressText, _raidInProgressImage,
       _raidInProgressTitle, _raidInProgressDescription, _raidMemberScores, _noRaidScoresText, _noRequestsText, _prizeInfoButton,
       _goRaidButton, _goRaidButtonText, _cancelRaidButton, _raidInactiveParent, _selectRaidButton, _lastRaidRewardDetailsButton,
       _lastResultsGroup, _lastResultsNoInfoGroup, _lastResultsTimeText, _lastResultsTitleText, _lastResultsProgress,
       _lastResultsRaidMemberScores)

static constexpr double HOUR = 3600;

void AlliancePanel::Init() {
    Panel::Init();
    // Done before anything below can need the emblem manager.
    ServiceLocator::Populate(_emblemManager);
    const GlobalsData& globals = *_staticDataManager->Globals();
    _closeButton->OnClick.AddListener(this, [this] { Close(true); });
    _openAllianceBrowserButton->OnClick.AddListener(this, std::cref(Screens::AllianceSearch));
    // The lambda refers to the globals object itself and not to a copy, so the static data must
    // outlive these listeners.
    _raidCurrencyButton->OnClick.AddListener(this, [&] { ShowSources(globals._allianceRaidCurrency); });
    _raidCurrency2Button->OnClick.AddListener(this, [&] { ShowSources(globals._allianceRaidCurrency2); });
    _allianceInfoTab->OnValueChanged.AddListener(this, &AlliancePanel::OnAllianceTab);
    _raidInfoTab->OnValueChanged.AddListener(this, &AlliancePanel::OnRaidInfoTab);
    InitMembers();
    InitRaids();
    // These stay connected while the panel is closed, so AllianceDataUpdated checks the state
    // itself.
    _accountManager->OnAllianceDataUpdated.AddListener(this, &AlliancePanel::AllianceDataUpdated);
    _accountManager->OnAllianceUpdated.AddListener(this, &AlliancePanel::OnAllianceUpdated);
    _chatHud->Init();
}

void AlliancePanel::OnOpen() {
    Panel::OnOpen();
    // Both may still be showing from the last time the panel was open.
    _memberOptionsPopup->SetActive(false);
    _raidSelectParent->SetActive(false);
    // Everything below takes it that there is an alliance; without one, the raid views aren't
    // saved either.
    if (!_accountManager->IsInAlliance())
        return Close(true);
    UpdateCurrency();
    UpdateRaidInProgressTimers();
    OpenAllianceTab();
    if (_accountManager->IsOnAllianceJoinCooldown()) {
        // exchange stores the current id and returns the previous one, so the notice comes once
        // for each alliance joined: the first opening finds another id and shows it, the next
        // finds the same id and stays quiet.
        if (std::exchange(_allianceCooldownID, OwnAlliance().Id) != OwnAlliance().Id)
            ShowCooldown();
    } else if (_accountManager->HasAllianceLeaderNotLoggedInRecently())
        ConfirmYesNoPanel::ShowConfirmPanel(
            "Leader Missing?",
            "We have detected your alliance leader has not logged in recently. Would you like to promote yourself as Leader?",
            [this] { Start(ManageAllianceRole("", AllianceRoleManageAction::ForceLeaderPromote)); });
    _accountManager->SaveLastRaidScheduledView();
    _accountManager->SaveLastRaidStartedView();
}

/// The hall behind it asks what the other members do.
void AlliancePanel::OnFrame() {
    // The raid timers run on between updates from the server, so they are redrawn each frame, but
    // only while their tab is on. Membership is checked too, as it can end while the panel is
    // open.
    if (State() == PanelState::Open && _accountManager->IsInAlliance() && _raidInfoTab->IsOn())
        UpdateRaidInProgressTimers();
}

void AlliancePanel::ShowCooldown() {
    // The cooldown is set in hours and the timestamp counts seconds, hence HOUR. With a cooldown
    // of 24 hours and a join 1.5 hours ago, 22.5 hours are left and the text says 23; rounding up
    // keeps the last minutes from reading as 0.
    const double end = _accountManager->UserAccount()->AllianceInfo->JoinTimestamp +
                       _staticDataManager->Globals()->_allianceJoinCooldownTimerHours * HOUR;
    MessageBoxPanel::ShowMessageBox(
        "Join Alliance Cooldown",
        Format("You have recently joined this alliance and are still on cooldown for the next {0} hours. You will not be allowed "
               "to participate in alliance raids or contribute raid tokens during this time.",
               int(std::ceil((end - UnixTimeUtility::Now()) / HOUR))));
}

// What the account tells.

static Alliance MakeEmptyAlliance() {
    // Has a group, though an empty one, so that users of OwnAlliance can read ApiGroup without a
    // check.
    Alliance alliance;
    alliance.ApiGroup = std::make_shared<ApiGroup>();
    return alliance;
}

std::shared_ptr<Breadcrumb> AlliancePanel::BreadCrumb() {
    // The tab is noted now, when the crumb is made, because it may have changed by the time the
    // player comes back. Only the raid tab needs restoring, as OnOpen chooses the alliance tab
    // anyway.
    return std::make_shared<BreadcrumbPanel>(this, [this, raids = _raidInfoTab->IsOn()] {
        if (raids)
            OpenRaidInfoTab();
    });
}

// Never null: if the info, the alliance or its group is missing, a shared empty alliance is
// returned. Otherwise the reference points into the account's data, so ask again after an update
// instead of keeping it.
const Alliance& AlliancePanel::OwnAlliance() const {
    static const Alliance none = MakeEmptyAlliance();
    const AllianceInfo* info = _accountManager->AllianceInfo();
    return info && info->Alliance && info->Alliance->ApiGroup ? *info->Alliance : none;
}

// The list is a copy that can be sorted or filtered without touching the account's, but the
// members in it are shared with the account.
std::vector<Shared<AllianceMemberInfo>> AlliancePanel::Members() const {
    const AllianceInfo* info = _accountManager->AllianceInfo();
    return info && info->AllianceMembers ? *info->AllianceMembers : std::vector<Shared<AllianceMemberInfo>>();
}

void AlliancePanel::OnAllianceUpdated() {
    if (!_accountManager->IsInAlliance())
        Close(true);
}

void AlliancePanel::AllianceDataUpdated(Shared<Alliance> alliance) {
    // A closed panel can skip the update, since OnOpen reads everything again.
    if (State() != PanelState::Open)
        return;
    if (!alliance || !_accountManager->IsInAlliance())
        return Close(true);
    UpdateCurrency();
    UpdateRaidInProgressTimers();
    // Opening the tab that is already on fills it again with the new data and keeps the player
    // where he was.
    if (_allianceInfoTab->IsOn())
        OpenAllianceTab();
    else
        OpenRaidInfoTab();
}

void AlliancePanel::UpdateCurrency() {
    const GlobalsData& globals = *_staticDataManager->Globals();
    ShowCurrency(OwnAlliance(), globals._allianceRaidCurrency, *_raidCurrencyText, *_raidCurrenyIcon);
    ShowCurrency(OwnAlliance(), globals._allianceRaidCurrency2, *_raidCurrency2Text, *_raidCurreny2Icon);
}

void AlliancePanel::ShowCurrency(const Alliance& alliance, const CurrencyData* currency, Text& amount, Image& icon) {
    // A currency the alliance has never held has no entry and is shown as 0.
    const AllianceInventoryItem* owned = alliance.Currencies.Items.Find(currency->_guid);
    amount.SetText(NumberText(owned ? owned->Amount : 0, "N0"));
    icon.SetSprite(currency->_iconAsset);
}

void AlliancePanel::ShowSources(CurrencyData* currency) {
    // The sources screen takes loot, so the currency is wrapped in a LootData first.
    Screens::ItemSources(LootData(LootType::AllianceCurrency, 1, currency, 1, false, false), nullptr, true);
}

// The tabs.

void AlliancePanel::Open(const Ref<QLVToggle>& tab) {
    // A toggle that is already on has no change to report, so its listeners are called by hand.
    // Without this, opening the current tab would refresh nothing.
    if (tab->IsOn())
        tab->OnValueChanged.Invoke(true);
    else
        tab->SetIsOn(true);
}

void AlliancePanel::OnAllianceTab(bool isOn) {
    // The tab being left reports too. It does nothing, because the one that comes on hides the
    // other's content as well as showing its own.
    if (!isOn)
        return;
    _allianceTabParent->SetActive(true);
    _raidTabParent->SetActive(false);
    // The raid selection lies outside the raid tab's parent, so it has to be hidden separately.
    _raidSelectParent->SetActive(false);
    InitializeAllianceTab();
}

void AlliancePanel::OnRaidInfoTab(bool isOn) {
    if (!isOn)
        return;
    _allianceTabParent->SetActive(false);
    _raidTabParent->SetActive(true);
    InitializeRaidTab();
}
