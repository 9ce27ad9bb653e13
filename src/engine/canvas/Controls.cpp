/*
 * Turns pointer events into the states of buttons and toggles, the value of sliders and the place
 * of scrolled content. The handlers of Selectable note press and hover and let UpdateState show
 * the outcome. Toggle and Slider change through Set and Scroll moves through MoveTo; these ignore
 * an unchanged value, and raise the event last. A scroll's layout yields _beyond, how far it can
 * go, and its position shifts the next layout, so code that sets a position lays out first.
 */
#include "engine/canvas/Controls.h"
#include "engine/base/Time.h"
#include "engine/canvas/Canvas.h"
#include "engine/scene/Pattern.h"

FIELDS(Selectable, _interactable)
FIELDS(Button)
FIELDS(ToggleGroup, _allowNone)
FIELDS(Toggle, _isOn)
FIELDS(Slider, _minValue, _maxValue, _wholeNumbers, _interactable)
FIELDS(Scroll)

bool Widget::HasOwnStates() const {
    auto* slider = Owner().Get<Slider>();
    return Owner().Get<Selectable>() || (slider && slider->_interactable);
}

// The order of the tests decides: disabled beats all, and selected beats highlighted. A finger
// that slides off ends the pressed look and brings it back by returning, as _pressed lasts until
// it lifts.
WidgetState Selectable::CurrentState() const {
    if (!_interactable)
        return WidgetState::Disabled;
    if (_pressed && _under)
        return WidgetState::Pressed;
    return IsSelected() ? WidgetState::Selected : _under ? WidgetState::Highlighted : WidgetState::Normal;
}

void Selectable::SetInteractable(bool interactable) {
    _interactable = interactable;
    UpdateState();
}

void Selectable::UpdateState() {
    WidgetState state = CurrentState();
    if (state != _shown && ActiveAndEnabled()) {
        _shown = state;
        DoStateTransition(state);
    }
}

void Selectable::DoStateTransition(WidgetState state) {
    if (Widget* widget = Owner().Get<Widget>())
        widget->SetState(state);
}

bool Selectable::HasJustAppeared() const { return Pointers::IsSettling(_appearedIn); }

void Selectable::AppearAnew() { _appearedIn = Time::Frame(); }

void Selectable::OnEnabled() {
    AppearAnew();
    if (Widget* widget = Owner().Get<Widget>(); widget && widget->State() != WidgetState::Normal && Templates::IsPreview())
        return;  // a picture of that state
    // Count is no state to show, so UpdateState finds a difference whatever was shown before.
    _shown = WidgetState::Count;
    UpdateState();
}
void Selectable::OnDisabled() { _pressed = _under = false; }

void Selectable::OnPointerDown(const PointerEvent&) {
    _pressed = _under = true;
    UpdateState();
}
void Selectable::OnPointerUp(const PointerEvent&) {
    _pressed = false;
    UpdateState();
}
void Selectable::OnPointerEnter(const PointerEvent&) {
    _under = true;
    UpdateState();
}
void Selectable::OnPointerExit(const PointerEvent&) {
    _under = false;
    UpdateState();
}

void Button::OnPointerClick(const PointerEvent&) {
    if (_interactable)
        OnClick.Invoke();
}

std::vector<Toggle*> ToggleGroup::Toggles() const { return Owner().GetAllInChildren<Toggle>(true); }

Toggle* ToggleGroup::Selected() const {
    for (Toggle* toggle : Toggles())
        if (toggle->IsOn())
            return toggle;
    return nullptr;
}

void Toggle::OnPointerClick(const PointerEvent&) {
    if (!_interactable)
        return;
    auto* group = Owner().GetInParents<ToggleGroup>();
    // A tap can't switch off the one that is on in a group that wants one. SetIsOn(false) by code
    // can.
    if (!_isOn || !group || group->_allowNone)
        SetIsOn(!_isOn);
}

void Toggle::Set(bool on, bool tell) {
    if (on == _isOn)
        return;
    _isOn = on;
    UpdateState();
    IsOnChanged(tell);
    // Listeners of the others run first and may destroy this toggle. With A on and B tapped, A
    // reports false, then B true.
    Ref<Toggle> self = this;
    if (on)
        if (auto* group = Owner().GetInParents<ToggleGroup>())
            for (Toggle* other : group->Toggles())
                if (other != this && other->_isOn)
                    other->Set(false, tell);
    if (tell && self)
        OnValueChanged.Invoke(on);
}

void Slider::OnCloned(const Component& original) {
    Widget::OnCloned(original);
    auto& from = static_cast<const Slider&>(original);
    // What FIELDS(Slider) doesn't list is copied by hand. The grip belongs to a touch and stays
    // behind.
    _bar = from._bar;
    _handle = from._handle;
    _value = from._value;
    _showsHandle = from._showsHandle;
}

void Slider::SetInteractable(bool interactable) {
    _interactable = interactable;
    SetState(interactable ? WidgetState::Normal : WidgetState::Disabled);
}

void Slider::ShowHandle(bool show) {
    _showsHandle = show;
    PaintChanged();
}

void Slider::SetRange(float least, float most) {
    _minValue = least;
    _maxValue = most;
    // The filled share changes even when the value stays, and Set returns early then: 5 of 10
    // fills half, 5 of 20 a quarter.
    PaintChanged();
    Set(_value, true);
}

void Slider::Set(float value, bool tell) {
    // The inner max keeps the bounds in order, as std::clamp demands; a reversed range gives
    // _minValue.
    value = std::clamp(value, _minValue, std::max(_minValue, _maxValue));
    if (_wholeNumbers)
        value = std::nearbyint(value);
    if (value == _value)
        return;
    _value = value;
    PaintChanged();
    if (tell)
        OnValueChanged.Invoke(value);
}

float Slider::Share() const { return _maxValue > _minValue ? (_value - _minValue) / (_maxValue - _minValue) : 0; }

Rect Slider::HandlePlace() const {
    const Rect& bar = Place();
    const float size = bar.Height * 2;
    return {bar.X + bar.Width * Share() - size / 2, bar.Center().y - size / 2, size, size};
}

Rect Slider::Reach() const { return _interactable && _showsHandle ? Around(Place(), HandlePlace()) : Place(); }

/// Where the finger is, from the bar's beginning.
float Slider::Along(const PointerEvent& event) const {
    const Canvas& canvas = Canvas::Screen();
    // Only the way along the bar counts. With no turn, a finger 30 right of the middle of a bar of
    // 200 is at 130; at 90 degrees only the vertical distance matters.
    const Vec2 fromMiddle = canvas.ToUnits(event.Pixel) - canvas.ToUnits(canvas.PixelOf(*this));
    const float turn = glm::radians(Turn());  // one that stands upright is drawn up and down
    return Place().Width / 2 + fromMiddle.x * std::cos(turn) + fromMiddle.y * std::sin(turn);
}

/// A handle that is taken stays where it is; beside it, it comes to the finger.
void Slider::OnPointerDown(const PointerEvent& event) {
    const float fromHandle = Along(event) - Place().Width * Share();
    // With the handle's middle at 50 and a touch at 56 the grip is 6, so a drag to 86 puts the
    // middle at 80. Without it the handle would jump by 6.
    _grip = _showsHandle && std::abs(fromHandle) <= HandlePlace().Width / 2 ? fromHandle : 0;
    if (_grip == 0)
        OnDrag(event);
}

void Slider::OnDrag(const PointerEvent& event) {
    // OnPointerDown calls this directly, so TakesDrags alone would not keep a fixed slider still.
    if (_interactable && Place().Width > 0)
        SetValue(_minValue + (_maxValue - _minValue) * std::clamp((Along(event) - _grip) / Place().Width, 0.f, 1.f));
}

void Slider::PaintContent(Painter& painter) {
    const float share = Share();
    Rect bar = Place();
    bar.Width = std::max(bar.Width * share, std::min(bar.Height, bar.Width));  // round ends stay round
    if (State() == WidgetState::Disabled) {
        painter.Grey = 1;
        painter.Boost = {0, 0, 0, 0.45f};
    }
    if (share > 0)
        painter.Frame(bar, _bar, CurrentFrame() ? nullptr : OwnInk());
    if (_showsHandle)
        painter.Frame(HandlePlace(), _handle);
}

void Scroll::OnCloned(const Component& original) {
    Widget::OnCloned(original);
    _bar = static_cast<const Scroll&>(original)._bar;
}

void Scroll::PaintContent(Painter& painter) {
    const float THICKNESS = 8, SHORTEST = 48;
    if (_beyond <= 0)
        return;
    const Rect &place = Place(), inner = Inner(place);
    // The thumb is to the window as the window is to the content: 400 of 800 units give 200. Very
    // long content would shrink it to nearly nothing, hence the least length.
    float window = Sideways() ? inner.Width : inner.Height, length = std::max(window * window / (window + _beyond), SHORTEST);
    float from = (window - length) * Position();
    painter.Frame(Sideways() ? Rect{inner.X + from, place.Y + place.Height - THICKNESS, length, THICKNESS}
                             : Rect{place.X + place.Width - THICKNESS, inner.Y + from, THICKNESS, length},
                  _bar);
}

void Scroll::OnDisabled() {
    Widget::OnDisabled();
    _held = false;
    _speed = 0;
}

float Scroll::Position() const { return _beyond > 0 ? std::clamp(_at / _beyond, 0.f, 1.f) : 0; }

void Scroll::MoveTo(float at, bool elastic) {
    const float GIVES = 120;
    // Elastic moves may pass either end by 120 units. Position stays clamped, so listeners hear 0
    // or 1 out there.
    at = elastic ? std::clamp(at, -GIVES, _beyond + GIVES) : std::clamp(at, 0.f, _beyond);
    if (at == _at)
        return;
    _at = at;
    LayoutChanged();
    OnValueChanged.Invoke(Position());
}

void Scroll::SetPosition(float share) {
    // _beyond comes from the last layout and would be stale after the content has changed.
    Canvas::Screen().LayoutNow();
    _speed = 0;
    MoveTo(share * _beyond, false);
}

void Scroll::ScrollToCenter(const Widget& widget) {
    Canvas::Screen().LayoutNow();
    Vec2 way = widget.Place().Center() - Place().Center();
    _speed = 0;
    MoveTo(_at + (Sideways() ? way.x : way.y), false);
}

void Scroll::OnDrag(const PointerEvent& event) {
    Vec2 way = Canvas::Screen().ToUnits(event.Delta);
    // Content follows the finger: a drag to the left or up goes further in. Beyond an end it
    // resists, with 0.4 of the way.
    float step = -(Sideways() ? way.x : way.y);
    if (_at < 0 || _at > _beyond)
        step *= 0.4f;
    MoveTo(_at + step, true);
    // Half the newest speed and half the old, which evens out jitter: from rest, 10 units in 0.02
    // seconds give 250, and the same again 375.
    if (Time::UnscaledDelta() > 0)
        _speed = step / Time::UnscaledDelta() * 0.5f + _speed * 0.5f;
}

bool Scroll::OnWheel(float steps) {
    if (_beyond <= 0)
        return false;
    MoveTo(_at - steps * 90, false);
    return true;
}

/// Rolls on after a flick, and comes back from beyond its ends.
void Scroll::OnFrame() {
    const float seconds = Time::UnscaledDelta();
    if (_held) {
        _speed *= std::exp(-seconds * 10);  // a finger that rests before it lifts throws nothing
        return;
    }
    float end = std::clamp(_at, 0.f, _beyond);
    if (_at != end) {
        _speed = 0;
        // The share is capped at 1, so that a long frame lands on the end instead of passing it.
        // Less than half a unit counts as arrived.
        float next = _at + (end - _at) * std::min(1.f, seconds * 14);
        MoveTo(std::abs(next - end) < 0.5f ? end : next, true);
    } else if (std::abs(_speed) > 8) {
        MoveTo(_at + _speed * seconds, true);
        _speed *= std::exp(-seconds * 4);
    }
}

Vec2 Scroll::MeasureContent(float width) { return MeasureFlow(Sideways() ? 0 : width); }

void Scroll::ArrangeContent(const Rect& inner) {
    Vec2 content = MeasureFlow(Sideways() ? 0 : inner.Width);
    float whole = Sideways() ? content.x : content.y, window = Sideways() ? inner.Width : inner.Height;
    _beyond = std::max(0.f, whole - window);
    // At rest the position is brought inside at once, without an event, as when the content has
    // shrunk. A held or rolling one may stay beyond.
    if (!_held && _speed == 0)
        _at = std::clamp(_at, 0.f, _beyond);
    Rect all = inner;
    (Sideways() ? all.X : all.Y) -= _at;
    (Sideways() ? all.Width : all.Height) = std::max(whole, window);
    ArrangeFlow(all, Place());
}
