#pragma once
#include "combat/effects/Effect.h"

/// Only shows its visual.
class EmptyEffect final : public Effect {
public:
    using Effect::Effect;

    bool Apply() override;
};
