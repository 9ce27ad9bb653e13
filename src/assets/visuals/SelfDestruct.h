#pragma once
#include "engine/scene/Component.h"

/// Destroys its object after a while of game time, even if that is switched off meanwhile.
class SelfDestruct : public Component {
    OBJECT(SelfDestruct, Component)
public:
    float selfdestruct_in = 4;  // seconds

protected:
    void OnStarted() override;
};
