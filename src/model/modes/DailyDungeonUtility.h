#pragma once

struct DateTime;

/// What screen, battle and server agree on, so that everybody meets the same dungeon on one day.
struct DailyDungeonUtility {
    /// Of that day's rooms and buff. It wraps in 2038, and goes on.
    static int SeedOf(DateTime day);
    /// How many lesser bosses a player of this level may leave behind him at the start.
    static int MiniBossesToSkip(int accountLevel);
};
