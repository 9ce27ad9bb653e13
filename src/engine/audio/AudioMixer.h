#pragma once
#include <atomic>
#include <deque>
#include <memory>
#include <optional>
#include <string>
#include <string_view>

class AudioMixer;
struct AssetFile;

/// Where sounds of one kind come together. Its volume counts for all groups inside it.
class AudioGroup {
public:
    const std::string& Name() const { return _name; }
    AudioMixer& Mixer() const { return *_mixer; }
    /// What a sound of this group is multiplied by, the groups around it included.
    float Gain() const;

private:
    friend class AudioMixer;
    std::string _name, _parameter;
    AudioMixer* _mixer = nullptr;
    AudioGroup* _parent = nullptr;
    std::atomic<float> _decibels = 0;  // the device's thread reads it
};

/// A tree of groups, as a .mixer file writes it. A group is a part of it: "sounds/game#Music".
///     <Group name="Master"> <Group name="Music" volume="MusicVol" decibels="-3"/> </Group>
/// `volume` is the name by which the game sets that group's volume.
class AudioMixer {
public:
    /// Throws a std::runtime_error that begins with file and line.
    static std::shared_ptr<AudioMixer> Parse(AssetFile file);
    /// The group keeps its mixer. Nothing for an unknown name.
    static std::shared_ptr<AudioGroup> Group(const std::shared_ptr<AudioMixer>& mixer, const std::string& name);

    /// From -80, which is silence, to 20. False for an unknown parameter.
    bool SetVolume(std::string_view parameter, float decibels);
    std::optional<float> Volume(std::string_view parameter) const;

private:
    std::deque<AudioGroup> _groups;  // their addresses stay
};
