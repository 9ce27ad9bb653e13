#pragma once
#include "engine/base/Math.h"
#include "engine/scene/Component.h"

/// Keeps its object in one place, whatever its animator does.
class AnimatorPositionResetScript : public Component {
    OBJECT(AnimatorPositionResetScript, Component)
public:
    Vec3 LocalPositionOverride{0};

protected:
    void OnCreated() override;

private:
    void PutBack();
};
