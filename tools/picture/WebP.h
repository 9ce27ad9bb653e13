#pragma once
#include "engine/render/Picture.h"

/// A tenth of a PNG's size, for pictures that are kept in the repository. Throws when it can't.
void SaveWebP(const Picture& picture, const std::string& path);
/// As .png or .webp, by its name. Throws for any other.
void SavePicture(const Picture& picture, const std::string& path);
