/*
 * Checks how seconds since 1970 become dates and back, how the server's offset shifts the present,
 * and how weeks and months are cut. Results beyond the range of dates are expected to stop at the
 * first or last date. The offset is shared state that outlives a test, so it has to be put back to
 * 0.
 */
#include "model/time/UnixTimeUtility.h"
#include "model/account/MailBox.h"
#include "model/time/DateTimeExtensions.h"
#include "tests/Test.h"

TEST(UnixTimeUtility, RoundsToMillisecondsAndKnowsNever) {
    auto epoch = DateTime::Of(1970, 1, 1);
    // A tick is 100 nanoseconds, so 1.001 seconds are 10'010'000 ticks. Half a millisecond rounds
    // away from zero on both sides. Half a second past 2'500'000'000 already means the greatest
    // date.
    struct {
        double unix;
        DateTime date;
    } table[] = {
        {0, epoch},
        {1.0004, epoch.AddTicks(10'000'000)},
        {1.0005, epoch.AddTicks(10'010'000)},
        {-1.0005, epoch.AddTicks(-10'010'000)},
        {2'500'000'000, DateTime::Of(2049, 3, 22, 4, 26, 40)},
        {2'500'000'000.5, DateTime::MaxValue},
        {253402300800, DateTime::MaxValue},
        {-1e300, DateTime::MinValue},
    };
    for (auto& row : table)
        EXPECT_EQ(UnixTimeUtility::FromUnixTime(row.unix), row.date) << row.unix;
    EXPECT_EQ(UnixTimeUtility::ToUnixTime(DateTime::MaxValue), 253402300800);
    EXPECT_EQ(DateTime::MaxValue.Year(), 9999);
}

TEST(UnixTimeUtility, GoesByTheServersClock) {
    Clock::Stop(UnixTimeUtility::ToUnixTime(DateTime::Of(2024, 2, 28, 23)));
    // The 0.4 milliseconds must be rounded off, or the time would miss midnight.
    UnixTimeUtility::SetServerTimeOffset(3600.0004);
    EXPECT_EQ(UnixTimeUtility::NowDateTime(), DateTime::Of(2024, 2, 29));
    EXPECT_EQ(UnixTimeUtility::Now(), Clock::Now() + 3600);
    EXPECT_EQ(MailMessage().CreationTime, Clock::Now() + 3600);
    UnixTimeUtility::SetServerTimeOffset(1e300);
    EXPECT_EQ(UnixTimeUtility::NowDateTime(), DateTime::MaxValue);
    UnixTimeUtility::SetServerTimeOffset(0);
}

TEST(DateTime, WeeksAndMonths) {
    auto monday = DateTime::Of(2024, 2, 26);
    for (auto date : {monday, DateTime::Of(2024, 3, 3, 23, 59), DateTime::Of(2024, 2, 29, 12)}) {
        EXPECT_EQ(DateTimeExtensions::StartOfWeek(date, DayOfWeek::Monday), monday);
        EXPECT_EQ(DateTimeExtensions::EndOfWeek(date, DayOfWeek::Monday), DateTime::Of(2024, 3, 4));
    }
    EXPECT_EQ(DateTimeExtensions::StartOfWeek(monday, DayOfWeek::Sunday), DateTime::Of(2024, 2, 25));
    EXPECT_EQ(DateTimeExtensions::StartOfMonth(DateTime::Of(2024, 1, 31, 18)), DateTime::Of(2024, 1, 1));
    auto last = DateTime::Of(2024, 1, 31, 18);
    // A day that the new month lacks becomes its last one.
    EXPECT_EQ(last.AddMonths(1), DateTime::Of(2024, 2, 29, 18));
    EXPECT_EQ(last.AddMonths(-2), DateTime::Of(2023, 11, 30, 18));
    EXPECT_EQ(DateTime::MaxValue.AddMonths(1), DateTime::MaxValue);
    EXPECT_EQ(DateTime::MinValue.AddDays(-1), DateTime::MinValue);
    // 876'600 hours are 36'525 days, one more than these hundred years have, because 2100 is no
    // leap year: hence the 27th and not the 26th.
    EXPECT_EQ(monday.AddHours(876'600), DateTime::Of(2124, 2, 27)) << "an offer of a hundred years";
    // Counted in ticks this exceeds 64 bits, so it must stop at the limit instead of wrapping.
    EXPECT_EQ(monday.AddDays(2'000'000'000), DateTime::MaxValue);
}
