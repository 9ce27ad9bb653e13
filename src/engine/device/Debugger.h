#pragma once
#include <string>

/// What a developer's debugger has to do with the running game.
namespace Debugger {

/// Stops there. Without a debugger the game goes on.
void Break();
/// The calls that led here, one a line.
std::string StackTrace();

}  // namespace Debugger
