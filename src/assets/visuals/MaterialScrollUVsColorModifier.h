/*
 * Keeps one colour and brings it to the widget through SetColor, on enabling as on each change.
 */
#pragma once
#include "engine/base/Color.h"
#include "engine/scene/Component.h"

/// Tints its widget while it is switched on.
class MaterialScrollUVsColorModifier : public Component {
    OBJECT(MaterialScrollUVsColorModifier, Component)
public:
    ::Color _color{0, 0, 0, 0};

    // The leading :: is needed, as this method's name hides the type within the class.
    const ::Color& Color() const { return _color; }
    void SetColor(const ::Color& color);

protected:
    void OnEnabled() override { SetColor(_color); }
    void OnDisabled() override;
};
