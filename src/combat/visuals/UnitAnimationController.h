#pragma once
#include "engine/scene/Component.h"

/// Drives the animator of a unit's figure. A unit that is no figure does nothing.
class UnitAnimationController : public Component {
    OBJECT(UnitAnimationController, Component)
public:
    /// One of the rig's states, or the name of any other motion that the figure knows.
    void SetTrigger(std::string_view name);
    /// Whether it does more than stand or walk.
    bool IsPlaying() const;
};
