#pragma once

/// Two faults on purpose, to see that they are reported.
struct HockeyAppDebugger {
    static void TestLogError();
    static void TestThrowError();
};
