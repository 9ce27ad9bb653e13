#pragma once
#include "engine/animation/Animator.h"

// Like all that moves on the canvas, these go on while the game's time stands still.

/// How a widget comes and goes: `motion="popup"` in a template.
class WidgetMotion : public Animated {
    OBJECT(WidgetMotion, Animated)
public:
    std::string _motion;
    float _delay = 0, _stagger = 0;  // seconds; and that many more for each sibling before it that is on

    float Delay() const override;
    float MotionTime() const override;
    void ShowMotion(float share) override;
    bool GoesByGameTime() const override { return false; }
};

/// Plays a clip on its widget.
class WidgetClipPlayer : public ClipPlayer {
    OBJECT(WidgetClipPlayer, ClipPlayer)
public:
    const Clip& Played() const override;

protected:
    void Show(const Clip& clip, float seconds) override;
    float FrameTime() const override;
};
