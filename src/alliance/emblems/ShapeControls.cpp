/*
 * Lets the player change the selected layer by slider, by written number or by colour picker.
 * Numbers() pairs each slider with its text field and with functions that read and write one value
 * of a layer; Init and Select both go through that list. A change in one control is copied
 * silently to its partner and written to the layer. Without a selected layer the handlers do
 * nothing.
 */
#include "alliance/emblems/ShapeControls.h"
#include "engine/base/Format.h"
#include <charconv>

FIELDS(ShapeControls, editorCordX, editorCordY, editorScaleX, editorScaleY, editorRotZ, editorSliderX, editorSliderY,
       editorSliderScaleX, editorSliderScaleY, editorSliderRotZ, picker)

template <class Number> static std::optional<Number> NumberIn(std::string_view text) {
    Number number;
    // The whole text must be a number: 12 is read, while 12a stops early and gives nothing, as
    // does an empty text.
    auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    return error == std::errc() && end == text.data() + text.size() ? std::optional(number) : std::nullopt;
}

// Works on its own copy, so the other axes keep their values.
static Vec3 With(Vec3 numbers, int axis, float number) {
    numbers[axis] = number;
    return numbers;
}

// Five entries: position and scale for each of two axes, then rotation. The functions take the
// layer as an argument and hold none, so they stay valid when the selection changes.
std::vector<ShapeControls::Number> ShapeControls::Numbers() const {
    std::vector<Number> numbers;
    auto add = [&](const Ref<Slider>& bar, const Ref<InputField>& field, bool isWhole, auto read, auto write) {
        numbers.push_back({bar, field, read, write, isWhole});
    };
    for (int axis : {0, 1}) {
        add(
            axis ? editorSliderY : editorSliderX, axis ? editorCordY : editorCordX, true,
            [axis](const ShapeLayer& layer) { return layer.Position()[axis]; },
            [axis](ShapeLayer& layer, float value) { layer.SetPosition(With(layer.Position(), axis, value)); });
        add(
            axis ? editorSliderScaleY : editorSliderScaleX, axis ? editorScaleY : editorScaleX, false,
            [axis](const ShapeLayer& layer) { return layer.Scale()[axis]; },
            [axis](ShapeLayer& layer, float value) { layer.SetScale(With(layer.Scale(), axis, value)); });
    }
    add(
        editorSliderRotZ, editorRotZ, false, [](const ShapeLayer& layer) { return layer.RotationZ(); },
        [](ShapeLayer& layer, float value) { layer.SetRotationZ(value); });
    return numbers;
}

void ShapeControls::Init() {
    for (const Number& number : Numbers()) {
        // The listener keeps a copy of the entry, since the list is gone after the loop.
        number.Bar->OnValueChanged.AddListener([this, number](float value) { OnSlid(number, value); });
        number.Field->OnValueChanged.AddListener([this, number](const std::string& text) { OnWritten(number, text); });
    }
    picker->OnValueChanged.AddListener(this, &ShapeControls::OnPicked);
}

void ShapeControls::Select(ShapeLayer* layer) {
    _selected = layer;
    if (!layer)
        return;
    for (const Number& number : Numbers()) {
        const float value = number.Read(*layer);
        // Set silently, or showing a layer would count as a change and write rounded numbers back
        // to it.
        number.Bar->SetValueSilently(value);
        number.Field->SetTextSilently(NumberText(value));
    }
    picker->SetValueSilently(layer->Color());
}

void ShapeControls::OnSlid(const Number& number, float value) {
    if (!_selected)
        return;
    // Whole numbers are cut, so 12.7 gives 12 and -12.7 gives -12. Others keep two places: 1.234
    // becomes 123.4, then 123, then 1.23. The layer gets the same number that the field shows.
    const float shown = number.IsWhole ? std::trunc(value) : std::round(value * 100) / 100;
    number.Field->SetTextSilently(NumberText(shown));
    number.Write(*_selected, shown);
}

void ShapeControls::OnWritten(const Number& number, const std::string& text) {
    // An unreadable whole number counts as 0, and so does 12.5, which isn't whole. An unreadable
    // decimal gives nothing, so the layer stays as it is while the player is still writing.
    const std::optional<float> written = number.IsWhole ? float(NumberIn<int>(text).value_or(0)) : NumberIn<float>(text);
    // The finite test is needed because from_chars also reads inf and nan.
    if (!_selected || !written || !std::isfinite(*written))
        return;
    number.Bar->SetValueSilently(*written);
    number.Write(*_selected, *written);
}

void ShapeControls::OnPicked(Color color) {
    if (!_selected)
        return;
    _selected->SetColor(color);
    // Comes after the colour is set, because the list row reads it from the layer.
    OnColorPicked.Invoke();
}

void ShapeControls::Flip(int axis) {
    // Mirrors by the sign: a scale of 1.5 becomes -1.5, and a second flip brings it back.
    if (_selected)
        _selected->SetScale(With(_selected->Scale(), axis, -_selected->Scale()[axis]));
}

void ShapeControls::Center(int axis) {
    if (_selected)
        _selected->SetPosition(With(_selected->Position(), axis, 0));
}
