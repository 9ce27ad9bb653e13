#pragma once
#include <filesystem>

/// What every screen needs before anything else: style sheet, fonts, icons and templates, from a folder of built content.
/// A broken file throws an error that names it.
void LoadLookFiles(const std::filesystem::path& folder);
