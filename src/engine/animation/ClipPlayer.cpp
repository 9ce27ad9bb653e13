/*
 * Moves a time along the clip frame by frame and hands the pose to Show. OnFrame gets the next
 * time from Timing::Advance, and every new time goes through Sample, which keeps it within the
 * clip.
 */
#include "engine/animation/ClipPlayer.h"

FIELDS(ClipPlayer, _clip, _speed)

void ClipPlayer::OnEnabled() {
    if (!Played().Loops)
        return;
    Stop();
    Play();
}

void ClipPlayer::Play() {
    // Without _begun it is a fresh start, which at a negative speed is the clip's end.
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
    Show(clip, _time);
}

void ClipPlayer::OnFrame() {
    if (!_playing || _speed == 0)
        return;
    Timing::Step step = Played().Advance(_time, FrameTime() * _speed, !_begun);
    Sample(step.Time);
    // Set before the signals, so that a listener's Play or Stop has the last word.
    _playing = _begun = !step.Ended;
    for (const std::string& cue : step.Cues)
        OnCue.Invoke(cue);
    if (step.Ended)
        OnFinished.Invoke();
}
