#pragma once
#include "server/LocalServer.h"
#include <filesystem>

/// Hands out the files below a folder, for the content download.
LocalServer::Handler ContentFolder(std::filesystem::path folder);
/// Hands out the pictures of a sheet by their names.
LocalServer::Handler SheetOfPictures(const std::filesystem::path& sheet);
