/*
 * Checks how a position chosen to flee danger keeps up with new casts, and when a place counts as
 * lying in a tell. Casts are only announced through the units' events, and tells are added to a
 * manager by hand, so no ability has to run.
 */
#include "combat/movement/GroundPositionFocus.h"
#include "combat/abilities/Ability.h"
#include "combat/movement/BattleRedZoneManager.h"
#include "model/abilities/AbilityData.h"
#include "tests/combat/movement/MovementTest.h"

using DangerTest = MovementTest;

TEST_F(DangerTest, AZoneLivesOnInTheSameEnemysNextCastOfTheSameAbility) {
    Unit *enemy = Foe({3, 0, 0}), *other = Foe({3, 0, 2}), *threatened = Friend({0, 0, 0});
    const auto cast = [&](Unit* caster, std::string_view ability) {
        auto command = std::make_shared<AbilityCommand>(caster->FindOrCreateAbilityByData(Get<AbilityData>(ability)));
        caster->OnAbilityCastStarted.Invoke(caster, command);
        return command;
    };
    const auto focus = GroundPositionFocus::At(Vec3(0), 2);
    focus->DangerZones = {{cast(enemy, "hex"), enemy}, {cast(other, "spite"), other}};
    // No zone has affected units yet, so there is nobody to lead out of danger.
    EXPECT_FALSE(focus->IsMovingOutOfDangerZones());
    focus->DangerZones[0].AffectedUnits = {threatened};
    focus->SubscribeToDangerZoneUpdates();

    // Only this cast matches a zone in both caster and ability, so its command replaces the old
    // one. The next two match in one of them alone, and the last comes after the focus has stopped
    // listening.
    const auto again = cast(enemy, "hex");
    cast(other, "hex");
    cast(enemy, "spite");
    focus->UnSubscribe();
    cast(enemy, "hex");
    EXPECT_EQ(focus->DangerZones[0].Command, again);
    // The affected units stay with the zone when its command is replaced.
    EXPECT_TRUE(focus->IsMovingOutOfDanger(*threatened));
    EXPECT_FALSE(focus->IsMovingOutOfDanger(*other));
}

TEST_F(DangerTest, WarningsAreIgnoredOnlyBesideARealTell) {
    // Declared before the manager, so the payloads that the tells point to outlive it.
    AbilityPayload payloads[2];
    BattleRedZoneManager zones;
    const auto add = [&](AbilityPayload& payload, TellType kind, Vec3 at) {
        payload._abilityTargeting = std::make_unique<AbilityTargeting>();
        AbilityTargeting& circle = *payload._abilityTargeting;
        circle._targetType = TargetingType::GroundPosFromSelf;
        circle._shape = TargetingShape::Cone;
        circle._coneAngle = 360;
        circle._abilityRange = 1;
        circle._tellRenderType = kind;
        // The place is copied into the function, which may be called after add has returned.
        auto tell = std::make_shared<RedZonePayload>(
            RedZonePayload{.OverrideScale = 2, .Caster = Foe(at), .Payload = &payload, .GetTargetPositionsAction = [=] {
                               return std::vector{at};
                           }});
        zones.AddTell(tell);
        return tell;
    };
    add(payloads[0], TellType::Warning, {0, 0, 0});
    // A range of 1 at scale 2, plus the unit's own 0.4, reaches 2.4: 2.3 lies inside and 2.5
    // outside.
    EXPECT_TRUE(zones.InZone({2.3f, 0, 0}, 0.4f, true));
    EXPECT_FALSE(zones.InZone({2.5f, 0, 0}, 0.4f, true));
    const auto real = add(payloads[1], TellType::Default, {-6, 0, 0});
    // The real tell is far away at x = -6, yet its mere presence makes the warning at 0 be ignored
    // when the last argument asks for that.
    EXPECT_FALSE(zones.InZone({0, 0, 0}, 0.4f, true));
    EXPECT_TRUE(zones.InZone({0, 0, 0}, 0.4f, false));
    zones.RemoveTell(real);
    EXPECT_FALSE(zones.InZone({-6, 0, 0}, 0.4f, false));
}
