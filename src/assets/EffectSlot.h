#pragma once
#include "engine/scene/Component.h"

class TemplatePoolManager;

/// A lasting effect's place among those that may be there at once. It goes back when the effect is released, and also when it is
/// destroyed with the unit that it hung on.
class EffectSlot : public Component {
    OBJECT(EffectSlot, Component)
public:
    /// Takes over a place that was granted.
    void Hold(TemplatePoolManager* pools);

protected:
    void OnDisabled() override;

private:
    Ref<TemplatePoolManager> _pools;  // while it is held
};
