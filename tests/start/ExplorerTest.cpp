#include "tools/autoplay/Explorer.h"
#include "tests/Test.h"

TEST(ExplorerTest, FromAnEmptyMachineThroughEveryDoor) {
    Explorer explorer;
    for (const std::string& complaint : explorer.Play())
        ADD_FAILURE() << complaint;
}
