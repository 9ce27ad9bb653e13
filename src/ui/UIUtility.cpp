/*
 * Turns numbers, times and loot into the texts that screens show, and keeps a thing's place inside
 * an area. Nothing is kept between calls: input comes as arguments, apart from the platform, the
 * settings, the style sheet and the clock. Names and descriptions are picked by the loot's type
 * and by the class of its static data, tested in a fixed order where the first match wins, so the
 * order of the tests is part of the result. Loot with nothing special about its type is described
 * by the overload that takes the data alone.
 */
#include "ui/UIUtility.h"
#include "engine/base/MemberName.h"
#include "engine/canvas/Canvas.h"
#include "engine/device/Device.h"
#include "model/account/ProfilePortraitData.h"
#include "model/account/ProfileTitleData.h"
#include "model/characters/EquipmentData.h"
#include "model/characters/ModData.h"
#include "model/characters/PetData.h"
#include "model/characters/SkinData.h"
#include "model/costs/CurrencyData.h"
#include "model/costs/EnergyData.h"
#include "model/data/StaticDataManager.h"
#include "model/globals/FeatureUnlockData.h"
#include "model/globals/GlobalsAssetsData.h"
#include "model/globals/GlobalsData.h"
#include "model/loot/CraftItemData.h"
#include "model/loot/LootBoxData.h"
#include "model/loot/LootData.h"
#include "model/time/UnixTimeUtility.h"
#include "model/units/UnitData.h"
#include "services/Settings.h"

namespace UIUtility {

std::string GetStoreLink() {
    // The two mobile schemes open the store's own app. Elsewhere the web page of the Android
    // package is used, which a browser can show.
    switch (Device::Platform()) {
    case Device::PlatformKind::iPhone: return "itms-apps://itunes.apple.com/app/id" + Settings::AppleAppId();
    case Device::PlatformKind::Android: return "market://details?id=" + Settings::AndroidPackageId();
    default: return "https://play.google.com/store/apps/details?id=" + Settings::AndroidPackageId();
    }
}

Ink InkOf(std::string_view colors) { return Canvas::Styles()->InkOf(colors, {}); }

std::string ToRoman(int number) {
    // 4000 would need a fourth M, which this notation doesn't have.
    if (number < 0 || number >= 4000)
        throw std::out_of_range("insert value betwheen 1 and 3999");
    // Must run from large to small. The pairs such as CM and IV are entries of their own, so the
    // loop below needs no special case: 1994 takes M, CM, XC and IV and becomes "MCMXCIV". With 1
    // ahead of 4, a 4 would come out as "IIII".
    static const std::pair<int, const char*> NUMERALS[] = {{1000, "M"}, {900, "CM"}, {500, "D"}, {400, "CD"}, {100, "C"},
                                                           {90, "XC"},  {50, "L"},   {40, "XL"}, {10, "X"},   {9, "IX"},
                                                           {5, "V"},    {4, "IV"},   {1, "I"}};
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
    // The first step that fits is taken, so the largest stands first. Each row gives the least
    // value, the divisor, the number's pattern and the letter. Millions begin only at 10,000,000:
    // 2,500,000 is still "2,500 K", while 12,300,000 is "12.3 M".
    static const Step STEPS[] = {
        {1e8, 1e6, "#,0", "M"}, {1e7, 1e6, "0.#", "M"}, {1e5, 1e3, "#,0", "K"}, {1e4, 1e3, "0.#", "K"}, {1e3, 1e3, "0.#", "K"}};
    // Only the last row depends on `includeThousands`: 1,500 is "1.5 K" with it and "1,500"
    // without. Values that reach no step, negative ones among them, are written out in full.
    for (const Step& step : STEPS)
        if (value >= step.from && (step.from > 1e3 || includeThousands))
            return NumberText(value / step.unit, step.pattern) +
                   Format(includeSpace ? " {0}" : "<size=60%>{0}</size>", step.letter);
    return NumberText(value, "#,0");
}

static constexpr double MINUTE = 60, HOUR = 3600, DAY = 86400;

std::string FormatTimeSpan(double seconds) {
    // A countdown whose moment has passed arrives here as a negative span, as the energy timers of
    // TopBarHUD can.
    if (seconds < 0)
        return {};
    if (seconds < MINUTE)
        return Format("{0}s", RoundToInt(seconds));
    if (seconds < HOUR)
        return Format("{0}m", RoundToInt(seconds / MINUTE));
    // From an hour on, both parts are taken from one count of minutes, so they fit each other.
    // 7,140 seconds are 119 minutes, "1h 59m". 90,000 seconds are 1,500 minutes: one day, and 25
    // hours of which % 24 leaves 1, so "1d 1h".
    int64_t minutes = ToLong(seconds / MINUTE);
    if (seconds < DAY)
        return Format("{0}h {1}m", minutes / 60, minutes % 60);
    return Format("{0}d {1}h", minutes / 1440, minutes / 60 % 24);
}

std::string FormatTimeLeftToday() {
    // The clock is read once, so that the date and the time taken from it belong to the same
    // moment. At 22:30 the next midnight is 5,400 seconds away, "1h 30m".
    const DateTime now = UnixTimeUtility::NowDateTime();
    return FormatTimeSpan(now.Date().AddDays(1) - now);
}

std::string FormatTimeInPast(double seconds) {
    // Takes in negative spans too, so a moment slightly ahead of the clock also reads as now.
    if (seconds < 1)
        return "Just Now";
    if (seconds < MINUTE)
        return Format("{0}s ago", RoundToInt(seconds));
    if (seconds < HOUR)
        return Format("{0}m ago", RoundToInt(seconds / MINUTE));
    // Only one unit is shown here, and rounded: 7,500 seconds are a little over two hours, "2h
    // ago".
    if (seconds < DAY)
        return Format("{0}h ago", RoundToInt(seconds / HOUR));
    return Format("{0}d ago", RoundToInt(seconds / DAY));
}

std::string GetItemName(const LootData& loot) {
    const StaticData* data = loot._data.Data();
    // An item's own name goes before anything the loot's type would say. Without data each cast
    // here gives null, and the type alone has to supply the name.
    if (auto* item = dynamic_cast<const IItemData*>(data))
        return item->Name();
    // These types are named in general words, whatever their data is. Only shards look into it,
    // for the unit's name.
    switch (loot._lootType) {
    case LootType::Character:
    case LootType::CharacterShards: {
        auto* unit = dynamic_cast<const UnitData*>(data);
        return (unit ? unit->_name : "Character") + " Shards";
    }
    case LootType::CharacterXP: return "Character XP";
    case LootType::FeatureUnlock: return "Feature Unlock";
    case LootType::AccountLevelXP: return "Account XP";
    case LootType::TrainingXP: return "Training XP";
    case LootType::ProfilePortrait: return "Profile Portrait";
    case LootType::AllianceXP: return "Alliance XP";
    default: break;
    }
    if (auto* equipment = dynamic_cast<const EquipmentData*>(data))
        return Format("Tier {0} {1}", ToRoman(equipment->_equipmentTier), MemberName(equipment->_equipmentSlotType));
    // The tier goes in as it is stored, not as a Roman numeral like that of equipment above.
    if (auto* stone = dynamic_cast<const ModData*>(data))
        return Format("Tier {0} {1}", stone->_tier, MemberName(stone->_modShape));
    if (auto* title = dynamic_cast<const ProfileTitleData*>(data))
        return title->_displayText;
    if (auto* pet = dynamic_cast<const PetData*>(data))
        return pet->_displayName;
    return "???";
}

// Follows both pointers unchecked, so the globals and their assets must be loaded before a
// description is asked for.
static const GlobalsAssetsData& Assets(StaticDataManager& dataManager) { return *dataManager.Globals()->_globalAssetsData; }

std::string GetItemDescription(const LootData* loot, StaticDataManager& dataManager) {
    if (!loot)
        return {};
    // The types listed here share general texts from the globals. The others are told apart by the
    // class of their data.
    switch (loot->_lootType) {
    case LootType::Character:
    case LootType::CharacterShards: return Assets(dataManager)._characterShardsGenericDescription;
    case LootType::CharacterXP:
    case LootType::TrainingXP: return Assets(dataManager)._characterXPDescription;
    case LootType::AccountLevelXP: return Assets(dataManager)._accountXPDescription;
    case LootType::AllianceXP: return Assets(dataManager)._allianceXPDescription;
    default: return GetItemDescription(loot->_data.Data(), dataManager);
    }
}

// Joins a text for the category with one for the family. Each is looked up by itself, so a missing
// entry costs only its own half: without a family text the result still begins with the rarity's.
static std::string Describe(const CraftItemData& item, const GlobalsAssetsData& assets) {
    const std::string* rarity = assets._craftItemRarityDescriptions.Find(item._category);
    const std::string* family = assets._craftItemDescriptions.Find(item._itemFamily);
    return Format("{0} {1}", rarity ? *rarity : "Unknown", family ? *family : "???");
}

// Finds the wearer by searching the skin lists of all units for this guid, and the first unit that
// lists it gives the name. The whole search is repeated at each call. A skin that no unit lists is
// described without a name.
static std::string Describe(const SkinData& skin, const StaticDataManager& dataManager) {
    std::vector<UnitData*> units;
    dataManager.Get(units);
    for (const UnitData* unit : units)
        for (const SkinDataReference& listed : unit->_skins.list)
            if (listed._guid == skin._guid)
                return Format("[{0}] Character Skin for {1}.", MemberName(skin._rarity), unit->_name);
    return Format("[{0}] Character Skin.", MemberName(skin._rarity));
}

// A null `data` fails every cast and ends at the empty text. A new kind of data needs its own test
// here, or it has no description.
std::string GetItemDescription(const StaticData* data, StaticDataManager& dataManager) {
    if (auto* currency = dynamic_cast<const CurrencyData*>(data))
        return currency->_description;
    if (auto* item = dynamic_cast<const CraftItemData*>(data))
        return Describe(*item, Assets(dataManager));
    if (auto* feature = dynamic_cast<const FeatureUnlockData*>(data))
        return feature->_unlockText;
    if (auto* equipment = dynamic_cast<const EquipmentData*>(data))
        return Format("A tier {0} {1} equipment.", ToRoman(equipment->_equipmentTier), MemberName(equipment->_equipmentSlotType));
    if (auto* energy = dynamic_cast<const EnergyData*>(data))
        return energy->_description;
    if (dynamic_cast<const LootBoxData*>(data))
        return "A loot box full of suprises.";
    if (auto* stone = dynamic_cast<const ModData*>(data))
        return Format("A tier {0} {1} Powerstone.", stone->_tier, MemberName(stone->_modShape));
    if (dynamic_cast<const ProfilePortraitData*>(data))
        return "Unlocks an account profile picture. Access your profile in the guild hall to change your profile picture.";
    if (dynamic_cast<const ProfileTitleData*>(data))
        return "Unlocks an account title. Access your profile in the guild hall to change your profile.";
    if (dynamic_cast<const PetData*>(data))
        return "A pet for your guild hall.";
    if (auto* skin = dynamic_cast<const SkinData*>(data))
        return Describe(*skin, dataManager);
    return {};
}

Vec2 GetBoundsCorrectedPosition(const Rect& restrictedArea, Vec2 selfPos, Vec2 size) {
    float left = restrictedArea.X, top = restrictedArea.Y, right = left + restrictedArea.Width,
          bottom = top + restrictedArea.Height;
    // The right edge is applied last and so wins. In an area from 0 to 100 with `size.x` 60, any x
    // becomes 40: the thing spans -20 to 100.
    selfPos.x = std::min(std::max(selfPos.x, left + size.x), right - size.x);
    // Here the top wins, as y grows downwards. In an area from 0 to 50 with `size.y` 30, y becomes
    // 60, and the thing spans 0 to 60.
    selfPos.y = std::max(std::min(selfPos.y, bottom), top + 2 * size.y);
    return selfPos;
}

}  // namespace UIUtility
