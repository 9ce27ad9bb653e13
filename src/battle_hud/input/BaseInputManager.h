#pragma once
#include "engine/base/Math.h"
#include "engine/physics/Collider.h"

class Camera;
class Unit;

/// Turns the touches of every frame into calls, and finds what of the world lies under a point of the screen.
class BaseInputManager : public Component {
    OBJECT(BaseInputManager, Component)
public:
    static constexpr int DRAG_THRESHOLD_MIN = 5;

    bool IsPointerDown = false;
    int FingerIdDown = 0;

    /// Touches are polled from now on.
    virtual void Initialize(Camera* camera);
    virtual void Unitialize() { _doTick = false; }

    /// Every frame for every finger that is down.
    virtual void OnTapDown(Vec2 position, int fingerId);
    virtual void OnTapUp(Vec2 position, int fingerId);

    bool TryGetUnit(Vec2 screenPosition, bool includePlayer, bool includeEnemy, Unit*& unit) const;

protected:
    void OnFrame() override;
    /// Nothing without a camera, and where the interface lies over the world.
    Physics::RayHit Raycast(Vec2 screenPosition, uint32_t layers) const;

    int _dragThresholdPx = DRAG_THRESHOLD_MIN;

private:
    void CheckForMobileInput();

    Ref<Camera> _worldCamera;
    bool _doTick = false;
    uint32_t _playerLayerMask = 0, _enemyLayerMask = 0;
};
