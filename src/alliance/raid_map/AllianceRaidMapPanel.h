/*
 * Shows the raid map's controls and, once a node is chosen, that node's details in their place.
 * AllianceRaidSceneScript drives it: Redraw follows new alliance data, SetSelected sets or clears
 * the node, and SetCameraPositionSlider reports the camera. The choice also flows the other way,
 * since closing the details asks the scene to deselect, which then calls SetSelected with null.
 * The selected record is the state on which the details depend, and the account's current raid
 * supplies its live side whenever they are drawn.
 */
#pragma once
#include "engine/scene/Pattern.h"
#include "ui/Panel.h"

class AllianceRaidMemberScore;
class AllianceRaidNodeOverlay;
class AllianceRaidSceneScript;
class AllianceRewardProgressBar;
class BattleHistoryItem;
class ChatHUD;
class ImageFillHelper;
class QLVButton;
class RewardCard;
class TopBarHUD;
struct AllianceRaid;
struct AllianceRaidBattleEncounterModifier;
struct AllianceRaidBattleNodeData;
struct AllianceRaidNodeInfo;
struct BattleData;
struct BattleResult;

/// Over the map of the alliance's raid: time, prizes, who has done how much, and all about the node that the player looks at. It
/// is open exactly while home shows the map.
class AllianceRaidMapPanel : public Panel {
    OBJECT(AllianceRaidMapPanel, Panel)
public:
    std::shared_ptr<Breadcrumb> BreadCrumb() override;
    void Init() override;

    // For the map.
    void Redraw(AllianceRaidSceneScript* raidSceneState);
    // Null clears the choice. Go through the scene's OnRaidNodeSelected instead of calling this
    // alone: it also switches the overview camera and marks the map's nodes, and the three must
    // agree.
    void SetSelected(const AllianceRaidBattleNodeData* node);
    // Set silently because SetCameraPan calls this after it has moved the camera; the slider only
    // has to catch up.
    void SetCameraPositionSlider(float value) { _cameraVerticalSlider->SetValueSilently(value); }
    /// To the alliance's raids.
    void OnBackButton();

    bool SelectedOpen() const { return SelectedNode() != nullptr; }
    const AllianceRaidBattleNodeData* SelectedNode() const { return _selectedNodeOverlay; }

protected:
    void OnOpen() override;
    void OnClose() override;
    void OnFrame() override;

private:
    using Modifier = AllianceRaidBattleEncounterModifier;

    void UpdateTimer();
    void UpdateMemberScores();
    void UpdateNodes();
    void OnCameraSliderValueChanged(float value);
    void SetMembersListCollapsed(bool collapsed);
    void OpenRewardDetails();

    // The node that the player looks at, in AllianceRaidMapPanelNode.cpp.
    void InitSelectedNode();
    void Deselect();
    // Null without a raid, without a selection, or when the raid has no entry for the node. The
    // account owns what it points to, so fetch it again after a wait.
    const AllianceRaidNodeInfo* SelectedInfo() const;
    void UpdateSelectedNodeInfo();
    void ShowStatus(const AllianceRaidNodeInfo& info);
    void ShowRecommendations(const BattleData& battle);
    void ShowRestrictions(const BattleData& battle);
    void ShowClearEffects();
    void ShowBonusReward(const AllianceRaidNodeInfo& info);
    void ShowModifiers();
    void ShowProgress(const AllianceRaidNodeInfo& info);
    // The pointers lead into the raid's records, so the caller owns nothing of what it gets.
    std::vector<std::pair<const Modifier*, const AllianceRaidBattleNodeData*>> GetNodesCurrentNodeAffectsEncounterModifiers(
        const AllianceRaidBattleNodeData* node) const;
    // Takes its own copy of the ids, because _shownBattles may be assigned anew while the request
    // is under way.
    Task<> ShowBattleHistory(std::vector<std::string> battles);
    void FillHistory(const std::vector<Shared<BattleResult>>& results);
    void OnBattleStart() { Start(SetOut()); }
    Task<> SetOut();
    void OnEditSelectedNodeComment();

    Ref<Button> _backButton;
    Ref<TopBarHUD> _topBarHud;
    Ref<ChatHUD> _chatHUD;
    Ref<Text> _timerText;
    Ref<Slider> _cameraVerticalSlider;
    std::vector<Ref<Button>> _rewardDetailsButton;
    std::vector<Ref<AllianceRewardProgressBar>> _progressBar;

    Ref<AllianceRaidMemberScore> _allianceMemberScoreCollapsed;  // the player's own
    std::vector<Ref<AllianceRaidMemberScore>> _allianceMemberScoreList;
    Ref<Text> _noRaidScoresText;
    Ref<Object> _allianceMemberCollapsedGroup, _allianceMemberExpandedGroup;
    Ref<Button> _allianceMemberCollapsedButton, _allianceMemberExpandedButton;

    Ref<Object> _raidNodeOverlayParent, _overlayGroup;
    TemplateOf<AllianceRaidNodeOverlay> _nodeOverlayPrefab;

    Ref<Object> _nodeSelectedParent;
    std::vector<Ref<Button>> _nodeSelectedCloseButtons;
    Ref<Scroll> _selectedScroll;
    Ref<Text> _selectedTitleText, _selectedStatusText;
    Ref<Object> _selectedReccomendedDifficultyGroup;
    Ref<Text> _selectedRecLevelText, _selectedGearLevelText;
    Ref<Object> _selectedRestrictionssGroup, _selectedRestrictionssEmptyGroup;
    Ref<Text> _selectedRestrictionsText;
    Ref<Object> _selectedModifiersGroup;
    Ref<Text> _selectedModifiersText;
    Color _activeModifierTextColor, _inactiveModifierTextColor;
    Ref<Object> _selectedClearEffectsGroup;
    Ref<Text> _selectedClearEffectsHeaderText, _selectedClearEffectsNodeText, _selectedClearEffectsText;
    Ref<Object> _selectedBonusRewardsGroup, _selectedBonusRewardsAchieved, _selectedBonusRewardsItemCardsParent;
    // One of these two parents is shown at a time, by the node's type.
    Ref<Object> _nodeSelectedDungeonParent, _nodeSelectedRaidParent;
    Ref<ImageFillHelper> _nodeSelectedDungeonStarProgress, _nodeSelectedStarRaidProgress;
    Ref<Text> _nodeSelectedStarDungeonProgressText, _nodeSelectedStarRaidProgressText;
    Ref<QLVButton> _battleButton;
    Ref<Object> _nodeSelectedBattleInProgressGroup;
    Ref<Text> _nodeSelectedBattleInProgressText;
    std::vector<Ref<BattleHistoryItem>> _battleHistories;
    Ref<Object> _battleHistoryLoading;
    Ref<Text> _historyText;
    Ref<Object> _nodeNotesGroup;
    Ref<Text> _nodeNotesText;
    Ref<Button> _nodeNotesAddButton;

    Ref<AllianceRaidSceneScript> _raidSceneState;
    std::vector<Ref<AllianceRaidNodeOverlay>> _nodeOverlays;
    // Null while no node is chosen; SelectedOpen and the choice between map and details rest on
    // it.
    const AllianceRaidBattleNodeData* _selectedNodeOverlay = nullptr;
    const AllianceRaidBattleNodeData* _shownNode = nullptr;  // whose details were drawn last
    std::vector<std::string> _shownBattles;                  // of its history
    int _historyRequests = 0;                                // only the latest counts
};
