#pragma once
#include "engine/animation/Animator.h"
#include "engine/render/Figure.h"

/// Chooses a figure's motions by the states of its rig, at once when a parameter changes. A state is entered when its `when`
/// begins to hold, unless the figure is in an earlier one that still holds. It is left when its motion ends or, if that lasts,
/// when its `when` no longer holds. A motion that the states don't mention is one of its own, entered by the trigger of its name.
/// OnExit is raised when the figure is back at rest.
class FigureAnimator : public Animator {
    OBJECT(FigureAnimator, Animator)
public:
    /// What this figure plays in place of which motion: `_overrides="Victory:Bow"`.
    OrderedMap<std::string, std::string> _overrides;

    /// A trigger that leads nowhere now is dropped.
    void SetTrigger(const std::string& name) override;
    /// Whatever the parameters say. Nothing happens for a state whose motion the figure doesn't know.
    void Play(const std::string& state, std::optional<float> from = {}) override;
    /// To the first lasting state that holds, or else to rest.
    void Settle();
    float NormalizedTime() const override { return Body().PlayedShare(); }
    bool IsAtRest() const { return !Body().Playing(); }

protected:
    void OnCreated() override;
    void OnFrame() override;
    int FramePhase() const override { return Animator::FramePhase() + 1; }  // after those who set its speeds
    void Set(const std::string& name, double value) override;

private:
    Figure& Body() const;
    const Rig& Skeleton() const { return *Body().Model()->Skeleton; }
    const Motion* MotionOf(const std::string& name) const;
    bool Holds(const FigureState& state) const;
    bool Lasts(const FigureState& state) const;
    bool MayEnter(const FigureState& state) const;
    void EnterWhatBegan(const std::string& parameter, double before);
    void SetSpeed();
};
