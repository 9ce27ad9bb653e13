/*
 * Moves units by dashes and pushes and checks where they end, whom they strike and which effects
 * they leave behind. Dash enters the state directly, while Push goes through an effect as an
 * ability's would. Tests change the Charge and Shove records first and then start the movement.
 * Time runs in chosen steps, so that positions and ticks can be worked out beforehand.
 */
#include "combat/movement/DashState.h"
#include "assets/TemplatePoolManager.h"
#include "combat/clock/BattleTime.h"
#include "combat/effects/Effect.h"
#include "combat/movement/GroundPositionFocus.h"
#include "combat/movement/PushpullState.h"
#include "model/abilities/DashAnimationData.h"
#include "model/abilities/PushpullAnimationData.h"
#include "model/battle/RandomManager.h"
#include "services/ServiceLocator.h"
#include "tests/combat/movement/MovementTest.h"

struct DashStateTest : MovementTest {
    DashStateTest()
        : MovementTest(R"([
          {"DashAnimationData": "charge", "_dashTime": 0.5, "_dashAnimation": [[0, 0], [1, 1]], "_tickRate": 2.5,
           "_endPayloads": [{"_additionalTargeting": true,
             "_abilityTargeting": {"_targetType": "GroundPosFromSelf", "_shape": "Cone", "_coneAngle": 360, "_abilityRange": 1,
               "_targetRequirements": [{"_type": "MatchesAfiiliation", "_targetAffiliation": "Enemy"}]},
             "_abilityEffect": {"_calculationType": "FixedAmount", "_critType": "Never", "_effectValue": -1}}]},
          {"PushpullAnimationData": "shove", "_distance": 3, "_speed": 10, "_moveCurve": [[0, 1]], "_endTimeDelaySeconds": 0.5}])") {
    }

    // These are set after the base class has read the records above, so the lookups find them.
    // Being references, they let a test change the very record that the next dash or push goes by.
    DashAnimationData& Charge = *Get<DashAnimationData>("charge");
    PushpullAnimationData& Shove = *Get<PushpullAnimationData>("shove");

    void Dash(Unit* unit, Vec3 to) const {
        auto dash = std::make_shared<DashCommand>();
        dash->TargetDestination = to;
        dash->AnimationData = &Charge;
        unit->StateMachine->GetState<DashState>()->EnterDashState(dash);
    }
    // Passes on whether the effect counted, which does not say that the target moved.
    bool Push(Unit* source, Unit* target) const {
        EffectData data;
        data._effectType = EffectType::PushPull;
        data._pushPullAnimationData = &Shove;
        return EffectFactory::CreateEffect({.Source = source, .Caster = source, .Target = target}, data)->Apply();
    }
    // Also true at once if no push ever began, so a caller who needs one has to check that
    // separately.
    bool Settle(const Unit* unit) {
        return RunUntil([&] { return !unit->StateMachine->Current<PushpullState>(); }, 10);
    }
};

// The curve is a straight line, so 8 units in 0.5 seconds make 2 for each step of 0.125. The
// payload reaches 1 around the end, where only the second foe stands. A blow to the one passed on
// the way would add 100 to the count.
TEST_F(DashStateTest, ADashFollowsItsCurveDrawsOnceAndStrikesWhereItEnds) {
    Unit *unit = Friend({-4, 0, 0}), *passed = Foe({0, 0, 0.5f}), *struck = Foe({4, 0, 0.5f});
    int blows = 0;
    passed->OnRecieveHpStatEffect.AddListener([&](const StatEffect&, float) { blows += 100; });
    struck->OnRecieveHpStatEffect.AddListener([&](const StatEffect&, float) { blows++; });
    const auto* random = ServiceLocator::Get<RandomManager>();
    const int draws = random->GetUsageCount(RandomType::Combat);
    Dash(unit, {4, 0, 0});
    EXPECT_EQ(random->GetUsageCount(RandomType::Combat), draws + 1);
    for (float x : {-2, 0, 2, 4}) {
        EXPECT_TRUE(unit->StateMachine->Current<DashState>());
        Step(0.125f);
        EXPECT_TRUE(IsAt(unit->Position(), {x, 0, 0}));
    }
    EXPECT_FALSE(unit->StateMachine->Current<DashState>());
    EXPECT_EQ(blows, 1);
}

TEST_F(DashStateTest, TicksComeByDistanceOrByTime) {
    // Moving the payloads leaves none for the end of the dash, so every blow counted here is a
    // tick.
    Charge._tickPayloads = std::move(Charge._endPayloads);
    Unit* unit = Friend({-4, 0, 0});
    std::vector<int> struck;
    // The place is captured by value, as the loop's variable is gone when the blows fall.
    for (int x : {-4, -2, 0, 2, 4})
        Foe({x, 0, 0.5f})->OnRecieveHpStatEffect.AddListener([&, x](const StatEffect&, float) { struck.push_back(x); });
    Charge._tickType = ProjectileTickType::OverDistance;
    Dash(unit, {4, 0, 0});
    Run(0.5f, 0.125f);
    // Steps of 2 units first pass the 2.5 at x = 0. Counting then begins anew, so x = 2 is too
    // near for another, and the step that ends the dash brings none.
    EXPECT_EQ(std::exchange(struck, {}), std::vector{0});

    Charge._tickType = ProjectileTickType::OverTime;
    Charge._tickRate = 0.1f;
    Charge._tickOnSpawn = true;
    Dash(unit, {-4, 0, 0});
    Run(0.5f, 0.125f);
    // The first tick falls at the start, at x = 4. Each step of 0.125 then outlasts the rate of
    // 0.1 and brings one more, except the last, which ends the dash.
    EXPECT_EQ(struck, (std::vector{4, 2, 0, -2}));
}

TEST_F(DashStateTest, ItsEffectsGiveTheirPlacesBackAlsoWhenTheUnitGoesMidway) {
    Charge._dashUnitFx = {"world/effects/LeapDust"};
    Charge._trailUnitFx = {"world/effects/LeapTrail"};
    Preload(&Charge);
    auto* pools = ServiceLocator::Get<TemplatePoolManager>();
    if (!pools->IsIntialized())
        pools->InitializePoolParent();
    Unit* unit = Friend({-4, 0, 0});
    // The second round shows that the places given back can be taken again.
    for (float x : {4, -4}) {
        Dash(unit, {x, 0, 0});
        EXPECT_EQ(pools->NumFX(), 2);
        Run(1.3f);
        EXPECT_EQ(pools->NumFX(), 1) << "the trail lingers";
        Run(0.4f);
        EXPECT_EQ(pools->NumFX(), 0);
    }
    Dash(unit, {4, 0, 0});
    // The unit goes while its dash is still under way, so the effects have to be given back
    // without the dash reaching its end.
    unit->Destroy();
    Run(1.2f);
    EXPECT_EQ(pools->NumFX(), 0);
}

TEST_F(DashStateTest, AWallStopsOnlyADashThatNeedsSight) {
    Wall({0, 0, 0}, {1.1f, 12});
    Unit* unit = Friend({-4, 0, 0});
    // The first dash stops short of the wall, about 1 from its middle. The second sets out from
    // there and goes through.
    for (bool needsSight : {true, false}) {
        Charge._requireLineOfSight = needsSight;
        Dash(unit, {4, 0, 0});
        Run(0.6f);
        EXPECT_TRUE(IsAt(unit->Position(), {needsSight ? -1 : 4, 0, 0}, 0.16f));
    }
}

TEST_F(DashStateTest, APushEndsAtItsDistanceAWallOrTheSourceWhateverItsCurve) {
    Wall({5, 0, 0}, {1.1f, 12});
    Unit *source = Friend({-1, 0, 0}), *target = Foe({0, 0, 0});
    // The curve is a factor on the speed, not on the distance: a falling one still covers 3, and
    // one that begins at 0 never sets off. A negative distance pulls, and it ends 0.8 from the
    // source at -1, while a target already nearer than that stays where it is.
    const struct {
        float From, Distance;
        Curve Pace;
        float To;
    } cases[] = {{0, 3, Curve::Constant(1), 3},        {2, 3, Curve::Constant(1), 4},
                 {3, -5, Curve::Constant(1), -0.2f},   {-0.5f, -5, Curve::Constant(1), -0.5f},
                 {0, 3, Curve::Linear(0, 1, 1, 0), 3}, {0, 3, Curve::Linear(0, 0, 1, 1), 0}};
    for (const auto& one : cases) {
        target->Owner().SetPosition({one.From, 0, 0});
        Shove._distance = one.Distance;
        Shove._moveCurve = one.Pace;
        ASSERT_TRUE(Push(source, target));
        const float began = BattleTime::Now();
        ASSERT_TRUE(Settle(target));
        // Proves that the push state was really entered, because Settle alone would pass without
        // it. The delay of 0.5 seconds holds the target even when it has not moved.
        EXPECT_GE(BattleTime::Now() - began, 0.49f);
        EXPECT_TRUE(IsAt(target->Position(), {one.To, 0, 0}, one.To == 4 ? 0.16f : 0.005f));
    }
}

TEST_F(DashStateTest, WhoDashesIsNotPushedThoughTheEffectCounts) {
    Unit *source = Friend({-1, 0, 0}), *target = Foe({0, 0, 0});
    Dash(target, {0, 0, 2});
    EXPECT_TRUE(Push(source, target));
    Run(1);
    EXPECT_TRUE(IsAt(target->Position(), {0, 0, 2}));
}

TEST_F(DashStateTest, AnEffectSendsItsTargetToALocatorAnAimOrSomeWayOff) {
    Unit* unit = Friend({0, 0, 0});
    const auto aim = GroundPositionFocus::At({-3, 0, 2});
    EffectData data;
    data._dashAnimationData = &Charge;
    data._localOffset = {0, 0, -1};
    data._moveToPositionLocator = "enemy";
    const auto apply = [&](EffectType type) {
        data._effectType = type;
        return EffectFactory::CreateEffect({.Source = unit, .Caster = unit, .Target = unit, .AimingTargets = {aim}}, data)
            ->Apply();
    };
    // Each dash sets out from where the last one ended. The aim at z = 2 with an offset of -1
    // gives 1, and the local offset then takes off another 0.6 / 1.732, about 0.35.
    for (auto [type, place] :
         {std::pair(EffectType::MoveToMapLocator, Vec3(3.6f, 0, -0.7f)),
          {EffectType::MoveToAimingTarget, {-3, 0, 1}},
          {EffectType::MoveToLocalOffset, {-3, 0, 1 + (-1 + 0.4f) / std::sqrt(3.f)}}}) {  // by its radius and scale
        // The offset follows the unit's facing, which a dash may have changed.
        unit->SetForward({0, 0, 1});
        EXPECT_TRUE(apply(type));
        Run(0.7f);
        EXPECT_TRUE(IsAt(unit->Position(), place));
    }
    data._moveToPositionLocator = "nowhere";
    EXPECT_FALSE(apply(EffectType::MoveToMapLocator));
    EXPECT_TRUE(TookError("map locator nowhere not found"));
}
