/*
 * Turns an element's attributes into a clip: the timing first, then keys for the curve of each
 * attribute that names a track. Names it doesn't know are reported as failures.
 */
#include "engine/animation/Clip.h"
#include <algorithm>

Clip Clip::Read(const Element& element) {
    // In the order of Clip::Track, as the index found here picks the curve: "turn" is 2, which is
    // Curves[Turn].
    static const std::string_view TRACKS[Tracks] = {"alpha", "scale", "turn", "x",        "y",
                                                    "z",     "pitch", "roll", "dissolve", "shine"};
    Clip clip;
    clip.ReadTiming(element);
    bool straight = false;
    for (auto& [name, text] : element.Attributes)
        if (auto track = std::ranges::find(TRACKS, name); track != std::end(TRACKS))
            for (auto [time, value] : ReadKeys(text, element))
                clip.Curves[track - TRACKS].Keys.push_back({time, NumberOf(value, element)});
        else if (name == "ease" && text == "linear")
            straight = true;
        else if (name != "name" && name != "time" && name != "loop" && name != "cues")
            element.Fail("a clip has no " + name + "=\"" + text + "\"");
    // Waits for the end of the loop, since "ease" may come before the tracks it straightens.
    if (straight)
        for (Curve& curve : clip.Curves)
            curve.Straighten();
    return clip;
}
