#pragma once
#include "model/characters/Mod.h"
#include "tests/characters/roster/HeroesTest.h"

/// The loose stones have the ids 1 to 8: flint, granite, quartz and pearl, each of tier 1 and then of tier 2; the first is
/// locked. Brannoc wears 9, Ravenna 10 to 12.
struct StonesTest : HeroesTest {
    /// Taps one after the other, and waits for what each sends. Besides places: "#3" is that stone of the topmost list, "@0" that
    /// slot of the board, "bag" the way from home to all stones, and "=odo" the way to that hero's board.
    static void Play(const std::vector<std::string>& steps);

    /// The answer to this tap is lost, and the player doesn't ask again. The account has caught up afterwards.
    void TapAndGiveUp(const char* button, const char* path);

    /// The ids of the topmost list.
    static std::vector<int> Listed();
    static Shared<Mod> Stone(int id);
    void ChangeStone(int id, const std::function<void(Mod&)>& change);
};
