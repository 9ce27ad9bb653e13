#pragma once
#include "engine/audio/AudioDecoder.h"
#include "engine/audio/AudioMixer.h"
#include <atomic>
#include <mutex>
#include <vector>

class AudioClip;

/// What a clip and the voices that play it share.
struct SoundData {
    std::string Name;
    int Channels = 0, Rate = 0;
    int64_t Length = 0;          // in frames
    std::vector<float> Samples;  // of a short one
    std::string Bytes;           // of a long one: the file
    std::atomic<bool> Unloaded = false;
};

/// A clip being played. The device's thread mixes it: hold the lock to touch one that is playing.
class AudioVoice {
public:
    AudioVoice(const AudioClip& clip, double delay);

    static std::mutex& Lock();
    static std::vector<std::shared_ptr<AudioVoice>>& Playing();

    /// Whether it goes on at the same place of the same clip as another one.
    bool IsInStepWith(const AudioVoice& other) const;
    /// Adds its next frames. False when it has ended. Throws what its decoder throws.
    bool Mix(float* samples, int frames);
    /// For when nobody listens.
    bool Skip(int frames);
    bool IsOver() const { return _over || Stopped || _data->Unloaded; }
    float Position() const;

    float Volume = 1, Pitch = 1;
    float Fade = 0;  // seconds from full volume to silence; without any, as soon as it doesn't click
    bool Loop = false, Stopped = false;
    bool IsDouble = false;  // another one is heard in its place
    std::shared_ptr<AudioGroup> Group;

private:
    int SkipDelay(int frames);
    int Read(float* samples, int frames);
    double Step() const;
    int WindowFrames() const;
    int64_t Current() const;

    std::shared_ptr<SoundData> _data;
    std::unique_ptr<AudioDecoder> _decoder;  // of a long clip
    int64_t _delay, _next = 0;               // the next frame of the clip to read
    bool _inPlace = true;                    // the decoder stands at _next
    std::vector<float> _window;              // frames that were read and are still needed
    double _between = 0;                     // where it stands between the first two of them
    float _gain = -1;                        // at the end of the frames before: it changes without steps
    bool _over = false;
};
