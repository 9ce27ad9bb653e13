/*
 * Checks the text beside a hero's shard bar: where counting begins after a gain, how it steps up,
 * and what it shows for a recruit or a hero at the top.
 */
#include "store/recruiting/ShardRewardGroupV2.h"
#include "model/characters/Character.h"
#include "tests/content/AdvancedScreenTest.h"

struct ShardRewardGroupV2Test : AdvancedScreenTest {
    static std::string Shown() {
        return TextAt("_shardAmount") + " " + TextAt("_shardsEarnedTotalText") + (Robot::Find("_tierUpReady") ? " ready" : "");
    }
};

TEST_F(ShardRewardGroupV2Test, CountsFromWhereTheHeroWasToWhatHeHas) {
    auto& bar = Show<ShardRewardGroupV2>();
    // Two gained out of 31 start the bar at 29. One step fills it to 30, and the step after that
    // must already match the final amount.
    ChangeHero("odo", [](Character& odo) { odo.ShardProgress = 31; });  // of 30
    bar.Setup(2, "odo", 31, false);
    EXPECT_EQ(Shown(), "29/30 ");
    bar.IncrementShard();
    EXPECT_EQ(Shown(), "30/30 +1 ready");
    bar.IncrementShard();
    const std::string counted = Shown();
    bar.SetFinalShardAmounts();
    EXPECT_EQ(Shown(), counted);

    bar.Setup(10, "odo", 31, true);
    EXPECT_EQ(Shown(), "0/30 ") << "a recruit begins with nothing";
    bar.Setup(3, "aurelia", 12, false);
    bar.SetFinalShardAmounts();
    EXPECT_EQ(Shown(), "12/MAX +3");
}
