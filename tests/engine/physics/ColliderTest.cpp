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
    EXPECT_FALSE(Physics::Raycast({0, 2.1f, 0}, {0, 0, 1}, 12));  // over the ball, and over the head
    EXPECT_NEAR(Physics::Raycast({0, 1.9f, 7}, {0, 0, 1}, 100).Distance, 3 - 0.3f,
                1e-4);  // the round end: half a metre wide, 0.4 up
    body->SetEnabled(false);
    EXPECT_NE(Physics::Raycast({0, 1, 7}, {0, 0, 1}, 100).Hit, body);
    Vec3 closest = ball->Get<Collider>()->ClosestPoint({0, 1, 0});
    EXPECT_NEAR(closest.z, 4, 1e-4);
    for (Object* object : {ball, man, wall})
        object->Destroy();
    Frame::Run(0.01);
    EXPECT_TRUE(Collider::All().empty());
}

/// Upright capsules, half a metre wide and two high, on the ground.
struct BodiesTest : testing::Test {
    Object* Root = Object::Create("bodies");

    ~BodiesTest() override {
        Root->Destroy();
        Frame::Run(0);
    }
    Collider* Body(float x, float z) {
        Object* object = Object::Create("body", Root);
        object->SetPosition({x, 1, z});
        return object->Add<CapsuleCollider>();
    }
};

TEST_F(BodiesTest, RaysAndSweepsPassTriggersAndARayLeavesWhatItStartsIn) {
    Body(0, 0);
    Body(0, 3)->_isTrigger = true;
    Collider* solid = Body(0, 6);
    EXPECT_EQ(Physics::Raycast({0, 1, 0}, {0, 0, 1}, 100).Hit, solid);
    EXPECT_EQ(Physics::SphereCast({0, 1, 1.5f}, 0.5f, {0, 0, 1}, 100).Hit, solid);
}

TEST_F(BodiesTest, ASweepStopsAtTheFirstThingThatItTouches) {
    Body(0, 20);
    Collider* aside = Body(1.3f, 10);
    const Vec3 from(0, 1, 0), way(0, 0, 3);
    const Physics::RayHit ball = Physics::SphereCast(from, 1, way, 100), box = Physics::BoxCast(from, Vec3(1), way, 100);
    EXPECT_EQ(ball.Hit, aside);
    EXPECT_NEAR(ball.Distance, 10 - std::sqrt(1.5f * 1.5f - 1.3f * 1.3f), 0.01f);
    EXPECT_EQ(box.Hit, aside);
    EXPECT_NEAR(box.Distance, 10 - 1 - 0.4f, 0.01f);  // with its corner
    EXPECT_NEAR(Physics::BoxCast(from, Vec3(0.7f), way, 100).Distance, 20 - 0.5f - 0.7f, 0.01f);
    EXPECT_FALSE(Physics::BoxCast(from, Vec3(1), way, 8.5f));
    EXPECT_FALSE(Physics::SphereCast(from, 1, -way, 100));
}

TEST_F(BodiesTest, OfThoseThatASphereOverlapsAtItsStartTheNearestCounts) {
    Body(0, 4);
    Collider* behind = Body(0, -2);
    Body(3, 0);
    const Physics::RayHit hit = Physics::SphereCast({0, 1, 0}, 6, {0, 0, 1}, 6);
    EXPECT_EQ(hit.Hit, behind);
    EXPECT_EQ(hit.Distance, 0);
}

TEST(Collider, ShapesTouchExactly) {
    auto make = [](char kind, Vec3 at, Vec3 turn) -> Collider* {
        Object* object = Object::Create("shape");
        object->SetLocal({at, Turned(turn)});
        if (kind == 's')
            return object->Add<SphereCollider>();
        if (kind == 'c')
            return object->Add<CapsuleCollider>();
        return object->Add<BoxCollider>();
    };
    struct {
        const char* kinds;
        Vec3 touchesAt, turn;  // of the second
    } const cases[] = {{"ss", {0.6f, 0.8f, 0}, {}},
                       {"sc", {0, 1.5f, 0}, {}},
                       {"sb", {0.8f, 0.9f, 0}, {}},
                       {"cc", {0.3f, 0.2f, 1}, {0, 0, 90}},
                       {"cb", {0.8f, 0.7f, 0.9f}, {}},
                       {"bb", {1.207f, 0, 0}, {0, 45, 0}},
                       {"bb", {0.854f, 0.2f, 0.854f}, {0, 45, 0}}};
    for (auto& [kinds, touchesAt, turn] : cases)
        for (float share : {0.98f, 1.02f}) {
            Collider *first = make(kinds[0], {}, {}), *second = make(kinds[1], touchesAt * share, turn);
            EXPECT_EQ(first->Touches(*second), share < 1) << kinds << share;
            EXPECT_EQ(second->Touches(*first), share < 1) << kinds << share;
            first->Destroy();
            second->Destroy();
        }
    Frame::Run(0.01);
}

TEST(Collider, TriggerReportsWhoEnters) {
    Object *room = Object::Create("room"), *ann = Object::Create("ann", room), *bob = Object::Create("bob", room);
    auto* zone = room->Add<BoxCollider>();
    zone->_isTrigger = room->Add<SphereCollider>()->_isTrigger = true;
    ann->Add<CapsuleCollider>();
    bob->Add<CapsuleCollider>();
    std::string entered;
    zone->OnTriggerEnter.AddListener([&](Ref<Collider> other) { entered += other->Owner().Name(); });
    auto step = [&](float annAt, float bobAt) {
        ann->SetPosition({annAt, 0, 0});
        bob->SetPosition({bobAt, 0, 0});
        Collider::FindEntering();
        return std::exchange(entered, {});
    };
    EXPECT_EQ(step(2, 2), "");
    EXPECT_EQ(step(0.9f, 2), "ann");
    EXPECT_EQ(step(0, 0), "bob");
    EXPECT_EQ(step(-2, 0), "");
    bob->SetActive(false);
    bob->SetActive(true);
    EXPECT_EQ(step(0, 0), "annbob");
    step(2, 2);
    zone->OnTriggerEnter.AddListener([&](Ref<Collider>) { zone->SetEnabled(false); });
    EXPECT_EQ(step(0, 0), "ann") << "a volume that acts once";
    room->Destroy();
    Frame::Run(0.01);
}
