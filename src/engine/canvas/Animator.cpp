#include "engine/canvas/Animator.h"
#include "engine/canvas/Canvas.h"

FIELDS(MovedWidget, _widget, _motion, _when)
FIELDS(Animator, _moved)

static const float CLOSES_FASTER = 1.6f;

bool Animator::IsWanted(const MovedWidget& moved) const {
    return !_closing && (moved._when.empty() || moved._when == _state || _switches.Get(moved._when));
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
    std::erase(_triggers, name);
    SetBool(name, false);
}

void Animator::Play(const std::string& state) {
    _state = state;
    Apply();
}

void Animator::Show(MovedWidget& moved) const {
    const StyleSheet* styles = Canvas::Styles();
    if (!moved._widget || moved._motion.empty() || !styles)
        return;
    const MotionStyle& motion = styles->MotionOf(moved._motion, {});
    float t = moved.Share, left = 1 - t;
    switch (motion.Curve) {
    case MotionStyle::Ease::Linear: break;
    case MotionStyle::Ease::In: t = t * t * t; break;
    case MotionStyle::Ease::Out: t = 1 - left * left * left; break;
    case MotionStyle::Ease::Back: t = 1 + 2.70158f * -left * left * left + 1.70158f * left * left; break;      // a little too far, and back
    }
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
            float step = seconds / time * (moved.Wanted ? 1 : CLOSES_FASTER);
            moved.Share = moved.Wanted ? std::min(1.f, moved.Share + step) : std::max(0.f, moved.Share - step);
        }
        Show(moved);
        if (moved.Share != end)
            moving = true;
        else if (!moved.Wanted && !moved._when.empty())
            moved._widget->SetActive(false);
    }
    _moving = moving;
}

void Animator::Finish() {
    if (_moving)
        Advance(1000);
}

void Animator::OnFrame() {
    if (_moving)
        Advance(Time::UnscaledDelta());
    if (_moving)
        return;
    for (const std::string& trigger : std::exchange(_triggers, {}))
        SetBool(trigger, false);
    if (std::exchange(_closing, false))
        OnExit.Invoke();
}
