/*
 * Runs the raid map in the world: loads and builds it, keeps it up to date, and turns taps and
 * drags into a selection or a camera move. EnableAllianceRaidMap loads the raid's assets, then
 * ShowMap builds the nodes and opens the panel; DisableAllianceRaidMap ends the visit. Between the
 * two, OnFrame asks for fresh alliance data at intervals, and OnAllianceDataUpdated redraws,
 * reloads or leaves. While _panel is null, polling, updates, taps and drags do nothing; _visits
 * tells a load that is still running whether its visit is over. Init must run first.
 */
#include "alliance/raid_map/AllianceRaidSceneScript.h"
#include "account/AccountManager.h"
#include "alliance/raid_map/AllianceMapRaidNode.h"
#include "alliance/raid_map/AllianceRaidMapPanel.h"
#include "alliance/raid_map/RaidNodeOfficerCommandPopup.h"
#include "assets/AssetManager.h"
#include "assets/AssetReferenceUtility.h"
#include "engine/cameras/TrackedDolly.h"
#include "engine/device/Device.h"
#include "meta/home/HomeState.h"
#include "meta/yard/MacroInputManager.h"
#include "model/alliance/Alliance.h"
#include "model/alliance/AllianceRaidBattleNodeData.h"
#include "model/alliance/AllianceRaidData.h"
#include "model/alliance/AllianceRaidUtility.h"
#include "model/data/Records.h"
#include "model/time/UnixTimeUtility.h"
#include "model/units/UnitData.h"
#include "ui/boxes/MessageBoxPanel.h"
#include "ui/boxes/WaitingGuard.h"
#include "ui/Reopen.h"

FIELDS(AllianceRaidSceneScript, AllianceCamera, _dolly, _enableOnActivate, _mapParent, _pollCadenceSeconds, _panSpeedY,
       _panSpeedX, _cameraXClampMin, _cameraXClampMax)

static constexpr int CAMERA_PRIORITY = 50;

void AllianceRaidSceneScript::Init() {
    if (std::exchange(_hasInit, true))
        return;
    ServiceLocator::Populate(_inputManager);
    ServiceLocator::Get<AccountManager>()->OnAllianceDataUpdated.AddListener(this,
                                                                             &AllianceRaidSceneScript::OnAllianceDataUpdated);
    ServiceLocator::Get<AccountManager>()->OnAllianceUpdated.AddListener(this, [this] {
        if (_panel && !ServiceLocator::Get<AccountManager>()->IsInAlliance())
            HomeState::Current()->ChangeToGuildHallState();  // he has been sent away
    });
    Device::OnResume.AddListener(this, [this] { _nextPollTime = 0; });  // the raid may have ended while he was away
    _inputManager->OnClick.AddListener(this, &AllianceRaidSceneScript::OnTapWorld);
    _inputManager->OnDrag.AddListener(this, &AllianceRaidSceneScript::OnDrag);
    _inputManager->OnDragEnd.AddListener(this, &AllianceRaidSceneScript::OnDragEnd);
    SwitchOn(false);
}

void AllianceRaidSceneScript::SwitchOn(bool on) {
    _enableOnActivate->SetActive(on);
    SetEnabled(on);
    ShowOverview(on);
}

void AllianceRaidSceneScript::ShowOverview(bool on) {
    AllianceCamera->_priority = on ? CAMERA_PRIORITY : 0;
    AllianceCamera->Owner().SetActive(on);
}

// The alliance's raid.

const AllianceRaid* AllianceRaidSceneScript::RaidInfo() const { return ServiceLocator::Get<AccountManager>()->AllianceRaid(); }

const AllianceRaidNodeInfo* AllianceRaidSceneScript::FindInfo(const AllianceRaidBattleNodeData* node) const {
    const AllianceRaid* raid = RaidInfo();
    return raid && node ? raid->NodeInfos.Find(node->_guid) : nullptr;
}

AllianceMapRaidNode* AllianceRaidSceneScript::FindNode(const AllianceRaidBattleNodeData* node) const {
    const auto found = std::ranges::find_if(
        _mapNodes, [&](const Ref<AllianceMapRaidNode>& place) { return node && place->RaidNodeData() == node; });
    return found == _mapNodes.end() ? nullptr : found->Get();
}

static bool IsUnderWay(const AllianceRaid* raid) { return raid && raid->State == AllianceRaidState::InProgress; }

// On and off.

Task<> AllianceRaidSceneScript::EnableAllianceRaidMap() {
    // Each start or stop raises _visits. If the player leaves while this one loads, the numbers
    // differ afterwards, and it neither shows the map nor closes a view that may belong to a later
    // visit.
    const int visit = ++_visits;
    SwitchOn(true);
    const WaitingGuard waiting;
    bool isShown = false;
    try {
        const bool isThere = co_await LoadMap();
        if (IsDestroyed() || visit != _visits)
            co_return;
        if (isThere)
            ShowMap();
        // Set only after ShowMap, so that a failure in there also leads out of the view.
        isShown = isThere;
    } catch (const std::exception& error) {
        Log::Error(error);
    }
    if (HomeState* home = HomeState::Current(); home && !isShown && visit == _visits)
        home->LeaveView(HomeSubState::AllianceRaidMap);
}

static AssetSet FiguresOf(const AllianceRaidData& raid) {
    AssetSet figures;
    for (const AllianceRaidBattleNodeData* node : AllianceRaidUtility::GetAllRaidNodes(&raid))
        if (const UnitData* unit = node->_showEnemyUnit)
            figures.insert(unit->_modelAsset);
    return figures;
}

/// Or tells the player why he can't see it.
Task<bool> AllianceRaidSceneScript::LoadMap() {
    if (const AllianceRaid* raid = RaidInfo(); raid && raid->State < AllianceRaidState::InProgress)  // it may have begun by now
        co_await RefreshData();
    // Read again, because the refresh may have replaced the raid.
    const AllianceRaid* raid = RaidInfo();
    if (!IsUnderWay(raid)) {
        MessageBoxPanel::ShowMessageBox("Alliance Raid Error", "No active raid available.");
        co_return false;
    }
    const auto* data = Records().Get<AllianceRaidData>(raid->RaidId, true);
    // Another raid, or another run of the same one, needs a new map. Dropping the reference makes
    // ReloadMap clear away the old one and build anew.
    if (data != _raidData || raid->Id != _runId)
        _mapObject = nullptr;
    _raidData = data;
    _runId = raid->Id;
    bool isLoaded = false;
    if (data)
        try {
            auto* assets = ServiceLocator::Get<AssetManager>();
            co_await assets->PreloadAsync(data->_mapPrefab, AssetManager::TAG_HOME);
            // Decided before the figures load: if those fail, the map is still shown.
            isLoaded = AssetReferenceUtility::LoadedTemplate(data->_mapPrefab) != nullptr;
            co_await assets->PreloadAsync(FiguresOf(*data), AssetManager::TAG_HOME);
        } catch (const std::exception& error) {
            Log::Error(error);
        }
    if (!isLoaded)
        MessageBoxPanel::ShowMessageBox("Alliance Raid", "No active raid is available at this time.");
    co_return isLoaded;
}

void AllianceRaidSceneScript::ShowMap() {
    // The order matters: the map's nodes have to exist for FindNode when the panel is drawn, and
    // SetCameraPan and OnRaidNodeSelected reach the panel only if _panel is set.
    ReloadMap();
    _panel = Reopen<AllianceRaidMapPanel>();
    _panel->Redraw(this);
    SetCameraPan(0.5f, 0);
    _nextPollTime = 0;
    OnRaidNodeSelected(nullptr);
}

void AllianceRaidSceneScript::DisableAllianceRaidMap() {
    if (!_hasInit)
        return;
    _visits++;
    _lastMousePos.reset();
    for (const Ref<AllianceMapRaidNode>& node : _mapNodes)
        node->SetSelected(false);
    SwitchOn(false);
    // Cleared before the panels close, so that from here on polling, taps and drags find no map to
    // act on.
    _panel = nullptr;
    if (auto* uiManager = ServiceLocator::Get<UIManager>(); uiManager->IsOpen<AllianceRaidMapPanel>())
        uiManager->Close<AllianceRaidMapPanel>(false);
    if (auto* uiManager = ServiceLocator::Get<UIManager>(); uiManager->IsOpen<RaidNodeOfficerCommandPopup>())
        uiManager->Close<RaidNodeOfficerCommandPopup>(false);
}

void AllianceRaidSceneScript::ReloadMap() {
    // Built once for each run; later calls only redraw the nodes. The old nodes go together with
    // their list, so no reference to them is left in it.
    if (!_mapObject) {
        const auto records = AllianceRaidUtility::GetAllRaidNodes(_raidData);
        _mapParent->DestroyChildren();
        _mapNodes.clear();
        _mapObject = AssetReferenceUtility::LoadedTemplate(_raidData->_mapPrefab)->Instantiate(_mapParent.Get());
        for (AllianceMapRaidNode* node : _mapObject->GetAllInChildren<AllianceMapRaidNode>(true)) {
            // The map's places and the raid's records meet by id. A place without a record is
            // logged and kept out of _mapNodes, so it is not redrawn with the others.
            const auto record = std::ranges::find(records, node->NodeId, &AllianceRaidBattleNodeData::_nodeId);
            if (record == records.end()) {
                Log::Error("No raid node found for id {0}", node->NodeId);
                continue;
            }
            node->Init(*record, this);
            _mapNodes.emplace_back(node);
        }
    }
    for (const Ref<AllianceMapRaidNode>& node : _mapNodes)
        node->Redraw();
}

// While it is shown.

void AllianceRaidSceneScript::OnFrame() {
    if (!_panel || Time::Unscaled() < _nextPollTime)
        return;
    // Moved on before the request starts, or each frame would start another until the answer came.
    _nextPollTime = Time::Unscaled() + _pollCadenceSeconds;
    Start(RefreshData());
}

Task<> AllianceRaidSceneScript::RefreshData() { co_await ServiceLocator::Get<AccountManager>()->GetAlliance(false); }

void AllianceRaidSceneScript::OnAllianceDataUpdated(Shared<Alliance>) {
    if (!_panel || _panel->State() != PanelState::Open)
        return;
    // A raid that has ended sends the player back; a new run, told by its id, loads its own map;
    // otherwise what is shown is redrawn in place.
    if (!IsUnderWay(RaidInfo()))
        return _panel->OnBackButton();
    if (RaidInfo()->Id != _runId)
        return void(Start(EnableAllianceRaidMap()));
    _panel->Redraw(this);
    ReloadMap();
}

// Taps and Deselect both pass through here, so that panel, camera and nodes agree. Null goes back
// to the overview: no entry of _mapNodes equals it, so all are unmarked.
void AllianceRaidSceneScript::OnRaidNodeSelected(AllianceMapRaidNode* node) {
    if (!_panel)
        return;
    _panel->SetSelected(node ? node->RaidNodeData() : nullptr);
    ShowOverview(!node);
    for (const Ref<AllianceMapRaidNode>& other : _mapNodes)
        other->SetSelected(other.Get() == node);
}

bool MacroInputManager::TryGetRaidNode(Vec2 position, AllianceMapRaidNode*& node) const {
    const Physics::RayHit hit = Raycast(position, Physics::ALL_LAYERS);
    node = hit ? hit.Hit->Owner().GetInParents<AllianceMapRaidNode>() : nullptr;
    return node != nullptr;
}

void AllianceRaidSceneScript::OnTapWorld(Vec2 point) {
    AllianceMapRaidNode* node = nullptr;
    if (_panel && _inputManager->TryGetRaidNode(point, node))
        OnRaidNodeSelected(node);
}

// The camera.

void AllianceRaidSceneScript::SetCameraPan(float x, float y) {
    // x from 0 to 1 runs between the clamps: with -10 and 10, 0.25 gives -5. The path position
    // stays between 0.01 and 0.99, so a y of 0 becomes 0.01.
    _dolly->SetPathOffset({glm::mix(_cameraXClampMin, _cameraXClampMax, std::clamp(x, 0.f, 1.f)), 0, 0});
    _dolly->SetPathPosition(std::clamp(y, 0.01f, 0.99f));
    if (_panel)
        _panel->SetCameraPositionSlider(y);
}

float AllianceRaidSceneScript::GetCameraNormalizedXPos() const {
    // Turns the offset back into the x of SetCameraPan: with clamps of -10 and 10, an offset of -5
    // gives 5 / 20, or 0.25. The two clamps must differ.
    return std::clamp((_dolly->PathOffset().x - _cameraXClampMin) / (_cameraXClampMax - _cameraXClampMin), 0.f, 1.f);
}

float AllianceRaidSceneScript::GetCameraNormalizedYPos() const { return _dolly->PathPosition(); }

/// The map follows the finger. Touches count downwards.
void AllianceRaidSceneScript::OnDrag(Vec2 point) {
    if (!_panel || _panel->SelectedOpen())
        return;
    // The first point of a drag is only remembered. After it, 10 to the right at a speed of 0.001
    // lowers x by 0.01, so the camera moves against the finger and the map with it.
    if (_lastMousePos) {
        const Vec2 way = point - *_lastMousePos;
        SetCameraPan(GetCameraNormalizedXPos() - way.x * _panSpeedX, GetCameraNormalizedYPos() + way.y * _panSpeedY);
    }
    _lastMousePos = point;
}
