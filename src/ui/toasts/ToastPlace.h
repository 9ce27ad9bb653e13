#pragma once
#include "engine/scene/Component.h"

/// Where toasts have room while its panel is open, if their own place would cover something: one, and as many more as it is high
/// enough for. Of several, the newest counts.
class ToastPlace : public Component {
    OBJECT(ToastPlace, Component)
public:
    static ToastPlace* Newest();

protected:
    void OnEnabled() override;
    void OnDisabled() override;
};
