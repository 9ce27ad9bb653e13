#pragma once
#include "engine/canvas/Controls.h"
#include "engine/canvas/InputField.h"

/// Chooses a colour by hue, saturation, value and alpha, or by its hexadecimal text. The sliders go from 0 to 1.
class ColorPicker : public Component {
    OBJECT(ColorPicker, Component)
public:
    Event<Color> OnValueChanged;

    const Color& Value() const { return _color; }
    void SetValue(const Color& color) { Set(color, true); }
    void SetValueSilently(const Color& color) { Set(color, false); }

protected:
    void OnCreated() override;

private:
    void Set(const Color& color, bool tell);
    void Change(const Color& color, bool tell);
    void MoveSliders(const Color& color);
    void OnSlid();
    void OnWritten(std::string text);

    Ref<Slider> _hue, _saturation, _value, _alpha;
    Ref<Widget> _preview;
    Ref<InputField> _hex;
    Color _color;
};
