#pragma once
#include "engine/scene/Component.h"

/// A named place in a scene: where somebody enters, where he walks to.
class Locator : public Component {
    OBJECT(Locator, Component)
public:
    std::string _tag;
};
