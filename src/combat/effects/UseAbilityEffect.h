#pragma once
#include "combat/effects/Effect.h"

/// Makes its target use an ability, which is as strong as the one that leads to it.
class UseAbilityEffect final : public Effect {
public:
    using Effect::Effect;

    bool Apply() override;
};
