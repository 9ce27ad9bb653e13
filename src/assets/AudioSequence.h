#pragma once
#include "engine/audio/AudioSource.h"

struct AudioSourceElement {
    RECORD(AudioSourceElement)
    Ref<AudioSource> Source;
    float Delay = 0;  // seconds
};

/// Starts several sources, each after its own delay.
class AudioSequence : public Component {
    OBJECT(AudioSequence, Component)
public:
    std::vector<AudioSourceElement> _sequence;
    bool _playOnAwake = true;

    void PlaySequence();

protected:
    void OnEnabled() override;

private:
    Task<> PlayWhenAwake();
};
