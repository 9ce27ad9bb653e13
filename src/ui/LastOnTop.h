#pragma once
#include "engine/scene/Component.h"

/// For panels that open one another in a circle, so that no fixed order suits them: among these, the last to open lies on top.
class LastOnTop : public Component {
    OBJECT(LastOnTop, Component)
public:
    /// For one that is open already.
    void Raise();

protected:
    void OnEnabled() override { Raise(); }
};
