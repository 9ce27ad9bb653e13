#include "engine/navigation/NavMesh.h"
#include "engine/base/Ground.h"
#include "engine/base/Random.h"
#include "engine/navigation/NavMeshObstacle.h"
#include "engine/navigation/NavMeshSurface.h"
#include "engine/physics/Collider.h"
#include "engine/scene/Layers.h"
#include "engine/scene/Scene.h"
#include "tests/Test.h"

using Status = NavMeshPath::PathStatus;

/// A room of 12 by 9 metres round the origin. Its walkable area keeps 0.45 from the edges.
struct NavMeshTest : testing::Test {
    Object* Root = Object::Create("scene");
    NavMeshSurface* Surface = Root->Add<NavMeshSurface>();
    Object* First = Room({0, 0, 0});

    ~NavMeshTest() override {
        Root->Destroy();
        Frame::Run(0);
    }
    Object* Room(Vec3 at) {
        Object* room = Object::Create("room", Root);
        room->SetPosition(at);
        room->SetLayer(Layers::NumberOf("Environment"));
        auto* floor = room->Add<BoxCollider>();
        floor->_center = {0, -0.5f, 0};
        floor->_size = {12, 1, 9};
        return room;
    }
    NavMeshObstacle* Obstacle(Vec3 at, Vec2 size, float turn = 0) {
        Object* object = Object::Create("obstacle", Root);
        object->SetLocal({at, Turned({0, turn, 0})});
        auto* obstacle = object->Add<NavMeshObstacle>();
        obstacle->_size = size;
        return obstacle;
    }
    static NavMeshPath Path(Vec3 from, Vec3 to) {
        NavMeshPath path;
        NavMesh::CalculatePath(from, to, path);
        return path;
    }
};

TEST_F(NavMeshTest, ASampleIsTheNearestPointWithinASphereAtTheFloorsOwnHeight) {
    Room({0, 2, 20});
    EXPECT_EQ(NavMesh::SamplePosition({1, 0, 2}, 0), Vec3(1, 0, 2));
    EXPECT_EQ(NavMesh::SamplePosition({1, 3, 2}, 3.1f), Vec3(1, 0, 2));
    EXPECT_FALSE(NavMesh::SamplePosition({1, 3, 2}, 2.9f));
    EXPECT_EQ(NavMesh::SamplePosition({1, 0, 20}, 5), Vec3(1, 2, 20));
    EXPECT_FALSE(NavMesh::SamplePosition({6.45f, 0.9f, 0}, 1));  // within a box of that size
    EXPECT_NEAR(NavMesh::SamplePosition({6.45f, 0, 0}, 1.1f)->x, 5.55f, 0.16f);
    EXPECT_NEAR(NavMesh::SamplePosition({-1e5f, 0, 0}, NavMesh::ANY_DISTANCE)->x, -5.55f, 0.16f);
    EXPECT_FALSE(NavMesh::SamplePosition({NAN, 0, 0}, NavMesh::ANY_DISTANCE));
}

TEST_F(NavMeshTest, ARayIsFlatAndStopsAtTheEdge) {
    Obstacle({3, 0, 0}, {1, 2});
    const NavMesh::RayHit clear = NavMesh::Raycast({0, 2, 0}, {-3, 7, 1});
    EXPECT_FALSE(clear.Blocked);
    EXPECT_EQ(clear.Position, Vec3(-3, 7, 1));
    const NavMesh::RayHit stopped = NavMesh::Raycast({0, 2, 0}, {5, 2, 0});
    EXPECT_TRUE(stopped.Blocked);
    EXPECT_LT(glm::distance(stopped.Position, Vec3(2.05f, 0, 0)), 0.16f);
    EXPECT_FALSE(NavMesh::Raycast({-7, 0, 0}, {0, 0, 0}).Blocked);  // from beside the mesh
    EXPECT_TRUE(NavMesh::Raycast(stopped.Position, stopped.Position + Vec3(0.01f, 0, 0)).Blocked);
    EXPECT_TRUE(NavMesh::Raycast({-70, 0, 0}, {0, 0, 0}).Blocked);
}

TEST_F(NavMeshTest, NoStepAlongAPathIsBlockedOrLeavesTheMesh) {
    Obstacle({-2, 0, 1}, {1, 4}, 25);
    Obstacle({2, 0, -1}, {3, 1}, -50);
    Obstacle({3, 0, 2}, {})->_radius = 0.7f;
    Random random(1);
    const auto somewhere = [&] { return Vec3{random.NextDouble() * 14 - 7, 0, random.NextDouble() * 10 - 5}; };
    int bends = 0;
    for (int walk = 0; walk < 200; walk++) {
        const Vec3 from = somewhere(), to = somewhere();
        const NavMeshPath path = Path(from, to);
        ASSERT_EQ(path.Status, Status::Complete);
        EXPECT_EQ(path.Corners.front(), NavMesh::SamplePosition(from, 5));
        EXPECT_EQ(path.Corners.back(), NavMesh::SamplePosition(to, 5));
        bends += int(path.Corners.size()) - 2;
        for (size_t leg = 1; leg < path.Corners.size(); leg++) {
            const Vec3 start = path.Corners[leg - 1], end = path.Corners[leg];
            ASSERT_FALSE(NavMesh::Raycast(start, end).Blocked) << walk;
            for (Vec3 at = start; FlatDistance(at, end) > 0.1f; at += FlatDirection(at, end) * 0.1f) {
                ASSERT_FALSE(NavMesh::Raycast(at, at + FlatDirection(at, end) * 0.1f).Blocked) << walk;
                ASSERT_TRUE(NavMesh::SamplePosition(at, 0.01f)) << walk;
            }
        }
    }
    EXPECT_GT(bends, 100);
}

TEST_F(NavMeshTest, RoomsThatTouchAreConnectedWhileTheyAreActive) {
    Object* second = Room({12, 0, 0});
    Room({24, 0, 0});
    EXPECT_EQ(Path({0, 0, 0}, {24, 0, 0}).Status, Status::Complete);
    second->SetActive(false);
    Surface->BuildNavMesh();
    const NavMeshPath cut = Path({0, 0, 0}, {24, 0, 0});
    EXPECT_EQ(cut.Status, Status::Partial);
    EXPECT_NEAR(cut.Corners.back().x, 5.55f, 0.16f);
    EXPECT_EQ(Path({0, 0, 0}, {12, 0, 0}).Status, Status::Invalid);
}

TEST_F(NavMeshTest, ASwitchedObstacleCutsAndFreesTheMeshAtOnce) {
    NavMeshObstacle* gate = Obstacle({0, 0, 0}, {0.3f, 10});
    for (bool closed : {true, false, true}) {
        gate->SetActive(closed);
        EXPECT_EQ(Path({-3, 0, 0}, {3, 0, 0}).Status, closed ? Status::Partial : Status::Complete);
    }
}

TEST_F(NavMeshTest, OnlySolidGroundWithinTheSurfacesLimitCanBeWalkedOn) {
    Room({0, 0, 9})->SetLayer(0);
    Room({0, 0, -9})->Get<Collider>()->_isTrigger = true;
    Surface->_size = {6, 100};
    float area = 0;
    const auto [vertices, indices] = NavMesh::CalculateTriangulation();
    const auto corner = [&](size_t i) { return vertices[size_t(indices[i])]; };
    for (size_t i = 0; i < indices.size(); i += 3)
        area += glm::length(glm::cross(corner(i + 1) - corner(i), corner(i + 2) - corner(i))) / 2;
    EXPECT_NEAR(area, 5.1f * 8.1f, 2);

    Surface->SetEnabled(false);
    EXPECT_FALSE(NavMesh::SamplePosition({0, 0, 0}, NavMesh::ANY_DISTANCE));
    EXPECT_EQ(Path({0, 0, 0}, {1, 0, 0}).Status, Status::Invalid);
}
