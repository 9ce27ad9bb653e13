/*
 * Lets FFmpeg open a file that is already in memory, by giving it callbacks in place of a path.
 * Open ties them to this object, and from then on reads and seeks move _at within _bytes, so the
 * reader must stay where it is while the format is in use.
 */
#include "engine/audio/MediaReader.h"
#include <cstring>
#include <stdexcept>
extern "C" {
#include <libavformat/avformat.h>
}

static constexpr int READ_AHEAD = 16 * 1024;

MediaReader::~MediaReader() {
    avformat_close_input(&_format);
    // The library doesn't free an I/O context that it was given, and may have replaced the buffer,
    // so the current one is freed here, before the context that points to it.
    if (_io)
        av_freep(&_io->buffer);
    avio_context_free(&_io);
}

AVFormatContext* MediaReader::Open(const char* format) {
    av_log_set_level(AV_LOG_QUIET);  // what is wrong is told once, by the exception
    _io = avio_alloc_context(static_cast<uint8_t*>(av_malloc(READ_AHEAD)), READ_AHEAD, 0, this, ReadBytes, nullptr, SeekBytes);
    _format = avformat_alloc_context();
    _format->pb = _io;
    Check(avformat_open_input(&_format, nullptr, format ? av_find_input_format(format) : nullptr, nullptr));
    return _format;
}

void MediaReader::Fail(const std::string& message) const { throw std::runtime_error(_name + ": " + message); }

void MediaReader::Check(int result) const {
    if (result >= 0)
        return;
    char reason[AV_ERROR_MAX_STRING_SIZE] = {};
    av_strerror(result, reason, sizeof reason);
    Fail(std::string("this can't be played: ") + reason);
}

int MediaReader::ReadBytes(void* opaque, uint8_t* to, int size) {
    auto& reader = *static_cast<MediaReader*>(opaque);
    int count = int(std::min<int64_t>(size, int64_t(reader._bytes.size()) - reader._at));
    if (count <= 0)
        return AVERROR_EOF;
    std::memcpy(to, reader._bytes.data() + reader._at, size_t(count));
    reader._at += count;
    return count;
}

int64_t MediaReader::SeekBytes(void* opaque, int64_t offset, int from) {
    auto& reader = *static_cast<MediaReader*>(opaque);
    int64_t size = int64_t(reader._bytes.size());
    if (from & AVSEEK_SIZE)
        return size;
    int64_t to = (from & 3) == SEEK_CUR ? reader._at + offset : (from & 3) == SEEK_END ? size + offset : offset;
    // The very end is a valid place: a read there reports the end of the file.
    return to < 0 || to > size ? AVERROR(EINVAL) : reader._at = to;
}
