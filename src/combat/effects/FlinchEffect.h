#pragma once
#include "combat/effects/Effect.h"

/// Staggers its target out of what it is doing.
class FlinchEffect final : public Effect {
public:
    using Effect::Effect;

    bool Apply() override;
};
