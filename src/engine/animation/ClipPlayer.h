#pragma once
#include "engine/animation/Clip.h"
#include "engine/base/Signal.h"
#include "engine/scene/Component.h"

/// Plays a clip of the style sheet on its object: `clip="spin"` in a template. A loop plays whenever it is switched on, any other
/// when it is asked to, or by its animator when the element has a `when`.
class ClipPlayer : public Component {
    OBJECT(ClipPlayer, Component)
public:
    std::string _clip;
    float _speed = 1;  // backwards below 0

    Signal<const std::string&> OnCue;
    Signal<> OnFinished;

    /// On from where it is; from its beginning when it had ended.
    void Play();
    /// Back to its first pose.
    void Stop();
    /// Shows the pose at that time, without cues.
    void Sample(float seconds);

    virtual const Clip& Played() const = 0;
    bool IsPlaying() const { return _playing; }
    float Length() const { return Played().Length; }
    float Position() const { return _time; }  // seconds
    float NormalizedTime() const { return _time / Length(); }

protected:
    void OnEnabled() override;
    void OnFrame() override;
    virtual void Show(const Clip& clip, float seconds) = 0;
    virtual float FrameTime() const = 0;

private:
    float _time = 0;
    bool _playing = false, _begun = false;
};
