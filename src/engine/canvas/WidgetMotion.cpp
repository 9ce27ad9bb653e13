/*
 * Moves the widget on the same object, either between a named style's values and its resting ones
 * or along a clip. Names are looked up in Canvas::Styles() at each call. A motion without a name,
 * or before there are styles, takes no time and shows nothing.
 */
#include "engine/canvas/WidgetMotion.h"
#include "engine/canvas/Canvas.h"

FIELDS(WidgetMotion, _motion, _delay, _stagger)
FIELDS(WidgetClipPlayer)

float WidgetMotion::Delay() const {
    float delay = _delay;
    if (_stagger == 0 || !Owner().Parent())
        return delay;
    for (const Object* sibling : Owner().Parent()->Children()) {
        if (sibling == &Owner())
            break;
        // Inactive siblings add nothing: with a delay of 0.2, a stagger of 0.1 and two active
        // siblings ahead, the result is 0.4.
        if (sibling->ActiveInHierarchy())
            delay += _stagger;
    }
    return delay;
}

float WidgetMotion::MotionTime() const {
    return _motion.empty() || !Canvas::Styles() ? 0 : Canvas::Styles()->MotionOf(_motion, {}).Time;
}

void WidgetMotion::ShowMotion(float share) {
    if (_motion.empty() || !Canvas::Styles())
        return;
    const MotionStyle& motion = Canvas::Styles()->MotionOf(_motion, {});
    float t = Eased(motion.Curve, share);
    auto mix = [t](float from, float to) { return from + (to - from) * t; };
    // Only alpha is clamped, so a curve that runs past 1 may carry scale and position beyond rest.
    Owner().Get<Widget>()->SetMotion(std::clamp(mix(motion.Alpha, 1), 0.f, 1.f), mix(motion.Scale, 1),
                                     {mix(motion.MoveX, 0), mix(motion.MoveY, 0)});
}

const Clip& WidgetClipPlayer::Played() const { return Canvas::Styles()->ClipOf(_clip, {}); }
float WidgetClipPlayer::FrameTime() const { return Time::UnscaledDelta(); }

void WidgetClipPlayer::Show(const Clip& clip, float seconds) {
    Widget& widget = *Ref<Widget>(Owner().Get<Widget>());
    widget.SetMotion(clip.At(Clip::Alpha, seconds, 1), clip.At(Clip::Scale, seconds, 1),
                     {clip.At(Clip::X, seconds), clip.At(Clip::Y, seconds)});
    // Without such a track the widget keeps the value it has.
    if (clip.Has(Clip::Turn))
        widget.SetTurn(clip.At(Clip::Turn, seconds));
    if (clip.Has(Clip::Dissolve))
        widget.SetDissolve(clip.At(Clip::Dissolve, seconds));
    if (clip.Has(Clip::Shine))
        widget.SetShine(clip.At(Clip::Shine, seconds));
}
