#pragma once
#include "engine/base/Signal.h"
#include "engine/canvas/Widget.h"

/// An element that an animator moves.
struct MovedWidget {
    RECORD(MovedWidget)
    Ref<Widget> _widget;
    std::string _motion, _when;
    float Share = 0;            // how far the motion is: 0 away, 1 there
    bool Wanted = true;
};

/// Runs a screen's motions: those of `motion` when an element is switched on and backwards when it goes, and those elements whose
/// `when` names, alone or among others, a switch of this animator or its current state. "Close" plays everything backwards; then
/// OnExit is raised.
class Animator : public Component {
    OBJECT(Animator, Component)
public:
    std::vector<MovedWidget> _moved;
    float _speed = 1;

    Signal<const std::string&> OnEnter;     // a state
    Signal<> OnExit;

    void SetBool(const std::string& name, bool value);
    bool GetBool(const std::string& name) const { return _switches.Get(name); }
    /// "Close" closes. Another trigger is a switch that goes off again when its motions have played.
    void SetTrigger(const std::string& name);
    void ResetTrigger(const std::string& name);
    void ResetTriggers();
    /// Leaves the current state for this one. Its motions go on from where they are, or `from` that share of them.
    void Play(const std::string& state, std::optional<float> from = {});
    const std::string& State() const { return _state; }
    /// How far the motions of the state are, from 0 to 1; without a state, those of the opening.
    float NormalizedTime() const;
    bool IsMoving() const { return _moving; }
    /// Plays what is on from its beginning.
    void Restart();
    /// Jumps to where the motions end.
    void Finish();

protected:
    void OnEnabled() override;
    void OnFrame() override;

private:
    bool IsWanted(const MovedWidget& moved) const;
    bool BelongsToState(const MovedWidget& moved) const;
    void Apply();
    void Show(MovedWidget& moved) const;
    void Advance(float seconds);

    OrderedMap<std::string, bool> _switches;
    std::vector<std::string> _triggers;
    std::string _state;
    bool _moving = false, _closing = false;
};
