/*
 * Turns a file into sound data: a short one into samples right away, a long one into its
 * compressed bytes, to be decoded later. The clip shares this data and marks it when it goes.
 */
#include "engine/audio/AudioClip.h"
#include "engine/audio/AudioVoice.h"
#include "engine/content/Content.h"

static constexpr int LONGEST_KEPT = 10;  // seconds: 4 MB at most

std::shared_ptr<AudioClip> AudioClip::Decode(AssetFile file) {
    AudioDecoder decoder(file.Path, file.Bytes);
    auto data = std::make_shared<SoundData>();
    data->Name = file.Path;
    data->Channels = decoder.Channels();
    data->Rate = decoder.Rate();
    data->Length = decoder.Length();
    // Counted in frames: at a rate of 44100 the limit is 441000, and a sound of exactly that
    // length is still decoded here.
    if (data->Length > LONGEST_KEPT * data->Rate)
        data->Bytes = std::move(file.Bytes);  // `decoder` reads no more of it
    else {
        data->Samples.resize(size_t(data->Length * data->Channels));
        // The length so far is what the file claims. What was really read replaces it, and the
        // samples are cut to match.
        data->Length = decoder.Read(data->Samples.data(), int(data->Length));
        data->Samples.resize(size_t(data->Length * data->Channels));
        if (!data->Length)
            throw std::runtime_error(file.Path + ": there is no sound in it");
    }
    return std::shared_ptr<AudioClip>(new AudioClip(std::move(data)));
}

// The data can outlive the clip, and this tells whoever still shares it that the clip is gone.
AudioClip::~AudioClip() { _data->Unloaded = true; }

const std::string& AudioClip::Name() const { return _data->Name; }
float AudioClip::Length() const { return float(_data->Length) / float(_data->Rate); }
