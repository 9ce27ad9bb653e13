/*
 * Moves a clip's time on by unscaled seconds times the speed in each frame, and writes its curves
 * to the Widget of the same object. Advance yields the new time and the cues; Sample shows that
 * time before listeners hear of it.
 */
#include "engine/canvas/ClipPlayer.h"
#include "engine/canvas/Canvas.h"

FIELDS(ClipPlayer, _clip, _speed)

const Clip& ClipPlayer::Played() const { return Canvas::Styles()->ClipOf(_clip, {}); }

void ClipPlayer::OnEnabled() {
    if (!Played().Loops)
        return;
    Stop();
    Play();
}

void ClipPlayer::Play() {
    // A start shows its first picture at once, which for a negative speed is the clip's end. While
    // _begun holds, another Play leaves the time alone.
    if (!_begun)
        Sample(_speed < 0 ? Length() : 0);
    _playing = true;
}

void ClipPlayer::Stop() {
    _playing = _begun = false;
    Sample(0);
}

void ClipPlayer::Sample(float seconds) {
    const Clip& clip = Played();
    _time = std::clamp(seconds, 0.f, clip.Length);
    auto has = [&](Clip::Track track) { return !clip.Curves[track].Keys.empty(); };
    auto value = [&](Clip::Track track, float otherwise = 0) {
        return has(track) ? clip.Curves[track].Evaluate(_time) : otherwise;
    };
    Widget& widget = *Ref<Widget>(Owner().Get<Widget>());
    widget.SetMotion(value(Clip::Alpha, 1), value(Clip::Scale, 1), {value(Clip::X), value(Clip::Y)});
    if (has(Clip::Turn))
        widget.SetTurn(value(Clip::Turn));
    if (has(Clip::Dissolve))
        widget.SetDissolve(value(Clip::Dissolve));
    if (has(Clip::Shine))
        widget.SetShine(value(Clip::Shine));
}

void ClipPlayer::OnFrame() {
    if (!_playing || _speed == 0)
        return;
    Clip::Step step = Played().Advance(_time, Time::UnscaledDelta() * _speed, !_begun);
    Sample(step.Time);
    // Set before the events, so that a listener which calls Play or Stop has the last word.
    _playing = _begun = !step.Ended;
    for (const std::string& cue : step.Cues)
        OnCue.Invoke(cue);
    if (step.Ended)
        OnFinished.Invoke();
}
