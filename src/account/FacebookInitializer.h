#pragma once
#include "engine/scene/Component.h"

/// Starts Facebook's services with the first scene.
class FacebookInitializer : public Component {
    OBJECT(FacebookInitializer, Component)
private:
    void OnCreated() override;
};
