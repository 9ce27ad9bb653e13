#pragma once
#include "combat/effects/Effect.h"

class Hazard;

/// Ends the auras round its target that the record lists, or else all of them. It has no chance to fail.
class RemoveAuraEffect final : public Effect {
public:
    using Effect::Effect;

    bool Apply() override;

private:
    bool Matches(const Hazard& hazard) const;
};
