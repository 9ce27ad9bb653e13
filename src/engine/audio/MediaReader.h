#pragma once
#include <cstdint>
#include <string>
#include <string_view>

struct AVFormatContext;
struct AVIOContext;

/// Opens a sound or video file that lies in memory. `bytes` must outlive it.
class MediaReader {
public:
    MediaReader(std::string name, std::string_view bytes)
        : _name(std::move(name))
        , _bytes(bytes) {}
    MediaReader(const MediaReader&) = delete;
    ~MediaReader();

    /// `format`: "ogg" for nothing but that; nothing for whatever it is.
    AVFormatContext* Open(const char* format);
    AVFormatContext* Format() const { return _format; }
    /// Throws a std::runtime_error that begins with the file's name.
    [[noreturn]] void Fail(const std::string& message) const;
    /// Fails with the library's reason when `result` is an error.
    void Check(int result) const;

private:
    static int ReadBytes(void* reader, uint8_t* to, int size);
    static int64_t SeekBytes(void* reader, int64_t offset, int from);

    std::string _name;
    std::string_view _bytes;
    int64_t _at = 0;
    AVIOContext* _io = nullptr;
    AVFormatContext* _format = nullptr;
};
