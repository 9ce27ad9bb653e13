#pragma once
#include "alliance/emblems/ShapeLayer.h"
#include "engine/canvas/ColorPicker.h"

/// What a layer of an emblem looks like: each number by a slider or written, and its colour. Without a layer nothing happens.
class ShapeControls : public Component {
    OBJECT(ShapeControls, Component)
public:
    Signal<> OnColorPicked;

    /// Once. Its components needn't be awake yet.
    void Init();
    void Select(ShapeLayer* layer);
    ShapeLayer* Selected() const { return _selected.Get(); }

    // They leave the numbers as they are.
    void flipHorizontal() { Flip(0); }
    void flipVertical() { Flip(1); }
    void centerHorizontal() { Center(0); }
    void centerVertical() { Center(1); }

private:
    struct Number {
        Ref<Slider> Bar;
        Ref<InputField> Field;
        std::function<float(const ShapeLayer&)> Read;
        std::function<void(ShapeLayer&, float)> Write;
        bool IsWhole;
    };
    std::vector<Number> Numbers() const;
    void OnSlid(const Number& number, float value);
    void OnWritten(const Number& number, const std::string& text);
    void OnPicked(Color color);
    void Flip(int axis);
    void Center(int axis);

    Ref<InputField> editorCordX, editorCordY, editorScaleX, editorScaleY, editorRotZ;
    Ref<Slider> editorSliderX, editorSliderY, editorSliderScaleX, editorSliderScaleY, editorSliderRotZ;
    Ref<ColorPicker> picker;

    Ref<ShapeLayer> _selected;
};
