/*
 * Pins the seeded generator to known numbers, and checks that the streams of RandomManager, and
 * the default generators of two threads, don't disturb each other.
 */
#include "model/battle/RandomManager.h"
#include "tests/Test.h"
#include <thread>

static constexpr int SMALLEST = std::numeric_limits<int>::min(), LARGEST = std::numeric_limits<int>::max();

static std::vector<int> Draws(int seed, int min, int max, size_t count) {
    RandomManager random;
    random.Initialize(seed);
    std::vector<int> drawn;
    while (drawn.size() < count)
        drawn.push_back(random.Next(RandomType::Combat, min, max));
    return drawn;
}

// The server makes the same draws.
TEST(RandomManagerTest, DrawsAreTheKnownOnes) {
    Random zero(0);
    // NextDouble is a whole sample divided by LARGEST, so multiplying and rounding brings the
    // sample back.
    for (int64_t sample : {1559595546, 1755192844, 1649316166})
        EXPECT_EQ(RoundToLong(zero.NextDouble() * LARGEST), sample);
    EXPECT_EQ(Draws(1, 0, 100, 5), (std::vector<int>{24, 11, 46, 77, 65}));
    EXPECT_EQ(Draws(42, 0, 100, 5), (std::vector<int>{66, 14, 12, 52, 16}));
    EXPECT_EQ(Draws(1, SMALLEST, LARGEST, 3), (std::vector<int>{-534011720, -1002897800, 1412011071}));
    EXPECT_EQ(Draws(-42, 0, 100, 5), Draws(42, 0, 100, 5));
    // The smallest int has no positive counterpart, so it can't just lose its sign like -42 and
    // draws like LARGEST instead.
    EXPECT_EQ(Draws(SMALLEST, 0, 100, 60), Draws(LARGEST, 0, 100, 60));
}

TEST(RandomManagerTest, StreamsAreApart) {
    RandomManager random;
    EXPECT_THROW(random.Next(RandomType::Combat, 0, 1), std::out_of_range);
    random.Initialize(1);
    EXPECT_EQ(random.Next(RandomType::Combat, 5, 5), 5);
    EXPECT_EQ(random.Next(RandomType::Combat, 0, 1), 0);
    // Seed 1 draws 24, 11, 46, as above: the two calls with a single possible result used up the
    // first two. The untouched stream below starts at 24 again.
    EXPECT_EQ(random.Next(RandomType::Combat, 0, 100), 46) << "draws without a choice are draws";
    EXPECT_EQ(random.Next(RandomType::DungeonMapper, 0, 100), 24);
    // Neither Next01 nor a draw made on the stream itself adds to the usage count; Next on the
    // manager does.
    random.Next01(RandomType::TileSet);
    random.GetRandomByType(RandomType::TileSet).Next(0, 9);
    EXPECT_EQ(random.GetUsageCount(RandomType::Combat), 3);
    EXPECT_EQ(random.GetUsageCount(RandomType::TileSet), 0);
    EXPECT_THROW(random.Next(RandomType::Combat, 2, 1), std::invalid_argument);
    random.Initialize(42);
    EXPECT_EQ(random.GetUsageCount(RandomType::Combat), 0);
    EXPECT_EQ(random.Seed(), 42);
}

TEST(RandomTest, AServerOnAnotherThreadDrawsForItself) {
    Random::Default() = Random(1);
    std::thread([] { Random::Default().Next(0, 100); }).join();
    // Had the other thread shared this generator, 24 would be gone and the next draw would be 11.
    EXPECT_EQ(Random::Default().Next(0, 100), 24);
}
