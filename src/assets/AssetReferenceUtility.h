#pragma once
#include "engine/base/Task.h"
#include "model/data/IPreloadable.h"

class Pattern;

namespace AssetReferenceUtility {

/// Whether it points at something that there is, loaded or not.
bool IsValidKey(const AssetReference& reference);
/// Downloads what a scene or a figure needs, and answers the name of its template. Throws a ContentError.
Task<std::string> LoadTemplate(AssetReference reference);
/// The template, if somebody has preloaded it and still holds it.
const Pattern* LoadedTemplate(const AssetReference& reference);
/// Everything that these need, themselves included, each once.
std::vector<const IPreloadable*> GatherPreloadables(std::vector<const IPreloadable*> preloadablesToVisit);

}  // namespace AssetReferenceUtility
