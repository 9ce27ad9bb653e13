#pragma once
#include "engine/scene/Component.h"

/// On or in a button: the back key presses it, if a finger could and no other such button lies further in front.
/// So the key does nothing that a tap couldn't, and is held up by whatever holds up a tap.
class BackKey : public Component {
    OBJECT(BackKey, Component)
protected:
    void OnFrame() override;

private:
    bool _wasWriting = false;
};
