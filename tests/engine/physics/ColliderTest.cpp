#include "engine/physics/Collider.h"
#include "engine/scene/Scene.h"
#include "tests/Test.h"

TEST(Collider, RayFindsTheNearestOnItsLayers) {
    Object *ball = Object::Create("ball"), *man = Object::Create("man"), *wall = Object::Create("wall");
    ball->SetPosition({0, 1, 5});
    man->SetPosition({0, 0, 10});
    wall->SetPosition({0, 1, 20});
    wall->SetLocalRotation(Turned({0, 45, 0}));
    ball->SetLayer(3);
    ball->Add<SphereCollider>()->_radius = 1;
    auto* body = man->Add<CapsuleCollider>();
    body->_center = {0, 1, 0};
    wall->Add<BoxCollider>()->_size = {2, 2, 2};

    auto hits = Physics::RaycastAll({0, 1, 0}, {0, 0, 2}, 100);
    ASSERT_EQ(hits.size(), 3u);
    EXPECT_NEAR(hits[0].Distance, 4, 1e-4);
    EXPECT_NEAR(hits[1].Distance, 9.5f, 1e-4);
    EXPECT_NEAR(hits[2].Distance, 20 - std::sqrt(2.f), 1e-4);
    EXPECT_EQ(Physics::Raycast({0, 1, 0}, {0, 0, 1}, 100, ~(1u << 3)).Hit, body);
    EXPECT_FALSE(Physics::Raycast({0, 1, 0}, {0, 0, 1}, 3.9f));
    EXPECT_FALSE(Physics::Raycast({0, 2.1f, 0}, {0, 0, 1}, 12));         // over the ball, and over the head
    EXPECT_NEAR(Physics::Raycast({0, 1.9f, 7}, {0, 0, 1}, 100).Distance, 3 - 0.3f, 1e-4);       // the round end: half a metre wide, 0.4 up
    body->SetEnabled(false);
    EXPECT_NE(Physics::Raycast({0, 1, 7}, {0, 0, 1}, 100).Hit, body);
    Vec3 closest = ball->Get<Collider>()->ClosestPoint({0, 1, 0});
    EXPECT_NEAR(closest.z, 4, 1e-4);
    for (Object* object : {ball, man, wall})
        object->Destroy();
    Frame::Run(0.01);
    EXPECT_TRUE(Collider::All().empty());
}
