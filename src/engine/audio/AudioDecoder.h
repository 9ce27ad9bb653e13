#pragma once
#include <cstdint>
#include <memory>
#include <string>
#include <string_view>

/// Reads an .ogg file with Vorbis bit by bit.
class AudioDecoder {
public:
    /// `bytes` must outlive it. Throws a std::runtime_error that begins with the name and says what is wrong with the file.
    AudioDecoder(const std::string& name, std::string_view bytes);
    ~AudioDecoder();

    int Channels() const;  // 1 or 2
    int Rate() const;
    int64_t Length() const;  // in frames, as the file says

    /// Interleaved floats. Answers how many frames there were: fewer than asked only at the end.
    int Read(float* samples, int frames);
    void Seek(int64_t frame);

private:
    std::unique_ptr<struct SoundFile> _file;
};
