#pragma once
#include "combat/effects/Effect.h"

struct UnitWrapperData;

/// Brings units into the battle, at their summoner's level.
class SummonEffect final : public Effect {
public:
    using Effect::Effect;

    bool Apply() override;

private:
    struct Place {
        Vec3 Position{0};
        Quat Rotation{1, 0, 0, 0};
        float Radius = 0;  // of the ring on which all but the first stand
        bool SkipsCenter = false;
    };
    std::optional<Place> FindPlace(const UnitWrapperData& entry) const;
    Place PlaceAtAimedPoint(const UnitWrapperData& entry) const;
    void MatchCaster(const UnitWrapperData& entry, Place& place) const;
    bool ArePlayerControlled() const;
    /// For the log.
    std::string Origin() const;
};
