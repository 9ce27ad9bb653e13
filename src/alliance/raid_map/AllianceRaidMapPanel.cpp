#include "alliance/raid_map/AllianceRaidMapPanel.h"
#include "account/AccountManager.h"
#include "alliance/AllianceRaidMemberScore.h"
#include "alliance/AllianceRewardProgressBar.h"
#include "alliance/AllianceRiadPrizeTierDetailsPanel.h"
#include "alliance/raid_map/AllianceMapRaidNode.h"
#include "alliance/raid_map/AllianceRaidNodeOverlay.h"
#include "alliance/raid_map/AllianceRaidSceneScript.h"
#include "alliance/raid_map/BreadcrumbAllianceMapPanel.h"
#include "assets/CanvasUtility.h"
#include "meta/home/HomeState.h"
#include "model/account/UserAccount.h"
#include "model/alliance/Alliance.h"
#include "model/alliance/AllianceRaidData.h"
#include "model/data/Records.h"
#include "model/time/UnixTimeUtility.h"
#include "realtime/ChatHUD.h"
#include "ui/bars/TopBarHUD.h"
#include "ui/controls/QLVButton.h"
#include "ui/FillRows.h"
#include "ui/Reopen.h"
#include "ui/Screens.h"
#include "ui/UIUtility.h"

FIELDS(AllianceRaidMapPanel, _backButton, _topBarHud, _chatHUD, _timerText, _cameraVerticalSlider, _rewardDetailsButton,
       _progressBar, _allianceMemberScoreCollapsed, _allianceMemberScoreList, _noRaidScoresText, _allianceMemberCollapsedGroup,
       _allianceMemberExpandedGroup, _allianceMemberCollapsedButton, _allianceMemberExpandedButton, _raidNodeOverlayParent,
       _nodeOverlayPrefab, _overlayGroup, _nodeSelectedParent, _nodeSelectedCloseButtons, _selectedScroll, _selectedTitleText,
       _selectedStatusText, _selectedReccomendedDifficultyGroup, _selectedRecLevelText, _selectedGearLevelText,
       _selectedRestrictionssGroup, _selectedRestrictionssEmptyGroup, _selectedRestrictionsText, _selectedModifiersGroup,
       _selectedModifiersText, _activeModifierTextColor, _inactiveModifierTextColor, _selectedClearEffectsGroup,
       _selectedClearEffectsHeaderText, _selectedClearEffectsNodeText, _selectedClearEffectsText, _selectedBonusRewardsGroup,
       _selectedBonusRewardsAchieved, _selectedBonusRewardsItemCardsParent, _nodeSelectedDungeonParent, _nodeSelectedRaidParent,
       _nodeSelectedDungeonStarProgress, _nodeSelectedStarRaidProgress, _nodeSelectedStarDungeonProgressText,
       _nodeSelectedStarRaidProgressText, _battleButton, _nodeSelectedBattleInProgressGroup, _nodeSelectedBattleInProgressText,
       _battleHistories, _battleHistoryLoading, _historyText, _nodeNotesGroup, _nodeNotesText, _nodeNotesAddButton)

std::shared_ptr<Breadcrumb> AllianceRaidMapPanel::BreadCrumb() { return std::make_shared<BreadcrumbAllianceMapPanel>(this); }

void AllianceRaidMapPanel::Init() {
    AllowBreadcrumb = true;
    Panel::Init();
    _topBarHud->Init(_accountManager, &Records());
    _chatHUD->Init();
    _backButton->OnClick.AddListener(this, &AllianceRaidMapPanel::OnBackButton);
    _allianceMemberCollapsedButton->OnClick.AddListener(this, [this] { SetMembersListCollapsed(false); });
    _allianceMemberExpandedButton->OnClick.AddListener(this, [this] { SetMembersListCollapsed(true); });
    _cameraVerticalSlider->OnValueChanged.AddListener(this, &AllianceRaidMapPanel::OnCameraSliderValueChanged);
    for (const Ref<Button>& button : _rewardDetailsButton)
        button->OnClick.AddListener(this, &AllianceRaidMapPanel::OpenRewardDetails);
    InitSelectedNode();
    OnPanelClose.AddListener(_animator.Get(), &Animator::Finish);  // the map behind it is gone at once, whoever closes it
    OnPanelClose.AddListener(this, [] {
        if (HomeState* home = HomeState::Current())
            home->LeaveView(HomeSubState::AllianceRaidMap);
    });
}

void AllianceRaidMapPanel::OnOpen() {
    Panel::OnOpen();
    _topBarHud->RedrawAll();
    _chatHUD->OpenAllianceChatTab();
    SetMembersListCollapsed(true);
    UpdateTimer();
    _cameraVerticalSlider->SetValue(0);
    SetSelected(nullptr);
}

void AllianceRaidMapPanel::OnClose() {
    Panel::OnClose();
    _raidSceneState = nullptr;
    _selectedNodeOverlay = _shownNode = nullptr;
}

void AllianceRaidMapPanel::OnFrame() {
    if (const AllianceRaid* raid = _accountManager->AllianceRaid(); raid && raid->State == AllianceRaidState::InProgress)
        UpdateTimer();
}

void AllianceRaidMapPanel::OnBackButton() {
    Deselect();
    if (!HomeState::Current())
        return Log::Error("not in home state!");
    Screens::AllianceHall();  // which closes this
    Screens::AllianceRaids();
}

void AllianceRaidMapPanel::Redraw(AllianceRaidSceneScript* raidSceneState) {
    _raidSceneState = raidSceneState;
    UpdateMemberScores();
    UpdateNodes();
    UpdateSelectedNodeInfo();
}

void AllianceRaidMapPanel::UpdateTimer() {
    if (const AllianceRaid* raid = _accountManager->AllianceRaid())
        _timerText->SetText("Ends In: " +
                            UIUtility::FormatTimeSpan(std::max(0.0, std::nearbyint(raid->EndTime - UnixTimeUtility::Now()))));
}

// The alliance.

void AllianceRaidMapPanel::UpdateMemberScores() {
    _allianceMemberScoreCollapsed->SetActive(false);
    const AllianceRaid* raid = _accountManager->AllianceRaid();
    const auto* data = raid ? Records().Get<AllianceRaidData>(raid->RaidId, true) : nullptr;
    if (!data)
        return;
    for (const Ref<AllianceRewardProgressBar>& bar : _progressBar)
        bar->Init(*raid, *data);
    AllianceRaidMemberScore::FillScores(_allianceMemberScoreList, *raid, *data);
    _noRaidScoresText->SetActive(!_allianceMemberScoreList.front()->Owner().ActiveSelf());
    const AllianceRaidMemberInfo* own = raid->MemberInfos.Find(_accountManager->UserAccount()->Id);
    if (!own || !_accountManager->AllianceMemberInfo())
        return;
    _allianceMemberScoreCollapsed->SetActive(true);
    _allianceMemberScoreCollapsed->Init(*raid, *data, _accountManager->AllianceMemberInfo(), *own);
}

void AllianceRaidMapPanel::SetMembersListCollapsed(bool collapsed) {
    _allianceMemberCollapsedGroup->SetActive(collapsed);
    _allianceMemberExpandedGroup->SetActive(!collapsed);
}

void AllianceRaidMapPanel::OpenRewardDetails() {
    if (const AllianceRaid* raid = _accountManager->AllianceRaid())
        Reopen<AllianceRiadPrizeTierDetailsPanel>()->Initialize(Records().Get<AllianceRaidData>(raid->RaidId));
}

// The map.

void AllianceRaidMapPanel::UpdateNodes() {
    const auto& nodes = _raidSceneState->MapNodes();
    while (_nodeOverlays.size() < nodes.size()) {
        _nodeOverlays.push_back(_nodeOverlayPrefab.Instantiate(_raidNodeOverlayParent.Get()));
        CanvasUtility::LetTouchesThrough(_nodeOverlays.back()->Owner());
    }
    for (size_t i = 0; i < _nodeOverlays.size(); i++) {
        _nodeOverlays[i]->SetActive(i < nodes.size());
        if (i >= nodes.size())
            continue;
        _nodeOverlays[i]->Setup(_raidSceneState.Get(), nodes[i]->RaidNodeData());
        _nodeOverlays[i]->SetSelected(nodes[i]->RaidNodeData() == SelectedNode());
    }
}

void AllianceRaidMapPanel::SetSelected(const AllianceRaidBattleNodeData* node) {
    _selectedNodeOverlay = nullptr;
    for (const Ref<AllianceRaidNodeOverlay>& overlay : _nodeOverlays) {
        const bool isSelected = node && overlay->RaidNodeData() == node && _accountManager->AllianceRaid();
        if (isSelected)
            _selectedNodeOverlay = node;
        overlay->SetSelected(isSelected);
    }
    UpdateSelectedNodeInfo();
}

void AllianceRaidMapPanel::OnCameraSliderValueChanged(float value) {
    if (_raidSceneState)
        _raidSceneState->SetCameraPan(_raidSceneState->GetCameraNormalizedXPos(), value);
}
