#pragma once
#include "engine/base/Format.h"
#include <exception>
#include <functional>

/// Messages for whoever develops or runs the game. Nothing here throws.
namespace Log {

enum class Level { Debug, Warning, Error };

/// A message without arguments is written as it is, braces included.
void Write(Level level, std::string_view message, std::initializer_list<FormatValue> values = {});

inline void Debug(std::string_view message) { Write(Level::Debug, message); }
template <class... Values> void Warn(std::string_view message, const Values&... values) {
    Write(Level::Warning, message, {FormatValue(values)...});
}
template <class... Values> void Error(std::string_view message, const Values&... values) {
    Write(Level::Error, message, {FormatValue(values)...});
}
void Error(const std::exception& error);

/// What the exception being handled says of itself.
std::string CurrentException();
/// For a `catch` that ends one call alone: logs the exception being handled, which nobody expected, and tells the listener.
void Unhandled(const std::string& where);
/// The crash service's way to what was logged by Unhandled.
void SetExceptionListener(std::function<void(const std::string& error)> listener);

/// Takes the place of the console; tests read along with it. Returns the one before.
using Sink = std::function<void(Level, std::string_view)>;
Sink SetSink(Sink sink);

}  // namespace Log
