#pragma once
#include "engine/audio/AudioSource.h"

/// Starts several sources, each after its own delay.
class AudioSequence : public Component {
    OBJECT(AudioSequence, Component)
public:
    std::vector<Ref<AudioSource>> _sources;
    std::vector<float> _delays;             // in seconds, in the same order
    bool _playOnAwake = true;

    void PlaySequence();

protected:
    void OnEnabled() override;

private:
    Task<> PlayWhenAwake();
};
