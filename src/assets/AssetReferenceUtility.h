#pragma once
#include "model/IPreloadable.h"

namespace AssetReferenceUtility {

/// Whether it points at something that there is, loaded or not.
bool IsValidKey(const AssetReference& reference);
/// Everything that these need, themselves included, each once.
std::vector<const IPreloadable*> GatherPreloadables(std::vector<const IPreloadable*> preloadablesToVisit);

}
