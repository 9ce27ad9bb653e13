/*
 * Reads the length and the cues of a motion and works out where a step in time leads. ReadKeys
 * ensures rising times, ReadTiming that they lie within the length, and Advance relies on both
 * when it collects the cues on its way.
 */
#include "engine/animation/Timing.h"
#include <algorithm>
#include <cmath>

// At length 2, a loop at 1.8 that advances by 0.5 passes the cues up to 2, then those from 0 to
// 0.3, and ends at 0.3. Without a loop it stops at 2 and has ended.
Timing::Step Timing::Advance(float time, float seconds, bool first) const {
    const bool forwards = seconds >= 0;
    const float begin = forwards ? 0 : Length, end = Length - begin, wanted = time + seconds;
    Step step;
    auto pass = [&](float from, float to, bool withFrom) {
        for (size_t i = 0; i < Cues.size(); i++) {
            // Backwards the cues are taken from the last to the first, so they are raised in the
            // order in which they are met.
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

void Timing::ReadTiming(const Element& element) {
    Length = NumberOf(element.Get("time", "1"), element);
    Loops = element.Get("loop") == "yes";
    if (Length <= 0)
        element.Fail("what moves takes time");
    for (auto [time, cue] : ReadKeys(element.Get("cues"), element)) {
        if (time < 0 || time > Length)
            element.Fail("the cue " + std::string(cue) + " is never reached");
        Cues.push_back({time, std::string(cue)});
    }
}

// The values are views into `text`, which has to outlive them. Two keys at the same time are
// refused.
std::vector<std::pair<float, std::string_view>> ReadKeys(std::string_view text, const Element& where) {
    std::vector<std::pair<float, std::string_view>> keys;
    for (std::string_view word : Words(text)) {
        size_t colon = word.find(':');
        float time = NumberOf(word.substr(0, colon), where);
        if (colon == std::string_view::npos || (!keys.empty() && time <= keys.back().first))
            where.Fail("\"" + std::string(word) + "\" should be a later time, a colon and a value");
        keys.emplace_back(time, word.substr(colon + 1));
    }
    return keys;
}
