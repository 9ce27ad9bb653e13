#pragma once
#include "engine/base/Files.h"

/// A fault in the content. The message says where: file and line, or the asset.
struct ContentError : FileError {
    using FileError::FileError;
};
