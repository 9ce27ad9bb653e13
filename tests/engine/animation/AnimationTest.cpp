/*
 * Steps clips, conditions and tweens by hand and compares the results with values worked out
 * beforehand. Timing and Condition are asked directly, with tables of input and outcome. The tween
 * runs through the shared Time scale and Frame::Run, so what it shows depends on the scale set
 * before each frame.
 */
#include "engine/animation/Condition.h"
#include "engine/animation/Timing.h"
#include "engine/animation/Tween.h"
#include "engine/scene/Scene.h"
#include "tests/Test.h"

TEST(Timing, NoCueIsPassedOverOrMetTwice) {
    struct {
        bool loops, first;
        float time, seconds, then;
        bool ended;
        const char* cues;
    } const cases[] = {{false, true, 0, 1, 1, false, "ab"},         {false, false, 1, 0.5f, 1.5f, false, ""},
                       {false, true, 0, 1e6f, 2, true, "abc"},      {false, true, 2, -5, 0, true, "cba"},
                       {true, false, 1.5f, 1, 0.5f, false, "ca"},   {true, false, 0.5f, -1, 1.5f, false, "ac"},
                       {true, false, 1.5f, 2001, 0.5f, false, "ca"}};
    // A cue at the starting time counts only when first is set: from 0 by 1 second gives "ab",
    // while going on from 1 gives nothing. Without looping the time stops at 0 or 2 and the step
    // has ended. With looping 1.5 + 2001 = 2002.5 wraps to 0.5, and the cues are "ca", just as for
    // a step of one second.
    for (auto& [loops, first, time, seconds, then, ended, cues] : cases) {
        Timing clip{.Length = 2, .Loops = loops, .Cues = {{0, "a"}, {1, "b"}, {2, "c"}}};
        Timing::Step step = clip.Advance(time, seconds, first);
        std::string met;
        for (const std::string& cue : step.Cues)
            met += cue;
        EXPECT_EQ(std::tuple(step.Time, step.Ended, met), std::tuple(then, ended, cues)) << time << " + " << seconds;
    }
}

TEST(Condition, OneWordHasToHoldWithAllItsParts) {
    // A space means or, a plus means and, and an exclamation mark turns a part round. Stars counts
    // as 2, Won as 1 and other names as 0, so "Won+Stars>1.5" holds and "Lost>-1" does too, since
    // 0 > -1. An empty condition doesn't hold.
    const std::pair<const char*, bool> cases[] = {{"Won", true},       {"Lost", false},     {"Lost Won", true},
                                                  {"Won+Lost", false}, {"Won+!Lost", true}, {"Stars=2", true},
                                                  {"Stars=1", false},  {"Stars>2", false},  {"Won+Stars>1.5", true},
                                                  {"!Stars>1", false}, {"Lost>-1", true},   {"", false}};
    for (auto [when, holds] : cases)
        EXPECT_EQ(Condition::Holds(when, [](std::string_view name) { return name == "Stars" ? 2 : name == "Won"; }), holds)
            << when;
}

TEST(Tween, GoesByGameTimeAndEndsExactly) {
    std::vector<float> shown;
    Start(Tween(1, [&](float share) { shown.push_back(share); }, Ease::Linear));
    Time::SetScale(0);
    Frame::Run(5);
    Time::SetScale(2);
    for (int i = 0; i < 3; i++)
        Frame::Run(0.3);
    // At scale 2 a frame of 0.3 seconds moves the one-second tween by 0.6. The next one would
    // bring it to 1.2, but it has to show exactly 1 and then no more.
    ASSERT_EQ(shown.size(), 4u);
    EXPECT_EQ(shown[1], 0);
    EXPECT_NEAR(shown[2], 0.6f, 0.01f);
    EXPECT_EQ(shown[3], 1);
    shown.clear();
    // A tween without length finishes inside Start: no frame is run here, yet the end is shown,
    // and only once.
    Start(Tween(0, [&](float share) { shown.push_back(share); }));
    EXPECT_EQ(shown, std::vector{1.f});
}
