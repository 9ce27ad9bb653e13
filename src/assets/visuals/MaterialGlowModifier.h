/*
 * Holds the settings of a glow and a darkening and brings them to the image through one private
 * Show. The setters go through Change, which stores the value even while inactive, and shows it at
 * once only if it differs and the component is active. Disabling takes both effects off the image
 * but leaves the fields alone, so the next enabling brings them back.
 */
#pragma once
#include "engine/base/Color.h"
#include "engine/scene/Component.h"

/// Lets its image glow, or darkens it, while it is switched on.
class MaterialGlowModifier : public Component {
    OBJECT(MaterialGlowModifier, Component)
public:
    // Its alpha of 0 gives the glow no strength until another colour is set.
    Color _glowColor{1, 1, 0, 0};
    float _glowBrightness = 3.2f;
    float _width = 0.003f;  // in widths of the canvas
    bool _enableGlow = true;
    bool _darken = false;

    const Color& GlowColor() const { return _glowColor; }
    void SetGlowColor(const Color& color) { Change(_glowColor, color); }
    float Width() const { return _width; }
    void SetWidth(float width) { Change(_width, width); }
    bool EnableGlow() const { return _enableGlow; }
    void SetEnableGlow(bool enable) { Change(_enableGlow, enable); }
    bool Darken() const { return _darken; }
    void SetDarken(bool darken) { Change(_darken, darken); }

protected:
    void OnEnabled() override { Show(_enableGlow, _darken); }
    void OnDisabled() override { Show(false, false); }

private:
    template <class T> void Change(T& field, const T& value) {
        if (std::exchange(field, value) != value && ActiveAndEnabled())
            Show(_enableGlow, _darken);
    }
    void Show(bool glows, bool isDark) const;
};
