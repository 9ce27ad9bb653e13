#pragma once
#include "battle/listeners/EncounterParameterListener.h"
#include "engine/render/Renderer.h"

struct IntColorPair {
    RECORD(IntColorPair)
    int Value = 0;
    ::Color Color;
};

/// Fades its object to the colour and the glow that belong to the parameter's value. Without a list, that one stays.
class EncounterParameterMaterialColorLerp final : public EncounterParameterListener {
    OBJECT(EncounterParameterMaterialColorLerp, EncounterParameterListener)
protected:
    void OnCreated() override;
    void DoAction(int value) override;
    void OnFrame() override;

private:
    struct Fade {
        MaterialProperty Property;
        Vec4 From, To;
    };
    void FadeTo(MaterialProperty property, const std::vector<IntColorPair>& bounds, int value);

    std::vector<IntColorPair> _colorBounds, _emmissiveBounds;
    float _lerpDuration = 1;  // of the game's time

    Ref<Renderer> _renderer;
    std::vector<Fade> _fades;
    float _elapsed = 0;
};
