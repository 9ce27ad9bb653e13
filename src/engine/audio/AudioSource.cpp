/*
 * Hands a component's fields to a player that is made on first use. Tuned copies volume, pitch,
 * loop and a loaded group just before the source plays, so later changes to these fields wait for
 * the next Play. With a clip path, Play starts a routine that loads first; _asked numbers the
 * requests, so that a Stop or a newer Play makes an older routine give up.
 */
#include "engine/audio/AudioSource.h"
#include "engine/content/Content.h"

static constexpr float FADE = 0.3f;  // a fanfare may be closed with its screen

FIELDS(AudioSource, _clip, _group, _volume, _pitch, _loop, _playOnEnable)

AudioPlayer& AudioSource::Player() {
    if (!_player) {
        _player = std::make_unique<AudioPlayer>();
        _player->SetFade(FADE);
    }
    return *_player;
}

void AudioSource::OnEnabled() {
    if (_playOnEnable)
        Play();
}

void AudioSource::Stop() {
    _asked++;
    _waiting = {};
    if (_player)
        _player->Stop();
}

void AudioSource::Play(float delay) {
    if (_clip.HasPath())
        _waiting = StartRoutine(PlayWhenLoaded(delay, ++_asked));
    else
        Tuned().PlayDelayed(delay);
}

void AudioSource::PlayOneShot(const std::shared_ptr<AudioClip>& clip) { Tuned().PlayOneShot(clip); }

/// Without a group of its own it stays in the one that its player was given.
AudioPlayer& AudioSource::Tuned() {
    AudioPlayer& player = Player();
    if (auto group = _group.HasPath() ? Content::Loaded<AudioGroup>(_group) : nullptr)
        player.SetGroup(group);
    player.SetVolume(_volume);
    player.SetPitch(_pitch);
    player.SetLoop(_loop);
    return player;
}

Task<> AudioSource::PlayWhenLoaded(float delay, int asked) {
    // What loading takes comes off the delay: 2 seconds with 0.5 spent loading leave 1.5.
    double begun = Time::Unscaled();
    std::shared_ptr<AudioClip> clip = Content::Loaded<AudioClip>(_clip);
    if (!clip)
        clip = co_await Content::Load<AudioClip>(_clip);
    if (_group.HasPath() && !Content::Loaded<AudioGroup>(_group))
        co_await Content::Load<AudioGroup>(_group);
    if (asked != _asked)
        co_return;
    // The player has only a weak pointer, so this is what keeps the clip alive.
    _held = clip;
    Player().SetClip(clip);
    Tuned().PlayDelayed(std::max(0.f, delay - float(Time::Unscaled() - begun)));
}
