#pragma once
#include "engine/animation/Timing.h"
#include "engine/base/Curve.h"

/// Values over time. Z, Pitch and Roll are the world's alone, Dissolve and Shine the canvas's.
struct Clip : Timing {
    enum Track { Alpha, Scale, Turn, X, Y, Z, Pitch, Roll, Dissolve, Shine, Tracks };

    Curve Curves[Tracks];  // one without keys leaves its value alone

    /// A <clip> of the style sheet.
    static Clip Read(const Element& element);

    bool Has(Track track) const { return !Curves[track].Keys.empty(); }
    float At(Track track, float seconds, float otherwise = 0) const {
        return Has(track) ? Curves[track].Evaluate(seconds) : otherwise;
    }
};
