/*
 * Polls the device's touches and passes them to the virtual OnTapDown and OnTapUp, where a derived
 * class can give a press its meaning. Initialize must run first: it stores the camera and the
 * layer masks that the queries read, and it turns polling on. The queries shoot a ray from a
 * screen point through WorldCamera() and answer with a unit or a walkable point. They differ in
 * what blocks them: a direct pick of a unit fails under any widget, while the ground query fails
 * only on the squads' cards.
 */
#include "battle_hud/input/BaseInputManager.h"
#include "assets/LayerUtility.h"
#include "battle_hud/overlays/AbstractPlumbobOverlay.h"
#include "battle_hud/panels/CloneTowerCombatPanel.h"
#include "battle_hud/panels/PvpCombatPanel.h"
#include "battle_hud/panels/RaidManagementPanel.h"
#include "combat/units/Unit.h"
#include "engine/base/Ground.h"
#include "engine/canvas/Canvas.h"
#include "engine/canvas/Pointer.h"
#include "engine/device/Device.h"
#include "engine/device/Input.h"
#include "engine/navigation/NavMesh.h"
#include "engine/render/Camera.h"

FIELDS(BaseInputManager)

static constexpr float REFERENCE_DPI = 160, RAY_LENGTH = 1000, WALKABLE_WITHIN = 10;
static constexpr float AIM_HEIGHT = 1, AIM_RADIUS = 6, AIM_LINE_LENGTH = 100;

static Unit* UnitOf(const Physics::RayHit& hit) { return hit ? hit.Hit->Owner().Get<Unit>() : nullptr; }

static std::vector<Widget*> WidgetsAt(Vec2 pixel) { return Canvas::Screen().WidgetsAt(pixel, Canvas::LEAST_TOUCH); }

static bool IsOnSquadCards(const Widget* widget) {
    const Object& hit = widget->Owner();
    return hit.GetInParents<RaidManagementPanel>() || hit.GetInParents<PvpCombatPanel>() ||
           hit.GetInParents<CloneTowerCombatPanel>();
}

void BaseInputManager::Initialize(Camera* camera) {
    // The threshold grows with pixel density, so a drag needs about the same length on the glass:
    // 320 dpi gives 320 * 5 / 160 = 10 pixels. Below 160 dpi the minimum of 5 holds.
    _dragThresholdPx = std::max(DRAG_THRESHOLD_MIN, ToInt(Device::Screen().Dpi * DRAG_THRESHOLD_MIN / REFERENCE_DPI));
    Pointers::SetTapReach(float(_dragThresholdPx));
    _worldCamera = camera;
    _doTick = true;
    _environmentLayerMask = LayerUtility::GetLayerMask({LayerUtility::ENVIRONMENT_HIT});
    _playerLayerMask = LayerUtility::GetLayerMask({LayerUtility::PLAYER_UNIT});
    _enemyLayerMask = LayerUtility::GetLayerMask({LayerUtility::ENEMY_UNIT});
}

void BaseInputManager::OnFrame() {
    if (_doTick)
        CheckForMobileInput();
}

void BaseInputManager::CheckForMobileInput() {
    // Looping over a copy keeps the iteration valid even if a handler changes the list of touches.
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

Camera* BaseInputManager::WorldCamera() const { return _worldCamera.Get(); }

bool BaseInputManager::SeesWorldAt(Vec2 screenPosition) const {
    return WorldCamera() && !Canvas::Screen().WidgetAt(screenPosition);
}

uint32_t BaseInputManager::UnitLayers(bool includePlayer, bool includeEnemy) const {
    return (includePlayer ? _playerLayerMask : 0) | (includeEnemy ? _enemyLayerMask : 0);
}

Physics::RayHit BaseInputManager::Raycast(Vec2 screenPosition, uint32_t layers) const {
    if (!SeesWorldAt(screenPosition))
        return {};
    Camera::Ray ray = WorldCamera()->RayThroughScreen(screenPosition);
    return Physics::Raycast(ray.From, ray.Way, RAY_LENGTH, layers);
}

std::optional<Vec3> BaseInputManager::TryGetGroundPosition(Vec2 screenPosition) const {
    // Looks at all widgets under the point instead of calling SeesWorldAt, so that an order can
    // still be given through the rest of the interface.
    if (!WorldCamera() || std::ranges::any_of(WidgetsAt(screenPosition), IsOnSquadCards))
        return {};
    const Camera::Ray ray = WorldCamera()->RayThroughScreen(screenPosition);
    const Physics::RayHit hit = Physics::Raycast(ray.From, ray.Way, RAY_LENGTH, _environmentLayerMask);
    // The point hit need not be walkable itself. If no walkable ground lies within 10 units of it,
    // there is no answer.
    return hit ? NavMesh::SamplePosition(hit.Point, WALKABLE_WITHIN) : std::nullopt;
}

bool BaseInputManager::TryGetUnit(Vec2 screenPosition, bool includePlayer, bool includeEnemy, Unit*& unit) const {
    unit = UnitOf(Raycast(screenPosition, UnitLayers(includePlayer, includeEnemy)));
    return unit != nullptr;
}

bool BaseInputManager::TryGetUnitRaycastAll(Vec2 screenPosition, bool includePlayer, bool includeEnemy, Unit*& unit) const {
    unit = nullptr;
    if (!SeesWorldAt(screenPosition))
        return false;
    const Camera::Ray ray = WorldCamera()->RayThroughScreen(screenPosition);
    for (const Physics::RayHit& hit :
         Physics::RaycastAll(ray.From, ray.Way, RAY_LENGTH, UnitLayers(includePlayer, includeEnemy))) {
        Unit* met = UnitOf(hit);
        // An interactable unit ends the search; until one is met, the first unit found is kept as
        // the fallback. If A and B cannot be interacted with and C can, hits on A, B, C give C,
        // and without C they give A.
        if (met && met->CanBeInteractedWith()) {
            unit = met;
            break;
        }
        unit = unit ? unit : met;
    }
    return unit != nullptr;
}

bool BaseInputManager::TryGetUnitInVector(Vec2 screenPosition, Vec3 origin, bool includePlayer, bool includeEnemy,
                                          Unit*& unit) const {
    if (TryGetUnit(screenPosition, includePlayer, includeEnemy, unit))
        return true;
    const std::optional<Vec3> ground = TryGetGroundPosition(screenPosition);
    if (!ground)
        return false;
    const uint32_t layers = UnitLayers(includePlayer, includeEnemy);
    // Both ends are raised to the same height, so the search runs level. With the origin at (0, 0,
    // 0) and ground at (10, 0, 0), a sphere of radius 6 starts at (10, 1, 0) and moves 6 further
    // along x. If it meets nobody, a box sweeps 100 units from (0, 1, 0) the same way.
    const Vec3 to = *ground + Vec3(0, AIM_HEIGHT, 0), from = AtHeight(origin, to.y), way = Normalized(to - from);
    const Physics::RayHit near = Physics::SphereCast(to, AIM_RADIUS, way, AIM_RADIUS, layers);
    unit = UnitOf(near ? near : Physics::BoxCast(from, Vec3(1), way, AIM_LINE_LENGTH, layers));
    // The unit may be set although the answer is false, so callers must go by the return value.
    return unit && (unit->PlayerControlled || unit->CanBeTargeted());
}

AbstractPlumbobOverlay* BaseInputManager::GetHoveredOverPlumbob(Vec2 screenPosition, Widget*& hit) const {
    hit = nullptr;
    for (Widget* widget : WidgetsAt(screenPosition)) {
        if (auto* overlay = widget->Owner().GetInParents<AbstractPlumbobOverlay>()) {
            hit = widget;
            return overlay;
        }
        // A card is remembered but the search goes on, because an overlay later in the list
        // outranks it.
        if (IsOnSquadCards(widget))
            hit = widget;
    }
    return nullptr;
}
