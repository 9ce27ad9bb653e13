/*
 * Checks the current floor of a clone tower and whether blitz is available, by building a tower
 * from a list of results per table row. The current floor is the first one not won, or the last
 * when all are won.
 */
#include "model/modes/CloneTowerUtility.h"
#include "model/account/CloneTowerInfo.h"
#include "tests/Test.h"

TEST(CloneTowerUtility, CurrentFloorAndBlitz) {
    struct {
        std::vector<int> results;  // -1: not fought
        int checkpoint, current;
        // Blitz needs a checkpoint above the current floor: 3 over 2 allows it, 3 over 3 doesn't.
        bool isOver, canBlitz;
    } table[] = {
        {{-1, -1}, 1, 1, false, false}, {{-1, -1}, 2, 1, false, true}, {{3, 0, 1}, 3, 2, false, true},
        {{1, 1, 1}, 3, 3, true, false}, {{1, 1, 1}, 4, 3, true, true}, {{}, 0, 0, true, false},
    };
    for (auto& row : table) {
        CloneTowerInfo info;
        info.CheckpointLevel = row.checkpoint;
        for (int result : row.results) {
            auto floor = std::make_shared<CloneTowerBattleInfo>();
            floor->FloorNumber = int(info.FloorBattles.size()) + 1;
            // A floor not fought keeps a null BattleResult, unlike one fought with result 0;
            // neither counts as won.
            if (result >= 0) {
                auto battle = std::make_shared<BattleResult>();
                battle->Result = BattleProgressState(result);
                floor->BattleResult = battle;
            }
            info.FloorBattles.push_back(floor);
        }
        EXPECT_EQ(CloneTowerUtility::GetCurrentFloorNumber(info), row.current);
        EXPECT_EQ(CloneTowerUtility::GetCurrentBattleFloor(info) == nullptr, row.isOver);
        EXPECT_EQ(CloneTowerUtility::IsBlitzAvailable(info), row.canBlitz);
    }
}
