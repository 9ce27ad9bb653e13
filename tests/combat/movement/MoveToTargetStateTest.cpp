/*
 * Checks how a unit walks to a destination: its speed, its way round walls, hazards and other
 * units, its turning, and how a walk ends. Send builds a command and hands it to the unit's own
 * state, the test then runs the battle on, and the outcome is read from the unit's position, the
 * flags on the command and the shared Focus. Flags set on the returned command come after the
 * state was entered, so a test that needs one for the path has to ask for a recalculation.
 */
#include "combat/movement/MoveToTargetState.h"
#include "combat/abilities/Hazard.h"
#include "combat/movement/GroundPositionFocus.h"
#include "combat/movement/NavMeshUtility.h"
#include "model/abilities/HazardData.h"
#include "tests/combat/movement/MovementTest.h"

struct MoveToTargetStateTest : MovementTest {
    MoveToTargetStateTest()
        : MovementTest(R"([{"HazardData": "pool", "_radius": 1.2, "_duration": 30, "_hazardFilter": "Enemy"}])") {}

    // One focus serves all the walks of a test, so its arrivals and its cancel flag carry over
    // from one walk to the next.
    std::shared_ptr<GroundPositionFocus> Focus = GroundPositionFocus::At(Vec3(0));

    std::shared_ptr<MoveCommand> Send(Unit* unit, Vec3 to, bool checkOccupied = true) const {
        auto move = std::make_shared<MoveCommand>();
        move->TargetDestination = to;
        move->CheckDestinationOccupiedOnUpdate = checkOccupied;
        move->InformOnComplete = Focus;
        unit->StateMachine->GetState<MoveToTargetState>()->EnterMoveState(move);
        return move;
    }
    // True once the unit has left the moving state within the limit of 15, whether it arrived or
    // was canceled.
    bool Finish(const Unit* unit, float step = STEP) {
        return RunUntil([&] { return !unit->StateMachine->Current<MoveToTargetState>(); }, 15, step);
    }
};

TEST_F(MoveToTargetStateTest, ItWalksAtItsSpeedAndThePlayersFasterWhileNoEnemyLives) {
    Unit* walker = Friend({-6, 0, 0});
    const float speed = float(walker->MoveSpeed()) / 100;
    Step();
    Send(walker, {6, 0, 0})->CanBeInterrupted = false;
    // The enemy comes after the first order, and that walk keeps the factor 1.25 it began with.
    // The second order is sent while he lives and adds 1 times the speed, which makes 2.25.
    Foe({-6, 0, 2});
    Run(1);
    EXPECT_TRUE(IsAt(walker->Position(), {-6 + speed * 1.25f, 0, 0})) << "for the whole of that walk";
    Send(walker, {6, 0, 0})->CanBeInterrupted = false;
    Run(1);
    EXPECT_TRUE(IsAt(walker->Position(), {-6 + speed * 2.25f, 0, 0}));
    EXPECT_EQ(walker->GroundPosition, walker->Position());
}

TEST_F(MoveToTargetStateTest, ItGoesRoundAWallInStepsOfAnyLengthAndReportsItsArrival) {
    Wall({0, 0, 0}, {1, 4});
    Unit* walker = Foe({-3, 0, 0});
    float side = 1;
    // Each walk starts where the last one ended, from -3 to 3 and back. A tick of a whole second
    // must still follow the corners of the path.
    for (float step : {1 / 60.f, 1 / 5.f, 1.f}) {
        const auto move = Send(walker, {3 * side, 0, 0.5f});
        EXPECT_TRUE(RunUntil(
            [&] {
                // Asked along with the end condition, so a shortcut through the wall fails even if
                // the walk ends well.
                EXPECT_TRUE(NavMesh::SamplePosition(walker->Position(), 0.01f));
                return move->IsComplete;
            },
            15, step));
        EXPECT_FALSE(move->IsCanceled);
        EXPECT_TRUE(IsAt(walker->Position(), {3 * side, 0, 0.5f}, 0.04f));
        side = -side;
    }
    // The same unit arrived three times and is counted once.
    EXPECT_EQ(Focus->UnitsReachedDestination.size(), 1u);
}

TEST_F(MoveToTargetStateTest, ItGoesRoundAHazardOnTheShorterSideThatIsOpenUnlessItIsOrderedThrough) {
    auto pool = std::make_shared<Hazard>();
    // The pool reaches from z -1.5 to 0.9, so the straight way along z 0 crosses it and the way
    // round by positive z is the shorter one.
    pool->Initialize({.Source = Foe({6, 0, 3})}, Get<HazardData>("pool"), {0, 0, -0.3f}, nullptr);
    Unit* walker = Passive(Hero("brannoc", {-5, 0, 0}));
    NavMeshObstacle* wall = nullptr;
    const struct {
        bool IsOrdered, IsWalled;
        float Side;
    } cases[] = {{false, false, 1}, {false, true, -1}, {true, false, 0}};
    for (const auto& one : cases) {
        if (one.IsWalled)
            wall = Wall({0, 0, 3}, {0.6f, 3.6f});
        else if (wall)
            wall->Owner().SetActive(false);
        walker->Owner().SetPosition({-5, 0, 0});
        const auto move = Send(walker, {5, 0, 0});
        move->CanBeInterrupted = false;
        move->FromPlayerSquadOrder = one.IsOrdered;
        // The path was already sought in Send, before the order flag was set, so it has to be
        // sought again.
        walker->StateMachine->GetState<MoveToTargetState>()->RecalculatePathNextFrame();
        bool wasInIt = false;
        float aside = 0;
        RunUntil([&] {
            wasInIt = wasInIt || pool->InRange(*walker);
            // Keeps the sign of the widest deviation, because the sign tells the side.
            if (std::abs(walker->Position().z) > std::abs(aside))
                aside = walker->Position().z;
            return move->IsComplete;
        });
        EXPECT_TRUE(IsAt(walker->Position(), {5, 0, 0}, 0.04f));
        EXPECT_EQ(wasInIt, one.IsOrdered);
        EXPECT_EQ(aside > 1 ? 1 : aside < -1 ? -1 : 0, one.Side) << aside;
    }
}

TEST_F(MoveToTargetStateTest, AWalkThatCannotEndWellIsCanceled) {
    // The ray aims at a point beyond the ground, so it stops where the mesh ends.
    const float edge = NavMesh::Raycast({0, 0, 0}, {0, 0, -9}).Position.z;
    const struct {
        float From, To, Ends;
        bool FailsToPath;
    } cases[] = {{0, edge - 0.5f, edge, false},  // it goes as far as there is ground
                 {0, edge - 1.5f, 0, true},
                 {edge - 1, 0, edge, true},  // off the mesh by more than its radius: put back, no more
                 {edge - 30, 0, edge - 30, true}};
    Unit* walker = Foe({0, 0, 0});
    for (const auto& one : cases) {
        walker->Owner().SetPosition({0, 0, one.From});
        // A case that fails to path leaves the shared focus canceled, which would spoil the next
        // one.
        Focus->IsCanceled = false;
        const auto move = Send(walker, {0, 0, one.To});
        // Asked before any tick has run, so the failure must show as soon as the state is entered.
        EXPECT_EQ(walker->IsStuck(), one.FailsToPath);
        ASSERT_TRUE(Finish(walker));
        EXPECT_TRUE(move->IsCanceled);
        EXPECT_EQ(move->FailedToPath, one.FailsToPath);
        // The focus is canceled when there is no path, but not by the first case, which walks to
        // the edge and is canceled there.
        EXPECT_EQ(Focus->IsCanceled, one.FailsToPath);
        EXPECT_TRUE(IsAt(walker->Position(), {0, 0, one.Ends}, 0.05f));
    }
    EXPECT_TRUE(Focus->UnitsReachedDestination.empty());
}

TEST_F(MoveToTargetStateTest, OfTwoWhoWantOnePlaceOneGivesUp) {
    Unit *first = Foe({-3, 0, 0}), *second = Foe({3, 0, 0});
    // Declarators are evaluated in order, so early is sent before late. The places are 0.2 apart
    // while two bonewalkers need 0.8, and of the two commands just late checks for that.
    const auto early = Send(first, {0, 0, 0}, false), late = Send(second, {0, 0, 0.2f});
    Step();
    EXPECT_FALSE(early->IsComplete);
    EXPECT_TRUE(late->IsCanceled);
    EXPECT_FALSE(late->FailedToPath);
}

TEST_F(MoveToTargetStateTest, ItStepsRoundItsOwnSideButNotRoundTheOther) {
    for (bool ownSide : {true, false}) {
        // The units of the first round are still there in the second, so each round gets its own
        // lane.
        const float lane = ownSide ? 2 : -2;
        // It stands 0.1 towards positive z, which makes negative z the shorter way round, and that
        // is the side on which swerve is measured.
        Passive(Spawn("bonewalker", {0, 0, lane + 0.1f}, 1, ownSide));
        Unit* walker = Friend({-3, 0, lane});
        const auto move = Send(walker, {3, 0, lane});
        move->CanBeInterrupted = false;
        float swerve = 0;
        RunUntil([&] { return swerve = std::max(swerve, lane - walker->Position().z), move->IsComplete; });
        EXPECT_TRUE(IsAt(walker->Position(), {3, 0, lane}, 0.04f));
        EXPECT_EQ(swerve > 0.4f, ownSide) << swerve;
    }
}

TEST_F(MoveToTargetStateTest, AWallThatAppearsIsWalkedRoundOrEndsTheWalk) {
    // The ground is 7.5 wide in z, so a wall of 3 leaves a way round and one of 12 leaves none.
    // The short wall stays up in the second round, where the long one covers it.
    for (float length : {3.f, 12.f}) {
        Unit* walker = Foe({-4, 0, 0});
        const auto move = Send(walker, {4, 0, length / 6}, false);
        Run(0.2f);
        Wall({0, 0, 0}, {0.5f, length});
        walker->StateMachine->GetState<MoveToTargetState>()->RecalculatePathNextFrame();
        ASSERT_TRUE(Finish(walker));
        EXPECT_EQ(move->FailedToPath, length > 10);
        EXPECT_EQ(walker->Position().x > 3.9f, length < 10);
    }
}

TEST_F(MoveToTargetStateTest, ItTurnsByFiveDegreesATickOrAboutAtOnce) {
    Unit* walker = Foe({0, 0, 0});
    // A heading 30 degrees off is approached by 5 in the tick, to either side, while one 150
    // degrees off is taken whole.
    for (auto [heading, afterOneTick] : {std::pair(30.f, 5.f), {-30.f, -5.f}, {150.f, 150.f}}) {
        walker->SetForward({0, 0, 1});
        Send(walker, walker->Position() + TurnedAboutUp({0, 0, 2}, heading));
        Step();
        EXPECT_TRUE(IsAt(walker->Forward(), TurnedAboutUp({0, 0, 1}, afterOneTick)));
    }
}

TEST_F(MoveToTargetStateTest, TwoOnOneSpotStepApartSomeWay) {
    Unit* one = Foe({0, 0, 0});
    // On one spot there is no direction from one to the other, so the length of the step is
    // checked and its direction left open. At 0.81 the two radii of 0.4 no longer touch.
    Foe({3, 0, 0})->Owner().SetPosition({0, 0, 0});
    EXPECT_NEAR(glm::length(NavMeshUtility::GetAvoidanceVector(*one, *Units, {0, 0, 0}).value()), 0.4f, 1e-4);
    EXPECT_FALSE(NavMeshUtility::GetAvoidanceVector(*one, *Units, {0.81f, 0, 0}));
}
