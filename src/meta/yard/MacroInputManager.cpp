/*
 * Turns presses into clicks and drags. OnTapDown comes again and again while a finger is held: the
 * first call notes the place, the finger and whether it lies on the interface, and later ones are
 * measured against that. OnTapUp then decides between OnDragEnd and OnClick and makes way for the
 * next press.
 */
#include "meta/yard/MacroInputManager.h"
#include "combat/units/Unit.h"
#include "engine/canvas/Pointer.h"
#include "engine/render/Camera.h"

FIELDS(MacroInputManager)

/// A finger that was down when polling stopped has left unseen.
void MacroInputManager::Initialize(Camera* camera) {
    BaseInputManager::Initialize(camera);
    _mouseDownPos.reset();
    _isDrag = false;
}

Camera* MacroInputManager::WorldCamera() const { return BaseInputManager::WorldCamera() ? Camera::Live() : nullptr; }

void MacroInputManager::OnTapDown(Vec2 position, int fingerId) {
    BaseInputManager::OnTapDown(position, fingerId);
    if (!_mouseDownPos) {
        _mouseDownPos = position;
        _finger = fingerId;
        _startedDownOnUI = Pointers::IsOverCanvas(fingerId);
    }
    if (_startedDownOnUI || fingerId != _finger)
        return;
    // Once over the threshold it stays a drag: with a threshold of 10 pixels, moving 12 away and
    // back to 3 still ends in OnDragEnd, not in a click.
    _isDrag = _isDrag || glm::distance(position, *_mouseDownPos) > float(_dragThresholdPx);
    if (_isDrag)
        OnDrag.Invoke(position);
}

void MacroInputManager::OnTapUp(Vec2 position, int fingerId) {
    BaseInputManager::OnTapUp(position, fingerId);
    if (fingerId != _finger)
        return;
    _mouseDownPos.reset();
    if (!_startedDownOnUI)
        (std::exchange(_isDrag, false) ? OnDragEnd : OnClick).Invoke(position);
}

bool MacroInputManager::DidHitCollider(Vec2 position, const Collider* collider) const {
    // A null collider is turned down first, as it could otherwise match a ray that hit nothing.
    return collider && Raycast(position, Physics::ALL_LAYERS).Hit == collider;
}

bool MacroInputManager::TryGetUnit(Vec2 position, Unit*& unit) const {
    // The unit may be filled in even when the answer is false.
    return BaseInputManager::TryGetUnit(position, true, true, unit) && unit->CanBeInteractedWith();
}
