#pragma once
#include "combat/effects/Effect.h"

/// Finishes off a target that has little health left.
class ExecuteEffect final : public Effect {
public:
    using Effect::Effect;

    bool Apply() override;
};
