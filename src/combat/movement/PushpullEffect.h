#pragma once
#include "combat/effects/Effect.h"

struct PushpullAnimationData;

/// Knocks its target back, or pulls it in.
class PushpullEffect final : public Effect {
public:
    using Effect::Effect;
    bool Apply() override;

private:
    void Push(Unit& target, const PushpullAnimationData& data, Vec3 sourcePosition) const;
};
