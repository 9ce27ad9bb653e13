#pragma once
#include "engine/scene/Component.h"

class Panel;

/// Where toasts have room on its panel: one, and as many more as it is high enough for. Over a screen or a box they rise nowhere
/// else, over the HUD at their own place if there is none. Of several, the newest counts.
class ToastPlace : public Component {
    OBJECT(ToastPlace, Component)
public:
    /// Without a panel, of all.
    static ToastPlace* NewestOn(const Panel* panel);

protected:
    void OnEnabled() override;
    void OnDisabled() override;
};
