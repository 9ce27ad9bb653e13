/*
 * Turns numbers and dates into text by patterns and compares the result letter by letter.
 * FormatValue writes a single value, Format puts values into numbered places in a text, and
 * DateText and LocalDateText write seconds since 1970. ReadDate goes the other way and returns
 * nothing for a text that isn't exactly in its form. Wrong patterns and places don't throw: they
 * leave plain or unchanged text.
 */
#include "engine/base/DateText.h"
#include "tests/Test.h"

struct NumberCase {
    // Keeps the type it was made from, and that shows: a float has up to 7 digits and a double up
    // to 15, so a third ends after seven threes.
    FormatValue value;
    const char *pattern, *text;
};

TEST(Format, WritesNumbersByTheirPattern) {
    const float nan = std::numeric_limits<float>::quiet_NaN();
    // Halves are rounded away from zero and by decimal digits: 2.5 gives 3, -2.5 gives -3, and the
    // double 12.35 gives 12.4 although its stored value lies slightly below. Percent is multiplied
    // before rounding, so 0.125 is 12.5 and becomes 13%. A result of zero loses its minus, as -0.4
    // does. INT64_MIN needs care, since its positive counterpart doesn't fit into 64 bits with a
    // sign.
    for (auto& [value, pattern, text] : std::initializer_list<NumberCase>{
             {12345, "N0", "12,345"},
             {-1234567, "N0", "-1,234,567"},
             {999, "N0", "999"},
             {INT64_MIN, "N0", "-9,223,372,036,854,775,808"},
             {1234.5, "N2", "1,234.50"},
             {1234.565f, "N1", "1,234.6"},
             {12345.6f, "N0", "12,346"},
             {16777216.f, "N0", "16,777,216"},
             {1e20, "N0", "100,000,000,000,000,000,000"},
             {999.996, "F2", "1000.00"},
             {12.3456f, "F3", "12.346"},
             {0.004, "F2", "0.00"},
             {0.5f, "P", "50.00%"},
             {0.25f, "P0", "25%"},
             {0.125f, "P0", "13%"},
             {0.12345, "P2", "12.35%"},
             {-0.07f, "P0", "-7%"},
             {11.7f, "P0", "1,170%"},
             {7, "D2", "07"},
             {-7, "D2", "-07"},
             {123, "D2", "123"},
             {10, "X2", "0A"},
             {0xC0FFEE, "X2", "C0FFEE"},
             {12345678, "#,0", "12,345,678"},
             {0, "#,##0", "0"},
             {123.45f, "#,0", "123"},
             {0, "#", ""},
             {12.35f, "0.#", "12.4"},
             {12.35, "0.#", "12.4"},
             {12.04f, "0.#", "12"},
             {99.96f, "0.#", "100"},
             {0.05f, "0.#", "0.1"},
             {1.256f, "0.##", "1.26"},
             {1.5f, "0.00", "1.50"},
             {0.256f, "0%", "26%"},
             {5, "x0", "x5"},
             {5, "000", "005"},
             {2.5f, "N0", "3"},
             {-2.5f, "N0", "-3"},
             {-0.4f, "N0", "0"},
             {-0.f, "", "0"},
             {nan, "N0", "NaN"},
             {-INFINITY, "P0", "-Infinity"},
             {0.1f, "", "0.1"},
             {0.15f * 100, "", "15"},
             {1.f / 3, "", "0.3333333"},
             {2.0 / 3, "", "0.666666666666667"},
             {1e10f, "", "1E+10"},
             {4.99, "", "4.99"},
             {5, "N99999999999", "5"},
             {5, "nothing", "5"},
             {1e-30f, "N2", "0.00"},
         })
        EXPECT_EQ(value.ToText(pattern), text) << pattern;
}

TEST(Format, FillsPlacesAndSurvivesStrayBraces) {
    // Places may come in any order and be used more than once.
    EXPECT_EQ(Format("{1:N0}/{0} {0}", "a", 1234), "1,234/a a");
    // The width counts letters, not bytes: é takes two bytes in UTF-8 but still gets four spaces.
    // A negative width puts the spaces on the right.
    EXPECT_EQ(Format("[{0,5}|{0,-5}|{1,4:F1}]", "é", 2.f), "[    é|é    | 2.0]");
    // Two braces stand for one that is printed, so the inner pair alone is the place.
    EXPECT_EQ(Format("{{{0}}}", 1), "{1}");
    // What was filled in isn't searched for places again.
    EXPECT_EQ(Format("{0}", "{0} {1}"), "{0} {1}");
    for (const char* stray : {"{", "}", "{}", "{5}", "{-1}", "{x}", "{0", "{0 }", "{99999999999999999999}", "a{:N0}"})
        EXPECT_EQ(Format(stray, 7), stray);
    // A stray brace is kept as it is, and reading goes on right behind it, so the place that
    // follows is still filled.
    EXPECT_EQ(Format("{ {0}", 7), "{ 7");
    // Widths from a text must not decide how much memory is used. The second one is also the
    // smallest int, which can't be negated.
    EXPECT_LT(Format("{0,2147483647}{0,-2147483648}", 7).size(), 1000u);
}

TEST(Format, WritesDates) {
    double time = 1709210096.29;  // 29 February 2024
    EXPECT_EQ(DateText(time, SHORT_DATE), "02/29/2024");
    EXPECT_EQ(DateText(time, SHORT_TIME), "12:34");
    // The double nearest to this time ends in about .28999996, so simply cutting off after two
    // decimals would show 28.
    EXPECT_EQ(DateText(time, "MMMM d, yy, H:m:ss.ff"), "February 29, 24, 12:34:56.29");
    // Times before 1970 are rounded down to the second. Rounded toward zero, -0.5 would land on
    // January 1, 1970.
    EXPECT_EQ(DateText(-0.5, "MMM d yyyy HH:mm:ss"), "Dec 31 1969 23:59:59");
    // Times beyond the calendar are held at its last and first year.
    EXPECT_EQ(DateText(INFINITY, "yyyy"), "9999");
    EXPECT_EQ(DateText(-INFINITY, "yyyy"), "0001");
}

TEST(Format, LocalTimesFollowTheTravellerAndTheSummer) {
    const double WINTER_TIME_ENDS = 1'774'746'000;  // 29 March 2026, 01:00
    for (auto [zone, before, after] :
         {std::tuple{"CET-1CEST,M3.5.0,M10.5.0/3", "29 01:59", "29 03:00"}, {"EST5EDT,M3.2.0,M11.1.0", "28 20:59", "28 21:00"}}) {
        // The zone changes between calls in the same run, so LocalDateText has to notice the new
        // TZ. In the first zone the clock jumps from 01:59 to 03:00. The second changed to summer
        // time earlier in March, so there the same second just leads from 20:59 to 21:00.
        setenv("TZ", zone, true);
        EXPECT_EQ(LocalDateText(WINTER_TIME_ENDS - 1, "d HH:mm"), before);
        EXPECT_EQ(LocalDateText(WINTER_TIME_ENDS, "d HH:mm"), after);
    }
    // The environment belongs to the whole process, and later tests shouldn't run in the last of
    // these zones.
    unsetenv("TZ");
}

TEST(Format, KnowsCurrencies) {
    EXPECT_EQ(CurrencySymbol("EUR"), "€");
    // An unknown code gives an empty text instead of an error.
    EXPECT_EQ(CurrencySymbol("???"), "");
}

TEST(Format, DatesAreReadWithUpToNineDecimals) {
    // The T, the closing Z and a day that exists are required, and a point needs one to nine
    // digits behind it. Decimals count forward even before 1970: 23:59:59 is -1, and with .25 it
    // becomes -0.75.
    const std::pair<const char*, std::optional<double>> TEXTS[] = {{"2001-09-09T01:46:40Z", 1e9},
                                                                   {"2001-09-09T01:46:40.5Z", 1e9 + 0.5},
                                                                   {"2001-09-09T01:46:40.123456789Z", 1e9 + 0.123456789},
                                                                   {"1969-12-31T23:59:59.25Z", -0.75},
                                                                   {"2001-09-09T01:46:40.1234567890Z", {}},
                                                                   {"2001-09-09T01:46:40.Z", {}},
                                                                   {"2001-09-09T01:46:40.-5Z", {}},
                                                                   {"2001-09-09T01:46:40", {}},
                                                                   {"2001-09-09 01:46:40Z", {}},
                                                                   {"2001-02-29T01:46:40Z", {}},
                                                                   {"2001-13-01T01:46:40Z", {}},
                                                                   {"", {}}};
    for (const auto& [text, time] : TEXTS)
        EXPECT_EQ(ReadDate(text), time) << text;
}
