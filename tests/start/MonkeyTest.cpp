#include "tools/autoplay/Monkey.h"
#include "tests/Test.h"

TEST(MonkeyTest, RandomTouchesBreakNothingAndLeaveAWayHome) {
    Monkey monkey(1);
    for (const std::string& complaint : monkey.Play(500))
        ADD_FAILURE() << complaint;
    EXPECT_GE(monkey.Visits.size(), 8u);
}
