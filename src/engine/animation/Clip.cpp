#include "engine/animation/Clip.h"
#include <algorithm>
#include <cmath>

Clip::Step Clip::Advance(float time, float seconds, bool first) const {
    const bool forwards = seconds >= 0;
    const float begin = forwards ? 0 : Length, end = Length - begin, wanted = time + seconds;
    Step step;
    auto pass = [&](float from, float to, bool withFrom) {
        for (size_t i = 0; i < Cues.size(); i++) {
            const Cue& cue = Cues[forwards ? i : Cues.size() - 1 - i];
            if (cue.Time >= std::min(from, to) && cue.Time <= std::max(from, to) && (withFrom || cue.Time != from))
                step.Cues.push_back(cue.Name);
        }
        step.Time = to;
    };
    const bool beyond = forwards ? wanted >= end : wanted <= end;
    pass(time, beyond ? end : wanted, first);
    if (beyond && Loops)
        pass(begin, begin + std::fmod(wanted - end, Length), true);
    step.Ended = beyond && !Loops;
    return step;
}
