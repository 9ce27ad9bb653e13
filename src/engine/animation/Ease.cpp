/*
 * Maps a share of the time to a share of the way by one polynomial or power per kind.
 */
#include "engine/animation/Ease.h"
#include <cmath>

float Eased(Ease ease, float t) {
    float left = 1 - t;
    switch (ease) {
    case Ease::Linear: return t;
    case Ease::In: return t * t * t;
    case Ease::Out: return 1 - left * left * left;
    case Ease::InOut: return t * t * (3 - 2 * t);
    // The power alone would begin at 2^-10, about 0.001, instead of 0.
    case Ease::ExponentialIn: return t <= 0 ? 0 : std::pow(2.f, 10 * (t - 1));
    // Halfway in time it is at about 1.09, and it comes back to 1 at the end.
    case Ease::Back: return 1 - 2.70158f * left * left * left + 1.70158f * left * left;
    }
    return t;
}
