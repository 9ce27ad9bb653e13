/*
 * Checks the walkable ground of whole scenes, of rooms set in a row and of a small arena with a
 * movable obstacle. The scene tests build templates at the origin and then ask the static NavMesh
 * for paths and the physics for a ray at the locators. The arena tests change one thing, run a
 * step and read the mesh or the drawn triangles again, so the order of change, step and check
 * matters.
 */
#include "alliance/hall/AllianceHallSceneScript.h"
#include "battle/ground/NavMeshDynamicObject.h"
#include "battle/ground/NavMeshDynamicRebaker.h"
#include "battle/ground/NavMeshRenderer.h"
#include "combat/units/SquadSpawnLocators.h"
#include "engine/navigation/NavMesh.h"
#include "engine/navigation/NavMeshSurface.h"
#include "engine/physics/Collider.h"
#include "engine/render/Locator.h"
#include "engine/render/World.h"
#include "engine/scene/Layers.h"
#include "engine/scene/Pattern.h"
#include "engine/scene/Scene.h"
#include "tests/combat/movement/MovementTest.h"

/// Whether a finger finds ground under each of its locators, and feet a way there.
static void ExpectAllReachable(const Object& place, Vec3 from) {
    for (const Locator* locator : place.GetAllInChildren<Locator>()) {
        const Vec3 at = locator->Position();
        SCOPED_TRACE(Format("{0}: {1} at {2} {3}", place.Name(), locator->Tag(), at.x, at.z));
        NavMeshPath path;
        NavMesh::CalculatePath(from, at, path);
        // Guards the Corners.back() below. A failed ASSERT leaves only this helper, so the scene's
        // other locators are skipped while the caller goes on to the next scene.
        ASSERT_TRUE(path.IsComplete());
        EXPECT_TRUE(IsAt(path.Corners.back(), at));
        // The ray starts 9 above and 9 before the locator and falls along (0, -1, 1), so after 9
        // down it has also gone 9 forward and lands on the locator itself. Ground at another
        // height, or something standing in the way, shifts the hit.
        EXPECT_TRUE(IsAt(Physics::Raycast(at + Vec3(0, 9, -9), {0, -1, 1}, 100, Layers::MaskOf({"Environment"})).Point, at));
    }
}

using ScenesTest = BattleTest;

TEST_F(ScenesTest, EveryPlaceOfASceneLiesOnItsGroundAndCanBeReached) {
    for (const char* name :
         {"FenArena", "CryptArena", "ThroneHall", "TollBridge", "EelMarket", "DrownedChapel", "TrollKitchen", "HomeScene"}) {
        Object* scene = Templates::Instantiate(name, nullptr);
        if (auto* hall = scene->GetInChildren<AllianceHallSceneScript>())
            hall->Owner().Children().front()->SetActive(false);  // it has a ground of its own, and sleeps behind the yard
        ExpectAllReachable(*scene, {0, 0, 0});
        scene->Destroy();
        Frame::Run(0);
    }
}

TEST_F(ScenesTest, CryptRoomsInARowAreConnectedThroughTheirDoors) {
    Object* dungeon = Object::Create("dungeon");
    // Rooms stand 16.9 apart, so the path to x = 36 below ends beyond the third room's origin at
    // 33.8 and has to cross both seams.
    for (float x : {0.f, 16.9f, 33.8f})
        Templates::Instantiate("CryptHall", dungeon)->SetPosition({x, 0, 0});
    dungeon->Add<NavMeshSurface>();
    NavMeshPath path;
    NavMesh::CalculatePath({0, 0, -3.5f}, {36, 0, -3.5f}, path);
    EXPECT_TRUE(path.IsComplete());
    // The straight line is blocked, so the complete path found above must bend round to an
    // opening.
    EXPECT_TRUE(NavMesh::Raycast({0, 0, -3.5f}, {16, 0, -3.5f}).Blocked);
}

using GroundTest = MovementTest;

TEST_F(GroundTest, AnObstacleThatHasMovedMoreThanHalfAMetreIsBakedAnew) {
    Object& cart = Wall({0, 0, 0}, {1, 1})->Owner();
    cart.Add<NavMeshDynamicObject>();
    cart.Add<NavMeshDynamicRebaker>()->_navMesh = Scenes::Loaded().back()->Find<NavMeshSurface>();
    Step();
    ASSERT_TRUE(NavMesh::SamplePosition({1.2f, 0, 0}, 0.01f));
    // The distance counts from the place of the last bake, not from the last step. From 0 to 0.5
    // is not more than half a metre, so the point stays free; 0.6 is, and the new bake covers it.
    // 0.15 lies only 0.45 from 0.6, so the old bake stands, and 0 lies 0.6 away, which frees the
    // point again.
    for (auto [x, isFree] : {std::pair(0.5f, true), {0.6f, false}, {0.15f, false}, {0, true}}) {
        cart.SetPosition({x, 0, 0});
        Step();
        EXPECT_EQ(NavMesh::SamplePosition({1.2f, 0, 0}, 0.01f).has_value(), isFree) << x;
    }
}

TEST_F(GroundTest, TheWalkableAreaIsTintedOnlyWhileItIsShown) {
    const Color ally{0, 1, 0, 0.2f};
    auto* area = Object::Create("NavMeshRenderer")->Add<NavMeshRenderer>();
    area->Init({1, 1, 1, 1});
    // The colour is passed only in the hidden round. The shown round passes nullopt, which must
    // keep the earlier colour, as the check after the loop expects.
    for (bool shown : {false, true}) {
        area->EnableWalkableAreaVisual(shown, shown ? std::nullopt : std::optional(ally));
        World::Shapes shapes;
        World::OnPostRender.Invoke(shapes);
        EXPECT_EQ(shapes.Triangles.size(), shown ? NavMesh::CalculateTriangulation().Indices.size() : 0);
    }
    EXPECT_EQ(area->Material, ally);
}
