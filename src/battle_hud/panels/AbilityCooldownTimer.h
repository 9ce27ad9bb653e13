#pragma once
#include "engine/animation/Animator.h"
#include "engine/canvas/Text.h"

class Ability;

/// Counts down the seconds until an ability can be used again. Its animator's "IsVisible" holds meanwhile, and "IsRefused" while
/// anything else speaks against it.
class AbilityCooldownTimer : public Component {
    OBJECT(AbilityCooldownTimer, Component)
public:
    /// It keeps the ability, which may outlast its unit that way.
    void Init(std::shared_ptr<const Ability> ability);
    void Show();
    void Hide();
    void ShowRefused(bool refused) { _animator->SetBool("IsRefused", refused); }
    /// From 1, just used, to 0.
    float NormalizedCooldownRemaining() const;

protected:
    void OnFrame() override;

private:
    Ref<Text> _timerText;
    Ref<Animator> _animator;
    std::shared_ptr<const Ability> _ability;
};
