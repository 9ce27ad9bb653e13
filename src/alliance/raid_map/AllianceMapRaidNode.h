#pragma once
#include "engine/base/Color.h"
#include "engine/render/Line.h"
#include "engine/scene/Pattern.h"

class AllianceRaidRestrictionSignPost;
class AllianceRaidSceneScript;
class Unit;
class VirtualCamera;
enum class AllianceRaidNodeState : int;
struct AllianceRaidBattleNodeData;
struct AllianceRaidNodeInfo;
struct UnitData;

/// One node on the raid's map: its ring, its roads, and who waits there. It looks as the alliance is with it.
class AllianceMapRaidNode : public Component {
    OBJECT(AllianceMapRaidNode, Component)
public:
    Ref<Object> UIAnchor;  // where its overlay hangs
    int NodeId = 0;        // of its record

    void Init(const AllianceRaidBattleNodeData* raidNodeData, AllianceRaidSceneScript* raidSceneScript);
    void Redraw();
    /// Its camera shows it from near.
    void SetSelected(bool on);

    /// Nothing for one that the raid's records don't know.
    const AllianceRaidBattleNodeData* RaidNodeData() const { return _raidNodeData; }

private:
    void ShowState();
    void ShowRestrictions();
    void RefreshPaths();
    Color GetNodeColor() const;
    std::pair<Vec3, Vec3> PathBetween(Vec3 start, Vec3 end) const;
    void ShowPreviewUnit();

    Optional<VirtualCamera> NodeSelectedCamera;
    Ref<Object> PathsParent, UnitAnchor;
    TemplateOf<Line> PathPrefab, PathCompletedPrefab;
    Optional<Object> ActiveParent, InProgressParent, LockedParent, CompletedParent;
    std::vector<Ref<Renderer>> Renderers;  // they turn grey when it is cleared
    Color CompletedLineColor, LockedLineColor, ActiveLineColor;
    float RaidusForLine = 5.6f;  // roads end so far from its middle; 0: they don't
    std::vector<Ref<Object>> ActiveModifiers;
    std::vector<Ref<AllianceRaidRestrictionSignPost>> RestrictionPosts;

    Ref<AllianceRaidSceneScript> _raidSceneScript;
    const AllianceRaidBattleNodeData* _raidNodeData = nullptr;
    Ref<Object> _previewUnit;
    const UnitData* _previewKind = nullptr;
    std::optional<AllianceRaidNodeState> _lastState;  // as it was drawn
};
