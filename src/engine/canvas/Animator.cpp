/*
 * Moves widgets between away (Share 0) and there (Share 1). Setters change the state, the switches
 * or _closing and then call Apply, which decides anew what is wanted and shows it at once; OnFrame
 * carries the shares on with unscaled time. When nothing moves any more, OnFrame switches triggers
 * off and, after a close, raises OnExit.
 */
#include "engine/canvas/Animator.h"
#include "engine/canvas/Canvas.h"

FIELDS(MovedWidget, _widget, _motion, _when)
FIELDS(Animator, _moved, _speed, _state)

static const float CLOSES_FASTER = 1.6f;

bool Animator::IsWanted(const MovedWidget& moved) const {
    auto isOn = [this](std::string_view name) { return name == _state || _switches.Get(std::string(name)); };
    // Closing overrides state and switches. Otherwise an element without _when is wanted, and one
    // with it needs just one of its words to be on.
    return !_closing && (moved._when.empty() || std::ranges::any_of(Words(moved._when), isOn));
}

void Animator::OnEnabled() { Restart(); }

void Animator::Restart() {
    _closing = false;
    for (MovedWidget& moved : _moved) {
        moved.Wanted = IsWanted(moved);
        moved.Share = 0;
    }
    Apply();
}

/// Elements that are wanted are switched on at once, the others when they have gone.
void Animator::Apply() {
    _moving = true;
    for (MovedWidget& moved : _moved) {
        moved.Wanted = IsWanted(moved);
        if (moved._widget && moved.Wanted && !moved._when.empty())
            moved._widget->SetActive(true);
    }
    // No time passes, but the first pose is shown and elements without a duration jump to their
    // end.
    Advance(0);
}

void Animator::SetBool(const std::string& name, bool value) {
    if (_switches.Get(name) == value)
        return;
    _switches[name] = value;
    Apply();
}

void Animator::SetTrigger(const std::string& name) {
    if (name == "Close")
        _closing = true;
    else {
        _switches[name] = true;
        _triggers.push_back(name);
    }
    Apply();
}

void Animator::ResetTrigger(const std::string& name) {
    // Taken off the list first, so that ResetTriggers doesn't switch it off a second time.
    std::erase(_triggers, name);
    SetBool(name, false);
}

void Animator::ResetTriggers() {
    // The list is emptied before the loop, which runs over the old content while SetBool calls
    // Apply.
    for (const std::string& trigger : std::exchange(_triggers, {}))
        SetBool(trigger, false);
}

void Animator::Play(const std::string& state, std::optional<float> from) {
    // Playing the current state again can still set its shares by `from`, but doesn't raise
    // OnEnter.
    bool entered = std::exchange(_state, state) != state;
    for (MovedWidget& moved : _moved)
        if (from && BelongsToState(moved))
            moved.Share = std::clamp(*from, 0.f, 1.f);
    Apply();
    if (entered)
        OnEnter.Invoke(state);
}

bool Animator::BelongsToState(const MovedWidget& moved) const {
    return _state.empty() ? moved._when.empty() : std::ranges::count(Words(moved._when), _state) > 0;
}

float Animator::NormalizedTime() const {
    // Stays 1 when no element belongs to the state, which so counts as finished.
    float least = 1;
    for (const MovedWidget& moved : _moved)
        if (BelongsToState(moved))
            least = std::min(least, moved.Share);
    return least;
}

void Animator::Show(MovedWidget& moved) const {
    const StyleSheet* styles = Canvas::Styles();
    if (!moved._widget || moved._motion.empty() || !styles)
        return;
    const MotionStyle& motion = styles->MotionOf(moved._motion, {});
    float t = Eased(motion.Curve, moved.Share);
    // From the motion's value to that of rest: a MoveX of 100 is 75 at t = 0.25.
    auto mix = [t](float from, float to) { return from + (to - from) * t; };
    moved._widget->SetMotion(std::clamp(mix(motion.Alpha, 1), 0.f, 1.f), mix(motion.Scale, 1), {mix(motion.MoveX, 0), mix(motion.MoveY, 0)});
}

void Animator::Advance(float seconds) {
    const StyleSheet* styles = Canvas::Styles();
    bool moving = false;
    for (MovedWidget& moved : _moved) {
        if (!moved._widget)
            continue;
        float time = moved._motion.empty() || !styles ? 0 : styles->MotionOf(moved._motion, {}).Time, end = moved.Wanted ? 1.f : 0.f;
        if (time <= 0)
            moved.Share = end;
        else if (moved.Share != end) {
            // For a Time of 0.5 seconds, 0.1 seconds add 0.2 on the way in and take 0.32 on the
            // way out.
            float step = seconds / time * (moved.Wanted ? 1 : CLOSES_FASTER);
            moved.Share = moved.Wanted ? std::min(1.f, moved.Share + step) : std::max(0.f, moved.Share - step);
        }
        Show(moved);
        // The step is cut off at the end value itself, so comparing floats for equality is exact
        // here.
        if (moved.Share != end)
            moving = true;
        else if (!moved.Wanted && !moved._when.empty())
            moved._widget->SetActive(false);
    }
    _moving = moving;
}

void Animator::Finish() {
    // Ends the motions only; triggers and OnExit wait for the next OnFrame.
    if (_moving)
        Advance(1000);
}

void Animator::OnFrame() {
    if (_moving)
        Advance(Time::UnscaledDelta() * _speed);
    if (_moving)
        return;
    // Must come before _closing is cleared: Apply runs in here, and without _closing it would want
    // elements back that have just gone.
    ResetTriggers();
    if (std::exchange(_closing, false))
        OnExit.Invoke();
}
