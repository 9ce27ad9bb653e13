#include "combat/units/Unit.h"
#include "tests/battle_hud/HudTest.h"
#include "tools/autoplay/Player.h"
#include "tutorials/TutorialManager.h"

/// The lessons on the road home, which nobody can fail.
struct RoadHomeTest : HudTest {
    RoadHomeTest() { ServiceLocator::Get<TutorialManager>()->Initialize(); }

    void FollowLessons() {
        for (; !IsOver() && Encounters->BattleTime() < 180; Step())
            Player.FollowLesson();
        ASSERT_TRUE(IsOver());
        EXPECT_TRUE(Outcome(Result()).starts_with("won stars=3")) << Outcome(Result());
    }
    /// Somebody, or nothing in particular.
    Vec2 AnyPixel() {
        const auto units = Units->Units();
        if (_luck.Next(0, 2) && units.Count() > 0)
            return PixelOf(*units[_luck.Next(0, units.Count())]);
        return {float(_luck.Next(0, 1280)), float(_luck.Next(100, 720))};
    }
    void ExpectNobodyLost() const {
        for (const Unit* hero : Units->PlayerUnits())
            ASSERT_TRUE(!hero->IsCharacter || hero->IsAlive()) << hero->Owner().Name() << " fell";
    }

    ::Player Player;
    Random _luck{1};
};

TEST_F(RoadHomeTest, IsWonInLessThanThreeMinutesByDoingAsItShows) {
    Start(ParamsOf("road-home"));
    FollowLessons();
}

TEST_F(RoadHomeTest, WhoIsAtTheLanternBeforeHeIsSentThereGoesOn) {
    const Vec3 TO_THE_LANTERN(5.4f, 0, 0);
    Start(ParamsOf("road-home"));
    for (Unit* hero : Units->PlayerUnits())
        Put(*hero, hero->Position() + TO_THE_LANTERN);
    FollowLessons();
}

TEST_F(RoadHomeTest, WhoTouchesAnythingOrNothingGetsThereTooWithEverybody) {
    for (int seed = 1; seed <= 3; seed++) {
        SCOPED_TRACE(seed);
        _luck = Random(seed);
        Player = {};
        Start(Parameters(Get<BattleData>("road-home"), seed));
        for (int deeds = 0; !IsOver(); deeds++) {
            ASSERT_LT(deeds, 600) << "he is stuck after " << Encounters->BattleTime() << " seconds";
            ExpectNobodyLost();
            if (deeds % 6 == 5)
                Player.FollowLesson();
            else if (seed > 1)
                Drag(AnyPixel(), AnyPixel());
            if (!IsOver())
                Run(1);
        }
        EXPECT_TRUE(Outcome(Result()).starts_with("won")) << Outcome(Result());
    }
}
