/*
 * Connects to the particle system once, at creation, and then answers each particle that enters
 * the zone with a signal and its end.
 */
#include "assets/visuals/ParticleTriggerScript.h"
#include "engine/scene/Object.h"

FIELDS(ParticleTriggerScript, ps, count)

void ParticleTriggerScript::OnCreated() {
    if (!ps)
        ps = Owner().Get<Particles>();
    if (!ps)
        return Log::Error("missing particle system");
    ps->OnZoneEntered.AddListener(this, &ParticleTriggerScript::OnZoneEntered);
}

void ParticleTriggerScript::OnZoneEntered(std::span<Particles::Particle> entered) {
    for (Particles::Particle& particle : entered) {
        ParticleHit.Invoke(++count);
        // A particle as old as its life is over, so it ends where it was counted.
        particle.Age = particle.Life;
    }
}
