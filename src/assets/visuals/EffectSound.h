#pragma once
#include "engine/base/AssetReference.h"
#include "engine/scene/Component.h"

/// What is heard when an effect appears. It rings out even when the effect is gone sooner, as it is at a higher speed.
class EffectSound : public Component {
    OBJECT(EffectSound, Component)
public:
    AssetReference _clip;
    bool _ofEnemy = false;

protected:
    void OnEnabled() override;
};
