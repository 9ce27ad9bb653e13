/*
 * Draws the area that a payload will hit, and tests whether a circle touches that area. Both
 * functions work out the origin through CasterUtils from the same target position and seed, so
 * callers must pass the same values to both for the drawing and the test to agree.
 */
#include "combat/abilities/TellUtility.h"
#include "combat/abilities/AbilityUtils.h"
#include "combat/abilities/CasterUtils.h"
#include "combat/units/DummyCaster.h"
#include "model/abilities/AbilityData.h"

static const Color DANGER{1, 0, 0, 1}, WARNING{1, 0.92f, 0.016f, 1};

void TellUtility::Render(const ICaster& caster, const AbilityPayload& payload, Vec3 targetPosition, int randomSeed,
                         std::optional<float> overrideScale) {
    DummyCaster scaled;
    scaled.SetPosition(caster.Position());
    scaled.SetForward(caster.Forward());
    scaled.SetSource(caster.Source());
    scaled.SetScale(overrideScale.value_or(caster.Scale()));
    const AbilityTargeting& targeting = *payload._abilityTargeting;
    AbilityUtils::RenderAoeZone(scaled, payload, CasterUtils::GetOriginPosition(scaled, targeting, targetPosition, randomSeed, 0),
                                targetPosition, targeting._tellRenderType == TellType::Warning ? WARNING : DANGER);
}

bool TellUtility::Touches(const ICaster& caster, const AbilityTargeting& targeting, Vec3 targetPosition, int randomSeed,
                          std::optional<float> overrideScale, Vec3 position, float radius) {
    // A point has no area to touch.
    if (targeting._shape == TargetingShape::Point)
        return false;
    const float scale = overrideScale.value_or(caster.Scale()), range = targeting.GetAbilityRange(scale);
    const Vec3 origin = CasterUtils::GetOriginPosition(caster, targeting, targetPosition, randomSeed, 0);
    const Vec3 forward = CasterUtils::GetForwardVector(caster, targeting, targetPosition);
    if (targeting._shape == TargetingShape::Rectangle)
        return AbilityUtils::InRotatedRect(position, origin, forward, targeting.GetWidth(caster.Scale()), range, radius);
    // Shapes other than point and rectangle are tested as a cone. Its range and start distance
    // both go by the overriding scale, if there is one.
    return AbilityUtils::InCone(position, targeting._coneAngle, origin, forward, range, radius,
                                targeting.GetAbilityStartDistance(scale));
}
