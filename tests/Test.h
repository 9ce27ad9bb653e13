#pragma once
#include "engine/base/Common.h"
#include <gtest/gtest.h>

/// What this test's log has complained of so far, without the lines that were taken. A test that ends with any fails.
std::vector<std::string>& LoggedErrors();
/// Takes the error lines that hold `part`, since they were expected; answers whether there was one.
bool TookError(std::string_view part);
/// The game may have complained as it liked: only what nobody caught still fails the test.
void ForgetComplaints();

/// The bytes of a file in the folder tests/.
std::string TestFile(std::string_view path);
