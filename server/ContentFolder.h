#pragma once
#include "server/LocalServer.h"
#include <filesystem>

/// Hands out the files below a folder, for the content download.
LocalServer::Handler ContentFolder(std::filesystem::path folder);
