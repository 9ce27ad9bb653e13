#include "assets/AudioSequence.h"

FIELDS(AudioSequence, _sources, _delays, _playOnAwake)

void AudioSequence::OnEnabled() {
    if (_playOnAwake)
        StartRoutine(PlayWhenAwake());
}

/// Its sources wake after it.
Task<> AudioSequence::PlayWhenAwake() {
    co_await NextFrame();
    PlaySequence();
}

void AudioSequence::PlaySequence() {
    for (size_t i = 0; i < _sources.size(); i++)
        if (_sources[i])
            _sources[i]->Play(i < _delays.size() ? _delays[i] : 0);
}
