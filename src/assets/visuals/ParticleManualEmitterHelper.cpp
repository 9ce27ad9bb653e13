/*
 * Emits a burst after each Delay until NumCycles is reached; enabling starts both the count and
 * the wait afresh.
 */
#include "assets/visuals/ParticleManualEmitterHelper.h"
#include "engine/render/Particles.h"
#include "engine/scene/Object.h"

FIELDS(ParticleManualEmitterHelper, ParticleSystem, NumCycles, BurstAmount, Delay)

void ParticleManualEmitterHelper::OnEnabled() {
    _lastBurstTime = Time::Now();
    _cycleCount = 0;
}

void ParticleManualEmitterHelper::OnStarted() {
    if (!ParticleSystem)
        ParticleSystem = Owner().Get<Particles>();
}

void ParticleManualEmitterHelper::OnFrame() {
    // With 3 cycles and a Delay of 0.5 the bursts come at about 0.5, 1 and 1.5 seconds. NumCycles
    // may be broken: 2.5 also gives 3.
    if (float(_cycleCount) >= NumCycles || Time::Now() < _lastBurstTime + Delay)
        return;
    _cycleCount++;
    ParticleSystem->Emit(BurstAmount);
    _lastBurstTime = Time::Now();
}
