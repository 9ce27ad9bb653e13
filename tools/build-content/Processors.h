#pragma once
#include "BuildCache.h"
#include <filesystem>
#include <string>
#include <vector>

/// Raise it whenever the same shapes give other meshes than before.
inline constexpr int MESH_VERSION = 7;

/// Makes one kind of built file out of what a designer edits. The source itself is copied as well.
struct Processor {
    std::string Folder;              // takes the files below this folder of content/
    std::string Ending;              // whose names end so
    std::string Makes;               // the ending of what it writes, beside the copy
    std::vector<std::string> Needs;  // a change of any file whose path begins so makes all of them anew
    int Version = 1;                 // raise it whenever Make writes something else than before
    /// Answers the built file's bytes. Called from several threads at once; what it throws names file and line.
    std::string (*Make)(const std::filesystem::path& content, const std::string& path, const BuildCache& cache) = nullptr;
};

const std::vector<Processor>& Processors();
