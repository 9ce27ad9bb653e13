#pragma once
#include "engine/base/Task.h"
#include "engine/render/MaterialProperties.h"
#include "engine/scene/Object.h"

class Camera;
class ClipPlayer;
class CloneTowerFloorScript;
class CloneTowerPanel;
struct CloneTowerBattleInfo;
struct SkinData;

/// The mirror tower in the home scene. A hero and who waits for him stand on the floor that is fought for; the panel's signs hang
/// on the ledges.
class CloneTowerSceneScript : public Component {
    OBJECT(CloneTowerSceneScript, Component)
public:
    /// The tower is off until it is entered.
    void Init();
    /// Together with its panel, which closes with history if the player may want to come back.
    void TurnOn();
    void TurnOff(bool canBreadcrumb);

    /// Has the camera climb there, and the floors look as the panel's signs say. Floors count from 0.
    void FoucsFloor(int floorIndex);
    void UpdateFloorStates();

protected:
    void OnLateFrame() override;

private:
    Task<> LoadEnemyMaterial();
    void PlaceUnits(const CloneTowerFloorScript& floor);
    const SkinData* GetPlayerUnit() const;
    void SetCharacter(const SkinData* skinData);
    void SetEnemies(Shared<CloneTowerBattleInfo> battleInfo);
    Task<> ShowCharacter();
    Task<> ShowEnemy(size_t squad);
    void ClearUnits();
    void MoveCamera(float seconds);
    void HangSigns() const;

    Ref<Camera> CloneTowerCamera;
    Ref<Object> _enableOnActivate, _cameraAimTarget, _characterPreviewParent;
    std::vector<Ref<Object>> _enemyPreviewParents;  // one for each squad that is shown
    Ref<ClipPlayer> _animation;                     // what rises with the camera
    float _maxCameraY = 1;                          // where it ends

    std::vector<Ref<CloneTowerFloorScript>> _floors;
    Ref<CloneTowerPanel> _panel;  // while the tower is on
    const SkinData* _characterSkinData = nullptr;
    Shared<CloneTowerBattleInfo> _currentBattle;
    std::shared_ptr<const MaterialProperties> _enemyMaterial;
    Vec3 _cameraOffset{0};                           // from what it looks at
    int _characterRequests = 0, _enemyRequests = 0;  // only the last one's figures are shown
    bool _isMaterialReady = false, _initialized = false, _hasFocus = false;
};
