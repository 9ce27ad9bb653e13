/*
 * Limits colours to the range from 0 to 1 and packs their channels into one float.
 */
#include "assets/ColorUtility.h"
#include <algorithm>

Color ColorUtility::ClampLDR(const Color& color) {
    auto clamp = [](float channel) { return std::clamp(channel, 0.0f, 1.0f); };
    return {clamp(color.r), clamp(color.g), clamp(color.b), clamp(color.a)};
}

// Rounds down, so only a full 1 reaches the highest step.
static int Part(float channel, int most) { return ToInt(std::floor(channel * float(most))); }

float ColorUtility::EncodeRGBAToSingle(const Color& color) {
    // White gives 16777215, the largest 24-bit number, which a float still holds exactly. Channels
    // have to be within 0 and 1, or they spill into their neighbours.
    return float(Part(color.r, 63) + Part(color.g, 63) * 64 + Part(color.b, 63) * 4096 + Part(color.a, 63) * 262144);
}

float ColorUtility::EncodeRGBToSingle(const Color& color) {
    return float(Part(color.r, 255) + Part(color.g, 255) * 256 + Part(color.b, 255) * 65536);
}
