#pragma once
#include "engine/scene/Component.h"

/// Makes a unit's figure move by the names of its motions. A unit that is no figure does nothing.
class UnitAnimationController : public Component {
    OBJECT(UnitAnimationController, Component)
public:
    /// Plays the motion of that name once, if the figure knows it.
    void SetTrigger(std::string_view name);
    /// Whether it does more than stand or walk.
    bool IsPlaying() const;
};
