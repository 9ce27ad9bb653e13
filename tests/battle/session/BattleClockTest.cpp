/*
 * Checks that a battle depends on its seed alone and not on how real time is cut into frames. The
 * same battle is played once without a client and then with the HUD at several rates and speeds,
 * and the complete logs are compared. Further tests measure how evenly a hero moves from frame to
 * frame, in slow motion too, and that an exception in one hero's turn does not stop the battle.
 */
#include "combat/clock/BattleTime.h"
#include "combat/movement/MoveToTargetState.h"
#include "combat/movement/UnitStateMachine.h"
#include "model/abilities/AbilityData.h"
#include "model/data/Records.h"
#include "model/units/ClassData.h"
#include "tests/battle/session/FightTest.h"

static std::string LogOf(const std::string& battle, int seed) {
    Fight fight;
    fight.Play(Fight::Parameters(fight.Get<BattleData>(battle), seed));
    return fight.LogText();
}

/// As the client plays it: with its HUD, in frames that are never of one length.
static std::string LogOfClient(const std::string& battle, int seed, float framesPerSecond, int speed) {
    Fight fight;
    Fight::Watch(1280, 720);
    ServiceLocator::Get<AccountManager>()->SetCombatSpeedSetting(speed);
    fight.Begin(Fight::Parameters(fight.Get<BattleData>(battle), seed));
    // Out of three frames one lasts 1.6 and two last 0.7 of the nominal length. That makes 3.0
    // together, so the average rate is still the one asked for.
    for (int frame = 0; !fight.IsOver(); frame++)
        fight.Step((frame % 3 ? 0.7f : 1.6f) / framesPerSecond);
    return fight.LogText();
}

/// FIGHT_SEEDS=1 plays every battle, at every rate and speed.
static std::vector<std::string> BattlesToPlay() {
    // Only the presence of the variable counts, so FIGHT_SEEDS=0 plays everything as well.
    if (!std::getenv("FIGHT_SEEDS"))
        return {"mother-mires-kitchen", "corpse-road", "hall-of-oaths"};
    Fight fight;
    std::vector<std::string> battles;
    for (const BattleData* battle : AllRecords<BattleData>())
        if (Fight::PlaysByItself(*battle))
            battles.push_back(battle->_guid);
    return battles;
}

TEST(BattleClockTest, OneSeedIsOneBattleAtEveryFrameRateAndSpeed) {
    // The short list takes each rate and each speed once; the long one takes all nine pairs.
    std::vector<std::pair<float, int>> ways{{20, 2}, {30, 0}, {60, 1}};
    if (std::getenv("FIGHT_SEEDS"))
        ways = {{20, 0}, {20, 1}, {20, 2}, {30, 0}, {30, 1}, {30, 2}, {60, 0}, {60, 1}, {60, 2}};
    for (const std::string& battle : BattlesToPlay()) {
        const std::string log = LogOf(battle, 1);
        // The logs are compared inside EXPECT_TRUE because EXPECT_EQ would print both of them in
        // full on a failure.
        for (auto [rate, speed] : ways)
            EXPECT_TRUE(LogOfClient(battle, 1, rate, speed) == log) << battle << " at " << rate << ", speed " << speed;
    }
}

TEST_F(FightTest, WhoWalksGlidesAtEveryFrameRateAndInSlowMotion) {
    Begin(ParamsOf("hall-of-oaths"));
    const Unit& hero = *Units->PlayerUnits()[0];
    // Runs a step as a side effect, so the loop that waits on it moves the battle along. The
    // target must be more than 2 away so that the hero does not arrive during the eight frames
    // measured next.
    auto isOnHisWay = [&] {
        const Vec3 before = hero.Position();
        Step();
        const auto* walk = hero.StateMachine->Current<MoveToTargetState>();
        return walk && hero.Position() != before && hero.DistanceToPosition(walk->TargetPosition()) > 2;
    };
    for (auto [frame, isSlow] : {std::pair(1.f / 60, false), {1.f / 45, false}, {1.f / 20, false}, {1.f / 30, true}}) {
        while (!isOnHisWay()) {}
        Encounters->SetSlowdownState(isSlow);
        float least = 1e9f, most = 0;
        for (int i = 0; i < 8; i++) {
            const Vec3 before = hero.Position();
            Step(frame);
            const float way = glm::distance(before, hero.Position());
            least = std::min(least, way);
            most = std::max(most, way);
        }
        // If movement showed only on whole battle steps, some short frames would bring no way at
        // all and least would drop towards 0.
        EXPECT_GT(least, 0.95f * most) << frame;
    }
    // Slow motion is still on from the last round, and it shortens the step to a fifth.
    EXPECT_NEAR(BattleTime::Delta(), BattleTime::STEP / 5, 1e-5);
}

TEST_F(FightTest, AFaultInOneHerosTurnLeavesTheOthersTheirs) {
    // The value 99 provokes the exception that the log is searched for below. It goes into the
    // records before the battle begins.
    for (const auto& ability : Get<UnitData>("brannoc")->_class->_abilities)
        ability->_aimTargetPriorityOverride = TargetPriorityOverride(99);
    EXPECT_NE(Play(ParamsOf("toll-bridge")).Result, BattleProgressState::NotCompleted);
    EXPECT_TRUE(TookError("Exception in"));
}
