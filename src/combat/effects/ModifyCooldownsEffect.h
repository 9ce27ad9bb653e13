#pragma once
#include "combat/effects/Effect.h"

/// Adds its value, in seconds, to its target's cooldowns.
class ModifyCooldownsEffect final : public Effect {
public:
    using Effect::Effect;

    bool Apply() override;
};
