/*
 * Runs small visual scripts in steps of a quarter second and checks their timing and counts. The
 * shared particle system makes nothing by itself and its particles live far longer than a test, so
 * the numbers seen come from the scripts and from explicit Emit calls. The UV test needs neither
 * frames nor the shared object.
 */
#include "assets/visuals/ParticleManualEmitterHelper.h"
#include "assets/visuals/ParticleTriggerScript.h"
#include "assets/visuals/SelfDestruct.h"
#include "assets/visuals/UvCalculator.h"
#include "engine/scene/Object.h"
#include "engine/scene/Scene.h"
#include "tests/Test.h"

struct VisualScriptsTest : testing::Test {
    Ref<Object> Thing = Object::Create("Thing");
    Particles* Sparks = Thing->Add<Particles>();

    VisualScriptsTest() {
        Sparks->_rate = 0;
        Sparks->_life = 100;
    }
    ~VisualScriptsTest() override {
        if (Thing)
            Thing->Destroy();
        Frame::Run(0);
    }
    static void RunQuarters(int count) {
        while (count-- > 0)
            Frame::Run(0.25);
    }
};

TEST_F(VisualScriptsTest, AnEmitterBurstsItsCyclesEachTimeThatItIsSwitchedOn) {
    auto* emitter = Thing->Add<ParticleManualEmitterHelper>();
    emitter->NumCycles = 2.5f;
    emitter->BurstAmount = 4;
    emitter->Delay = 0.4f;
    RunQuarters(1);
    EXPECT_EQ(Sparks->Alive().size(), 0u);
    RunQuarters(12);
    // Two and a half cycles come out as three bursts of 4. Switching the emitter off and on starts
    // it over, so the next burst, after the 0.4 second delay, brings 16.
    EXPECT_EQ(Sparks->Alive().size(), 12u);
    emitter->SetEnabled(false);
    emitter->SetEnabled(true);
    RunQuarters(2);
    EXPECT_EQ(Sparks->Alive().size(), 16u);
}

TEST_F(VisualScriptsTest, ParticlesThatReachTheirZoneAreCountedAndEnd) {
    auto* zone = Object::Create("Zone", Thing.Get())->Add<SphereCollider>();
    zone->_center = {0, 6, 0};
    zone->_radius = 5.5f;
    Sparks->_zone = zone;
    auto* trigger = Thing->Add<ParticleTriggerScript>();
    // Counting goes on from this value, so three hits report 11, 12 and 13.
    trigger->count = 10;
    std::vector<int> counts;
    trigger->ParticleHit.AddListener([&](int count) { counts.push_back(count); });
    Sparks->Emit(3);
    RunQuarters(12);
    EXPECT_EQ(counts, (std::vector{11, 12, 13}));
    EXPECT_TRUE(Sparks->Alive().empty());
}

TEST_F(VisualScriptsTest, AnObjectDestroysItselfEvenWhenSwitchedOff) {
    Thing->Add<SelfDestruct>()->selfdestruct_in = 1;
    RunQuarters(3);
    ASSERT_TRUE(Thing);
    // The object is switched off with 0.25 seconds left, and the time still has to run out.
    Thing->SetActive(false);
    RunQuarters(3);
    EXPECT_FALSE(Thing);
}

TEST_F(VisualScriptsTest, ATriangleIsSeenAlongTheAxisThatItFacesMost) {
    const Vec3 corner(2, 4, 6);
    auto uv = [&](Vec3 side, Vec3 otherSide) {
        // Divided by 2, the corner is (1, 2, 3), and the axis with the largest normal component is
        // dropped. The last triangle has the normal (1, 0, 1), a tie in which x is the one to go.
        return UvCalculator::CalculateUVs({{corner, corner + side, corner + otherSide}, {0, 1, 2}}, 2)[0];
    };
    EXPECT_EQ(uv({1, 0, 0}, {0, 0, 1}), Vec2(1, 3));
    EXPECT_EQ(uv({1, 0, 0}, {0, 1, 0}), Vec2(1, 2));
    EXPECT_EQ(uv({1, 0, -1}, {0, 1, 0}), Vec2(2, 3));
}
