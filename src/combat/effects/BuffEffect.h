#pragma once
#include "combat/effects/Effect.h"

struct BuffData;

/// Gives the target the record's buffs, or one of them. A debuff may be resisted.
class BuffEffect final : public Effect {
public:
    using Effect::Effect;

    bool Apply() override;
    /// Whether the buff goes on.
    bool RollDebuffResistance(const BuffData& buffData) const;

private:
    void Give(const BuffData& buffData) const;
};
