#pragma once
#include "engine/scene/Component.h"

/// Something at the left of the screen that would hide a speech bubble: beside it, they keep to its right.
class SpeechEdge : public Component {
    OBJECT(SpeechEdge, Component)
public:
    /// Where a bubble between these heights may begin, and 0 if there is nothing beside it.
    static float Right(float top, float bottom);

protected:
    void OnEnabled() override;
    void OnDisabled() override;
};
