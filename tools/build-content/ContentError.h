#pragma once
#include <stdexcept>
#include <string>

/// A fault in the content. The message is a line for each place, beginning with file and line number.
struct ContentError : std::runtime_error {
    using std::runtime_error::runtime_error;
};
