/*
 * Common ground for the movement tests: it starts a battle, puts passive units of either side and
 * walls into it, and compares points with a tolerance.
 */
#pragma once
#include "combat/ai/UnitStrategyDriver.h"
#include "combat/movement/MovementStrategyModule.h"
#include "combat/movement/UnitStateMachine.h"
#include "engine/base/Ground.h"
#include "engine/navigation/NavMeshObstacle.h"
#include "engine/scene/Object.h"
#include "tests/combat/BattleTest.h"

/// The fens, level from x -7 to 7 and z -3.5 to 4, with units that do only what they are told. A bonewalker's radius is 0.4.
struct MovementTest : BattleTest {
    // The battle begins in the constructor and not in SetUp, so it is already there when the
    // members of a derived fixture are made.
    explicit MovementTest(std::string_view moreRecords = "[]")
        : BattleTest(moreRecords) {
        Begin();
    }

    Unit* Foe(Vec3 at) { return Passive(Enemy("bonewalker", at)); }
    Unit* Friend(Vec3 at) { return Passive(Spawn("bonewalker", at, 1, true)); }
    static const MovementStrategyModule& ModuleOf(const Unit* unit) { return *unit->StrategyDriver->MovementModule; }
    // The obstacle is returned so that a test can switch the wall off again.
    static NavMeshObstacle* Wall(Vec3 at, Vec2 size) {
        Object* wall = Object::Create("wall");
        wall->SetPosition(at);
        auto* obstacle = wall->Add<NavMeshObstacle>();
        obstacle->_size = size;
        return obstacle;
    }
};

// Takes an optional, so that a missing point is a failure with its own message and not an
// exception.
inline testing::AssertionResult IsAt(std::optional<Vec3> point, Vec3 expected, float tolerance = 0.005f) {
    if (!point)
        return testing::AssertionFailure() << "there is no point";
    if (glm::distance(*point, expected) <= tolerance)
        return testing::AssertionSuccess();
    return testing::AssertionFailure() << "it is at " << point->x << " " << point->y << " " << point->z;
}
