#pragma once
#include "engine/scene/Component.h"

/// Turns the sky.
class SkyboxRotate : public Component {
    OBJECT(SkyboxRotate, Component)
public:
    float RotateSpeed = 1.2f;  // degrees a second

protected:
    void OnFrame() override;
    /// The next scene's sky stands as it was made.
    void OnDisabled() override;
};
