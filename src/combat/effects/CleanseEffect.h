#pragma once
#include "combat/effects/Effect.h"

class BuffSimulation;

/// Takes buffs off its target: those of the record's list, those with its tag, or else all that can be removed.
class CleanseEffect final : public Effect {
public:
    using Effect::Effect;

    bool Apply() override;

private:
    bool RemoveTagged(BuffSimulation& buffs) const;
};
