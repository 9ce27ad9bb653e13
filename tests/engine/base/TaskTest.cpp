#include "tests/Test.h"

struct Guard {
    std::string& log;
    ~Guard() { log += "unwound "; }
};

static void Frame(double seconds = 0.1) {
    Time::Advance(seconds);
    Tasks::RunDue();
    Tasks::RunEndOfFrame();
}

static Task<int> AddLater(int a, int b) {
    co_await NextFrame();
    co_return a + b;
}

static Task<> Collect(std::string* log) {
    *log += std::to_string(co_await AddLater(1, 2)) + " ";
    co_await Seconds(0.25);
    *log += "waited ";
}

TEST(Task, StartsAtOnceAndGoesOnFrameByFrame) {
    std::string log;
    Start(Collect(&log));
    EXPECT_EQ(log, "");
    Frame();
    EXPECT_EQ(log, "3 ");
    Frame(), Frame();
    EXPECT_EQ(log, "3 ");
    Frame();
    EXPECT_EQ(log, "3 waited ");
    EXPECT_EQ(Tasks::Running(), 0);
}

static Task<> Ask(std::string* log, Later<int> answer) {
    *log += std::to_string(co_await answer) + " ";
    co_await NextFrame();
    *log += "next frame ";
}

TEST(Task, GoesOnBetweenFramesWhenItWasAnswered) {
    std::string log;
    Later<int> answer;
    while (Tasks::RunAnswered()) {}  // what other tests have left
    Start(Ask(&log, answer));
    EXPECT_FALSE(Tasks::RunAnswered());
    answer.Resolve(7);
    EXPECT_EQ(log, "");
    EXPECT_TRUE(Tasks::RunAnswered());
    EXPECT_FALSE(Tasks::RunAnswered());
    EXPECT_EQ(log, "7 ");
    Frame();
    EXPECT_EQ(log, "7 next frame ");
}

static Task<> Guarded(std::string* log) {
    Guard guard{*log};
    co_await AddLater(1, 2);
    co_await Seconds(1000);
    *log += "never ";
}

TEST(Task, StoppedRoutineUnwindsAtItsInnermostWait) {
    std::string log;
    Routine routine(Guarded(&log));
    Frame();
    EXPECT_TRUE(routine.IsRunning());
    routine.Stop();
    EXPECT_EQ(log, "unwound ");
    EXPECT_FALSE(routine.IsRunning());
    EXPECT_EQ(Tasks::Running(), 0);
}

static Task<> StopsItself(std::string* log, Routine* self) {
    Guard guard{*log};
    co_await NextFrame();
    self->Stop();
    *log += "still here ";
    co_await AddLater(1, 2);
    *log += "never ";
}

TEST(Task, RoutineThatStopsItselfEndsAtItsNextWait) {
    std::string log;
    Routine routine;
    routine = Routine(StopsItself(&log, &routine));
    Frame();
    Frame();
    EXPECT_EQ(log, "still here unwound ");
    EXPECT_EQ(Tasks::Running(), 0);
}

static Task<> BeginsAnewWhenCancelled(std::string* log) {
    struct Restart {
        std::string* log;
        ~Restart() { Start(Guarded(log)); }
    } restart{log};
    co_await NextFrame();
}

TEST(Task, CancelAllLeavesNothing) {
    std::string log;
    Later<int> never;
    Start(Guarded(&log));
    Start(BeginsAnewWhenCancelled(&log));
    Start([](Later<int> later) -> Task<> { co_await later; }(never));
    Tasks::CancelAll();
    EXPECT_EQ(log, "unwound unwound ");
    EXPECT_EQ(Tasks::Running(), 0);
}

TEST(Task, ErrorsReachWhoAwaitsOrTheLog) {
    auto fails = []() -> Task<int> {
        co_await NextFrame();
        throw std::runtime_error("no {0} luck");
    };
    std::string caught;
    Start([](auto fails, std::string* caught) -> Task<> {
        try {
            co_await fails();
        } catch (const std::exception& error) {
            *caught = error.what();
        }
    }(fails, &caught));
    Start(fails());
    Frame();
    EXPECT_EQ(caught, "no {0} luck");
    EXPECT_TRUE(TookError("no {0} luck"));
}

TEST(Task, AnswersNeverComeInsideTheCall) {
    Later<int> later;
    int got = 0;
    Start([](Later<int> later, int* got) -> Task<> { *got = co_await later; }(later, &got));
    later.Resolve(7);
    EXPECT_EQ(got, 0);
    Frame();
    EXPECT_EQ(got, 7);

    int worked = 0;
    Start([](int* worked) -> Task<> { *worked = co_await OnWorker([] { return 5; }); }(&worked));
    while (Tasks::IsWorking())
        std::this_thread::yield();
    EXPECT_EQ(worked, 0);
    Frame();
    EXPECT_EQ(worked, 5);
}

TEST(Task, APostedActionThatThrowsEndsAlone) {
    bool ran = false;
    MainThread::Post([] { throw std::runtime_error("out of luck"); });
    MainThread::Post([&] { ran = true; });
    EXPECT_NO_THROW(Frame());
    EXPECT_TRUE(ran && TookError("out of luck"));
}
