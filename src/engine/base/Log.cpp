/*
 * Passes messages to one replaceable sink, at first a console logger on stderr. Write formats the
 * message if it has values, then Pass calls the sink under the same lock that SetSink takes, so a
 * swap waits for a message in progress. Exceptions become text through Describe, and Unhandled
 * hands that text to a listener too.
 */
#include "engine/base/Log.h"
#include <cxxabi.h>
#include <functional>
#include <mutex>
#include <spdlog/sinks/stdout_color_sinks.h>
#include <spdlog/spdlog.h>

namespace Log {

static void WriteToConsole(Level level, std::string_view text) {
    static auto logger = [] {
        auto made = std::make_shared<spdlog::logger>("", std::make_shared<spdlog::sinks::stderr_color_sink_mt>());
        made->set_pattern("%H:%M:%S.%e %^%L%$ %v");
        return made;
    }();
    // Indexed by Level, so the order must match. Debug goes out as info because spdlog drops its
    // own debug level by default.
    static constexpr spdlog::level::level_enum LEVELS[] = {spdlog::level::info, spdlog::level::warn, spdlog::level::err};
    logger->log(LEVELS[int(level)], fmt::string_view(text.data(), text.size()));
}

static Sink Current = WriteToConsole;
static std::recursive_mutex Lock;  // workers and servers log too, and so may a sink

Sink SetSink(Sink sink) {
    std::lock_guard lock(Lock);
    // An empty sink brings the console back.
    return std::exchange(Current, sink ? std::move(sink) : Sink(WriteToConsole));
}

static void Pass(Level level, std::string_view text) {
    std::lock_guard lock(Lock);
    Current(level, text);
}

void Write(Level level, std::string_view message, std::initializer_list<FormatValue> values) {
    if (values.size() == 0)
        Pass(level, message);
    else
        Pass(level, FormatText(message, values));
}

static std::string Describe(const std::exception& error) {
    int status = 0;
    // The demangled name comes from malloc, hence the free below; on failure it is null and the
    // raw name serves.
    char* name = abi::__cxa_demangle(typeid(error).name(), nullptr, nullptr, &status);
    std::string text = std::string(name ? name : typeid(error).name()) + ": " + error.what();
    std::free(name);
    return text;
}

void Error(const std::exception& error) { Write(Level::Error, Describe(error)); }

static std::function<void(const std::string&)> ExceptionListener;
void SetExceptionListener(std::function<void(const std::string& error)> listener) { ExceptionListener = std::move(listener); }

void Unhandled(const std::string& where) {
    std::string error = "Exception in " + where + ": " + CurrentException();
    Error(error);
    if (ExceptionListener)
        ExceptionListener(error);
}

std::string CurrentException() {
    try {
        // Throws the current exception again to learn its type; outside a catch this would end the
        // program.
        throw;
    } catch (const std::exception& error) {
        return Describe(error);
    } catch (...) {
        return "unknown exception";
    }
}

}  // namespace Log
