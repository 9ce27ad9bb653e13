/*
 * Checks the helpers of UIUtility by pairs of input and expected result: numbers and times as
 * text, the place of a popup and the link to the store. The edges of the ranges and the rounding
 * are where a change would show.
 */
#include "ui/UIUtility.h"
#include "engine/content/Content.h"
#include "engine/device/Device.h"
#include "tests/Test.h"

TEST(UIUtility, RomanNumerals) {
    const std::pair<int, const char*> numerals[] = {{0, ""}, {4, "IV"}, {9, "IX"}, {1994, "MCMXCIV"}, {3999, "MMMCMXCIX"}};
    for (auto [number, roman] : numerals)
        EXPECT_EQ(UIUtility::ToRoman(number), roman);
    // The range is 0 to 3999. Zero is allowed and gives an empty text, while the numbers just
    // outside throw.
    EXPECT_THROW(UIUtility::ToRoman(-1), std::out_of_range);
    EXPECT_THROW(UIUtility::ToRoman(4000), std::out_of_range);
}

TEST(UIUtility, AbbreviatedNumbers) {
    // Without thousands, a unit is used only from ten of it on: 9999 stays whole and 12345 becomes
    // 12.3 K. The unit is chosen before rounding, so 9999999 is still counted in K and rounds to
    // 10,000 K, not 10 M. Without the space, the unit is written smaller instead.
    struct {
        double value;
        bool thousands, space;
        const char* text;
    } const cases[] = {{999, true, true, "999"},
                       {9999, false, true, "9,999"},
                       {9999, true, true, "10 K"},
                       {12345, false, true, "12.3 K"},
                       {12350, false, true, "12.4 K"},
                       {123456, false, true, "123 K"},
                       {9999999, false, true, "10,000 K"},
                       {10500000, false, true, "10.5 M"},
                       {123456789, false, false, "123<size=60%>M</size>"}};
    for (auto& [value, thousands, space, text] : cases)
        EXPECT_EQ(UIUtility::ToAbbreviation(value, thousands, space), text);
}

TEST(UIUtility, PopupStaysInItsArea) {
    // The area reaches from 100 to 1100 across and from 100 to 700 in y. The last argument is half
    // the popup's size, and its position is the middle of its width and the end of its height. So
    // {50, 100} allows x from 150 to 1050 and y from 300 to 700.
    const Rect area{100, 100, 1000, 600};
    EXPECT_EQ(UIUtility::GetBoundsCorrectedPosition(area, {500, 500}, {50, 100}), Vec2(500, 500));
    EXPECT_EQ(UIUtility::GetBoundsCorrectedPosition(area, {0, 150}, {50, 100}), Vec2(150, 300));
    EXPECT_EQ(UIUtility::GetBoundsCorrectedPosition(area, {2000, 2000}, {50, 100}), Vec2(1050, 700));
    // Neither side fits, and the limits cross. For x the upper one wins, 1100 - 600 = 500; for y
    // the lower one, 100 + 800 = 900.
    EXPECT_EQ(UIUtility::GetBoundsCorrectedPosition(area, {500, 500}, {600, 400}), Vec2(500, 900));  // too large
}

TEST(UIUtility, StorePageOfThePlatform) {
    Content::UseFolder(Content::FolderBesideProgram());
    Device::SetPlatform(Device::PlatformKind::Android);
    EXPECT_EQ(UIUtility::GetStoreLink(), "market://details?id=com.example.game");
    Content::Shutdown();
}

TEST(UIUtilityTest, CountdownTexts) {
    constexpr double MINUTE = 60, HOUR = 3600, DAY = 86400;
    // The unit is chosen before rounding, so 59.5 gives 60s and not 1m. A half goes to the even
    // number, which makes 30.5 into 30s. Where two units are shown, the smaller is cut off: a
    // second short of two hours is 1h 59m.
    for (auto [seconds, text] : {std::pair(-0.1, ""),
                                 {0, "0s"},
                                 {30.5, "30s"},
                                 {59.5, "60s"},
                                 {59 * MINUTE + 40, "60m"},
                                 {HOUR, "1h 0m"},
                                 {2 * HOUR - 1, "1h 59m"},
                                 {DAY - MINUTE, "23h 59m"},
                                 {2 * DAY - MINUTE, "1d 23h"},
                                 {100 * DAY, "100d 0h"}})
        EXPECT_EQ(UIUtility::FormatTimeSpan(seconds), text) << seconds;
    // Less than a second, or a time still to come, is "Just Now". Halves go to the even number
    // here too: 1.5 and 2.5 seconds both give 2s, and 36 and 60 hours, 1.5 and 2.5 days, both give
    // 2d.
    for (auto [seconds, text] : {std::pair(-5.0, "Just Now"),
                                 {0.9, "Just Now"},
                                 {1.5, "2s ago"},
                                 {2.5, "2s ago"},
                                 {90, "2m ago"},
                                 {23.6 * HOUR, "24h ago"},
                                 {36 * HOUR, "2d ago"},
                                 {60 * HOUR, "2d ago"}})
        EXPECT_EQ(UIUtility::FormatTimeInPast(seconds), text) << seconds;
}
