#pragma once
#include "engine/canvas/Painter.h"
#include <string>

class StaticDataManager;
struct LootData;
struct StaticData;

/// Texts and places that many screens need.
namespace UIUtility {

/// The game's page in the platform's store.
std::string GetStoreLink();

/// One or two colours as the style sheet writes them: "rare", "cream #FFA21A".
Ink InkOf(std::string_view colors);

/// 0 is empty. Throws for less, and for 4000 and more.
std::string ToRoman(int number);
/// 12,345 as "12.3 K". Without `includeSpace` the letter is small and close; without `includeThousands` it begins at 10,000.
std::string ToAbbreviation(double value, bool includeThousands, bool includeSpace);

/// "1h 59m". Nothing for a negative span.
std::string FormatTimeSpan(double seconds);
/// Until the server's midnight.
std::string FormatTimeLeftToday();
/// "2m ago".
std::string FormatTimeInPast(double seconds);

/// "???" for what has no name.
std::string GetItemName(const LootData& loot);
/// Empty for nothing, and for what has no description.
std::string GetItemDescription(const LootData* loot, StaticDataManager& dataManager);
std::string GetItemDescription(const StaticData* data, StaticDataManager& dataManager);

/// Where something must stand so that it lies in the area: it reaches `size.x` to either side of its place, and twice `size.y`
/// up. What is too large keeps its right and upper edge inside.
Vec2 GetBoundsCorrectedPosition(const Rect& restrictedArea, Vec2 selfPos, Vec2 size);

}  // namespace UIUtility
