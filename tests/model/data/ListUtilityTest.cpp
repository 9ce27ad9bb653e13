/*
 * Checks taking, peeking and drawing from a list, including an empty one, where TryTakeLast resets
 * its output and TakeLast throws.
 */
#include "model/data/ListUtility.h"
#include "tests/Test.h"

TEST(ListUtilityTest, TakesAndShuffles) {
    std::vector<std::string> list{"a", "b", "c"};
    std::string taken;
    EXPECT_TRUE(ListUtility::TryPeekLast(list, taken));
    EXPECT_EQ(taken, "c");
    EXPECT_EQ(ListUtility::TakeFirst(list), "a");
    EXPECT_EQ(ListUtility::TakeLast(list), "c");
    EXPECT_TRUE(ListUtility::TryTakeLast(list, taken));
    EXPECT_EQ(taken, "b");
    EXPECT_FALSE(ListUtility::TryTakeLast(list, taken));
    EXPECT_EQ(taken, "");
    EXPECT_EQ(ListUtility::TakeRandom(list), "");
    EXPECT_THROW(ListUtility::TakeLast(list), std::out_of_range);

    // The fixed seed makes the order below repeatable. The shuffle uses two draws; the third, 0.46
    // * 3 = 1.38, picks index 1.
    Random::Default() = Random(1);  // draws 0.24, 0.11, 0.46
    list = {"a", "b", "c"};
    ListUtility::Shuffle(list);
    EXPECT_EQ(list, (std::vector<std::string>{"b", "c", "a"}));
    EXPECT_EQ(ListUtility::TakeRandom(list), "c");
    // Random picks leave the list as it was, and asking for too many gives all.
    EXPECT_EQ(ListUtility::TakeRandom(list, 2), (std::vector<std::string>{list[0], list[1]}));
    EXPECT_EQ(ListUtility::TakeRandom(list, 9).size(), 3u);
    EXPECT_EQ(list.size(), 3u);
}
