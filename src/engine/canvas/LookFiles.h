#pragma once
#include "engine/content/Catalogue.h"
#include "engine/content/Operation.h"
#include <filesystem>

/// What every screen needs before anything else: style sheet, fonts, icons and templates, from a folder of built content.
/// A broken file throws an error that names it.
void LoadLookFiles(const std::filesystem::path& folder);

/// The templates and meshes of the bundles that these assets lie in, and of those that they need, as far as they are on the
/// device and not loaded yet. They take the place of those that came with the program.
void LoadLookFilesFor(const std::vector<Location>& assets);
/// The same on other threads, which doesn't hold up the frame. Empty when there is nothing to load.
Operation UnpackLookFilesFor(const std::vector<Location>& assets);
