/*
 * Checks each frame whether an effect is over, then destroys it or returns it to its pool. A
 * delay, if there is one, decides alone; otherwise particles and sounds must both have ended. The
 * effect count goes down once, in Die for pooled effects or in OnDestroyed for the rest.
 */
#include "assets/AutoKillParticleSystem.h"
#include "assets/TemplatePoolManager.h"
#include "engine/audio/AudioSource.h"
#include "engine/render/Line.h"
#include "engine/render/Particles.h"
#include "services/ServiceLocator.h"

FIELDS(AutoKillParticleSystem, UseSerializedDeathDelayTime, SerializedDeathDelayTime, IsPooled, DoDecrimentFXCount)

std::optional<float> AutoKillParticleSystem::DelayDeathTime() const {
    // The serialized delay wins over one that was set by call.
    return UseSerializedDeathDelayTime ? SerializedDeathDelayTime : _delayDeathTime;
}

void AutoKillParticleSystem::SetDelayDeathTime(std::optional<float> seconds) {
    _startTime = Time::Now();
    _delayDeathTime = seconds;
}

void AutoKillParticleSystem::OnEnabled() {
    // A pooled object is enabled again for each use, so its delay starts afresh.
    if (UseSerializedDeathDelayTime)
        _startTime = Time::Now();
}

void AutoKillParticleSystem::OnStarted() {
    _particles = Owner().GetInChildren<Particles>();
    for (AudioSource* source : Owner().GetAllInChildren<AudioSource>())
        _audios.emplace_back(source);
}

bool AutoKillParticleSystem::IsOver() {
    if (auto delay = DelayDeathTime()) {
        // Begun at 10 with a delay of 2, it is over from 12 on.
        if (Time::Now() < _startTime + *delay)
            return false;
        // Otherwise the old delay would still count in the next use from the pool.
        _delayDeathTime.reset();
        return true;
    }
    // With neither particles nor sounds this is true on the first frame.
    return !(_particles && _particles->IsAlive()) &&
           std::none_of(_audios.begin(), _audios.end(),
                        [](const Ref<AudioSource>& source) { return source && source->IsPlaying(); });
}

void AutoKillParticleSystem::OnFrame() {
    if (IsOver())
        Die();
}

/// With the unit that it hung on.
void AutoKillParticleSystem::OnDestroyed() {
    if (!DoDecrimentFXCount || !ServiceLocator::IsBound<TemplatePoolManager>())
        return;
    if (auto* pools = ServiceLocator::Get<TemplatePoolManager>())
        pools->DecrimentFXCount();
}

void AutoKillParticleSystem::Die() {
    if (!IsPooled) {
        Destroy();
        return;
    }
    // Otherwise the trail could reach from the old place to the next one.
    if (auto* trail = Owner().GetInChildren<Trail>())
        trail->Clear();
    auto* pools = ServiceLocator::Get<TemplatePoolManager>();
    // Clearing the flag keeps OnDestroyed from counting the same effect again.
    if (std::exchange(DoDecrimentFXCount, false))
        pools->DecrimentFXCount();
    pools->Release(&Owner());
}
