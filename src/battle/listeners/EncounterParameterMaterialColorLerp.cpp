/*
 * Each new value starts a fade of colour and glow from what the renderer shows now to the entry
 * chosen for that value. The frame update advances both fades together and drops them when done.
 */
#include "battle/listeners/EncounterParameterMaterialColorLerp.h"
#include "engine/base/Time.h"

FIELDS(IntColorPair, Value, Color)
FIELDS(EncounterParameterMaterialColorLerp, _colorBounds, _emmissiveBounds, _lerpDuration)

void EncounterParameterMaterialColorLerp::OnCreated() {
    EncounterParameterListener::OnCreated();
    _renderer = Owner().Get<Renderer>();
    // Starts the fade to the entry for 0 without waiting for a parameter. The renderer must be set
    // first, since the fade reads its present colour.
    DoAction(0);
}

void EncounterParameterMaterialColorLerp::DoAction(int value) {
    _fades.clear();
    _elapsed = 0;
    FadeTo(MaterialProperty::_Color, _colorBounds, value);
    FadeTo(MaterialProperty::_EmissionColor, _emmissiveBounds, value);
}

void EncounterParameterMaterialColorLerp::FadeTo(MaterialProperty property, const std::vector<IntColorPair>& bounds, int value) {
    if (bounds.empty())
        return;
    Color color = bounds.front().Color;
    // The last entry not above the value wins, so the list must rise. With entries at 0 and 5,
    // value 3 takes the first and 7 the second; a value below them all takes the first.
    for (const IntColorPair& pair : bounds)
        if (pair.Value <= value)
            color = pair.Color;
    _fades.push_back({property, _renderer->Value(property), color.ToVec4()});
}

void EncounterParameterMaterialColorLerp::OnFrame() {
    _elapsed += Time::Delta();
    // The share ends at exactly 1, so the target colour is reached in full. A duration of 0 goes
    // there at once without a division.
    const float share = _elapsed < _lerpDuration ? _elapsed / _lerpDuration : 1;
    for (const Fade& fade : _fades)
        _renderer->Properties.Set(fade.Property, glm::mix(fade.From, fade.To, share));
    if (share == 1)
        _fades.clear();
}
