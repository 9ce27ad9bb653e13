/*
 * Starts voices for an object and passes its settings on to them. There is one main voice, which
 * PlayDelayed replaces, and any number of one-shots beside it. Each is shared with
 * AudioVoice::Playing(), from which the mixer takes it, so a voice on that list is touched under
 * the voices' lock. Ending one means setting Stopped; the mixer removes it from the list.
 */
#include "engine/audio/AudioPlayer.h"
#include "engine/audio/AudioVoice.h"

// The list of playing voices would keep them going without their player.
AudioPlayer::~AudioPlayer() { Stop(); }

// Setting the same clip again lets it play on. Another one stops the main voice but doesn't start
// by itself, and one-shots aren't affected.
void AudioPlayer::SetClip(const std::shared_ptr<AudioClip>& clip) {
    if (clip != _clip.lock() && _voice) {
        std::lock_guard lock(AudioVoice::Lock());
        _voice->Stopped = true;
    }
    _clip = clip;
}

void AudioPlayer::SetGroup(std::shared_ptr<AudioGroup> group) {
    _group = std::move(group);
    ChangeVoices();
}

void AudioPlayer::SetVolume(float volume) {
    _volume = std::clamp(volume, 0.0f, 1.0f);
    ChangeVoices();
}

void AudioPlayer::SetPitch(float pitch) {
    // Stays above 0, so a voice can't come to a standstill.
    _pitch = std::clamp(pitch, 0.01f, 3.0f);
    ChangeVoices();
}

void AudioPlayer::SetLoop(bool loop) {
    _loop = loop;
    ChangeVoices();
}

void AudioPlayer::PlayDelayed(float seconds) {
    auto clip = _clip.lock();
    if (!clip)
        return;
    // The new voice comes first: should that throw, the old one plays on. Begin takes the lock
    // itself, so it is called outside of it.
    auto voice = Begin(*clip, seconds, _loop);
    if (_voice) {
        std::lock_guard lock(AudioVoice::Lock());
        _voice->Stopped = true;
    }
    _voice = std::move(voice);
}

void AudioPlayer::PlayOneShot(const std::shared_ptr<AudioClip>& clip) {
    if (!clip)
        return;
    auto voice = Begin(*clip, 0, false);
    std::lock_guard lock(AudioVoice::Lock());
    // Finished one-shots are cleared away here, so the list doesn't grow with every sound.
    std::erase_if(_oneShots, [](const auto& before) { return before->IsOver(); });
    _oneShots.push_back(std::move(voice));
}

// The voice is filled in before it joins the list, so the device's thread can't meet a half-made
// one, and the lock is needed just for the last step.
std::shared_ptr<AudioVoice> AudioPlayer::Begin(const AudioClip& clip, float delay, bool loop) {
    auto voice = std::make_shared<AudioVoice>(clip, delay);
    voice->Volume = _volume;
    voice->Pitch = _pitch;
    voice->Fade = _fade;
    voice->Loop = loop;
    voice->Group = _group;
    std::lock_guard lock(AudioVoice::Lock());
    AudioVoice::Playing().push_back(voice);
    return voice;
}

// Reaches voices that already play. `_loop` goes to the main voice alone, as one-shots are begun
// without it.
void AudioPlayer::ChangeVoices() {
    std::lock_guard lock(AudioVoice::Lock());
    auto change = [this](AudioVoice& voice) {
        voice.Volume = _volume;
        voice.Pitch = _pitch;
        voice.Group = _group;
    };
    for (const auto& voice : _oneShots)
        change(*voice);
    if (_voice) {
        change(*_voice);
        _voice->Loop = _loop;
    }
}

void AudioPlayer::Stop() {
    std::lock_guard lock(AudioVoice::Lock());
    // They stay on the list of playing voices until the mixer has dealt with them; the player lets
    // go of them at once and from then on counts as silent.
    for (const auto& voice : _oneShots)
        voice->Stopped = true;
    _oneShots.clear();
    if (_voice)
        _voice->Stopped = true;
    _voice = nullptr;
}

bool AudioPlayer::IsPlaying() const {
    std::lock_guard lock(AudioVoice::Lock());
    return (_voice && !_voice->IsOver()) ||
           std::any_of(_oneShots.begin(), _oneShots.end(), [](const auto& voice) { return !voice->IsOver(); });
}

// Speaks of the main voice; while just one-shots play it is 0.
float AudioPlayer::Position() const {
    std::lock_guard lock(AudioVoice::Lock());
    return _voice && !_voice->IsOver() ? _voice->Position() : 0;
}
