#pragma once
#include "engine/audio/AudioSource.h"

/// Sounds once, when its object appears.
class OrcBossGrowl final : public Component {
    OBJECT(OrcBossGrowl, Component)
public:
    Ref<AudioSource> audioSource;
    AssetReference clip;  // without one, the source's own
    float volume = 0.5f;

protected:
    void OnStarted() override;
};
