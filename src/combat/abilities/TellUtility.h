#pragma once
#include "engine/base/Math.h"
#include <optional>

class ICaster;
struct AbilityPayload;
struct AbilityTargeting;

/// The warning on the ground of a payload that is aimed at one position. `overrideScale` takes the place of the caster's.
namespace TellUtility {

/// For those who listen to UnitPostRender.
void Render(const ICaster& caster, const AbilityPayload& payload, Vec3 targetPosition, int randomSeed,
            std::optional<float> overrideScale);
/// Whether a circle touches it. A rectangle's width always goes by the caster's own scale.
bool Touches(const ICaster& caster, const AbilityTargeting& targeting, Vec3 targetPosition, int randomSeed,
             std::optional<float> overrideScale, Vec3 position, float radius);

}  // namespace TellUtility
