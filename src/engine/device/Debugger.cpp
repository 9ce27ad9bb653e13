/*
 * Lets the code stop in an attached debugger and put its call stack into text.
 */
#include "engine/device/Debugger.h"
#include <csignal>
#include <execinfo.h>
#include <fstream>

namespace Debugger {

static bool IsAttached() {
    std::ifstream status("/proc/self/status");
    for (std::string word; status >> word;)
        if (word == "TracerPid:")
            return status >> word && word != "0";
    return false;
}

void Break() {
    // Without a debugger, SIGTRAP would by default end the process.
    if (IsAttached())
        std::raise(SIGTRAP);
}

std::string StackTrace() {
    void* frames[64];
    const int count = backtrace(frames, int(std::size(frames)));
    // The names come in one malloc'd block, so one free releases them all.
    const std::unique_ptr<char*[], decltype(&std::free)> names(backtrace_symbols(frames, count), std::free);
    std::string text;
    for (int i = 0; names && i < count; i++)
        text += std::string(names[size_t(i)]) + "\n";
    return text;
}

}  // namespace Debugger
