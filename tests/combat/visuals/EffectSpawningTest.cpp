/*
 * Checks the effects that are spawned on a unit or on a place on the ground: their scale, position
 * and facing, the cases in which none appears, and the return of their places. Spawn passes the
 * fixture's one description, FX, to the utility, and each test changes its fields first. A pool
 * keeps count of the effects that are alive, so every way in which one can end has to lower that
 * count again.
 */
#include "combat/visuals/EffectSpawning.h"
#include "assets/AssetManager.h"
#include "assets/TemplatePoolManager.h"
#include "combat/abilities/HazardManager.h"
#include "combat/abilities/ProjectileManager.h"
#include "combat/movement/GroundPositionFocus.h"
#include "combat/movement/UnitStateMachine.h"
#include "engine/render/Particles.h"
#include "services/ServiceLocator.h"
#include "tests/combat/abilities/PracticeGround.h"

struct EffectSpawningTest : PracticeGround {
    EffectSpawningTest()
        : PracticeGround(R"(
    {"AbilityData": "show", "_castTime": 1, "_castFx": {"_onCastLoop": {"_fx": "world/effects/heroes/TonicMist"}},
      "_abilityStartPayloads": [{"_abilityEffect": {"_effectType": "Projectile", "_projectiles": ["lamp-spark"]}},
        {"_abilityEffect": {"_effectType": "Hazard", "_hazards": ["tonic-mist"]}}]})") {
        // Effects must be preloaded before they can be spawned. This ability brings in the mist
        // that FX names, and the projectile and hazard of the last test.
        Preload(Get<AbilityData>("show"));
        Pools.InitializePoolParent();
        FX._fx = {"world/effects/heroes/TonicMist"};
        // A scale other than 1 makes it show whether an effect inherits it.
        Target->Owner().SetLocalScale(Vec3(2));
    }

    // The source stands 5 behind the target and faces away from it, so that facing taken from the
    // source differs from the target's. The 3 is the scale for an effect that takes none from its
    // target.
    Object* Spawn(const ITargetable* on, bool isOneShot = false, float speed = 1, VFXPriority priority = VFXPriority::Default) {
        return AssetReferenceUtility::SpawnVfx(&FX, on, {1, 0.5f, -5}, {0, 0, -1}, isOneShot, 3, speed, priority);
    }

    TemplatePoolManager& Pools = *ServiceLocator::Get<TemplatePoolManager>();
    CastFXLocatorPair FX;
    Unit* Target = Post({1, 0, 0});
};

TEST_F(EffectSpawningTest, ScalesAsItsDescriptionSays) {
    const GroundPositionFocus ground({0, 0, 0}, 4);
    // The multiplier is 1.5. Unattached on the ground by radius gives 1.5 * 4 = 6, and without the
    // radius 1.5 * 3 = 4.5. Attached and inheriting, the effect just has the unit's own scale of
    // 2.
    const struct {
        bool Attached, Inherits, ByRadius, OnUnit;
        float Scale;  // in the world
    } cases[] = {{true, false, false, true, 1.5f}, {true, true, true, true, 0.75f},  {true, true, false, true, 2},
                 {true, true, false, false, 1.5f}, {false, false, true, true, 4.5f}, {false, true, true, true, 0.75f},
                 {false, true, false, true, 3},    {false, true, true, false, 6},    {false, true, false, false, 4.5f}};
    FX._multiplyScale = 1.5f;
    for (const auto& one : cases) {
        std::tie(FX._attachToCaster, FX._inheritScale, FX._radiusAsScale) = std::tuple(one.Attached, one.Inherits, one.ByRadius);
        // The cast gives both branches a common type, which the conditional operator needs.
        Object* effect = Spawn(one.OnUnit ? static_cast<const ITargetable*>(Target) : &ground);
        EXPECT_NEAR(glm::length(effect->World()[0]), one.Scale, 0.001f) << &one - cases;
        EXPECT_NEAR(effect->GetInChildren<Particles>()->SizeScale, one.Scale, 0.001f);
        // The ground has no object to hang on, so attaching works on a unit alone.
        EXPECT_EQ(effect->IsInside(Target->Owner()), one.Attached && one.OnUnit);
        AssetReferenceUtility::ReleaseVfx(effect);
    }
    FX._multiplyScale = 0;
    // A multiplier of 0 counts as 1 and leaves the 3 that Spawn passes, where a plain product
    // would make the effect vanish.
    EXPECT_EQ(Spawn(&ground)->Local().Scale, Vec3(3));
}

TEST_F(EffectSpawningTest, StandsAndTurnsAsItsDescriptionSays) {
    using enum FxPositionOffset;
    const struct {
        bool Attached;
        FxPositionOffset Offset;
        FXRotationType Rotation;
        // An attached offset grows with the target's scale of 2, so the head is at 1.2; unattached
        // it stays at 0.6.
        Vec3 Position, Forward;
    } cases[] = {{true, Head, FXRotationType::InheritTarget, {1, 1.2f, 0}, {0, 0, 1}},
                 {true, CenterOfMass, FXRotationType::InheritSource, Target->CenterOfMass(), {0, 0, -1}},
                 {false, Head, FXRotationType::InheritTarget, {1, 0.6f, 0}, {1, 0, 0}},
                 {false, None, FXRotationType::None, {1, 0, 0}, {0, 0, 1}},
                 {false, Hitbox, FXRotationType::InheritSource, Target->GetNearestPositionOnCollider({1, 0.5f, -5}), {0, 0, -1}}};
    for (const auto& one : cases) {
        std::tie(FX._attachToCaster, FX._positionOffset, FX._rotationType) = std::tuple(one.Attached, one.Offset, one.Rotation);
        Object* effect = Spawn(Target);
        EXPECT_TRUE(IsNear(effect->Position(), one.Position)) << &one - cases;
        EXPECT_TRUE(IsNear(effect->Forward(), one.Forward)) << &one - cases;
        AssetReferenceUtility::ReleaseVfx(effect);
    }
}

TEST_F(EffectSpawningTest, IsRefusedWithoutTakingAPlace) {
    EXPECT_FALSE(Spawn(Target, true, 0));
    EXPECT_FALSE(Spawn(nullptr));
    EXPECT_TRUE(TookError("null target when trying to spawn fx"));
    AssetReferenceUtility::Debug_DisableVFX = true;
    EXPECT_FALSE(Spawn(Target));
    // The switch is static and would silence the effects of later tests if it were left on.
    AssetReferenceUtility::Debug_DisableVFX = false;
    EXPECT_EQ(Pools.NumFX(), 0);
    // Takes places until the default priority gets no more. High priority still finds one after
    // that.
    while (Pools.IncrementFXCount(VFXPriority::Default)) {}
    EXPECT_FALSE(Spawn(Target));
    EXPECT_EQ(Spawn(Target, false, 2, VFXPriority::High)->GetInChildren<Particles>()->SimulationSpeed, 2);

    FX._fx = {"world/effects/heroes/Flask"};
    EXPECT_FALSE(Spawn(Target));
    // No default place is free at this point and the error still comes, so the asset is looked up
    // before a place is asked for.
    EXPECT_TRUE(TookError("Asset has not been preloaded: world/effects/heroes/Flask"));
}

TEST_F(EffectSpawningTest, GivesItsPlaceBackHoweverItEnds) {
    Object* once = Spawn(Target, true);
    Ticks(1);
    // A one-shot effect gives its place back when its particles have finished, without being
    // released by anyone.
    once->GetInChildren<Particles>()->Stop();
    EXPECT_TRUE(RunUntil([&] { return Pools.NumFX() == 0; }));
    EXPECT_EQ(Spawn(Target), once) << "from the pool";
    Spawn(Target, true);
    EXPECT_EQ(Pools.NumFX(), 2);
    // Two effects are alive here, and the end of their target frees both places.
    Target->Destroy();
    Ticks(1);
    EXPECT_EQ(Pools.NumFX(), 0);

    Unit *caster = Post({-3, 0, 0}, true), *foe = Post({4, 0, 0});
    Cast(caster, "show", {foe});
    Ticks(10);
    EXPECT_EQ(Pools.NumFX(), 3) << "the fading loop, the projectile and the hazard";
    // By now the loop has faded and the projectile and the hazard are over, and each has returned
    // its place.
    Ticks(60);
    EXPECT_EQ(Pools.NumFX(), 0);
}
