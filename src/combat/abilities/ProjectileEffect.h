#pragma once
#include "combat/effects/Effect.h"

/// Launches its record's projectiles.
class ProjectileEffect final : public Effect {
public:
    using Effect::Effect;
    bool Apply() override;
};
