#pragma once
#include "engine/base/Common.h"
#include <gtest/gtest.h>

/// Log lines of this test so far that no ExpectLog took. A test that ends with an unexpected error line fails.
std::vector<std::string>& LoggedErrors();
/// The next error lines that hold `part` are expected; answers whether there was one.
bool TookError(std::string_view part);

/// The bytes of a file in the folder tests/.
std::string TestFile(std::string_view path);
