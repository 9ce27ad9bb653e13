#include "engine/render/Light.h"

FIELDS(Light, _color, _reach, _halo)

static std::vector<Light*> Running;
const std::vector<Light*>& Light::All() { return Running; }
void Light::OnEnabled() { Running.push_back(this); }
void Light::OnDisabled() { std::erase(Running, this); }
