/*
 * Draws a node's marker on the raid map and keeps it over the node as the camera moves. Setup
 * binds the marker to the scene and the node, draws its state once and places it; after that only
 * the position is renewed, every late frame, so new raid data needs a new Setup. ProgressOf and
 * FighterIn are static and serve AllianceRaidMapPanel too, which keeps the figures on the map and
 * in the node's details the same.
 */
#include "alliance/raid_map/AllianceRaidNodeOverlay.h"
#include "account/AccountManager.h"
#include "alliance/raid_map/AllianceMapRaidNode.h"
#include "alliance/raid_map/AllianceRaidSceneScript.h"
#include "assets/CanvasUtility.h"
#include "engine/canvas/RichText.h"
#include "model/alliance/Alliance.h"
#include "model/alliance/AllianceRaidBattleNodeData.h"
#include "model/battle/BattleData.h"
#include "ui/controls/ImageFillHelper.h"
#include "ui/UIManager.h"

FIELDS(AllianceRaidNodeOverlay, _starGroup, _lockGroup, _completedGroup, _inProgressGroup, _inProgressText,
       _dungeonMinimizedParent, _raidMinimizedParent, _starProgressText, _starProgressBar, _raidStarProgressText,
       _raidStarProgressBar, _minimizedParent, _commandParent, _commandIcons)

void AllianceRaidNodeOverlay::Setup(AllianceRaidSceneScript* raidSceneScript, const AllianceRaidBattleNodeData* raidNodeData) {
    _raidSceneScript = raidSceneScript;
    _raidNodeData = raidNodeData;
    // Needs the map's nodes to exist, so the scene must have built them before. Without one the
    // marker is not filled in and UpdatePosition does nothing.
    _mapNode = raidSceneScript->FindNode(raidNodeData);
    if (!_mapNode)
        return Log::Error("No map node found for this raid node overlay!");
    UpdateVisuals();
    UpdatePosition();
}

// Selected reads this active state back, so there is no flag to keep in step.
void AllianceRaidNodeOverlay::SetSelected(bool selected) { _minimizedParent->SetActive(!selected); }

float AllianceRaidNodeOverlay::GetEnemyHealthRemainingPercentage(const AllianceRaidNodeInfo& info,
                                                                 const AllianceRaidBattleNodeData& node) {
    float left = 0, most = 0;
    // Just the units of the battle's own line-up count. Two of them with 300 and 500 left of 1000
    // each give 800 / 2000, or 0.4.
    if (const BattleData* battle = node._battle)
        for (const EnemyResult& enemy : info.EnemyState)
            if (std::ranges::any_of(battle->_initialUnits, [&](const UnitDataLocatorPair& placed) {
                    return placed._unit._guid == enemy.EnemyUnitDataId;
                })) {
                left += float(enemy.FinalHealth);
                most += float(enemy.MaxHealth);
            }
    // Without recorded enemies the health counts as full; this also avoids a division by zero.
    return most > 0 ? left / most : 1;
}

std::pair<std::string, float> AllianceRaidNodeOverlay::ProgressOf(const AllianceRaidNodeInfo& info,
                                                                  const AllianceRaidBattleNodeData& node) {
    // A raid's share is the health left, so its bar shrinks with success, while that of other
    // nodes grows with the stars: 0.4 of the health reads as 40.00%, and 6 of 15 stars fill the
    // bar to the same 0.4.
    if (node._nodeType == AllianceRaidNodeType::Raid) {
        const float left = GetEnemyHealthRemainingPercentage(info, node);
        return {NumberText(left * 100, "N2") + "%", left};
    }
    return {Format("{0}/{1}", info.TotalEarnedStars, node._totalStars),
            node._totalStars > 0 ? float(info.TotalEarnedStars) / float(node._totalStars) : 0};
}

std::optional<std::string> AllianceRaidNodeOverlay::FighterIn(const AllianceRaidNodeInfo& info) {
    const AllianceInfo* alliance = ServiceLocator::Get<AccountManager>()->AllianceInfo();
    if (alliance && alliance->AllianceMembers)
        for (const Shared<AllianceMemberInfo>& member : *alliance->AllianceMembers)
            if (member->Id == info.InProgressMemberId)
                return member->UserInfo.GuildName;
    return {};
}

void AllianceRaidNodeOverlay::UpdateVisuals() {
    const AllianceRaidNodeInfo* info = _raidSceneScript->FindInfo(_raidNodeData);
    if (!info)
        return Log::Error("missing node info " + _raidNodeData->_name);
    using enum AllianceRaidNodeState;
    _lockGroup->SetActive(info->State == NotAvailable);
    _starGroup->SetActive(info->State == Available);
    _inProgressGroup->SetActive(info->State == BattleInProgress);
    _completedGroup->SetActive(info->State == Completed);

    const bool isRaid = _raidNodeData->_nodeType == AllianceRaidNodeType::Raid;
    const auto [text, share] = ProgressOf(*info, *_raidNodeData);
    _raidMinimizedParent->SetActive(isRaid);
    _dungeonMinimizedParent->SetActive(!isRaid);
    (isRaid ? _raidStarProgressBar : _starProgressBar)->SetFill(share);
    (isRaid ? _raidStarProgressText : _starProgressText)->SetText(text);

    if (info->State == BattleInProgress) {
        const auto fighter = FighterIn(*info);
        // A player's name may contain anything, so Literal keeps it from being read as tags; the
        // text around it does use them.
        _inProgressText->SetText(fighter ? "Battle In Progress<br><color=red>" + Literal(*fighter) + "</color>" : "?");
        if (!fighter)
            Log::Warn("alliance raid node is in progress, but no member info found");
    }
    _commandParent->SetActive(info->OfficerCommand != AllianceRaidNodeOfficerCommand::None);
    // Counts from 1 because None has no icon: a command with the value 2 shows the second icon and
    // hides the others.
    for (int i = 0; const Ref<Object>& icon : _commandIcons)
        icon->SetActive(int(info->OfficerCommand) == ++i);
}

void AllianceRaidNodeOverlay::UpdatePosition() {
    const Camera* camera = Camera::Live();
    if (!_mapNode || !camera)
        return;
    const Canvas& canvas = ServiceLocator::Get<UIManager>()->RootCanvas();
    CanvasUtility::StandOn(*Owner().Get<Widget>(), canvas,
                           CanvasUtility::WorldToCanvas(canvas, _mapNode->UIAnchor->Position(), *camera));
}
