/*
 * Plays the battle "road-home" through its HUD, with an automatic player that does what the
 * lessons ask. One test follows the lessons at once, one moves the heroes to the lantern
 * beforehand, and one mixes the lessons with idling or random drags; all three must end in a win.
 * Another checks that the lantern can be seen and touched on screens of different shapes.
 */
#include "combat/units/Unit.h"
#include "engine/canvas/Canvas.h"
#include "engine/render/Light.h"
#include "tests/battle_hud/HudTest.h"
#include "tools/autoplay/Player.h"
#include "tutorials/TutorialManager.h"

static const Vec3 TO_THE_LANTERN(5.4f, 0, 0);

/// The lessons on the road home, which nobody can fail.
struct RoadHomeTest : HudTest {
    RoadHomeTest() { ServiceLocator::Get<TutorialManager>()->Initialize(); }

    void FollowLessons() {
        // The lesson is looked at anew before each frame. The limit of 180 seconds is battle time,
        // and the assertion after the loop fails if it ran out.
        for (; !IsOver() && Encounters->BattleTime() < 180; Step())
            Player.FollowLesson();
        ASSERT_TRUE(IsOver());
        EXPECT_TRUE(Outcome(Result()).starts_with("won stars=3")) << Outcome(Result());
    }
    /// Somebody, or nothing in particular.
    Vec2 AnyPixel() {
        const auto units = Units->Units();
        // About half the time a random unit of either side is chosen. Otherwise, or when there are
        // no units, it is a random point below the top 100 pixels.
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

TEST_F(RoadHomeTest, TheLanternIsSeenByWhoIsSentThere) {
    Start(ParamsOf("road-home"));
    ASSERT_TRUE(RunUntil([] { return Robot::Find("NarrativeBoxOverlayPanel/_text"); }));
    const Vec3 there = Leader().Position() + TO_THE_LANTERN;
    // The lantern is found as the light closest to the spot where the leader will be sent, so no
    // other light may stand nearer to it.
    const Light* lantern = *std::ranges::min_element(
        Light::All(), {}, [&](const Light* light) { return glm::distance(light->Owner().Position(), there); });
    for (auto [width, height] : {std::pair(1280, 720), std::pair(1600, 720), std::pair(1024, 768)}) {
        Canvas::Screen().SetPixels(width, height);
        Run(0.5f);
        const Vec2 pixel = PixelOf(lantern->Owner().Position());
        EXPECT_TRUE(Rect(0, 0, float(width), float(height)).Contains(pixel)) << width << "x" << height;
        // A widget over the lantern would take the touch that is meant for the ground.
        EXPECT_EQ(Canvas::Screen().WidgetAt(pixel), nullptr) << width << "x" << height;
    }
}

TEST_F(RoadHomeTest, WhoIsAtTheLanternBeforeHeIsSentThereGoesOn) {
    Start(ParamsOf("road-home"));
    for (Unit* hero : Units->PlayerUnits())
        Put(*hero, hero->Position() + TO_THE_LANTERN);
    FollowLessons();
}

TEST_F(RoadHomeTest, WhoTouchesAnythingOrNothingGetsThereTooWithEverybody) {
    for (int seed = 1; seed <= 3; seed++) {
        SCOPED_TRACE(seed);
        // Luck and player start afresh for each seed, so a round doesn't depend on the ones before
        // it.
        _luck = Random(seed);
        Player = {};
        Start(Parameters(Get<BattleData>("road-home"), seed));
        for (int deeds = 0; !IsOver(); deeds++) {
            ASSERT_LT(deeds, 600) << "he is stuck after " << Encounters->BattleTime() << " seconds";
            ExpectNobodyLost();
            // Every sixth deed (5, 11, 17 and so on) follows the lesson. In between, seed 1
            // touches nothing at all, while seeds 2 and 3 drag between random pixels.
            if (deeds % 6 == 5)
                Player.FollowLesson();
            else if (seed > 1)
                Drag(AnyPixel(), AnyPixel());
            // The deed itself may have ended the battle.
            if (!IsOver())
                Run(1);
        }
        EXPECT_TRUE(Outcome(Result()).starts_with("won")) << Outcome(Result());
    }
}
