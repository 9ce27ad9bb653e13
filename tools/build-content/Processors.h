#pragma once
#include <filesystem>
#include <string>
#include <vector>

/// Makes one kind of built file out of what a designer edits. The source itself is copied as well.
struct Processor {
    std::string Folder;  // takes the files below this folder of content/
    std::string Ending;  // whose names end so
    std::string Makes;   // the ending of what it writes, beside the copy
    std::string Needs;   // a change of any file below this folder makes all of them anew
    int Version = 1;     // raise it whenever Make writes something else than before
    /// Answers the built file's bytes. Called from several threads at once; what it throws names file and line.
    std::string (*Make)(const std::filesystem::path& content, const std::string& path) = nullptr;
};

const std::vector<Processor>& Processors();
