#pragma once
#include "engine/base/Color.h"
#include "engine/scene/Component.h"

/// Lays a colour over its widget, as far as the alpha says, while it is switched on.
class MaterialColorBoost : public Component {
    OBJECT(MaterialColorBoost, Component)
public:
    ::Color _color{1, 1, 1, 0};

    const ::Color& Color() const { return _color; }
    void SetColor(const ::Color& color);

protected:
    void OnEnabled() override { Show(_color); }
    void OnDisabled() override { Show({1, 1, 1, 0}); }

private:
    void Show(const ::Color& color) const;
};
