#include "battle_hud/input/BaseInputManager.h"
#include "assets/LayerUtility.h"
#include "combat/units/Unit.h"
#include "engine/canvas/Canvas.h"
#include "engine/canvas/Pointer.h"
#include "engine/device/Device.h"
#include "engine/device/Input.h"
#include "engine/render/Camera.h"

FIELDS(BaseInputManager)

static constexpr float REFERENCE_DPI = 160, RAY_LENGTH = 1000;

void BaseInputManager::Initialize(Camera* camera) {
    _dragThresholdPx = std::max(DRAG_THRESHOLD_MIN, ToInt(Device::Screen().Dpi * DRAG_THRESHOLD_MIN / REFERENCE_DPI));
    Pointers::SetTapReach(float(_dragThresholdPx));
    _worldCamera = camera;
    _doTick = true;
    _playerLayerMask = LayerUtility::GetLayerMask({LayerUtility::PLAYER_UNIT});
    _enemyLayerMask = LayerUtility::GetLayerMask({LayerUtility::ENEMY_UNIT});
}

void BaseInputManager::OnFrame() {
    if (_doTick)
        CheckForMobileInput();
}

void BaseInputManager::CheckForMobileInput() {
    for (const Touch& touch : std::vector(Input::Touches()))
        if (touch.Phase == TouchPhase::Ended || touch.Phase == TouchPhase::Canceled)
            OnTapUp(touch.Position, touch.FingerId);
        else
            OnTapDown(touch.Position, touch.FingerId);
}

void BaseInputManager::OnTapDown(Vec2, int fingerId) {
    FingerIdDown = fingerId;
    IsPointerDown = true;
}

void BaseInputManager::OnTapUp(Vec2, int) { IsPointerDown = false; }

Physics::RayHit BaseInputManager::Raycast(Vec2 screenPosition, uint32_t layers) const {
    if (!_worldCamera || Canvas::Screen().WidgetAt(screenPosition))
        return {};
    Camera::Ray ray = _worldCamera->RayThroughScreen(screenPosition);
    return Physics::Raycast(ray.From, ray.Way, RAY_LENGTH, layers);
}

bool BaseInputManager::TryGetUnit(Vec2 screenPosition, bool includePlayer, bool includeEnemy, Unit*& unit) const {
    Physics::RayHit hit = Raycast(screenPosition, (includePlayer ? _playerLayerMask : 0) | (includeEnemy ? _enemyLayerMask : 0));
    unit = hit ? hit.Hit->Owner().Get<Unit>() : nullptr;
    return unit != nullptr;
}
