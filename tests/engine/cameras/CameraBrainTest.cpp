#include "engine/cameras/CameraBrain.h"
#include "engine/base/Time.h"
#include "engine/cameras/SmoothPath.h"
#include "engine/cameras/TargetGroup.h"
#include "engine/cameras/TrackedDolly.h"
#include "engine/render/Camera.h"
#include "engine/scene/Pattern.h"
#include "engine/scene/Scene.h"
#include "tests/Test.h"

struct CameraBrainTest : testing::Test {
    Object* Root = Object::Create("rig");
    Camera* Output = Object::Create("output", Root)->Add<Camera>();
    CameraBrain* Brain = Output->Owner().Add<CameraBrain>();

    CameraBrainTest() { Camera::SetScreenSize({1280, 720}); }
    ~CameraBrainTest() override {
        Root->Destroy();
        Frame::Run(0);
    }
    Object* Point(Vec3 at, Object* parent = nullptr) const {
        Object* point = Object::Create("point", parent ? parent : Root);
        point->SetPosition(at);
        return point;
    }
    VirtualCamera* View(float x, int priority) const {
        auto* view = Point({x, 0, 0})->Add<VirtualCamera>();
        view->_priority = priority;
        view->_fieldOfView = 20 + x;
        return view;
    }
    float X() const { return Output->Owner().Position().x; }
};

TEST_F(CameraBrainTest, BlendsToTheHighestFromWhatIsSeenAndCutsWhenTold) {
    VirtualCamera *near = View(0, 1), *far = View(10, 0);
    Frame::Run(0.1);
    EXPECT_FALSE(Brain->IsBlending());

    far->_priority = 2;
    Frame::Run(0.5);
    ASSERT_TRUE(Brain->IsBlending());
    EXPECT_EQ(Brain->ActiveBlend()->CamA.Get(), near);
    EXPECT_EQ(Brain->ActiveBlend()->CamB.Get(), far);
    EXPECT_NEAR(X(), 5, 0.01);
    EXPECT_NEAR(Output->_fieldOfView, 25, 0.01);

    far->SetActive(false);
    Frame::Run(0.5);
    EXPECT_NEAR(X(), 2.5, 0.01);
    Frame::Run(0.5);
    EXPECT_FALSE(Brain->IsBlending());

    far->SetActive(true);
    Frame::Run(0.1);
    Brain->Cut();
    Frame::Run(0);
    EXPECT_FALSE(Brain->IsBlending());
    EXPECT_EQ(X(), 10);
}

TEST_F(CameraBrainTest, FollowsAWeightedGroupAndLooksAtSomethingElse) {
    auto* group = Point({})->Add<TargetGroup>();
    Object *heavy = Point({4, 0, 0}), *light = Point({0, 0, 0});
    group->AddMember(*heavy, 3, 0);
    group->AddMember(*light, 1, 0);
    VirtualCamera* view = View(0, 1);
    view->_follow = &group->Owner();
    view->_distance = 50;
    view->_lookAt = Point({9, 2, 5});
    Frame::Run(0.1);
    EXPECT_EQ(Output->Owner().Position(), Vec3(3, 0, -50));
    EXPECT_LT(glm::distance(Vec2(Output->WorldToViewport({9, 2, 5})), Vec2(0.5f)), 0.001f);

    heavy->Destroy();
    view->_damping = 1;
    Frame::Run(1);
    EXPECT_NEAR(X(), 3 * 0.368, 0.01);
}

TEST_F(CameraBrainTest, ACornerOfTheWindowCanBeLeftFree) {
    auto* group = Point({})->Add<TargetGroup>();
    group->AddMember(*Point({}), 1000, 0);
    VirtualCamera* view = View(0, 1);
    view->_follow = &group->Owner();
    view->_distance = view->_maxDistance = 50;
    view->_corner = {0.5f, -0.2f};
    for (auto [height, right] : {std::pair{-6.f, 0.75f}, {6.f, 1.f}}) {
        Object* aside = Point({22, height, 0});
        group->AddMember(*aside, 0, 0);
        Frame::Run(0.1);
        Frame::Run(0.1);
        EXPECT_NEAR(Output->WorldToViewport(aside->Position()).x, right, 0.01f);
        group->RemoveMember(*aside);
    }
}

TEST_F(CameraBrainTest, APathPassesThroughItsPointsAndFindsTheNearestBetweenThem) {
    auto* path = Point({})->Add<SmoothPath>();
    for (Vec3 at : {Vec3(0, 0, 0), Vec3(4, 0, 0), Vec3(8, 0, 4), Vec3(8, 0, 8)})
        Point(at, &path->Owner());
    EXPECT_EQ(path->EvaluatePosition(2), Vec3(8, 0, 4));
    EXPECT_NEAR(path->FindClosestPoint(path->EvaluatePosition(1.37f) + Vec3(0, 3, 0), 20), 1.37, 0.01);
    EXPECT_EQ(path->FindClosestPoint({-5, 0, 0}, 20), 0);
    EXPECT_EQ(path->FindClosestPoint({8, 0, 20}, 20), 3);
}

TEST_F(CameraBrainTest, ADollyCarriesItsCameraAlongAPath) {
    Templates::Add("Dolly.xml",
                   "<Node class='TrackedDolly' at='0 1 0' turn='90'><Node id='_camera' class='VirtualCamera' turn='30 0 0'/>"
                   "<Node id='_path' class='SmoothPath'><Locator/><Locator at='0 0 4'/><Locator at='0 0 10'/></Node></Node>");
    auto* dolly = Templates::Instantiate("Dolly", Root)->Get<TrackedDolly>();
    auto seenFrom = [&](float share, Vec3 offset) {
        dolly->SetPathPosition(share);
        dolly->SetPathOffset(offset);
        Frame::Run(0.1);
        return glm::round(Output->Owner().Position() * 100.f) / 100.f;
    };
    EXPECT_EQ(seenFrom(0, {}), Vec3(0, 1, 0));
    EXPECT_EQ(seenFrom(0.5f, {}), Vec3(4, 1, 0));
    EXPECT_EQ(seenFrom(7, {3, 0, 0}), Vec3(10, 1, -3));
}
