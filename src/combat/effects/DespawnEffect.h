#pragma once
#include "combat/effects/Effect.h"

/// Kills its target, and takes away one whose corpse would stay. It never counts as having taken hold.
class DespawnEffect final : public Effect {
public:
    using Effect::Effect;

    bool Apply() override;
};
