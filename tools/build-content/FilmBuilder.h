#pragma once
#include "BuildCache.h"

/// Makes "films/credits.webm" of "films/credits.xml": a film that glides over the pictures of a sheet. `built` holds all other
/// content already. Answers how many films it drew.
int BuildFilms(const std::filesystem::path& built, const BuildCache& cache);
