#pragma once
#include "model/data/IPreloadable.h"
#include "model/data/StaticDataReference.h"
#include <span>

/// When sprites are loaded ahead.
ENUM(SpritePreloadTag, Permanent, Home, Rewards, Combat)

namespace PreloadableUtility {

// The ids of the sprite sheets, which the content build gives them.
inline constexpr std::string_view KEY_SPRITE_SHEET_DEFAULT = "867aab17e2490fb46be2db08df4d1e92";
inline constexpr std::string_view KEY_SPRITE_SHEET_SHARED = "5d0f2c6be19a4c7389d1a0b7f3e64c28";
inline constexpr std::string_view KEY_SPRITE_SHEET_PROFILE = "14cf5d3b2c91d624ebd9302fd65b8702";
inline constexpr std::string_view KEY_SPRITE_SHEET_SKINS = "07ca2614b93fd59448731496dbe8e1a7";
inline constexpr std::string_view KEY_SPRITE_SHEET_CRAFTING = "3cf54d034121fb24e95e601a7c0532f9";
inline constexpr std::string_view KEY_SPRITE_SHEET_EQUIPMENT = "e86c1d92a7f04b35b0e4935fc71d2a68";
inline constexpr std::string_view KEY_SPRITE_SHEET_HOME = "404b27d23be574f4eb7aa67de8422386";
inline constexpr std::string_view KEY_SPRITE_SHEET_STORE = "29f7b05ed3c84a1696ad7e4c81f0356b";
inline constexpr std::string_view KEY_SPRITE_SHEET_BACKGROUNDS = "6295d94a81f04b24db69f6d8987e373d";

std::span<const std::string_view> GetSpriteSheets(SpritePreloadTag tag);

/// A reference without a path is left out.
void PopulateAsset(const AssetReference& assetReference, AssetSet& set);
void PopulateAssets(const std::vector<AssetReference>& list, AssetSet& set);
template <class T> void PopulateAssets(const std::vector<T>& preloadables, AssetSet& set) {
    for (const T& preloadable : preloadables)
        preloadable.PopulateAssets(set);
}

/// The record, if it is there and has something to load.
const IPreloadable* PreloadableOf(const StaticDataReference& record);
void PopulateChild(const IPreloadable* preloadable, std::vector<const IPreloadable*>& list);
inline void PopulateChild(const StaticDataReference& record, std::vector<const IPreloadable*>& list) {
    PopulateChild(PreloadableOf(record), list);
}
/// Of records by value, pointers to them, or references.
template <class T> void PopulateChildren(const std::vector<T>& preloadables, std::vector<const IPreloadable*>& list) {
    for (const T& preloadable : preloadables)
        if constexpr (requires { preloadable.get(); })
            PopulateChild(preloadable.get(), list);
        else if constexpr (std::is_base_of_v<StaticDataReference, T>)
            PopulateChild(preloadable, list);
        else
            PopulateChild(&preloadable, list);
}

}  // namespace PreloadableUtility
