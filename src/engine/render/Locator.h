#pragma once
#include "engine/scene/Object.h"

/// A named place in a scene or on a figure: where somebody enters, where a weapon casts from.
class Locator : public Component {
    OBJECT(Locator, Component)
public:
    std::string _tag;

    const std::string& Tag() const { return _tag; }
    Vec3 Position() const;
    Quat Rotation() const;
};
