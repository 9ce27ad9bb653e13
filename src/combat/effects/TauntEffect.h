#pragma once
#include "combat/effects/Effect.h"

/// Puts one of the two units at the top of the other's threat.
class TauntEffect final : public Effect {
public:
    using Effect::Effect;

    bool Apply() override;
};
