/*
 * Keeps the place and scale of a small canvas marker and passes pointer events to hooks for
 * derived classes. Callers set a position and a wanted scale, OnFrame brings the shown scale
 * towards it, and each change ends in ShowPlaceAndScale. Init has to run first, as it fetches the
 * widget written there.
 */
#include "battle_hud/overlays/AbstractPlumbobOverlay.h"
#include "assets/MathUtility.h"
#include "engine/base/Time.h"

FIELDS(AbstractPlumbobOverlay, CollisionRadius)

static constexpr float SCALE_SPEED = 10;

void AbstractPlumbobOverlay::Init(BattleInputManager* battleInputManager) {
    _battleInputManager = battleInputManager;
    _widget = Owner().Get<Widget>();
    _inputDrag = false;
    _lastPointerEvent.reset();
}

void AbstractPlumbobOverlay::OnPointerDown(const PointerEvent& event) {
    if (!_allowInteraction)
        return;
    OnPointerDownEvent(event);
    _lastPointerEvent = event;
}

void AbstractPlumbobOverlay::OnPointerUp(const PointerEvent& event) {
    if (_allowInteraction)
        OnPointerUpEvent(event);
}

void AbstractPlumbobOverlay::OnPointerEnter(const PointerEvent& event) {
    if (_allowInteraction)
        OnPointerEnterEvent(event);
}

void AbstractPlumbobOverlay::OnBeginDrag(const PointerEvent& event) {
    _inputDrag = true;
    _lastPointerEvent = event;
}

Vec2 AbstractPlumbobOverlay::SizeOf(const Object& widget) {
    const Rect& place = widget.Get<Widget>()->Place();
    return {place.Width, place.Height};
}

void AbstractPlumbobOverlay::SetScale(Vec3 scale, bool forceScaleImmediately) {
    _desiredScale = scale;
    if (!forceScaleImmediately)
        return;
    _localScale = scale;
    ShowPlaceAndScale();
}

void AbstractPlumbobOverlay::SetLocalPosition(Vec2 position, float canvasWidth) {
    _localPosition = position;
    // Turns the lower left origin into the bottom centre, with y downwards: on a canvas 1000 wide,
    // (700, 50) becomes (200, -50).
    _move = glm::round(Vec2(position.x - canvasWidth / 2, -position.y));
    ShowPlaceAndScale();
}

void AbstractPlumbobOverlay::OnFrame() {
    if (_localScale == _desiredScale)
        return;
    _localScale = MathUtility::MoveTowards(_localScale, _desiredScale, SCALE_SPEED * Time::UnscaledDelta());
    ShowPlaceAndScale();
}

/// As a motion, which costs no layout, and no new letters and icons for each size on the way.
void AbstractPlumbobOverlay::ShowPlaceAndScale() {
    _widget->SetVisible(_localScale.x > 0);
    // Also keeps a zero x from becoming the divisor of the stretch below.
    if (_localScale.x <= 0)
        return;
    const bool rests = _localScale == _desiredScale;
    // On the way to 1.5, a scale of 1.2 is shown as scale 1 with motion 1.2; on arrival it becomes
    // scale 1.5 with motion 1.
    _widget->SetScale(rests ? _localScale.x : 1);
    _widget->SetMotion(1, rests ? 1 : _localScale.x, _move);
    _widget->SetStretch({1, _localScale.y / _localScale.x});
}
