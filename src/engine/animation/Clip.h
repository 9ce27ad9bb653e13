#pragma once
#include "engine/base/Curve.h"
#include <string>

/// Values over time, and moments with a name.
struct Clip {
    enum Track { Alpha, Scale, Turn, X, Y, Dissolve, Shine, Tracks };
    struct Cue {
        float Time = 0;
        std::string Name;
    };

    float Length = 1;  // seconds
    bool Loops = false;
    Curve Curves[Tracks];   // one without keys leaves its value alone
    std::vector<Cue> Cues;  // in the order of their times

    struct Step {
        float Time = 0;
        bool Ended = false;
        std::vector<std::string> Cues;
    };
    /// Where one is `seconds` after `time`, or before it, and the cues on the way, however long it is. A cue at `time` itself was
    /// met by the step before, unless this is the `first`. Of many rounds of a loop, one counts.
    Step Advance(float time, float seconds, bool first) const;
};
