/*
 * Checks the geometry of areas and offsets with plain numbers, and then the questions that
 * AbilityUtils answers about ability records. The shape tests need no scene. AbilityRecordRules
 * adds records of its own to the PracticeGround, some of which refer to each other in rings, so
 * that searches through payloads, projectiles and chained abilities must come to an end. The last
 * test puts a unit and a pillar into the scene for facing and sight.
 */
#include "combat/abilities/AbilityUtils.h"
#include "combat/abilities/CasterUtils.h"
#include "combat/movement/GroundPositionFocus.h"
#include "engine/base/Ground.h"
#include "engine/base/MemberName.h"
#include "engine/scene/Pattern.h"
#include "model/abilities/AbilityUtility.h"
#include "model/abilities/BuffData.h"
#include "tests/combat/abilities/PracticeGround.h"

// The forward {3, 1, 0} is neither flat nor of length 1, yet the rectangle covers x from 1 to 6
// and z from 0 to 2. Height doesn't count, as the point at y 4 shows. The radius rounds the
// corners: (6.3, -0.3) is 0.42 from the corner (6, 0) and touches with 0.5, while (6.4, -0.4) is
// 0.57 away and doesn't.
TEST(AbilityShapes, ARectangleHoldsWhatItsEdgesTouch) {
    // From (1, 1) along x: 2 wide, 5 long.
    const std::tuple<Vec3, float, bool> cases[] = {
        {{3, 0, 1.9f}, 0, true},    {{3, 4, 1}, 0, true},           {{0.9f, 0, 1}, 0, false},
        {{6.1f, 0, 1}, 0, false},   {{3, 0, 2.3f}, 0.5f, true},     {{3, 0, 2.6f}, 0.5f, false},
        {{0.6f, 0, 1}, 0.5f, true}, {{6.3f, 0, -0.3f}, 0.5f, true}, {{6.4f, 0, -0.4f}, 0.5f, false}};
    for (const auto& [at, radius, inside] : cases)
        EXPECT_EQ(AbilityUtils::InRotatedRect(at, {1, 0, 1}, {3, 1, 0}, 2, 5, radius), inside) << at.x << " " << at.z;
}

// 90 degrees are 45 to each side. At distance 4, a radius of 0.5 reaches over the edge from 46
// degrees, where the gap is 4 * sin(1°) = 0.07, but not from 53, where it is 0.56. With an inner
// distance of 2, a unit at 1.4 ends at 1.9 and is out, and one at 1.6 ends at 2.1 and is in.
// Behind the origin, only a circle that covers the origin itself counts.
TEST(AbilityShapes, AConeHoldsWhatItsEdgesTouch) {
    const struct {
        float Distance, Degrees, Radius, Inner;
        bool Inside;
    } cases[] = {{4, 44, 0, 0, true},        {4, 46, 0, 0, false},       {4, -46, 0.5f, 0, true},   {4, 53, 0.5f, 0, false},
                 {5.4f, 0, 0.5f, 0, true},   {5.6f, 0, 0.5f, 0, false},  {1.4f, 0, 0.5f, 2, false}, {1.6f, 0, 0.5f, 2, true},
                 {0.4f, 180, 0.5f, 0, true}, {0.6f, 180, 0.5f, 0, false}};
    const Vec3 origin(2, 0, -1), forward(1, 0, 0);
    for (const auto& one : cases) {
        const Vec3 at = origin + TurnedAboutUp(forward, one.Degrees) * one.Distance;
        EXPECT_EQ(AbilityUtils::InCone(at, 90, origin, forward, 5, one.Radius, one.Inner), one.Inside) << &one - cases;
    }
    // A full circle has no side edges, so what is behind is inside too, and the difference in
    // height changes nothing.
    EXPECT_TRUE(AbilityUtils::InCone({-3, 0, 0}, 360, {0, 1, 0}, forward, 5, 0.5f, 0)) << "right behind one that flies";
}

TEST(AbilityShapes, AnOffsetGoesByItsTypeAndTurnsWithTheForward) {
    using enum PositionOffsetType;
    const std::tuple<PositionOffsetType, Vec3, Vec3, Vec3> cases[] = {
        {Additive, {2, 9, 0}, {0, 0, 0}, {3.5f, 0, 0}},
        {Additive, {2, 0, 0}, {0, 0, 1}, {2, 0, 0}},
        {Additive, {2, 0, 1}, {1, 0, 0}, {1, 0, -2}},
        {Additive, {2, 0, 1}, {0, 0, -1}, {-2, 0, -1}},
        {Multiplicative, {2, 0, -1}, {0, 0, 1}, {3, 0, -1.5f}},
        {AdditiveIncludeRaidus, {0, 0, -1}, {0, 0, 1}, {1.5f, 0, -2.5f}},
        {MultiplicativeIncludeSourceRadius, {0, 0, 2}, {0, 0, 1}, {0, 0, 4}}};
    // The target's radius is 1.5 and the source's, passed below, 0.5. Additive without a forward
    // lengthens the offset by the radius, 2 + 1.5 = 3.5, and drops the height; with a forward it
    // only turns. Multiplicative scales by the radius, 2 * 1.5 = 3, or by both radii, 2 * (1.5 +
    // 0.5) = 4. AdditiveIncludeRaidus moves each axis outward by its sign, and 0 counts as
    // positive: 0 becomes 1.5 and -1 becomes -2.5.
    const GroundPositionFocus target({10, 0, 10}, 1.5f);
    for (const auto& [type, offset, forward, expected] : cases)
        EXPECT_TRUE(IsNear(AbilityUtils::ApplyOffset(target, type, offset, forward, 0, 0.5f) - target.Position(), expected));
    EXPECT_THROW(AbilityUtils::ApplyOffset(target, PositionOffsetType(9), {}, {}, 0, 0), NotImplemented);

    // Repeats the draws with the same seed, so the order matters: first the angle in whole
    // degrees, then the distance between 1 and 3 in hundredths.
    Random draws(7);
    const float angle = float(draws.Next(0, 360)), distance = 1 + 2 * float(draws.Next(0, 100)) / 100;
    EXPECT_TRUE(
        IsNear(AbilityUtils::GetRandomOffset({5, 1, 5}, {-3, 1, 2}, 7), Vec3(5, 1, 5) + TurnedAboutUp({distance, 0, 0}, -angle)));
}

TEST(AbilityShapes, AConeAttackIsMadeFromWhereItsLongestPayloadReaches) {
    AbilityPayload first, longer;
    for (AbilityPayload* payload : {&first, &longer}) {
        payload->_additionalTargeting = true;
        payload->_abilityTargeting = std::make_unique<AbilityTargeting>();
        payload->_abilityTargeting->_targetType = TargetingType::GroundPosFromSelf;
        payload->_abilityTargeting->_abilityRange = payload == &first ? 2 : 3;
    }
    first._abilityTargeting->_offset = {0, 0, 1};
    // Holds the payloads by reference, so the angle set further down counts in the last call.
    auto origin = [&](float targetX, bool forMovement) {
        return AbilityUtils::GetOriginPositionForConeAttack({0, 0, 0}, {&first, &longer}, {targetX, 0, 0}, 2, forMovement);
    };
    EXPECT_TRUE(IsNear(origin(10, true), {4, 0, 0}));
    EXPECT_TRUE(IsNear(origin(10, false), {5, 0, 0}));
    // For a target at 5 the caster needn't leave its place.
    EXPECT_TRUE(IsNear(origin(5, true), {0, 0, 0}));
    // Only the payload with the smaller range changes, yet the answer moves from 4 to 9, so its
    // angle matters too.
    first._abilityTargeting->_forwardAngleOffset = 30;
    EXPECT_TRUE(IsNear(origin(10, true), {9, 0, 0}));
}

// Two rings run through these records: the projectiles "there" and "back" launch each other, and
// the abilities "ring" and "ring-back" chain into each other. The resurrection sits in the tick
// payloads of "back", two projectiles deep.
struct AbilityRecordRules : PracticeGround {
    AbilityRecordRules()
        : PracticeGround(R"(
    {"AbilityData": "early-heal", "_abilityPrecastPayloads": [{"_abilityEffect": {"_effectValue": 1}}]},
    {"AbilityData": "best", "_abilityEndPayloads": [{"_abilityEffect": {"_calculationType": "BestDamage", "_effectValue": -1}}]},
    {"AbilityData": "ring", "_abilityStartPayloads": [{"_abilityEffect": {"_effectType": "Projectile", "_projectiles": ["there"]}}],
      "_abilityEndPayloads": [{"_abilityEffect": {"_effectType": "UseAbility", "_chainAbility": "ring-back"}}]},
    {"ProjectileData": "there", "_payloads": [{"_abilityEffect": {"_effectType": "Projectile", "_projectiles": ["back"]}}]},
    {"ProjectileData": "back", "_payloads": [{"_abilityEffect": {"_effectType": "Projectile", "_projectiles": ["there"]}}],
      "_tickPayloads": [{"_abilityEffect": {"_effectType": "Resurrect"}}]},
    {"AbilityData": "ring-back", "_abilityStartPayloads": [
      {"_abilityEffect": {"_effectType": "Buff", "_buffs": ["slowed", "slowed"]}},
      {"_abilityEffect": {"_effectType": "Summon", "_spawnUnitList": [{"_unit": "hexer"}]}},
      {"_abilityEffect": {"_effectType": "Hazard", "_hazards": ["spilled-stew"]}},
      {"_abilityEffect": {"_effectType": "UseAbility", "_chainAbility": "ring"}}]})") {}

    // The id must name a loaded record, as the result is dereferenced at once.
    const AbilityData& The(std::string_view id) { return *Get<AbilityData>(id); }
};

TEST_F(AbilityRecordRules, TellWhatAnAbilityDoes) {
    EXPECT_TRUE(AbilityUtils::Heals(The("marsh-tonic")));
    // Its value of 1 stands in a precast payload, which doesn't make the ability a heal.
    EXPECT_FALSE(AbilityUtils::Heals(The("early-heal")));
    EXPECT_TRUE(AbilityUtils::Cleanses(The("evensong")));
    for (auto id : {"kindle", "cinder", "hallowed-ground"}) {  // by a buff, a projectile, a hazard
        EXPECT_TRUE(AbilityUtils::IsMagicalDamage(The(id), false)) << id;
        EXPECT_FALSE(AbilityUtils::IsPhysicalDamage(The(id), true)) << id;
    }
    // BestDamage is put down as physical here, not as magical.
    EXPECT_TRUE(AbilityUtils::IsPhysicalDamage(The("best"), true));
    EXPECT_FALSE(AbilityUtils::IsMagicalDamage(The("best"), false));
    EXPECT_TRUE(AbilityUtils::SummonsAdds(The("levy")) && AbilityUtils::TargetsSelf(The("levy")));
    EXPECT_TRUE(AbilityUtils::IsAoE(The("volley")));
    EXPECT_FALSE(AbilityUtils::IsAoE(The("hallowed-ground")));

    // Counts the areas instead of comparing their radii. The aim type decides along with the
    // payloads: "bonfire" has two areas or none.
    auto areas = [&](std::string_view id, ActiveAbilityAimType aim) {
        return AbilityUtils::GetAbilityEffectRadius(1, aim, AbilityUtils::AllPayloads(The(id)), &The(id)).size();
    };
    EXPECT_EQ(areas("bonfire", ActiveAbilityAimType::UnitTargetAoe), 2u);
    EXPECT_EQ(areas("bonfire", ActiveAbilityAimType::UnitTarget), 0u);
    EXPECT_EQ(areas("hallowed-ground", ActiveAbilityAimType::GroundTarget), 1u);
    EXPECT_EQ(areas("ring", ActiveAbilityAimType::GroundTarget), 1u) << "the hazard of the ability that it chains into";
}

TEST_F(AbilityRecordRules, AreNotFollowedRoundARing) {
    EXPECT_TRUE(AbilityUtils::Resurrects(The("ring")));
    // A "no" is the harder answer: it comes only after everything within reach was searched, so
    // this call would never return if a ring were followed round.
    EXPECT_FALSE(AbilityUtils::Heals(The("ring")));
    EXPECT_TRUE(AbilityUtils::DoesChainIntoAbility(The("ring"), "ring-back"));

    std::vector<const BuffData*> buffs;
    AbilityUtility::ExtractBuffs(The("ring"), buffs);
    std::vector<std::string> ids;
    for (const BuffData* buff : buffs)
        ids.push_back(buff->_guid);
    // Records are visited once, but a buff listed twice in one of them stays twice. The last two
    // aren't named in the records above and are reached through the summoned unit and the hazard.
    EXPECT_EQ(ids, (std::vector<std::string>{"slowed", "slowed", "hexed", "poisoned"}));

    Unit* caster = Post({0, 0, 0});
    Cast(caster, "ring");
    EXPECT_FALSE(caster->CastingState()->AnyRenderingTells());
}

TEST_F(PracticeGround, AnOffsetFromAUnitGoesByItsFacingAndSightByTheGround) {
    Unit* post = Post({1, 0, 0});
    const Vec3 ahead = AbilityUtils::ApplyOffset(*post, PositionOffsetType::Additive, {0, 0, 3}, {0, 0, 1}, 0, 0);
    // The offset goes along x, where the unit faces, though the forward passed in points along z.
    // An offset of 3 moves the point by √3, about 1.73.
    EXPECT_TRUE(IsNear(ahead, {1 + std::sqrt(3.f), 0, 0}));
    // The distance is flat and runs to the unit's edge: 0.2 less the radius of 0.5 gives -0.3,
    // negative within the unit, and the height of 5 is left out.
    EXPECT_FLOAT_EQ(AbilityUtils::DistanceToTarget(*post, {1.2f, 5, 0}), -0.3f);

    EXPECT_TRUE(AbilityUtils::HaveLineOfSight(Vec3(-6, 0, 0), *post));
    // The pillar stands between x = -6 and x = 1, and sight is asked again after a step of the
    // scene.
    Templates::Instantiate("Pillar", nullptr)->SetPosition({-2, 0, 0});
    Step();
    EXPECT_FALSE(AbilityUtils::HaveLineOfSight(Vec3(-6, 0, 0), *post));
}
