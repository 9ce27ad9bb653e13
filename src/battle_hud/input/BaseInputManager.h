#pragma once
#include "engine/base/Math.h"
#include "engine/physics/Collider.h"

class AbstractPlumbobOverlay;
class Camera;
class Unit;
class Widget;

/// Turns the touches of every frame into calls, and finds what of the world lies under a point of the screen.
class BaseInputManager : public Component {
    OBJECT(BaseInputManager, Component)
public:
    static constexpr float HOLD_THRESHOLD = 0.03f;  // seconds
    static constexpr int DRAG_THRESHOLD_MIN = 5;

    bool IsPointerDown = false;
    int FingerIdDown = 0;

    /// Touches are polled from now on.
    virtual void Initialize(Camera* camera);
    virtual void Unitialize() { _doTick = false; }

    /// Every frame for every finger that is down.
    virtual void OnTapDown(Vec2 position, int fingerId);
    virtual void OnTapUp(Vec2 position, int fingerId);

    /// The nearest that can be walked on. Of all the interface, only the squads' cards hide the ground.
    std::optional<Vec3> TryGetGroundPosition(Vec2 screenPosition) const;
    bool TryGetUnit(Vec2 screenPosition, bool includePlayer, bool includeEnemy, Unit*& unit) const;
    /// Of all along the ray, the first who can be interacted with, or else the first.
    bool TryGetUnitRaycastAll(Vec2 screenPosition, bool includePlayer, bool includeEnemy, Unit*& unit) const;
    /// Under the point, or else near the ground there, or else on the line from `origin` through it.
    bool TryGetUnitInVector(Vec2 screenPosition, Vec3 origin, bool includePlayer, bool includeEnemy, Unit*& unit) const;
    /// `hit` is where the overlay was met. Without an overlay it is on the squads' cards, or nothing.
    AbstractPlumbobOverlay* GetHoveredOverPlumbob(Vec2 screenPosition, Widget*& hit) const;

protected:
    void OnFrame() override;
    /// Nothing without a camera, and where the interface lies over the world.
    Physics::RayHit Raycast(Vec2 screenPosition, uint32_t layers) const;
    /// Through which the player looks; the one that it was initialised with.
    virtual Camera* WorldCamera() const;

    int _dragThresholdPx = DRAG_THRESHOLD_MIN;

private:
    void CheckForMobileInput();
    bool SeesWorldAt(Vec2 screenPosition) const;
    uint32_t UnitLayers(bool includePlayer, bool includeEnemy) const;

    Ref<Camera> _worldCamera;
    bool _doTick = false;
    uint32_t _environmentLayerMask = 0, _playerLayerMask = 0, _enemyLayerMask = 0;
};
