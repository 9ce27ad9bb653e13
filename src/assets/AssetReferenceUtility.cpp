/*
 * Downloads templates, finds the ones already loaded and collects what preloadable objects need.
 * LoadTemplate fetches the bundles first, then unpacks their look files, and answers a name.
 * LoadedTemplate downloads nothing: it looks up the pattern by the last part of the path and
 * answers null when the asset isn't loaded.
 */
#include "assets/AssetReferenceUtility.h"
#include "engine/canvas/LookFiles.h"
#include "engine/content/Content.h"
#include "engine/scene/Pattern.h"
#include <unordered_set>

bool AssetReferenceUtility::IsValidKey(const AssetReference& reference) {
    return reference.HasPath() && Content::StateOf(reference) != AssetState::Invalid;
}

Task<std::string> AssetReferenceUtility::LoadTemplate(AssetReference reference) {
    std::vector<Location> found = Content::Locate(reference.Path, ResourceType::Asset);
    if (found.empty())
        throw ContentError("there is no template \"" + reference.Path + "\"");
    co_await Content::DownloadDependencies(found);
    // Without an operation there is nothing to unpack, and the name can be answered at once.
    if (Operation unpacking = UnpackLookFilesFor(found)) {
        co_await unpacking;
        LoadLookFilesFor(found);  // what has arrived meanwhile
    }
    co_return std::filesystem::path(found[0]->InternalId).stem().string();
}

const Pattern* AssetReferenceUtility::LoadedTemplate(const AssetReference& reference) {
    if (!reference.HasPath() || Content::StateOf(reference) != AssetState::Loaded)
        return nullptr;
    // "figures/wolf" gives "wolf". Without a slash, rfind gives npos, which plus one wraps to 0,
    // so the whole path is the name.
    const std::string_view name = std::string_view(reference.Path).substr(reference.Path.rfind('/') + 1);
    if (!Templates::Contains(name))
        LoadLookFilesFor(Content::Locate(reference.Path, ResourceType::Asset));
    return Templates::Contains(name) ? &Templates::PatternOf(name) : nullptr;
}

std::vector<const IPreloadable*> AssetReferenceUtility::GatherPreloadables(std::vector<const IPreloadable*> preloadablesToVisit) {
    std::vector<const IPreloadable*> result;
    std::unordered_set<const IPreloadable*> met;
    try {
        while (!preloadablesToVisit.empty()) {
            const IPreloadable* next = preloadablesToVisit.back();
            preloadablesToVisit.pop_back();
            // Skips nulls and whatever was met before, so shared children appear once and a cycle
            // comes to an end.
            if (!next || !met.insert(next).second)
                continue;
            result.push_back(next);
            next->PopulateChildren(preloadablesToVisit);
        }
    } catch (const std::exception& error) {
        // A failing PopulateChildren ends the walk, and the caller gets what was gathered until
        // then.
        Log::Error(error);
    }
    return result;
}
