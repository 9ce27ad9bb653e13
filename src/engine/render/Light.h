#pragma once
#include "engine/render/WorldModel.h"
#include "engine/scene/Component.h"

/// A lamp: a warm pool in a cool scene.
class Light : public Component {
    OBJECT(Light, Component)
public:
    Vec3 _color{1};  // linear, with its power
    float _reach = 4, _halo = 0;
    float Strength = 1;  // a clip fades it

    static const std::vector<Light*>& All();

protected:
    void OnEnabled() override;
    void OnDisabled() override;
};
