#pragma once
#include "combat/effects/Effect.h"

/// Sends its target, walking or dashing, to a locator, to what was aimed at, or some way off.
class MoveToPositionEffect final : public Effect {
public:
    using Effect::Effect;
    bool Apply() override;
    std::optional<Vec3> GetPosition() const;

private:
    std::optional<Vec3> GetLocatorPosition() const;
    std::optional<Vec3> GetAimedPosition() const;
    Vec3 OffsetFrom(const TargetRef& target, Vec3 facing) const;
    Vec3 FitToNavMesh(Vec3 point) const;
};
