#pragma once
#include <memory>
#include <string>

struct AssetFile;

/// A sound or a piece of music. Short ones are decoded once, long ones while they play. When a clip goes, it falls silent.
class AudioClip {
public:
    /// From an .ogg file. Throws a std::runtime_error that begins with its path and says what is wrong with it.
    static std::shared_ptr<AudioClip> Decode(AssetFile file);
    ~AudioClip();

    const std::string& Name() const;
    float Length() const;  // in seconds

private:
    friend class AudioVoice;
    explicit AudioClip(std::shared_ptr<struct SoundData> data)
        : _data(std::move(data)) {}

    std::shared_ptr<SoundData> _data;
};
