/*
 * Puts units in a battle, moves the fight on and checks where the cameras look. The first tests go
 * through the battle's own cameras and their target group, on screens of several shapes. The
 * tracking test switches the camera brain off and lets TrackTargets move the camera instead. The
 * last one needs no battle and only instantiates a scene with its cameras.
 */
#include "battle/cameras/TrackTargets.h"
#include "battle/cameras/VirtualCameraAspectRatioFixerExtension.h"
#include "battle/encounters/EncounterManager.h"
#include "engine/cameras/CameraBrain.h"
#include "engine/cameras/TargetGroup.h"
#include "engine/render/Camera.h"
#include "engine/scene/Pattern.h"
#include "model/units/UnitData.h"
#include "model/units/UnitDataList.h"
#include "services/SceneObjectUtility.h"
#include "tests/combat/BattleTest.h"
#include "tests/ui/ScreenTest.h"

using SceneObjectUtility::FindObjectOfType;

struct BattleCamerasTest : BattleTest {
    BattleCamerasTest() { Begin(); }
    // The screen size outlives the fixture, so tests that change it need it put back here.
    ~BattleCamerasTest() override { Camera::SetScreenSize({1280, 720}); }

    void Summon(Unit* summoner, Vec3 at) {
        std::vector<UnitWrapperData> entries;
        entries.emplace_back(Get<UnitData>("gnasher"), 1, 1, std::vector<BuffData*>());
        Passive(Units->SpawnUnits(entries, at, Quat(1, 0, 0, 0), 0, false, {}, nullptr, true, summoner->PlayerControlled,
                                  summoner)[0]);
    }
};

TEST_F(BattleCamerasTest, TheLivingPullByTheirWeightsAndOnlyADirectorsSummonsAreAmongThem) {
    Passive(Hero("aurelia", {-4, 0, 0}));
    Unit* enemy = Passive(Enemy("gnasher", {2, 0, 0}));
    Summon(enemy, {5, 0, 0});
    Step();
    const Object& middle = FindObjectOfType<TargetGroup>()->Owner();
    // The hero weighs 5 and an enemy 1: (5 * -4 + 2) / 6 = -3. The enemy's summon at 5 is left
    // out, or the result would be -13 / 7.
    EXPECT_NEAR(middle.Position().x, -3, 0.01);
    enemy->Die();
    Summon(Encounters->EncounterDirector(), {5, 0, 0});
    Step();
    // With the enemy dead, only the director's summon pulls against the hero: (-20 + 5) / 6 =
    // -2.5. Once the enemy is back it is (-20 + 2 + 5) / 7.
    EXPECT_NEAR(middle.Position().x, -2.5, 0.01);
    enemy->Resurrect();
    Step();
    EXPECT_NEAR(middle.Position().x, -13 / 7.f, 0.01);
}

TEST_F(BattleCamerasTest, AFightAcrossTheArenaStaysClearOfTheHudOnEveryScreen) {
    const Unit* units[] = {Passive(Hero("aurelia", {-6.5f, 0, -2})), Passive(Enemy("gnasher", {6, 0, 1})),
                           Passive(Enemy("bog-troll", {2, 0, 1.5f}))};
    for (Vec2 screen : {Vec2(1280, 720), Vec2(1600, 720), Vec2(960, 720)}) {
        Camera::SetScreenSize(screen);
        Run(3);
        EXPECT_NEAR(Camera::Live()->Owner().Forward().y, -0.555, 0.01);
        for (const Unit* unit : units) {
            const Vec3 feet = Camera::Live()->WorldToViewport(unit->Position());
            // Feet have to lie between 0.07 and 0.93 across the screen and above 0.23; heads stay
            // below 0.88.
            EXPECT_NEAR(feet.x, 0.5, 0.43) << screen.x;
            EXPECT_GT(feet.y, 0.23) << screen.x;
            EXPECT_LT(Camera::Live()->WorldToViewport(unit->Position() + Vec3(0, unit->Height(), 0)).y, 0.88) << screen.x;
        }
    }
}

TEST_F(BattleCamerasTest, ATabletGetsItsOwnView) {
    FindObjectOfType<VirtualCamera>()->Owner().Add<VirtualCameraAspectRatioFixerExtension>();
    for (auto [width, view] : {std::pair(960, 20), {1080, 30}}) {
        Camera::SetScreenSize({width, 720});
        Step();
        EXPECT_EQ(Camera::Live()->_fieldOfView, view);
    }
}

TEST_F(BattleCamerasTest, ATrackingCameraCreepsToItsDistanceAndForgetsThePlayersSummons) {
    Object& camera = Camera::Live()->Owner();
    // Otherwise the brain could go on placing the same camera.
    camera.Get<CameraBrain>()->SetEnabled(false);
    camera.Add<TrackTargets>();
    Unit* hero = Passive(Hero("aurelia", {0, 0, 0}));
    Passive(Enemy("gnasher", {2, 0, 0}));
    Summon(hero, {-6, 0, 0});
    const Vec3 before = camera.Position();
    Step();
    EXPECT_NEAR(glm::distance(camera.Position(), before), 0.05, 0.001);
    Run(8);
    // The camera aims at the middle between hero and enemy, (1, 0, 0), from a distance of about 10
    // + 4.17. The player's summon at -6 would have drawn that middle away.
    EXPECT_NEAR(glm::distance(camera.Position(), Vec3(1, 0, 0)), 10 + 1 / std::tan(glm::radians(13.5f)), 0.01);
    EXPECT_LT(glm::distance(Vec2(Camera::Live()->WorldToViewport({1, 0, 0})), Vec2(0.5f)), 0.001f);
}

TEST_F(ScreenTest, ASceneWithAllItsCamerasIsDrawnWithoutABattle) {
    Templates::Instantiate("RoadHome", nullptr);
    Robot::Run(0.1f);
    EXPECT_TRUE(FindObjectOfType<TargetGroup>());
}
