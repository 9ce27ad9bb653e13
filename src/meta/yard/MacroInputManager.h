#pragma once
#include "battle_hud/input/BaseInputManager.h"
#include "engine/base/Signal.h"
#include <optional>

class AllianceMapRaidNode;

/// Clicks and drags in the scenes of the home. A press that begins on the interface is neither, and a second finger does nothing
/// before the first has left.
class MacroInputManager : public BaseInputManager {
    OBJECT(MacroInputManager, BaseInputManager)
public:
    // With the point on the screen. OnDrag comes every frame.
    Signal<Vec2> OnClick, OnDrag, OnDragEnd;

    void Initialize(Camera* camera) override;
    void OnTapDown(Vec2 position, int fingerId) override;
    void OnTapUp(Vec2 position, int fingerId) override;

    bool DidHitCollider(Vec2 position, const Collider* collider) const;
    /// Of either side, if it can be interacted with.
    bool TryGetUnit(Vec2 position, Unit*& unit) const;
    bool TryGetRaidNode(Vec2 position, AllianceMapRaidNode*& node) const;

protected:
    /// Home's views have a camera each.
    Camera* WorldCamera() const override;

private:
    std::optional<Vec2> _mouseDownPos;
    int _finger = 0;  // whose press it is
    bool _startedDownOnUI = false, _isDrag = false;
};
