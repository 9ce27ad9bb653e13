#pragma once
#include "combat/effects/Effect.h"

/// Calls a dead unit back, with one hit point.
class ResurrectEffect final : public Effect {
public:
    using Effect::Effect;

    bool Apply() override;
};
