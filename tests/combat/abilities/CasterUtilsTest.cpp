/*
 * Checks which units and places CasterUtils picks for a payload, and where an area starts and
 * points. Targeting prepares the shared Payload, Build turns it into effects, and Hit reduces
 * these to their targets in order. The first test lets the payload search for itself, the second
 * starts from what was aimed at, and the third asks for origin and forward directly, through a
 * DummyCaster that stands apart from its source.
 */
#include "combat/abilities/CasterUtils.h"
#include "combat/movement/GroundPositionFocus.h"
#include "combat/units/DummyCaster.h"
#include "engine/base/MemberName.h"
#include "tests/combat/abilities/PracticeGround.h"

using enum TargetingType;

struct CasterUtilsTest : PracticeGround {
    Unit* Caster = Post({-2, 0, 0}, true);
    // Results come in this order of posting unless a type sorts them. From the caster the centres
    // are 3.5, 1.5, 2.5 and about 4.03 away.
    Unit *Far = Post({1.5f, 0, 0}), *Near = Post({-0.5f, 0, 0}), *Behind = Post({-4.5f, 0, 0}), *Aside = Post({1.5f, 0, 2});
    AbilityPayload Payload;

    // Replaces both effect and targeting, so a reference from an earlier call is dead after the
    // next one. The filter lets only enemies through.
    AbilityTargeting& Targeting(TargetingType type, TargetingShape shape = TargetingShape::Point, float range = 10) {
        Payload._abilityEffect = std::make_unique<EffectData>();
        Payload._additionalTargeting = true;
        AbilityTargeting& targeting = *(Payload._abilityTargeting = std::make_unique<AbilityTargeting>());
        targeting._targetType = type;
        targeting._shape = shape;
        targeting._abilityRange = range;
        TargetingFilter& foes = targeting._targetRequirements.emplace_back();
        foes._type = TargetFilter::MatchesAfiiliation;
        foes._targetAffiliation = TargetAffiliation::Enemy;
        return targeting;
    }
    EffectList Build(const std::vector<Vec3>& positions, const std::vector<TargetRef>& aimed = {}) {
        return CasterUtils::BuildEffects(Caster, 5, aimed, positions, Payload, {}, {});
    }
    std::vector<Unit*> Hit(const std::vector<Vec3>& positions = {{3, 0, 0}}, const std::vector<TargetRef>& aimed = {}) {
        std::vector<Unit*> units;
        for (const auto& effect : Build(positions, aimed))
            units.push_back(effect->Context.Target.Get());
        return units;
    }
};

TEST_F(CasterUtilsTest, GathersByTypeAndShape) {
    Targeting(Self, TargetingShape::Point, 0);
    EXPECT_EQ(Hit(), std::vector{Caster}) << "whatever its filters say";
    Targeting(AllTargetsInFilter, TargetingShape::Point, 3);
    // Far's centre is 3.5 away but its edge 3, just within range; the edge of Aside is at 3.53.
    EXPECT_EQ(Hit(), (std::vector{Far, Near, Behind})) << "to their edges";
    Targeting(NearestTargetsInFilter)._targetCount = 2;
    EXPECT_EQ(Hit(), (std::vector{Near, Behind}));
    Targeting(RandomTargetsInFilter)._targetCount = 3;
    EXPECT_EQ(Hit().size(), 3u);

    Targeting(GroundPosFromSelf, TargetingShape::Rectangle)._width = 2;
    // Half the width is 1, and Aside, 2 off the axis, comes no nearer to it than 1.5.
    EXPECT_EQ(Hit(), (std::vector{Far, Near}));
    Payload._abilityTargeting->_forwardAngleOffset = 180;
    EXPECT_EQ(Hit(), std::vector{Behind});
    // The start distance of 2.5 leaves out Near, whose far edge is at 2.
    Targeting(GroundPosFromSelf, TargetingShape::Cone)._abilityStartDistance = 2.5f;
    EXPECT_EQ(Hit({{3, 0, 0}, {3, 0, 1}}), (std::vector{Far, Aside, Far, Aside})) << "once for each position";
    Payload._abilityTargeting->_enforceMaxTargetCount = true;
    Payload._abilityTargeting->_targetCount = 1;
    EXPECT_EQ(Hit().size(), 1u);

    Targeting(Unset);
    EXPECT_THROW(Hit(), NotImplemented);
}

TEST_F(CasterUtilsTest, WorksOnTheAimedUnitsOrElseOnTheGround) {
    const TargetRef ground = GroundPositionFocus::At({4, 0, 1});
    // Additional targeting is still off here, so the aimed units are used as they are. The ground
    // and the null yield no target, and a unit aimed at twice is hit twice.
    Payload._abilityEffect = std::make_unique<EffectData>();
    EXPECT_EQ(Hit({}, {Near, ground, nullptr, Near}), (std::vector{Near, Near}));
    EXPECT_EQ(Build({{4, 0, 1}}, {ground, Near}).at(0)->Context.TargetPosition, Vec3(4, 0, 1));
    Payload._abilityEffect->_effectType = EffectType::EventParameter;
    // One effect without a target, however many units were aimed at.
    EXPECT_EQ(Hit({{0, 0, 0}}, {Near, Far}), std::vector<Unit*>{nullptr});

    Targeting(GroundPosFromTarget)._offsetType = PositionOffsetType::Multiplicative;
    // 2 times the radius of 0.5 moves the place by 1, from 1.5 to 0.5, towards the caster.
    Payload._abilityTargeting->_offset = {0, 0, 2};
    EXPECT_TRUE(IsNear(*Build({Far->Position()}, {Far}).at(0)->Context.TargetPosition, {0.5f, 0, 0})) << "two radii nearer";

    Payload._abilityEffect = nullptr;
    EXPECT_TRUE(Hit().empty());
    EXPECT_TRUE(TookError("null effect data"));
}

TEST_F(CasterUtilsTest, FindsTheOriginAndForwardOfAnArea) {
    DummyCaster caster;
    caster.SetPosition({0, 0, 1});
    caster.SetForward({-1, 0, 0});
    caster.SetSource(Caster);
    // The aim from (0, 0, 1) to (5, 0, 1) runs along x, and the 90 degrees turn it to -z; they
    // turn the forward but not the offset. From self, the offset follows the aim: 2 along x and 1
    // along -z lead to (2, 3, 0). From the target it points back to the caster and loses its
    // height: (3, 0, 2). World space takes the offset itself. Self starts at the source, (-2, 0,
    // 0), not at the dummy.
    const std::tuple<TargetingType, Vec3, Vec3> cases[] = {
        {GroundPosFromSelf, {2, 3, 0}, {0, 0, -1}},  {GroundPosFromTarget, {3, 0, 2}, {0, 0, -1}},
        {GroundPosWorldSpace, {1, 3, 2}, {1, 0, 0}}, {GroundPosFromMapLocator, {4.6f, 3, 2.3f}, {1, 0, 0}},
        {AllTargetsInFilter, {1, 3, 3}, {0, 0, -1}}, {Self, {-1, 3, 2}, {0, 0, -1}}};
    for (const auto& [type, origin, forward] : cases) {
        AbilityTargeting& targeting = Targeting(type);
        targeting._offset = {1, 3, 2};
        targeting._forwardAngleOffset = 90;
        targeting._mapLocatorTag = "enemy";
        EXPECT_TRUE(IsNear(CasterUtils::GetOriginPosition(caster, targeting, {5, 0, 1}, 0, 0), origin)) << MemberName(type);
        EXPECT_TRUE(IsNear(CasterUtils::GetForwardVector(caster, targeting, {5, 0, 1}), forward)) << MemberName(type);
    }
    // Aiming at one's own place gives no direction, so the caster's forward is used.
    EXPECT_EQ(CasterUtils::GetForwardVector(caster, Targeting(Self), caster.Position()), caster.Forward());

    AbilityTargeting& lost = Targeting(GroundPosFromMapLocator);
    lost._mapLocatorTag = "nowhere";
    EXPECT_EQ(CasterUtils::GetOriginPosition(caster, lost, {}, 0, 0), Vec3(0));
    EXPECT_TRUE(TookError("map locator nowhere not found"));

    AbilityTargeting& scattered = Targeting(GroundPosFromSelf);
    scattered._offsetType = PositionOffsetType::RandomRange;
    // With all three parts equal, the random distance can only be 40, whatever the angle.
    scattered._offset = Vec3(40);
    EXPECT_NEAR(glm::distance(CasterUtils::GetOriginPosition(caster, scattered, {5, 0, 1}, 3, 0), caster.Position()), 40, 0.01f);
    // The same scatter must now end less than 10 from the world's centre.
    scattered._restrictToPlayableArea = true;
    EXPECT_LT(glm::length(CasterUtils::GetOriginPosition(caster, scattered, {5, 0, 1}, 3, 0)), 10);
}
