/*
 * Sends its colour to the widget when enabled or changed; one set while inactive is just stored
 * until OnEnabled shows it.
 */
#include "assets/visuals/MaterialColorBoost.h"
#include "engine/canvas/Widget.h"
#include "engine/scene/Object.h"

FIELDS(MaterialColorBoost, _color)

void MaterialColorBoost::SetColor(const ::Color& color) {
    _color = color;
    if (ActiveAndEnabled())
        Show(color);
}

void MaterialColorBoost::Show(const ::Color& color) const {
    if (auto* widget = Owner().Get<Widget>())
        widget->SetBoost(color);
}
