#pragma once
#include <filesystem>

/// Groups built content into compressed bundles, as bundles.xml says, and writes the catalogue that a server hands out with them.
/// Answers how many bundles were written: those whose files changed. Bundles that the last catalogue names stay, for those who
/// still use it.
int PackContent(const std::filesystem::path& content, const std::filesystem::path& built, const std::filesystem::path& packed);

/// Copies what comes with the program, as bundles.xml says: all that is seen and heard before the first download.
void ShipContent(const std::filesystem::path& content, const std::filesystem::path& built, const std::filesystem::path& shipped);
