#pragma once
#include "engine/scene/Component.h"

/// Lets its sprite's picture drift.
class ScrollTexture : public Component {
    OBJECT(ScrollTexture, Component)
public:
    float ScrollX = 0.5f, ScrollY = 0.5f;  // widths and heights a second

protected:
    void OnFrame() override;
};
