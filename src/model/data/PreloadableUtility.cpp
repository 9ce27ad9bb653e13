/*
 * Gathers what must be loaded ahead: the sprite sheets for a given occasion, and the assets and
 * dependent records that preloadable things add to a caller's collections. The helpers drop empty
 * entries, so callers can pass on optional references unchecked.
 */
#include "model/data/PreloadableUtility.h"
#include "model/data/StaticData.h"
#include <stdexcept>

namespace PreloadableUtility {

// GetSpriteSheets hands out views of these arrays, which is why they have static storage: the
// spans stay valid for the whole run.
static constexpr std::string_view SPRITE_SHEETS_DEFAULT[] = {KEY_SPRITE_SHEET_DEFAULT, KEY_SPRITE_SHEET_SHARED};
static constexpr std::string_view SPRITE_SHEETS_REWARDS[] = {KEY_SPRITE_SHEET_PROFILE, KEY_SPRITE_SHEET_SKINS,
                                                             KEY_SPRITE_SHEET_CRAFTING, KEY_SPRITE_SHEET_EQUIPMENT};
static constexpr std::string_view KEY_SPRITE_SHEET_EVENTS = "9b41c7de05f24a6cb8d3f0617e92ac54";  // for the banner at home
static constexpr std::string_view SPRITE_SHEETS_HOME[] = {KEY_SPRITE_SHEET_HOME, KEY_SPRITE_SHEET_STORE,
                                                          KEY_SPRITE_SHEET_BACKGROUNDS, KEY_SPRITE_SHEET_EVENTS};

std::span<const std::string_view> GetSpriteSheets(SpritePreloadTag tag) {
    switch (tag) {
    case SpritePreloadTag::Permanent:
    case SpritePreloadTag::Combat: return SPRITE_SHEETS_DEFAULT;
    case SpritePreloadTag::Home: return SPRITE_SHEETS_HOME;
    case SpritePreloadTag::Rewards: return SPRITE_SHEETS_REWARDS;
    }
    throw std::logic_error(std::to_string(int(tag)));
}

void PopulateAsset(const AssetReference& assetReference, AssetSet& set) {
    if (assetReference.HasPath())
        set.insert(assetReference);
}

void PopulateAssets(const std::vector<AssetReference>& list, AssetSet& set) {
    for (const AssetReference& assetReference : list)
        PopulateAsset(assetReference, set);
}

// Unlike the asset set, this list keeps duplicates, and its pointers don't own the records.
void PopulateChild(const IPreloadable* preloadable, std::vector<const IPreloadable*>& list) {
    if (preloadable)
        list.push_back(preloadable);
}

// The cast goes sideways from StaticData to another base of the same record, so it needs the
// run-time type. A missing record and one that isn't preloadable both give null, which
// PopulateChild skips.
const IPreloadable* PreloadableOf(const StaticDataReference& record) { return dynamic_cast<const IPreloadable*>(record.Data()); }

}  // namespace PreloadableUtility
