/*
 * Works out where an effect sends its target and passes that point, with the dash settings, to the
 * target's strategy driver. GetPosition chooses by effect type between a map locator, the first
 * aiming target and an offset from the target itself. Without a position, Apply returns false and
 * gives no order.
 */
#include "combat/movement/MoveToPositionEffect.h"
#include "combat/abilities/Ability.h"
#include "combat/abilities/AbilityUtils.h"
#include "combat/ai/UnitStrategyDriver.h"
#include "combat/units/Unit.h"
#include "engine/base/Ground.h"
#include "engine/navigation/NavMesh.h"
#include "engine/scene/Object.h"
#include "model/abilities/DashAnimationData.h"

bool MoveToPositionEffect::Apply() {
    if (!DoApply() || !Context.Target)
        return false;
    const std::optional<Vec3> wanted = GetPosition();
    if (!wanted)
        return false;
    // The vertical offset is added last, or fitting to the navmesh could undo it. With the
    // target's ground at 2 and an offset of 3, the point is fitted from height 2 and, if that
    // leaves it there, ends at 5.
    const Vec3 point = FitToNavMesh(AtHeight(*wanted, Context.Target->GroundPosition.y)) + Vec3(0, EffectData._localOffset.y, 0);
    const Unit* source = UnitOrRemains(Context.Source);
    // True only while the caster's active ability has the same data as the one this effect came
    // from.
    const bool fromActiveAbility =
        source && source->ActiveAbility && source->ActiveAbility->Data() == Context.SourceAbilityData();
    Context.Target->StrategyDriver->DoMoveCommandFromCastEffect(
        point, EffectData._dashAnimationData, fromActiveAbility, EffectData._chainAbility,
        EffectData._returnToInitialPositionAfterwards, EffectData._returnAnimationData, EffectData._forceInterruptCurrentAction,
        Context.SourceAbility.get());
    return true;
}

std::optional<Vec3> MoveToPositionEffect::GetPosition() const {
    // An exception is logged and becomes a missing position, which Apply treats as failure.
    try {
        if (EffectData._effectType == EffectType::MoveToMapLocator)
            return GetLocatorPosition();
        if (EffectData._effectType == EffectType::MoveToAimingTarget)
            return GetAimedPosition();
        return OffsetFrom(Context.Target, Vec3(0));
    } catch (const std::exception& error) {
        Log::Error(error);
        return std::nullopt;
    }
}

std::optional<Vec3> MoveToPositionEffect::GetLocatorPosition() const {
    const std::optional<Vec3> locator =
        AbilityUtils::GetWorldPosFromMapLocatorTag(EffectData._moveToPositionLocator, Context.RandomSeed);
    if (!locator) {
        Log::Error("map locator {0} not found", EffectData._moveToPositionLocator);
        return std::nullopt;
    }
    // A locator has no facing here, so unless the offset is random it is added along the world's
    // axes.
    if (EffectData._offsetType == PositionOffsetType::RandomRange)
        return AbilityUtils::GetRandomOffset(*locator, EffectData._localOffset, Context.RandomSeed);
    return *locator + EffectData._localOffset;
}

std::optional<Vec3> MoveToPositionEffect::GetAimedPosition() const {
    if (Context.AimingTargets.empty()) {
        Log::Error("no aiming targets specified, dont know where to go");
        return std::nullopt;
    }
    const TargetRef& aim = Context.AimingTargets.front();
    if (!aim) {
        Log::Error("null aiminng target in list for ability {0}", Context.SourceAbilityId());
        return std::nullopt;
    }
    // The offset turns with the aimed unit if there is one, otherwise with the caster, and has no
    // facing if both are missing.
    const Unit* facing = aim.AsUnit() ? aim.AsUnit() : UnitOrRemains(Context.Source);
    return OffsetFrom(aim, facing ? facing->Forward() : Vec3(0));
}

Vec3 MoveToPositionEffect::OffsetFrom(const TargetRef& target, Vec3 facing) const {
    const Unit* source = UnitOrRemains(Context.Source);
    return AbilityUtils::ApplyOffset(*target, EffectData._offsetType, EffectData._localOffset, facing, Context.RandomSeed,
                                     source ? source->Radius() : 0);
}

Vec3 MoveToPositionEffect::FitToNavMesh(Vec3 point) const {
    const DashAnimationData* dash = EffectData._dashAnimationData;
    if (!dash || dash->_ignoreNavMesh)
        return point;
    // Stops the dash where a straight line from the target is first blocked, instead of looking
    // for ground near the point.
    if (dash->_requireLineOfSight)
        return NavMesh::Raycast(Context.Target->Position(), point).Position;
    // Looks for ground within 100. If there is none, the failure is logged and the unfitted point
    // is used, so the move still happens.
    const std::optional<Vec3> ground = NavMesh::SamplePosition(point, 100);
    if (!ground)
        Log::Error("{0} ({1}, {2}, {3}) target position isnt on navmesh for ability {4}", Context.Target->Owner().Name(), point.x,
                   point.y, point.z, Context.SourceAbilityId());
    return ground.value_or(point);
}
