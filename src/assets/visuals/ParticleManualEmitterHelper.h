#pragma once
#include "engine/scene/Component.h"

class Particles;

/// Lets particles go in bursts, each time that it is switched on.
class ParticleManualEmitterHelper : public Component {
    OBJECT(ParticleManualEmitterHelper, Component)
public:
    Optional<Particles> ParticleSystem;  // or else that of its own object
    float NumCycles = 0;
    int BurstAmount = 0;
    float Delay = 0;  // seconds before each burst

protected:
    void OnEnabled() override;
    void OnStarted() override;
    void OnFrame() override;

private:
    int _cycleCount = 0;
    float _lastBurstTime = 0;
};
