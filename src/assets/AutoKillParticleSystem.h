#pragma once
#include "engine/scene/Component.h"
#include <optional>

class AudioSource;
class Particles;

/// Ends an effect when its particles and sounds are over, or after a delay of game time: back to the pool, or for good.
class AutoKillParticleSystem : public Component {
    OBJECT(AutoKillParticleSystem, Component)
public:
    bool UseSerializedDeathDelayTime = false;
    float SerializedDeathDelayTime = 0;  // seconds
    bool IsPooled = false;
    bool DoDecrimentFXCount = false;  // once

    std::optional<float> DelayDeathTime() const;
    /// Counts from now on.
    void SetDelayDeathTime(std::optional<float> seconds);

protected:
    void OnEnabled() override;
    void OnStarted() override;
    void OnFrame() override;
    void OnDestroyed() override;

private:
    bool IsOver();
    void Die();

    Ref<Particles> _particles;
    std::vector<Ref<AudioSource>> _audios;
    float _startTime = 0;
    std::optional<float> _delayDeathTime;
};
