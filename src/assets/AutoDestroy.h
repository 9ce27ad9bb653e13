#pragma once
#include "engine/scene/Component.h"

/// Destroys its object after a while of game time, and may let it go from its parent before.
class AutoDestroy : public Component {
    OBJECT(AutoDestroy, Component)
public:
    float _duration = 1;  // seconds
    bool _detachFromParent = false;
    float _detachDelay = 0;

protected:
    void OnStarted() override;

private:
    Task<> DestroyLater();
    Task<> DetachLater();
};
