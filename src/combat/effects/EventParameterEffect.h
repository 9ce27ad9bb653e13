#pragma once
#include "combat/effects/Effect.h"

/// Sets one of the encounter's named numbers.
class EventParameterEffect final : public Effect {
public:
    using Effect::Effect;

    bool Apply() override;
};
