#pragma once
#include "engine/scene/Element.h"

/// How long a clip or a figure's motion takes, and its moments with a name.
struct Timing {
    struct Cue {
        float Time = 0;
        std::string Name;
    };

    float Length = 1;  // seconds
    bool Loops = false;
    std::vector<Cue> Cues;  // in the order of their times

    /// From the attributes "time", "loop" and "cues".
    void ReadTiming(const Element& element);

    struct Step {
        float Time = 0;
        bool Ended = false;
        std::vector<std::string> Cues;
    };
    /// Where one is `seconds` after `time`, or before it, and the cues on the way, however long it is. A cue at `time` itself was
    /// met by the step before, unless this is the `first`. Of many rounds of a loop, one counts.
    Step Advance(float time, float seconds, bool first) const;
};

/// "0:1 0.5:1.2": times in rising order, each with what is then.
std::vector<std::pair<float, std::string_view>> ReadKeys(std::string_view text, const Element& where);
