#pragma once
#include "engine/audio/AudioClip.h"
#include "engine/audio/AudioMixer.h"
#include <vector>

/// Plays one clip at a time, and others over it once. It doesn't keep its clip: when that is unloaded, it falls silent.
class AudioPlayer {
public:
    AudioPlayer() = default;
    AudioPlayer(const AudioPlayer&) = delete;
    ~AudioPlayer();

    std::shared_ptr<AudioClip> Clip() const { return _clip.lock(); }
    /// Another clip than before ends what it was playing.
    void SetClip(const std::shared_ptr<AudioClip>& clip);
    const std::shared_ptr<AudioGroup>& Group() const { return _group; }
    void SetGroup(std::shared_ptr<AudioGroup> group);
    float Volume() const { return _volume; }
    void SetVolume(float volume);  // 0 to 1
    float Pitch() const { return _pitch; }
    void SetPitch(float pitch);  // 2 is twice as fast and an octave higher
    /// How many seconds lie between full volume and silence, when what plays ends or its volume changes.
    void SetFade(float seconds) { _fade = seconds; }
    bool Loop() const { return _loop; }
    void SetLoop(bool loop);

    /// From the beginning, also when it is playing. Without a clip nothing happens.
    void Play() { PlayDelayed(0); }
    void PlayDelayed(float seconds);
    /// Over whatever else plays here.
    void PlayOneShot(const std::shared_ptr<AudioClip>& clip);
    void Stop();

    /// Also while it waits for a delayed start.
    bool IsPlaying() const;
    /// Seconds into the clip.
    float Position() const;

private:
    std::shared_ptr<class AudioVoice> Begin(const AudioClip& clip, float delay, bool loop);
    void ChangeVoices();

    std::weak_ptr<AudioClip> _clip;
    std::shared_ptr<AudioGroup> _group;
    float _volume = 1, _pitch = 1, _fade = 0;
    bool _loop = false;
    std::shared_ptr<AudioVoice> _voice;
    std::vector<std::shared_ptr<AudioVoice>> _oneShots;
};
