#include "ui/UIUtility.h"
#include "core/Settings.h"
#include "engine/device/Device.h"

namespace UIUtility {

std::string GetStoreLink() {
    switch (Device::Platform()) {
    case Device::PlatformKind::iPhone: return "itms-apps://itunes.apple.com/app/id" + Settings::AppleAppId();
    case Device::PlatformKind::Android: return "market://details?id=" + Settings::AndroidPackageId();
    default: return "https://play.google.com/store/apps/details?id=" + Settings::AndroidPackageId();
    }
}

std::string ToRoman(int number) {
    if (number < 0 || number >= 4000)
        throw std::out_of_range("insert value betwheen 1 and 3999");
    static const std::pair<int, const char*> NUMERALS[] = {{1000, "M"}, {900, "CM"}, {500, "D"}, {400, "CD"}, {100, "C"}, {90, "XC"}, {50, "L"},
                                                           {40, "XL"},  {10, "X"},   {9, "IX"},  {5, "V"},    {4, "IV"},  {1, "I"}};
    std::string roman;
    for (auto& [value, numeral] : NUMERALS)
        for (; number >= value; number -= value)
            roman += numeral;
    return roman;
}

std::string ToAbbreviation(double value, bool includeThousands, bool includeSpace) {
    struct Step {
        double from, unit;
        const char *pattern, *letter;
    };
    static const Step STEPS[] = {{1e8, 1e6, "#,0", "M"}, {1e7, 1e6, "0.#", "M"}, {1e5, 1e3, "#,0", "K"}, {1e4, 1e3, "0.#", "K"}, {1e3, 1e3, "0.#", "K"}};
    for (const Step& step : STEPS)
        if (value >= step.from && (step.from > 1e3 || includeThousands))
            return NumberText(value / step.unit, step.pattern) + Format(includeSpace ? " {0}" : "<size=60%>{0}</size>", step.letter);
    return NumberText(value, "#,0");
}

Vec2 GetBoundsCorrectedPosition(const Rect& restrictedArea, Vec2 selfPos, Vec2 size) {
    float left = restrictedArea.X, top = restrictedArea.Y, right = left + restrictedArea.Width, bottom = top + restrictedArea.Height;
    selfPos.x = std::min(std::max(selfPos.x, left + size.x), right - size.x);
    selfPos.y = std::max(std::min(selfPos.y, bottom), top + 2 * size.y);
    return selfPos;
}

}
