/*
 * Tints the widget with SetColor and lets ResetInk take over when disabled. A colour set while
 * inactive waits in _color for the next enabling.
 */
#include "assets/visuals/MaterialScrollUVsColorModifier.h"
#include "engine/canvas/Widget.h"
#include "engine/scene/Object.h"

FIELDS(MaterialScrollUVsColorModifier, _color)

void MaterialScrollUVsColorModifier::SetColor(const ::Color& color) {
    _color = color;
    if (auto* widget = Owner().Get<Widget>(); widget && ActiveAndEnabled())
        widget->SetColor(color);
}

void MaterialScrollUVsColorModifier::OnDisabled() {
    if (auto* widget = Owner().Get<Widget>())
        widget->ResetInk();
}
