#pragma once
#include "engine/canvas/Controls.h"

class AllianceMapRaidNode;
class AllianceRaidSceneScript;
class ImageFillHelper;
struct AllianceRaidBattleNodeData;
struct AllianceRaidNodeInfo;

/// Over a node of the raid's map: how far the alliance is there, who is fighting, and what the officers want.
class AllianceRaidNodeOverlay : public Component {
    OBJECT(AllianceRaidNodeOverlay, Component)
public:
    void Setup(AllianceRaidSceneScript* raidSceneScript, const AllianceRaidBattleNodeData* raidNodeData);
    void SetSelected(bool selected);
    bool Selected() const { return !_minimizedParent->ActiveSelf(); }
    const AllianceRaidBattleNodeData* RaidNodeData() const { return _raidNodeData; }

    /// Of all its bosses together, from 0 to 1.
    static float GetEnemyHealthRemainingPercentage(const AllianceRaidNodeInfo& info, const AllianceRaidBattleNodeData& node);
    /// "62.40%", or "6/15", and as much of the bar.
    static std::pair<std::string, float> ProgressOf(const AllianceRaidNodeInfo& info, const AllianceRaidBattleNodeData& node);
    /// Nothing for who has left the alliance.
    static std::optional<std::string> FighterIn(const AllianceRaidNodeInfo& info);

protected:
    void OnLateFrame() override { UpdatePosition(); }

private:
    void UpdateVisuals();
    void UpdatePosition();

    Ref<Object> _starGroup, _lockGroup, _completedGroup, _inProgressGroup;
    Ref<Text> _inProgressText;
    Ref<Object> _dungeonMinimizedParent, _raidMinimizedParent;
    Ref<Text> _starProgressText, _raidStarProgressText;
    Ref<ImageFillHelper> _starProgressBar, _raidStarProgressBar;
    Ref<Object> _minimizedParent, _commandParent;
    std::vector<Ref<Object>> _commandIcons;  // from the first command on

    Ref<AllianceRaidSceneScript> _raidSceneScript;
    const AllianceRaidBattleNodeData* _raidNodeData = nullptr;
    Ref<AllianceMapRaidNode> _mapNode;
};
