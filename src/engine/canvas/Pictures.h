#pragma once
#include "engine/base/AssetReference.h"
#include "engine/base/Signal.h"
#include "engine/canvas/PictureSheet.h"

/// Finds "pictures/things/gold" in the sheet "pictures/things.sheet". There is one of each sheet in memory, for as long as it is
/// preloaded or shown.
namespace Pictures {

struct Found {
    std::shared_ptr<PictureSheet> Sheet;
    PictureSheet::Part* Part = nullptr;
};

/// A sheet that nobody has preloaded is asked for, and read at once if it is on the device.
Found Find(const AssetReference& picture);
/// Whether it can be shown now. If not it is unpacked meanwhile, since no frame on the screen may wait for that.
bool Prepare(const Found& picture);
/// Whoever found nothing, or nothing prepared, may ask again.
Signal<>& OnArrival();

/// Takes those from the graphics card that weren't drawn lately, the oldest first, until all textures together need no more than
/// `bytes`. They stay in memory as files.
void MakeRoom(int64_t bytes = 256 << 20);
/// Grows when some were taken: whoever keeps their texture must ask again.
int Generation();

/// Who reads a file that is on the device; nothing for one that isn't.
void SetSource(std::function<std::optional<std::string>(const std::string& path)> source);

}  // namespace Pictures
