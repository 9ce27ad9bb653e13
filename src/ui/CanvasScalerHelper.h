#pragma once
#include "engine/scene/Component.h"

/// Lets the canvas on its object go by its height too, on screens that are very wide.
class CanvasScalerHelper : public Component {
    OBJECT(CanvasScalerHelper, Component)
protected:
    void OnFrame() override;

private:
    int _width = 0, _height = 0;
};
