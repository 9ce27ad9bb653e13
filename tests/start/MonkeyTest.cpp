#include "tools/autoplay/Monkey.h"
#include "tests/Test.h"

struct MonkeyTest : testing::TestWithParam<bool> {};

TEST_P(MonkeyTest, RandomTouchesBreakNothingAndLeaveAWayHome) {
    Monkey monkey(1, GetParam());
    for (const std::string& complaint : monkey.Play(500))
        ADD_FAILURE() << complaint;
    EXPECT_GE(monkey.Visits.size(), 8u);
}
INSTANTIATE_TEST_SUITE_P(Newcomer, MonkeyTest, testing::Bool());
