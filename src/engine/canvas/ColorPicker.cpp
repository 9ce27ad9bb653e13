/*
 * Keeps four sliders, a preview and a text field in step with one colour. A colour from code or
 * text moves the sliders silently, so that they don't report back, and then goes through Change; a
 * moved slider goes to Change directly. Change stores it, shows it and tells listeners.
 */
#include "engine/canvas/ColorPicker.h"
#define GLM_ENABLE_EXPERIMENTAL
#include <glm/gtx/color_space.hpp>

FIELDS(ColorPicker, _hue, _saturation, _value, _alpha, _preview, _hex, _color)

void ColorPicker::OnCreated() {
    for (const Ref<Slider>& slider : {_hue, _saturation, _value, _alpha})
        slider->OnValueChanged.AddListener(this, &ColorPicker::OnSlid);
    _hex->OnEndEdit.AddListener(this, &ColorPicker::OnWritten);
    SetValueSilently(_color);
}

void ColorPicker::Set(const Color& color, bool tell) {
    MoveSliders(color);
    Change(color, tell);
}

/// Grey has no hue and black no saturation: those sliders stay where they are.
void ColorPicker::MoveSliders(const Color& color) {
    Vec3 hsv = glm::hsvColor(Vec3(color.ToVec4()));
    if (hsv.y > 0)
        _hue->SetValueSilently(hsv.x / 360);
    if (hsv.z > 0)
        _saturation->SetValueSilently(hsv.y);
    _value->SetValueSilently(hsv.z);
    _alpha->SetValueSilently(color.a);
}

void ColorPicker::Change(const Color& color, bool tell) {
    // Preview and text are written even for the same colour: that is what puts the old text back
    // after a bad entry.
    bool changed = std::exchange(_color, color) != color;
    _preview->SetColor(color);
    _hex->SetTextSilently(color.ToText());
    if (changed && tell)
        OnValueChanged.Invoke(color);
}

void ColorPicker::OnSlid() {
    // A hue of 1 becomes 0 degrees here, the same red as 360.
    Vec3 rgb = glm::rgbColor(Vec3(std::fmod(_hue->Value(), 1.f) * 360, _saturation->Value(), _value->Value()));
    Change({rgb.r, rgb.g, rgb.b, _alpha->Value()}, true);
}

/// What is no colour gives way to the old text.
void ColorPicker::OnWritten(std::string text) {
    Color color = _color;
    Color::Parse(text.starts_with('#') ? text : "#" + text, color);
    SetValue(color);
}
