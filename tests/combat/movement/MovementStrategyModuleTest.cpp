/*
 * Asks a unit's movement module where it would stand or go: in range of a target, clear of
 * hazards, within the tether of its squad, in a formation or apart from a neighbour. Units are put
 * in place by hand and the module's answer is read as a point or as a list of commands, which are
 * not carried out here. The small records of the fixture give round ranges, so that the expected
 * points can be worked out from them and the bonewalker's radius of 0.4.
 */
#include "combat/abilities/Ability.h"
#include "combat/abilities/CastingState.h"
#include "combat/abilities/Hazard.h"
#include "combat/ai/Squad.h"
#include "combat/movement/GroundPositionFocus.h"
#include "engine/navigation/NavMesh.h"
#include "engine/physics/Collider.h"
#include "model/abilities/AbilityData.h"
#include "model/abilities/HazardData.h"
#include "model/units/AIStrategyData.h"
#include "tests/combat/movement/MovementTest.h"

struct MovementStrategyModuleTest : MovementTest {
    MovementStrategyModuleTest()
        : MovementTest(R"([
          {"AbilityData": "poke", "_aimTargetCount": 1, "_aimTargetRange": 2},
          {"AbilityData": "pot-shot", "_aimTargetCount": 1, "_aimTargetRange": 3, "_backUpToMaxRange": true},
          {"AbilityData": "pounce", "_aimTargetCount": 1, "_aimTargetRange": 2, "_dashToTarget": true, "_maxDashDistance": 5},
          {"HazardData": "puddle", "_radius": 0.5, "_duration": 9, "_hazardFilter": "Enemy"},
          {"TacticsData": "square", "_positionsGrid": [[1, 2, 3], [4, 5, 6], [7, 8, 9]]},
          {"AIStrategyData": "in-rank", "_tacticForSquadMovement": "square", "_maxDistanceFromSquadLeader": 2},
          {"AIStrategyData": "leashed", "_maxDistanceFromSquadLeader": 2},
          {"AIStrategyData": "loosely-leashed", "_maxDistanceFromSquadLeader": 2, "_allowAttackingOutsideOfTetherRaidus": true}])") {
    }

    // Each call makes a new Ability, so two commands share nothing but the record.
    AbilityCommand Use(std::string_view ability, Unit* target) const {
        return AbilityCommand(std::make_shared<Ability>(Get<AbilityData>(ability), true, 1, true), {target});
    }
    // The first place is the leader's, and the others are his followers. Profiles are set before
    // the squad is formed.
    std::vector<Unit*> Band(std::string_view profile, const std::vector<Vec3>& places) {
        std::vector<Unit*> band;
        for (Vec3 place : places)
            band.emplace_back(Friend(place))->AIStrategyData = Get<AIStrategyData>(profile);
        Squad::Create(band);
        return band;
    }
    // A missing place stays an empty optional, so that a test can tell it from a point at the
    // origin.
    std::optional<Vec3> PlaceFor(const Unit* unit, std::string_view ability, Unit* target) const {
        const auto place = ModuleOf(unit).TryGetNearestRangePosition(Use(ability, target));
        return place ? std::optional(place->Position) : std::nullopt;
    }
    // The source is an enemy, so the filter makes the puddle a danger to the player's units and
    // not to the foes.
    std::shared_ptr<Hazard> Puddle(Vec3 at) {
        auto puddle = std::make_shared<Hazard>();
        puddle->Initialize({.Source = Foe({6, 0, 2})}, Get<HazardData>("puddle"), at, nullptr);
        return puddle;
    }
};

TEST_F(MovementStrategyModuleTest, ItStaysInRangeAndElseTakesTheNearestFreePointOfTheRing) {
    Unit *target = Foe({0, 0, 0}), *near = Friend({0, 0, 2.3f}), *far = Friend({-6, 0, 0});
    // At 2.3 it is within the range of 2 plus the target's radius of 0.4. An empty list means that
    // no move is needed, whereas an empty optional means that the target can't be reached.
    EXPECT_EQ(ModuleOf(near).BuildMovementCommandsForAbility(Use("poke", target)).value().size(), 0u);
    EXPECT_TRUE(IsAt(PlaceFor(far, "poke", target), {-2.2f, 0, 0}));  // 0.4 + 2 * 0.9
    Friend({-2.2f, 0, 0.1f});
    Step();
    const Vec3 beside = PlaceFor(far, "poke", target).value();
    // The next point of the ring lies 22.5 degrees on, still 2.2 from the target. Either side will
    // do, so z is compared without its sign.
    EXPECT_TRUE(IsAt(Vec3(beside.x, beside.y, std::abs(beside.z)), {-2.033f, 0, 0.842f}));
}

TEST_F(MovementStrategyModuleTest, ThePlayersUnitsKeepOutOfRedZonesUnlessTheyStandInOne) {
    Unit *target = Foe({0, 0, 0}), *unit = Friend({-6, 0, 0});
    const auto puddle = Puddle({-2.2f, 0, 0});
    EXPECT_FALSE(puddle->InRange(PlaceFor(unit, "poke", target).value(), 0.4f));
    // Now the unit itself stands in a puddle, and the nearest place is given again although the
    // first puddle covers it. The optimal position below still keeps out.
    const auto underfoot = Puddle({-6.2f, 0, 0});
    EXPECT_TRUE(IsAt(PlaceFor(unit, "poke", target), {-2.2f, 0, 0}));
    EXPECT_FALSE(puddle->InRange(ModuleOf(unit).TryGetOptimalPosition(*target, 2).value().Position, 0.4f));
    EXPECT_TRUE(IsAt(ModuleOf(unit).TryGetEscapePoint(*underfoot), {-5.2f, 0, 0}));  // 0.5 + 0.4 + 0.1 from its middle
    EXPECT_TRUE(ModuleOf(target).GetAllRedZones()->empty());
}

TEST_F(MovementStrategyModuleTest, ItLeavesAConeByItsSideOrItsFarEndWhicheverIsNearer) {
    Unit *troll = Foe({0, 0, 0}), *near = Friend({1.2f, 0, 0}), *far = Friend({3.3f, 0, 0});
    troll->SetForward({1, 0, 0});
    Preload(Get<AbilityData>("timber"));
    Step();
    troll->CastingState()->EnterCastingState(std::make_shared<AbilityCommand>(Use("timber", near)));  // 100 degrees, 3.5 m
    // The tell has to be showing before it can be fetched, for at(0) throws on an empty list.
    ASSERT_TRUE(RunUntil([&] { return ModuleOf(near).InRedzone(near->Position(), false); }, 1));
    const CastingState& cast = *troll->CastingState();
    const AbilityPayload& tell = *cast.CurrentlyRenderingTells().at(0);
    const Vec3 aside = ModuleOf(near).TryGetEscapePoint(tell, cast, 1).value();
    // The near one keeps its distance of 1.2 and goes round the troll past the half angle of 50
    // degrees: that edge is about 1 away, the far end 2.8. For the one at 3.3 the far end is
    // nearer, and 3.5 + 0.4 + 0.1 puts it at 4.
    EXPECT_NEAR(glm::length(aside), 1.2f, 0.01f);
    EXPECT_GT(AngleBetween(aside, {1, 0, 0}), 50);
    EXPECT_TRUE(IsAt(ModuleOf(far).TryGetEscapePoint(tell, cast, 1), {4, 0, 0}));
}

TEST_F(MovementStrategyModuleTest, ItHopsBackToItsFullRangeAndRunsUpToALongDash) {
    Unit *target = Foe({4, 0, 0}), *unit = Friend({3, 0, 0});
    const UnitCommands hop = ModuleOf(unit).BuildMovementCommandsForAbility(Use("pot-shot", target)).value();
    ASSERT_EQ(hop.size(), 1u);
    // The full range is 0.4 + 3 * 0.9 = 3.1 from the target, and 4 - 3.1 = 0.9. The cast to a
    // reference throws if the command is of another kind.
    EXPECT_TRUE(IsAt(dynamic_cast<DashCommand&>(*hop[0]).TargetDestination, {0.9f, 0, 0}));

    unit->Owner().SetPosition({-6.2f, 0, 0});
    // The dash has to end 0.4 + 2 * 0.9 = 2.2 before the target, at 1.8, and covers 5 at most, so
    // it starts at -3.2. The unit walks the 3 from -6.2 to there first.
    const UnitCommands pounce = ModuleOf(unit).BuildMovementCommandsForAbility(Use("pounce", target)).value();
    ASSERT_EQ(pounce.size(), 2u);
    EXPECT_TRUE(IsAt(dynamic_cast<MoveCommand&>(*pounce[0]).TargetDestination, {-3.2f, 0, 0}));
    EXPECT_TRUE(IsAt(dynamic_cast<DashCommand&>(*pounce[1]).TargetDestination, {1.8f, 0, 0}));
    EXPECT_EQ(dynamic_cast<DashCommand&>(*pounce[1]).DashRange, 5);
}

TEST_F(MovementStrategyModuleTest, NobodyWalksAtWhatIsWalledOffOrLeavesAPlaceThatHeHolds) {
    Unit *target = Foe({4, 0, 0}), *unit = Friend({-4, 0, 0});
    NavMeshObstacle* wall = Wall({0, 0, 0}, {0.5f, 12});
    EXPECT_FALSE(ModuleOf(unit).BuildMovementCommandsForAbility(Use("poke", target)));
    // With the wall switched off the same question has an answer, so it was the wall that
    // prevented it.
    wall->SetActive(false);
    EXPECT_TRUE(ModuleOf(unit).BuildMovementCommandsForAbility(Use("poke", target)));
    // The unit is ordered to the point where it already stands, and from then on it is offered no
    // place near the target, nearly 6 away.
    unit->Squad()->OrderUnitsToMoveToPoint({-4, 0, 0}, 1, true);
    EXPECT_FALSE(PlaceFor(unit, "poke", target));
}

TEST_F(MovementStrategyModuleTest, AFollowerLeavesItsTetherOnlyIfItsProfileAllowsIt) {
    Unit* target = Foe({5, 0, 0});
    const std::vector<Unit*> band = Band("leashed", {{-3, 0, 0}, {-4, 0, 1}});
    // The place at 2.8 is 5.8 from the leader at -3, far beyond the tether of 2. The leader
    // himself is not held by it.
    EXPECT_FALSE(PlaceFor(band[1], "poke", target));
    EXPECT_TRUE(IsAt(PlaceFor(band[0], "poke", target), {2.8f, 0, 0}));
    band[1]->AIStrategyData = Get<AIStrategyData>("loosely-leashed");
    EXPECT_TRUE(IsAt(PlaceFor(band[1], "poke", target), {2.8f, 0, 0}));

    // The unit is now 3 from its leader. The point at 5 leads farther away from him, while the one
    // at -6 is on his side and no farther from him than the unit is already.
    band[1]->Owner().SetPosition({0, 0, 0});
    EXPECT_TRUE(ModuleOf(band[1]).IsOutOfRangeOfSquad({5, 0, 0}));
    EXPECT_FALSE(ModuleOf(band[1]).IsOutOfRangeOfSquad({-6, 0, 0}));
}

TEST_F(MovementStrategyModuleTest, AnOrderSpreadsASquadOverARingOrAlongANarrowBox) {
    const std::vector<Unit*> band = Band("leashed", {{-6, 0, -1}, {-6, 0, 0}, {-6, 0, 1}, {-6, 0, 2}});
    Object* ledge = Object::Create("ledge");
    auto* box = ledge->Add<BoxCollider>();
    box->_size = {1, 1, 4};
    // Index 0 takes the middle and the others stand 2 from it, a quarter turn apart. The box is 1
    // wide and 4 long, so {-2, 0, 0} falls outside it and that unit gets a point along the length
    // instead.
    const Vec3 onRing[] = {{0, 0, 0}, {0, 0, 2}, {-2, 0, 0}, {0, 0, -2}}, inBox[] = {{0, 0, 0}, {0, 0, 2}, {0, 0, 1}, {0, 0, -2}};
    for (int i = 0; i < 4; i++) {
        const MovementStrategyModule& module = ModuleOf(band[size_t(i)]);
        EXPECT_TRUE(IsAt(module.TryBuildMoveCommandForFocusPosition(Vec3(0), i, nullptr, 2, {})->TargetDestination, onRing[i]));
        EXPECT_TRUE(IsAt(module.TryBuildMoveCommandForFocusPosition(Vec3(0), i, box, 2, {})->TargetDestination, inBox[i]));
    }
}

TEST_F(MovementStrategyModuleTest, AFormationTurnsWithItsLeaderButKnowsNoLeft) {
    const std::vector<Unit*> band = Band("in-rank", {{1, 0, 1}, {-4, 0, 1}});
    const MovementStrategyModule& first = ModuleOf(band[0]);
    // Cells are 0.8 apart, two radii. Facing z, this unit belongs ahead and to the side of
    // negative x; when the leader faces x, a quarter turn brings the same cell to {0.8, 0, 0.8}.
    EXPECT_TRUE(IsAt(first.TryGetSquadHomePosition(Vec3(0), {0, 0, 1}), {-0.8f, 0, 0.8f}));
    EXPECT_TRUE(IsAt(first.TryGetSquadHomePosition(Vec3(0), {1, 0, 0}), {0.8f, 0, 0.8f}));
    EXPECT_TRUE(IsAt(first.TryGetSquadHomePosition(Vec3(0), {-1, 0, 0}), {0.8f, 0, 0.8f}));
    // Without arguments the leader has no home to return to, while his follower's is 0.8 beside
    // him.
    EXPECT_FALSE(first.TryGetSquadHomePosition());
    EXPECT_TRUE(IsAt(ModuleOf(band[1]).TryGetSquadHomePosition(), {0.2f, 0, 1}));
}

TEST_F(MovementStrategyModuleTest, TheOptimalRangeIsItsLastTenthAndAnyForATank) {
    Unit *target = Foe({0, 0, 0}), *unit = Friend({-1.4f, 0, 0});
    Step();
    const auto back = ModuleOf(unit).TryBuiildOptimalMoveCommand(*target, 3).value();
    // At 1.4 the unit is in range but too close, and 0.4 + 3 * 0.9 = 3.1 is where the last tenth
    // begins.
    EXPECT_TRUE(IsAt(back->TargetDestination, {-3.1f, 0, 0}));
    EXPECT_TRUE(back->MovingToMoreOptimalRange);
    unit->IsMainTank = true;
    // The optional holds a null command here: the question was answered, and no move is needed. An
    // empty optional would make value() throw.
    EXPECT_FALSE(ModuleOf(unit).TryBuiildOptimalMoveCommand(*target, 3).value());
    unit->IsMainTank = false;
    unit->Owner().SetPosition({-3.07f, 0, 0});
    EXPECT_FALSE(ModuleOf(unit).TryBuiildOptimalMoveCommand(*target, 3).value()) << "less than a tick's step";
}

TEST_F(MovementStrategyModuleTest, ItStepsOutOfANeighbourButNotOutOfThePlaceThatWasOrdered) {
    Unit *unit = Friend({0, 0, 0}), *other = Friend({3, 0, 0});
    EXPECT_FALSE(ModuleOf(unit).TryBuildAvoidanceMoveCommand());
    other->Owner().SetPosition({0.5f, 0, 0});
    const auto step = ModuleOf(unit).TryBuildAvoidanceMoveCommand().value();
    // The two overlap, as 0.5 is less than 0.8, and the unit steps directly away from the other.
    EXPECT_TRUE(IsAt(step->TargetDestination, {-0.8f, 0, 0}));
    EXPECT_EQ(step->AvoidingUnits.size(), 1u);
    unit->Squad()->OrderUnitsToMoveToPoint({0, 0, 0}, 0.7f, true);
    // The ordered place has a radius of 0.7, so the unit's middle may go 0.7 - 0.4 = 0.3 from its
    // centre, and the step of 0.8 is cut to that.
    EXPECT_TRUE(IsAt(ModuleOf(unit).TryGetAvoidancePosition(2), {-0.3f, 0, 0}));
}
