/*
 * Writes glow and darkening to the image together, and does nothing without an Image.
 */
#include "assets/visuals/MaterialGlowModifier.h"
#include "engine/canvas/Image.h"
#include "engine/scene/Object.h"

FIELDS(MaterialGlowModifier, _glowColor, _glowBrightness, _width, _enableGlow, _darken)

void MaterialGlowModifier::Show(bool glows, bool isDark) const {
    const float CANVAS_WIDTH = 1920;
    auto* image = Owner().Get<Image>();
    if (!image)
        return;
    // With a brightness of 3.2 an alpha of 0.25 gives 0.8, while 0.5 is held to 1.
    const float strength = std::min(_glowColor.a * _glowBrightness, 1.f);
    // A width of 0.003 becomes 5.76; no glow is a width of 0.
    image->SetGlow(glows ? _width * CANVAS_WIDTH : 0, {_glowColor.r, _glowColor.g, _glowColor.b, strength});
    image->SetBoost({0, 0, 0, isDark ? 0.5f : 0});
}
