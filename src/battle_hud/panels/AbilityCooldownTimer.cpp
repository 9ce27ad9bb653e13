/*
 * Shows the seconds left on an ability's cooldown, and each frame tells the animator whether the
 * timer is to be seen.
 */
#include "battle_hud/panels/AbilityCooldownTimer.h"
#include "combat/abilities/Ability.h"
#include "engine/base/Format.h"

FIELDS(AbilityCooldownTimer, _timerText, _animator)

void AbilityCooldownTimer::Init(std::shared_ptr<const Ability> ability) {
    _ability = std::move(ability);
    SetEnabled(true);
}

void AbilityCooldownTimer::Show() {
    // Already enabled, so OnFrame keeps the animator's flag up to date.
    if (Enabled())
        return;
    SetEnabled(true);
    _animator->SetBool("IsVisible", _ability && !_ability->AbilityInfo.IsAvailable());
}

void AbilityCooldownTimer::Hide() {
    if (!Enabled())
        return;
    _animator->SetBool("IsVisible", false);
    SetEnabled(false);
}

float AbilityCooldownTimer::NormalizedCooldownRemaining() const {
    // With no ability or no cooldown the result is 0, without dividing; 2 seconds left of 8 give
    // 0.25.
    const float cooldown = _ability ? _ability->Data()->_cooldown : 0;
    return cooldown > 0 ? _ability->AbilityInfo.CooldownRemaining / cooldown : 0;
}

void AbilityCooldownTimer::OnFrame() {
    if (!_ability)
        return;
    const AbilityInfo& info = _ability->AbilityInfo;
    // Rounded up, so 0.3 seconds still reads 1, and 0 appears only when nothing is left.
    _timerText->SetText(NumberText(ToInt(std::ceil(info.CooldownRemaining))));
    _animator->SetBool("IsVisible", !info.IsAvailable());
}
