#pragma once
#include "engine/render/Picture.h"

/// Somebody's portrait, alive: at rest, and then with each feeling of the records. Without an id, a row for each hero.
Picture DrawFaces(std::string_view unitId);
