/*
 * Launches projectiles through an ability's start payload and checks their path, their target and
 * what they deliver. At speed 8 a stone covers one unit per tick of 0.125 s, so the four units
 * between caster and foe take four ticks. Throw returns the newest projectile; tests edit the
 * Stone and Launch records before throwing and then compare positions or hit points lost.
 */
#include "combat/abilities/Projectile.h"
#include "combat/abilities/ProjectileManager.h"
#include "combat/movement/GroundPositionFocus.h"
#include "engine/scene/Object.h"
#include "model/abilities/ProjectileData.h"
#include "model/battle/RandomManager.h"
#include "services/ServiceLocator.h"
#include "tests/combat/abilities/PracticeGround.h"

struct ProjectileTest : PracticeGround {
    // A stone does 100 on arrival and 1 per tick on its way, so the last digits of a loss count
    // the ticks. The "flat" projectile launches another of itself on arrival, at the nearest enemy
    // within 2 that was not its previous target.
    ProjectileTest()
        : PracticeGround(R"(
    {"AbilityData": "throw", "_abilityStartPayloads": [{"_abilityEffect": {"_effectType": "Projectile", "_projectiles": ["stone"]}}]},
    {"ProjectileData": "stone", "_speed": 8, "_aimAtGround": true, "_payloads": [{"_abilityEffect": HURT(100)}],
      "_tickPayloads": [{"_abilityEffect": HURT(1)}]},
    {"AbilityData": "skim", "_abilityStartPayloads": [{"_abilityEffect": {"_effectType": "Projectile", "_projectiles": ["flat"]}}]},
    {"ProjectileData": "flat", "_speed": 8, "_aimAtGround": true, "_payloads": [{"_abilityEffect": HURT(100)},
      {"_abilityEffect": {"_effectType": "Projectile", "_projectiles": ["flat"]}, "_additionalTargeting": true,
        "_abilityTargeting": {"_targetType": "NearestTargetsInFilter", "_targetCount": 1, "_abilityRange": 2, "_targetRequirements":
          [{"_type": "MatchesAfiiliation", "_targetAffiliation": "Enemy"}, {"_type": "NotPreviousTarget"}]}}]})") {}

    Unit *Caster = Post({-2, 0, 0}, true), *Foe = Post({2, 0, 0});
    ProjectileData& Stone = *Get<ProjectileData>("stone");
    EffectData& Launch = *Get<AbilityData>("throw")->_abilityStartPayloads[0]._abilityEffect;
    // A reference to the manager's own list, so it shows launches and removals as they happen.
    const ProjectileManager::Projectiles& Flying = ServiceLocator::Get<ProjectileManager>()->ActiveProjectiles();

    std::shared_ptr<Projectile> Throw(const TargetRef& target) {
        EXPECT_TRUE(Deliver(Caster, "throw", target));
        return Flying.back();
    }
};

TEST_F(ProjectileTest, DeliversWhereItArrivesAndEndsAFrameLater) {
    auto stone = Throw(Foe);
    Ticks(3);
    EXPECT_TRUE(IsNear(stone->Position(), {1, 0, 0}));
    EXPECT_EQ(Lost(Foe), 0);
    Ticks(1);
    EXPECT_EQ(Lost(Foe), 100);
    EXPECT_FALSE(stone->IsDestroyed());
    Ticks(1);
    EXPECT_TRUE(stone->IsDestroyed() && Flying.empty());

    Throw(Foe);
    // Clearing drops the stone without delivering it: the loss stays at 100 although there was
    // time to arrive.
    ServiceLocator::Get<ProjectileManager>()->Clear();
    Ticks(5);
    EXPECT_EQ(Lost(Foe), 100);
}

TEST_F(ProjectileTest, FollowsItsTargetOnlyIfItTracksItAndItIsThere) {
    auto tracking = Throw(Foe);
    // Changed after the first throw; that stone keeps tracking, so each one goes by the setting it
    // was launched with.
    Stone._trackTarget = false;
    auto fixed = Throw(Foe);
    Move(Foe, {3, 0, 1});
    Ticks(1);
    EXPECT_TRUE(IsNear(tracking->CurrentDestination(), {3, 0, 1}, 0.06f));
    EXPECT_TRUE(IsNear(fixed->CurrentDestination(), {2, 0, 0}, 0.06f));

    // Taken while Foe still exists, to have a target that is gone by the time of the last throw.
    const TargetRef gone = Foe;
    Foe->Destroy();
    Caster->Destroy();
    Ticks(5);
    // With its target and caster gone, the stone flies on to the last place it knew.
    EXPECT_TRUE(IsNear(tracking->Position(), {3, 0, 1}, 0.06f));
    Caster = Post({-2, 0, 0}, true);
    auto stillborn = Throw(gone);
    Ticks(1);
    EXPECT_TRUE(stillborn->IsDestroyed());
}

TEST_F(ProjectileTest, AimsAsItsRecordSays) {
    // The offset counts in radii of the target and along the way it looks: 2 x 0.5 = 1 further
    // along x, from 2 to 3.
    Stone._targetPositionOffset = {0, 0, 2};
    Stone._offsetType = PositionOffsetType::Multiplicative;
    EXPECT_TRUE(IsNear(Throw(Foe)->CurrentDestination(), {3, 0, 0})) << "two radii before it";
    Stone._targetPositionOffset = {};
    Stone._aimForCenterOfMass = true;
    EXPECT_EQ(Throw(Foe)->CurrentDestination(), Foe->CenterOfMass());
    // Overrides the height of the centre of mass, which is still switched on, with that of the
    // caster.
    Launch._projectileTargetType = ProjectileTargetType::PreserveSourceY;
    EXPECT_EQ(Throw(Foe)->CurrentDestination().y, 0);

    // The height of 3 is dropped, since the aim is at the ground.
    EXPECT_TRUE(IsNear(Throw(GroundPositionFocus::At({1, 3, 1}))->CurrentDestination(), {1, 0, 1}));
    EXPECT_NEAR(Throw(GroundPositionFocus::At({40, 0, 0}))->CurrentDestination().x, 8, 0.6f) << "where the ground ends";
    Launch._projectileSpawnLocator = "cast";
    EXPECT_GT(Throw(Foe)->Position().y, 0.1f);
}

TEST_F(ProjectileTest, BendsWhatIsSeenOfItsPath) {
    Stone._usePositionalCurves = true;
    Stone._xPositionalCurve = Stone._yPositionalCurve = Curve::Linear(0, 0, 1, 1);
    Stone._xMultiplier = 2;
    Stone._yMultiplier = 4;
    Stone._speedCurve = Curve::Linear(0, 1, 1, 5);
    auto stone = Throw(Foe);
    Ticks(2);  // the second step is made at a quarter of the way: twice as fast
    // The steps are 1 and 2 units, so x is -2 + 3 = 1. Both offsets come from a curve value of
    // 0.25: 0.25 x 4 = 1 upwards and 0.25 x 2 = 0.5 to the side.
    EXPECT_TRUE(IsNear(stone->Position(), {1, 1, 0.5f}));
}

TEST_F(ProjectileTest, TicksOnItsWay) {
    // Tick type, rate, whether it ticks on spawning, and the ticks expected. A rate of 0 ticks in
    // each of the four frames of flight. A rate of one frame gives one at the spawn and two on the
    // way. Four units hold one stretch of 2.5. With no tick type the one at the spawn remains.
    const std::tuple<ProjectileTickType, float, bool, int> cases[] = {{ProjectileTickType::OverTime, 0, false, 4},
                                                                      {ProjectileTickType::OverTime, TICK, true, 3},
                                                                      {ProjectileTickType::OverDistance, 2.5f, false, 1},
                                                                      {ProjectileTickType::None, 0, true, 1}};
    for (const auto& [type, rate, onSpawn, ticks] : cases) {
        std::tie(Stone._tickType, Stone._tickRate, Stone._tickOnSpawn) = std::tuple(type, rate, onSpawn);
        const int before = Lost(Foe);
        Throw(Foe);
        Ticks(6);
        EXPECT_EQ(Lost(Foe) - before, 100 + ticks);
    }
}

TEST_F(ProjectileTest, IsTheCasterOfWhatItDelivers) {
    // The first three enemies stand 2 apart, just within reach of each other. The last is 2 from
    // the caster but about 4.5 from Foe, so it would be hit only if the search started at the
    // caster.
    Unit *second = Post({4, 0, 0}), *third = Post({6, 0, 0}), *tooFar = Post({-2, 0, 2});
    Deliver(Caster, "skim", Foe);
    Ticks(16);
    EXPECT_EQ((std::vector{Lost(Foe), Lost(second), Lost(third), Lost(tooFar)}), (std::vector{100, 100, 100, 0}));
}

TEST_F(ProjectileTest, ListsLaunchAllOrOneAndTurnRoundForTheSource) {
    auto draws = [] { return ServiceLocator::Get<RandomManager>()->GetUsageCount(RandomType::Combat); };
    // The empty entry in the middle is skipped: two stones fly, not three.
    Launch._projectiles.list = {&Stone, {}, &Stone};
    Launch._targetType = EffectTargetType::Source;
    int before = draws();
    Throw(Foe);
    ASSERT_EQ(Flying.size(), 2u);
    EXPECT_EQ(draws() - before, 2) << "a seed each";
    // Aimed at the source, the first stone starts from the foe and the second from the caster.
    EXPECT_EQ(Flying[0]->Position(), Foe->Position());
    EXPECT_EQ(Flying[1]->Position(), Caster->Position());

    Launch._projectiles.list = {&Stone, &Stone};
    // Picks one of the two entries, so the count rises from 2 to 3.
    Launch._projectiles.ListBehavior = ListBehaviour::RandomSelect;
    Throw(Foe);
    EXPECT_EQ(Flying.size(), 3u);
    Launch._projectiles.list.clear();
    before = draws();
    // An empty list launches nothing and draws no random number, yet the effect still counts as
    // applied, as Throw expects. The stone Throw returns here is an older one.
    Throw(Foe);
    EXPECT_EQ(draws(), before);
}
