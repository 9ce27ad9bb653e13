#pragma once
#include "engine/animation/ClipPlayer.h"
#include "engine/base/OrderedMap.h"

/// An element with a `when` or a `motion`. It belongs to the animator of the nearest class that has one, of the nearest figure,
/// or of the whole template.
class Animated : public Component {
    OBJECT(Animated, Component)
public:
    std::string _when;

    /// How long it waits before it comes. It goes at once.
    virtual float Delay() const { return 0; }
    /// How long it takes to come, and how it looks on the way: 0 away, 1 there.
    virtual float MotionTime() const { return 0; }
    virtual void ShowMotion(float) {}
    virtual bool GoesByGameTime() const { return true; }

private:
    friend class Animator;
    float _share = 0, _waited = 0;
    bool _wanted = false, _begun = false;
};

/// Keeps parameters and a state, and shows the elements whose `when` holds for them. An element comes with its motion or its
/// clip, and goes with its motion backwards. "Close" lets all go; then OnExit is raised.
class Animator : public Component {
    OBJECT(Animator, Component)
public:
    std::vector<Ref<Animated>> _animated;
    float _speed = 1;
    bool _goesByGameTime = false;

    Signal<const std::string&> OnEnter;  // a state
    Signal<const std::string&> OnCue;    // of its clips and motions, however fast they are played
    Signal<> OnExit;
    /// Every frame, when it has moved what it moves: whoever wants an object to stay in its place puts it back now.
    Signal<> OnAnimated;

    // A parameter is 0 until it is set.
    void SetBool(const std::string& name, bool value) { Set(name, value); }
    void SetInteger(const std::string& name, int value) { Set(name, value); }
    void SetFloat(const std::string& name, float value) { Set(name, value); }
    bool GetBool(const std::string& name) const { return _parameters.Get(name) != 0; }
    int GetInteger(const std::string& name) const { return ToInt(_parameters.Get(name)); }
    float GetFloat(const std::string& name) const { return float(_parameters.Get(name)); }
    /// "Close" closes. Another trigger is a switch that goes off again when its motions have played.
    virtual void SetTrigger(const std::string& name);
    void ResetTrigger(const std::string& name);
    void ResetTriggers();

    /// Leaves the current state for this one. Its motions go on from where they are, or `from` that share of them.
    virtual void Play(const std::string& state, std::optional<float> from = {});
    const std::string& State() const { return _state; }
    /// How far the motions of the state are, from 0 to 1; without a state, those of the opening.
    virtual float NormalizedTime() const;
    bool IsMoving() const { return _moving; }
    /// Plays what is on from its beginning.
    void Restart();
    /// Jumps to where the motions end. One that is closing raises OnExit at once.
    void Finish();
    /// Is it part of something that goes? No finger and no key counts there any more.
    static bool IsClosing(const Object& object);

protected:
    void OnEnabled() override;
    void OnFrame() override;
    virtual void Set(const std::string& name, double value);

    OrderedMap<std::string, double> _parameters;
    std::string _state;

private:
    static void Distribute(Object& tree);
    static const bool _registered;

    bool IsWanted(const Animated& element) const;
    bool BelongsToState(const Animated& element) const;
    void Apply();
    void TellEnd();
    void Advance(float seconds);
    static ClipPlayer* ClipOf(const Animated& element);
    static void Seek(Animated& element, float share);
    static float AfterDelay(Animated& element, float seconds);
    static void AdvanceMotion(Animated& element, float seconds);
    static std::vector<std::string> AdvanceClip(Animated& element, ClipPlayer& player, float seconds);

    std::vector<std::string> _triggers;
    bool _moving = false, _closing = false;
};
