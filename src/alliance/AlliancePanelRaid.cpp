/*
 * Draws the raid tab and runs the alliance's raids from choosing one to cancelling it.
 * InitializeRaidTab picks between two views by the raid's state: ShowRaidInProgress, or
 * ShowRaidInactive with the last results and the way to a new raid. Choosing goes from the group
 * cards to a page of difficulties, either to start a raid or to farm it, and ends in StartRaid.
 * The requests change the account's data, and the views read the raid from there again each time
 * instead of keeping it.
 */
#include "account/AccountManager.h"
#include "alliance/AlliancePanel.h"
#include "alliance/AllianceRaidCard.h"
#include "alliance/AllianceRaidDifficultyCard.h"
#include "alliance/AllianceRaidFarmCard.h"
#include "alliance/AllianceRaidMemberScore.h"
#include "alliance/AllianceRewardProgressBar.h"
#include "alliance/AllianceRiadPrizeTierDetailsPanel.h"
#include "alliance/hall/AllianceHallHudPanel.h"
#include "assets/ClientStaticDataManager.h"
#include "engine/base/DateText.h"
#include "model/account/UserAccount.h"
#include "model/alliance/Alliance.h"
#include "model/alliance/AllianceRaidGroupData.h"
#include "model/alliance/AllianceRaidUtility.h"
#include "model/data/Records.h"
#include "model/time/UnixTimeUtility.h"
#include "ui/boxes/ConfirmYesNoPanel.h"
#include "ui/boxes/WaitingGuard.h"
#include "ui/controls/ImageFillHelper.h"
#include "ui/controls/QLVButton.h"
#include "ui/controls/QLVToggle.h"
#include "ui/FillRows.h"
#include "ui/Reopen.h"
#include "ui/Screens.h"
#include "ui/UIUtility.h"

void AlliancePanel::InitRaids() {
    _goRaidButton->OnClick.AddListener(this, &AlliancePanel::OnGoRaidButton);
    _cancelRaidButton->OnClick.AddListener(this, &AlliancePanel::OnCancelRaidButton);
    _selectRaidButton->OnClick.AddListener(this, &AlliancePanel::ShowRaidSelectTop);
    _raidDifficultyBackButton->OnClick.AddListener(this, &AlliancePanel::OnRaidSelectBackButton);
    _useWaitTime->OnValueChanged.AddListener(this, [this](bool waits) { Start(UpdateScheduledWaitTime(waits)); });
    // The raid is looked up at the click, so neither listener holds a pointer to a raid that may
    // since have been replaced. ShowPrizes accepts null and then opens nothing.
    _prizeInfoButton->OnClick.AddListener(this, [this] { ShowPrizes(OwnAlliance().RaidInfo.get()); });
    _lastRaidRewardDetailsButton->OnClick.AddListener(this, [this] { ShowPrizes(OwnAlliance().LastRaidInfo.get()); });
}

/// Nothing for none, and for one of a newer game than this.
const AllianceRaidData* AlliancePanel::RecordOf(const AllianceRaid* raid) const {
    return raid ? _staticDataManager->Get<AllianceRaidData>(raid->RaidId, true) : nullptr;
}

void AlliancePanel::ShowPrizes(const AllianceRaid* raid) {
    if (const AllianceRaidData* data = RecordOf(raid))
        Reopen<AllianceRiadPrizeTierDetailsPanel>()->Initialize(data);
}

void AlliancePanel::InitializeRaidTab() {
    // Everybody sees the setting, but only officers can change it.
    _useWaitTime->SetInteractable(_accountManager->IsAllianceOfficer());
    const AllianceRaid* raid = _accountManager->AllianceRaid();
    // A raid that exists but has not been started counts as none, just as in
    // UpdateRaidInProgressTimers.
    if (raid && raid->State != AllianceRaidState::NotStarted)
        ShowRaidInProgress();
    else
        ShowRaidInactive();
}

// No raid: what the last one has brought, and the way to the next.

void AlliancePanel::ShowRaidInactive() {
    _raidInProgressParent->SetActive(false);
    // If the player is in the middle of choosing a raid, new data must not throw him back to the
    // results. The selection stays and its open page is redrawn.
    const bool chooses = _raidSelectParent->ActiveSelf();
    _raidInactiveParent->SetActive(!chooses);
    if (chooses)
        ShowRaidCards();
    const AllianceRaid* last = OwnAlliance().LastRaidInfo.get();
    // Null both when there was no last raid and when its record is unknown; either way the "no
    // info" group is shown. Past the return below, a record also proves that last is not null.
    const AllianceRaidData* data = RecordOf(last);
    _lastResultsGroup->SetActive(data != nullptr);
    _lastResultsNoInfoGroup->SetActive(!data);
    _lastRaidRewardDetailsButton->SetActive(data != nullptr);
    if (!data)
        return;
    _lastResultsProgress->Init(*last, *data);
    _lastResultsTitleText->SetText(data->_name);
    _lastResultsTimeText->SetText("Completed On: " + DateText(last->EndTime, SHORT_DATE));
    AllianceRaidMemberScore::FillScores(_lastResultsRaidMemberScores, *last, *data);
}

void AlliancePanel::ShowRaidSelectTop() {
    _raidSelectParent->SetActive(true);
    _raidInactiveParent->SetActive(false);
    ShowRaidGroupCards();
}

// Turns on the given page and turns off the other two, so exactly one is active afterwards.
void AlliancePanel::ShowRaidSelectPage(const Ref<Object>& page) {
    for (const Ref<Object>& other : {_raidGroupParent, _raidDifficultyParent, _raidFarmParent})
        other->SetActive(other == page);
}

// Goes back one step at a time: from either difficulty page to the groups, and from the groups out
// of the selection.
void AlliancePanel::OnRaidSelectBackButton() {
    if (!_raidGroupParent->ActiveSelf())
        return ShowRaidSelectTop();
    // Has to happen before InitializeRaidTab, since ShowRaidInactive takes an active selection as
    // a sign that the player is still choosing.
    _raidSelectParent->SetActive(false);
    InitializeRaidTab();
}

/// The page that is open, by what the account says now.
void AlliancePanel::ShowRaidCards() {
    if (_raidDifficultyParent->ActiveSelf())
        ShowRaidDifficulties(_raidGroup);
    else if (_raidFarmParent->ActiveSelf())
        ShowRaidDifficultiesForFarm(_raidGroup);
    else
        ShowRaidGroupCards();
}

void AlliancePanel::ShowRaidGroupCards() {
    ShowRaidSelectPage(_raidGroupParent);
    // Silently, because this only displays the stored setting and must not be taken for a choice
    // by the player, which would go to UpdateScheduledWaitTime.
    _useWaitTime->SetIsOnSilently(OwnAlliance().Settings.ScheduleRaidWithWaitTime);
    // Anything above 0 is the time still to wait. Otherwise the text is cleared, so an old
    // countdown does not stay.
    const double cooldown = AllianceRaidUtility::FarmCooldown(OwnAlliance());
    _farmCooldown->SetText(cooldown > 0 ? "Farm Available in: " + UIUtility::FormatTimeSpan(cooldown) : "");
    FillRows(_raidGroupItems, AllRecords<AllianceRaidGroupData>(), [this](AllianceRaidCard& card, auto* group) {
        card.Init(group);
        // Each card is moved in front of those before it, which reverses the order of the records:
        // A, B, C are shown as C, B, A.
        card.Owner().MoveToFirst();  // the newest group leads
        card.OnRaidGroupSelected.AddListener(this, &AlliancePanel::ShowRaidDifficulties);
        card.OnRaidGroupSelectedForFarm.AddListener(this, &AlliancePanel::ShowRaidDifficultiesForFarm);
    });
}

void AlliancePanel::ShowRaidDifficulties(const AllianceRaidGroupData* group) {
    _raidGroup = group;
    ShowRaidSelectPage(_raidDifficultyParent);
    FillRows(_raidDifficultyItems, group->_raidDifficulties,
             [&](AllianceRaidDifficultyCard& card, const AllianceRaidData* difficulty) {
                 card.Init(group, difficulty);
                 card.OnRaidStart.AddListener(this, &AlliancePanel::OnStartRaid);
             });
}

void AlliancePanel::ShowRaidDifficultiesForFarm(const AllianceRaidGroupData* group) {
    // Remembered here as well, so that a refresh of the farm page finds its group.
    _raidGroup = group;
    ShowRaidSelectPage(_raidFarmParent);
    FillRows(_raidFarmItems, group->_raidDifficulties, [&](AllianceRaidFarmCard& card, const AllianceRaidData* difficulty) {
        card.Init(group, difficulty);
        card.OnRaidFarm.AddListener(this, &AlliancePanel::OnSimRaid);
    });
}

void AlliancePanel::OnStartRaid(const AllianceRaidData* raid) { Start(StartRaid(raid->_guid, false)); }
// Farming goes the same way as a real start; only the flag tells the two apart.
void AlliancePanel::OnSimRaid(const AllianceRaidData* raid) { Start(StartRaid(raid->_guid, true)); }

Task<> AlliancePanel::StartRaid(std::string raidId, bool isSimmed) {
    const WaitingGuard waiting;
    co_await _accountManager->StartAllianceRaid(std::move(raidId), isSimmed);
    // No raid after the request means that the data held here may be out of date, so the alliance
    // is fetched again. The guard covers this second wait too.
    if (!_accountManager->AllianceRaid())
        co_await _accountManager->GetAlliance(true);  // refused: somebody else has begun one, or spent the horns
}

Task<> AlliancePanel::UpdateScheduledWaitTime(bool waits) {
    // Skips the request when the toggle only shows what is already stored.
    if (waits == OwnAlliance().Settings.ScheduleRaidWithWaitTime)
        co_return;
    const WaitingGuard waiting;
    // Only the wait time is being changed, so motto and emblem are passed empty.
    co_await _accountManager->ChangeAllianceSettings({}, nullptr, waits);
    // Sets the toggle to what the alliance now has, which turns it back if the change was not
    // taken. The setting can be read only while the player is still in an alliance.
    if (_accountManager->IsInAlliance())
        _useWaitTime->SetIsOnSilently(OwnAlliance().Settings.ScheduleRaidWithWaitTime);
}

// A raid under way.

void AlliancePanel::ShowRaidInProgress() {
    _raidInactiveParent->SetActive(false);
    _raidSelectParent->SetActive(false);
    _raidInProgressParent->SetActive(true);
    // Dereferenced without a test, so callers must first make sure there is a raid, as
    // InitializeRaidTab does.
    const AllianceRaid& raid = *_accountManager->AllianceRaid();
    const AllianceRaidData* data = RecordOf(&raid);
    _raidInProgressImage->SetActive(data != nullptr);
    _raidInProgressTitle->SetText(data ? data->_name : "");
    _raidInProgressDescription->SetText(data ? data->_description : "");
    // Without a record the title and description are blank and the image is hidden, but the
    // buttons and timers below still work, as they need only the raid.
    if (data) {
        _raidInProgressImage->SetSprite(data->_backgroundAsset);
        AllianceRaidMemberScore::FillScores(_raidMemberScores, raid, *data);
        // Whether there are any scores is read from the first row being active, not from the size
        // of the list. The list must therefore hold at least one row here.
        _noRaidScoresText->SetActive(!_raidMemberScores.front()->Owner().ActiveSelf());
    }

    using enum AllianceRaidState;
    // Together with the state this decides the button: "GO" can be pressed while the raid runs,
    // "Join" while it is scheduled and the player is not in it. "Joined" and "Completed" are only
    // labels, with the button disabled. During a running raid the button is hidden altogether if
    // the map screen is not built.
    const bool hasJoined = raid.MemberInfos.Contains(_accountManager->UserAccount()->Id);
    _cancelRaidButton->SetInteractable(_accountManager->IsAllianceOfficer());
    _cancelRaidButton->SetActive(raid.State == Scheduled || raid.State == InProgress);
    _goRaidButton->SetActive(raid.State != InProgress || Screens::AllianceRaidMap.IsBuilt());
    _goRaidButton->SetInteractable(raid.State == InProgress || (raid.State == Scheduled && !hasJoined));
    _goRaidButtonText->SetText(raid.State == InProgress  ? "GO"
                               : raid.State != Scheduled ? "Completed"
                               : hasJoined               ? "Joined"
                                                         : "Join");
    UpdateRaidInProgressTimers();
}

void AlliancePanel::UpdateRaidInProgressTimers() {
    using enum AllianceRaidState;
    const AllianceRaid* raid = _accountManager->AllianceRaid();
    // Can be called with no raid at all: it then hides the status on the tab and leaves the rest
    // as it is.
    const bool isUnderWay = raid && raid->State != NotStarted;
    _raidTabStatusGroup->SetActive(isUnderWay);
    if (!isUnderWay)
        return;
    const int cleared = AllianceRaidUtility::AllianceRaidNodesCompleted(*raid), total = int(raid->NodeInfos.size());
    const std::string status = AllianceHallHudPanel::GetRaidProgressText(raid);
    _raidTabStatusText->SetText(status);
    _raidStatusText->SetText(status);
    _raidProgressText->SetText(raid->State == Scheduled   ? "Not Started"
                               : raid->State == Completed ? "Complete"
                                                          : Format("{0}/{1} Cleared", cleared, total));
    // With 3 of 12 nodes cleared the text is "3/12 Cleared" and the bar is at 0.25. The test for 0
    // avoids dividing by zero for a raid without nodes, and the casts keep the division from
    // rounding down to 0.
    _raidProgress->SetFill(raid->State == Scheduled || total == 0 ? 0 : float(cleared) / float(total));
}

void AlliancePanel::OnGoRaidButton() {
    const AllianceRaid* raid = _accountManager->AllianceRaid();
    // The join cooldown comes before everything else, so a new member gets that message whatever
    // the raid's state.
    if (_accountManager->IsOnAllianceJoinCooldown())
        ShowCooldown();
    else if (!raid)
        return;
    else if (raid->State == AllianceRaidState::Scheduled && raid->StartTime > UnixTimeUtility::Now())
        Start(JoinAllianceRaid());
    else if (raid->State == AllianceRaidState::InProgress || raid->StartTime <= UnixTimeUtility::Now())
        Screens::AllianceRaidMap();
}

Task<> AlliancePanel::JoinAllianceRaid() {
    const WaitingGuard waiting;
    co_await _accountManager->JoinAllianceRaid();
}

void AlliancePanel::OnCancelRaidButton() {
    const AllianceRaid* raid = _accountManager->AllianceRaid();
    if (!raid)
        return;
    // Chooses the warning by the state at the time of the click. The raid is not looked at again
    // on confirming, and only this panel is captured, so no pointer to the raid is kept while the
    // question is open.
    const bool hasBegun = raid->State != AllianceRaidState::Scheduled;
    ConfirmYesNoPanel::ShowConfirmPanel(
        "Cancel Raid",
        std::string("Are you sure you want to cancel this raid? ") +
            (hasBegun ? "This will result in a defeat for the alliance. (If no scores were recorded you will receive a full "
                        "refund instead.)"
                      : "Your alliance receive a full refund since the raid has not started yet."),
        [this] { Start(CancelRaidAsync()); });
}

Task<> AlliancePanel::CancelRaidAsync() {
    const WaitingGuard waiting;
    co_await _accountManager->AllianceRaidCancel();
}
