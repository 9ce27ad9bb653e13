#pragma once
#include "combat/effects/Effect.h"

/// Lays its record's hazards on the ground, or as auras round its target.
class HazardEffect final : public Effect {
public:
    using Effect::Effect;
    bool Apply() override;

private:
    std::optional<Vec3> GetSpawnPosition() const;
};
