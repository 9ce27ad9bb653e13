#include "engine/audio/AudioSource.h"
#include "engine/content/Content.h"

FIELDS(AudioSource, _clip, _group, _volume, _pitch, _loop, _playOnEnable)

AudioPlayer& AudioSource::Player() {
    if (!_player)
        _player = std::make_unique<AudioPlayer>();
    return *_player;
}

void AudioSource::OnEnabled() {
    if (_playOnEnable)
        Play();
}

void AudioSource::Stop() {
    _asked++;
    if (_player)
        _player->Stop();
}

void AudioSource::Play(float delay) {
    if (_clip.HasPath())
        _waiting = StartRoutine(PlayWhenLoaded(delay, ++_asked));
    else
        Player().PlayDelayed(delay);
}

Task<> AudioSource::PlayWhenLoaded(float delay, int asked) {
    double begun = Time::Unscaled();
    std::shared_ptr<AudioClip> clip = Content::Loaded<AudioClip>(_clip);
    if (!clip)
        clip = co_await Content::Load<AudioClip>(_clip);
    std::shared_ptr<AudioGroup> group = _group.HasPath() ? Content::Loaded<AudioGroup>(_group) : nullptr;
    if (_group.HasPath() && !group)
        group = co_await Content::Load<AudioGroup>(_group);
    if (asked != _asked)
        co_return;
    _held = clip;
    AudioPlayer& player = Player();
    player.SetClip(clip);
    player.SetGroup(group);
    player.SetVolume(_volume);
    player.SetPitch(_pitch);
    player.SetLoop(_loop);
    player.PlayDelayed(std::max(0.f, delay - float(Time::Unscaled() - begun)));
}
