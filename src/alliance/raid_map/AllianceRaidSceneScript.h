#pragma once
#include "engine/base/Math.h"
#include "engine/base/Task.h"
#include "engine/scene/Object.h"

class AllianceMapRaidNode;
class AllianceRaidMapPanel;
class MacroInputManager;
class TrackedDolly;
class VirtualCamera;
struct Alliance;
struct AllianceRaid;
struct AllianceRaidBattleNodeData;
struct AllianceRaidData;
struct AllianceRaidNodeInfo;

/// The map of the alliance's raid in the home scene: builds it, asks how the others are doing, and lets the player look round.
class AllianceRaidSceneScript : public Component {
    OBJECT(AllianceRaidSceneScript, Component)
public:
    /// The map is off until it is entered.
    void Init();
    /// With its panel. Where there is no raid, or no map of it, the player is told and goes home.
    Task<> EnableAllianceRaidMap();
    void DisableAllianceRaidMap();

    const AllianceRaidData* RaidData() const { return _raidData; }
    /// The alliance's raid, or nothing.
    const AllianceRaid* RaidInfo() const;
    const std::vector<Ref<AllianceMapRaidNode>>& MapNodes() const { return _mapNodes; }
    // By the node's record. Nothing for none, and for one that the map or the raid doesn't have.
    AllianceMapRaidNode* FindNode(const AllianceRaidBattleNodeData* node) const;
    const AllianceRaidNodeInfo* FindInfo(const AllianceRaidBattleNodeData* node) const;

    /// Shown from near, with all that there is to know. Nothing: the whole map again.
    void OnRaidNodeSelected(AllianceMapRaidNode* node);
    /// Both from 0 to 1: from the left to the right, and up to the throne.
    void SetCameraPan(float x, float y);
    float GetCameraNormalizedXPos() const;
    float GetCameraNormalizedYPos() const;

protected:
    void OnFrame() override;

private:
    Task<bool> LoadMap();
    void ShowMap();
    void ReloadMap();
    Task<> RefreshData();
    void SwitchOn(bool on);
    void ShowOverview(bool on);
    void OnAllianceDataUpdated(Shared<Alliance> alliance);
    void OnTapWorld(Vec2 point);
    void OnDrag(Vec2 point);
    void OnDragEnd(Vec2) { _lastMousePos.reset(); }

    Ref<VirtualCamera> AllianceCamera;
    Ref<TrackedDolly> _dolly;
    Ref<Object> _enableOnActivate, _mapParent;
    float _pollCadenceSeconds = 15;
    float _panSpeedY = 0.04f, _panSpeedX = 0.0015f;       // for each pixel of a drag
    float _cameraXClampMin = -50, _cameraXClampMax = 50;  // metres aside

    MacroInputManager* _inputManager = nullptr;
    const AllianceRaidData* _raidData = nullptr;  // whose map is built
    std::string _runId;                           // of the raid that it shows: the next one begins with a new map
    std::vector<Ref<AllianceMapRaidNode>> _mapNodes;
    Ref<Object> _mapObject;
    Ref<AllianceRaidMapPanel> _panel;  // while the map is shown
    std::optional<Vec2> _lastMousePos;
    double _nextPollTime = 0;
    int _visits = 0;
    bool _hasInit = false;
};
