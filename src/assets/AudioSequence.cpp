/*
 * Starts each listed source with its own delay, on call or, with _playOnAwake, a frame after every
 * enabling. Entries without a source are skipped.
 */
#include "assets/AudioSequence.h"

FIELDS(AudioSourceElement, Source, Delay)
FIELDS(AudioSequence, _sequence, _playOnAwake)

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
    for (const AudioSourceElement& element : _sequence)
        if (element.Source)
            element.Source->Play(element.Delay);
}
