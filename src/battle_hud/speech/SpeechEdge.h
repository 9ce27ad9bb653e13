#pragma once
#include "engine/canvas/Widget.h"

/// Something at a side of the screen that would hide a speech bubble: they keep beside it.
class SpeechEdge : public Component {
    OBJECT(SpeechEdge, Component)
public:
    /// What they all leave of that area to a bubble between these heights.
    static Rect Beside(const Rect& area, float top, float bottom);

protected:
    void OnEnabled() override;
    void OnDisabled() override;
};
