#include "model/modes/DailyDungeonUtility.h"
#include "model/data/Records.h"
#include "model/globals/GlobalsData.h"
#include "model/time/UnixTimeUtility.h"

static constexpr int FIRST_LEVEL_THAT_SKIPS = 10;

/// A battle starts with a seed above 0 only, and random numbers are the same for a seed and its negative.
int DailyDungeonUtility::SeedOf(DateTime day) { return std::abs(int32_t(int64_t(UnixTimeUtility::ToUnixTime(day)))); }

int DailyDungeonUtility::MiniBossesToSkip(int accountLevel) {
    const int levelsEach = Records().Globals()->_dailyDungeonAccountLevelsPerMiniBossSkip;
    return levelsEach ? (accountLevel - FIRST_LEVEL_THAT_SKIPS) / levelsEach : 0;
}
