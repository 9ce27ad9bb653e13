#pragma once
#include <stdexcept>
#include <string>

/// A fault in the content. The message says where: file and line, or the asset.
struct ContentError : std::runtime_error {
    using std::runtime_error::runtime_error;
};
