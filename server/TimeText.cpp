/*
 * Formats whole seconds through DateText and adds the remaining ticks as decimals by hand.
 */
#include "server/TimeText.h"
#include "engine/base/DateText.h"
#include "model/time/UnixTimeUtility.h"

std::string TimeText(DateTime time) {
    const int64_t fraction = time.Ticks % DateTime::SECOND;
    std::string text = DateText(UnixTimeUtility::ToUnixTime(time.AddTicks(-fraction)), "yyyy-MM-ddTHH:mm:ss");
    if (fraction == 0)
        return text + "Z";
    // Adding SECOND keeps leading zeros; with seven digits, 1200000 becomes 120000000 and ends as
    // 120.
    std::string decimals = std::to_string(DateTime::SECOND + fraction).substr(1) + "00";
    while (decimals.ends_with("000"))
        decimals.resize(decimals.size() - 3);
    return text + "." + decimals + "Z";
}
