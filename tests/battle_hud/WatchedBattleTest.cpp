/*
 * Plays a battle twice with the same seed, once watched at 1280 by 720 and once unseen, and
 * expects the same log from both.
 */
#include "model/battle/BattleData.h"
#include "tests/Test.h"
#include "tools/fight/Fight.h"

static std::string LogOf(const char* battle, bool isWatched) {
    Fight fight;
    if (isWatched)
        Fight::Watch(1280, 720);
    fight.Play(Fight::Parameters(fight.Get<BattleData>(battle), 3));
    return fight.LogText();
}

TEST(WatchedBattleTest, ComesOutAsOneThatNobodySees) {
    for (const char* battle : {"mother-mires-kitchen", "court-gate"})
        EXPECT_EQ(LogOf(battle, true), LogOf(battle, false)) << battle;
}
