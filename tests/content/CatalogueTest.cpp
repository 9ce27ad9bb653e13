#include "model/Character.h"
#include "tests/content/GameRecords.h"
#include "tests/Test.h"

struct CatalogueTest : testing::Test {
    GameRecords records;
};

TEST_F(CatalogueTest, ANewGuildHasSixHeroes) { EXPECT_EQ(records.NewAccount()->Characters->size(), 6u); }
