#pragma once
#include "engine/audio/AudioPlayer.h"
#include "engine/base/AssetReference.h"
#include "engine/scene/Component.h"

/// Lets an object sound: a clip from the content, in a group of the mixer.
class AudioSource : public Component {
    OBJECT(AudioSource, Component)
public:
    AssetReference _clip, _group;
    float _volume = 1, _pitch = 1;
    bool _loop = false, _playOnEnable = false;

    /// From the beginning. A clip that isn't loaded yet sounds as soon as it is.
    void Play(float delay = 0);
    /// Over its own clip, as loud and in the same group.
    void PlayOneShot(const std::shared_ptr<AudioClip>& clip);
    void Stop();
    /// Also while it waits for its clip.
    bool IsPlaying() const { return _waiting.IsRunning() || (_player && _player->IsPlaying()); }
    AudioPlayer& Player();

protected:
    void OnEnabled() override;
    void OnDisabled() override { Stop(); }

private:
    AudioPlayer& Tuned();
    Task<> PlayWhenLoaded(float delay, int asked);

    std::unique_ptr<AudioPlayer> _player;
    std::shared_ptr<AudioClip> _held;  // for as long as this source may play it
    int _asked = 0;
    Routine _waiting;
};
