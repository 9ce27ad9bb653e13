/*
 * Offers two menu buttons for trying out error reports: one logs a formatted error, the other
 * throws an exception that nothing here catches.
 */
#include "debug/HockeyAppDebugger.h"
#include "services/DebugMember.h"

DEBUG_MEMBER(HockeyAppDebugger::TestLogError, DebugButtonAttribute("Logging/Test Log Error"))
DEBUG_MEMBER(HockeyAppDebugger::TestThrowError, DebugButtonAttribute("Logging/Test Throw Execption"))

void HockeyAppDebugger::TestLogError() { Log::Error("Test Error Logging with format take 3 {0}", "format"); }
void HockeyAppDebugger::TestThrowError() { throw std::runtime_error("Test throw unhandled exception test 3"); }
