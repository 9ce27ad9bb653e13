#pragma once
#include "engine/render/Particles.h"
#include "engine/scene/Component.h"

/// Counts the particles that reach their zone, and ends them there.
class ParticleTriggerScript : public Component {
    OBJECT(ParticleTriggerScript, Component)
public:
    Optional<Particles> ps;  // or else that of its own object
    int count = 0;
    Signal<int> ParticleHit;  // with the new count

protected:
    void OnCreated() override;

private:
    void OnZoneEntered(std::span<Particles::Particle> entered);
};
