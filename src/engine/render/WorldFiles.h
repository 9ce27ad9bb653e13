#pragma once
#include <filesystem>

/// What scenes and figures need before anything else, from a folder of content: colours, forms, rig, templates, and the meshes
/// that were baked when it was built. A broken file throws an error that names it.
void LoadWorldFiles(const std::filesystem::path& folder);

/// Whether this path in the content is a template or the meshes of a figure, a thing or a scene.
bool IsWorldFile(const std::string& path);
void AddWorldFile(const std::string& path, std::string bytes);
