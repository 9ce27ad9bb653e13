#include "combat/visuals/EffectSpawning.h"
#include "assets/AssetReferenceUtility.h"
#include "assets/AutoKillParticleSystem.h"
#include "assets/EffectSlot.h"
#include "assets/TemplatePoolManager.h"
#include "assets/TransformUtility.h"
#include "combat/units/LocatorSet.h"
#include "combat/units/Unit.h"
#include "engine/base/Sign.h"
#include "engine/render/Particles.h"
#include "model/abilities/CastFXGroup.h"
#include "services/DebugMember.h"
#include "services/ServiceLocator.h"

DEBUG_MEMBER(AssetReferenceUtility::Debug_DisableVFX, DebugToggleAttribute("Quality/Disable VFX"))

namespace {

/// Where an effect is wanted.
struct Spot {
    const CastFXLocatorPair& FX;
    const ITargetable& Target;
    const Unit* TargetUnit;  // if it is one
    Object* Anchor;          // the unit's object or one of its locators
    Vec3 SourcePoint, SourceForward;

    float Factor() const { return FX._multiplyScale > 0 ? FX._multiplyScale : 1; }
};

}  // namespace

static Object* FindAnchor(const Unit* unit, const std::string& tag) {
    if (!unit)
        return nullptr;
    if (Sign::IsBlank(tag))
        return &unit->Owner();
    Locator* locator = nullptr;
    return unit->Locators && unit->Locators->TryGetLocator(tag, locator) && locator ? &locator->Owner() : nullptr;
}

static float WorldScale(const Object& object) { return glm::length(Vec3(object.World()[1])); }

static void PlaceOnBody(Object& instance, const Spot& spot) {
    if (spot.FX._positionOffset == FxPositionOffset::Hitbox)
        instance.SetPosition(spot.TargetUnit->GetNearestPositionOnCollider(spot.SourcePoint));
    else if (spot.FX._positionOffset == FxPositionOffset::CenterOfMass)
        instance.SetPosition(spot.TargetUnit->CenterOfMass());
}

static void Turn(Object& instance, const Spot& spot, const Object* like) {
    const bool inherits = like && spot.FX._rotationType == FXRotationType::InheritTarget;
    instance.SetRotation(inherits ? like->Rotation() : Quat(1, 0, 0, 0));
    if (spot.FX._rotationType == FXRotationType::InheritSource)
        TransformUtility::LookAlong(instance, spot.SourceForward);
}

static void PlaceAttached(Object& instance, const Spot& spot) {
    instance.SetLocal({});
    if (const Unit* unit = spot.TargetUnit) {
        if (spot.FX._positionOffset == FxPositionOffset::Head)
            instance.SetLocalPosition({0, unit->Height() / WorldScale(unit->Owner()), 0});
        PlaceOnBody(instance, spot);
        Turn(instance, spot, nullptr);
    } else
        instance.SetPosition(spot.Target.Position());

    const Vec3 undone = spot.Anchor ? 1.f / spot.Anchor->Local().Scale : Vec3(1);
    if (!spot.FX._inheritScale)
        instance.SetLocalScale(undone * spot.Factor());
    else if (spot.FX._radiusAsScale)
        instance.SetLocalScale(undone * spot.Target.Radius() * spot.Factor());
    else if (!spot.Anchor)
        instance.SetLocalScale(Vec3(spot.Factor()));
}

static void PlaceFree(Object& instance, const Spot& spot, float scaleStat) {
    instance.SetPosition(spot.Anchor ? spot.Anchor->Position() : spot.Target.Position());
    if (const Unit* unit = spot.Anchor ? spot.TargetUnit : nullptr) {
        if (spot.FX._positionOffset == FxPositionOffset::Head)
            instance.SetPosition(instance.Position() + Vec3(0, unit->Height() / unit->Owner().Local().Scale.y, 0));
        PlaceOnBody(instance, spot);
    }
    Turn(instance, spot, spot.Anchor);

    if (spot.FX._inheritScale && spot.FX._radiusAsScale)
        instance.SetLocalScale(Vec3(spot.Target.Radius() * spot.Factor()));
    else if (spot.FX._inheritScale && spot.Anchor)
        instance.SetLocalScale(spot.Anchor->Local().Scale * spot.Factor());
    else
        instance.SetLocalScale(Vec3(spot.Factor() * scaleStat));
}

static void SetUpParticles(Object& instance, float scale, float speed) {
    for (Particles* particles : instance.GetAllInChildren<Particles>()) {
        particles->SizeScale = scale;
        particles->SimulationSpeed = speed;
    }
}

static void HoldSlot(Object& instance) {
    if (auto* autoKill = instance.Get<AutoKillParticleSystem>())
        autoKill->SetEnabled(false);
    instance.GetOrAdd<EffectSlot>()->Hold(ServiceLocator::Get<TemplatePoolManager>());
}

static void LetEndByItself(Object& instance) {
    if (instance.Get<IPoolable>())  // such as a chest, which goes back by itself
        return;
    auto* autoKill = instance.GetOrAdd<AutoKillParticleSystem>();
    autoKill->IsPooled = autoKill->DoDecrimentFXCount = true;
    autoKill->SetEnabled(true);
}

Object* AssetReferenceUtility::SpawnVfx(const CastFXLocatorPair* castExecuteFX, const ITargetable* target, Vec3 sourcePoint,
                                        Vec3 sourceForward, bool isOneShot, float scaleStat, float speedMultiplier,
                                        VFXPriority priority) {
    if (Debug_DisableVFX || !castExecuteFX || !IsValidKey(castExecuteFX->_fx))
        return nullptr;
    if (!target) {
        Log::Error("null target when trying to spawn fx " + castExecuteFX->_fx.Path);
        return nullptr;
    }
    const Pattern* pattern = LoadedTemplate(castExecuteFX->_fx);
    if (!pattern) {
        Log::Error("Asset has not been preloaded: " + castExecuteFX->_fx.Path);
        return nullptr;
    }
    auto* unit = dynamic_cast<const Unit*>(target);
    auto* pools = ServiceLocator::Get<TemplatePoolManager>();
    if (!pools || !pools->IsIntialized() || speedMultiplier <= 0 || (unit && unit->IsDestroyed()) ||
        !pools->IncrementFXCount(priority))
        return nullptr;

    const Spot spot{*castExecuteFX, *target, unit, FindAnchor(unit, castExecuteFX->_locatorTag), sourcePoint, sourceForward};
    Object* instance = pools->Retrieve(*pattern, spot.FX._attachToCaster ? spot.Anchor : nullptr);
    if (spot.FX._attachToCaster)
        PlaceAttached(*instance, spot);
    else
        PlaceFree(*instance, spot, scaleStat);
    if (isOneShot)
        LetEndByItself(*instance);
    else
        HoldSlot(*instance);
    SetUpParticles(*instance, WorldScale(*instance), speedMultiplier);
    return instance;
}

Object* AssetReferenceUtility::SpawnVfx(const CastFXLocatorPair* castExecuteFX, const Unit* target, bool isOneShot,
                                        float applyScale, float speedMultiplier, VFXPriority priority) {
    const Vec3 position = target ? target->Position() : Vec3(0), forward = target ? target->Forward() : Vec3(0);
    return SpawnVfx(castExecuteFX, target, position + forward, forward, isOneShot, applyScale, speedMultiplier, priority);
}

void AssetReferenceUtility::KeepVfx(Object& instance, float particleScale) {
    HoldSlot(instance);
    SetUpParticles(instance, particleScale, 1);
}

void AssetReferenceUtility::ReleaseVfx(const Ref<Object>& instance) {
    if (instance)
        ServiceLocator::Get<TemplatePoolManager>()->Release(instance);
}
