#pragma once
#include <filesystem>

/// What every screen needs before anything else: style sheet, fonts, icons and templates, from a folder of built content.
/// A broken file throws an error that names it.
void LoadLookFiles(const std::filesystem::path& folder);

/// The templates and meshes of bundles that have arrived since. They take the place of those that came with the program.
void LoadDownloadedLookFiles();
