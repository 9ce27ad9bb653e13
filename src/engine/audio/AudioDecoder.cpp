#include "engine/audio/AudioDecoder.h"
#include <cstring>
#include <stdexcept>
extern "C" {
#include <libavcodec/avcodec.h>
#include <libavformat/avformat.h>
}

static constexpr int READ_AHEAD = 16 * 1024;
static constexpr int64_t LONGEST_BLOCK = 8192;  // a Vorbis block needs the one before it

struct SoundFile {
    std::string name;
    std::string_view bytes;
    int64_t at = 0;
    AVIOContext* reader = nullptr;
    AVFormatContext* format = nullptr;
    AVCodecContext* codec = nullptr;
    AVPacket* packet = av_packet_alloc();
    AVFrame* frame = av_frame_alloc();
    int taken = 0;        // frames of `frame` that were read
    int64_t wanted = -1;  // after a seek: what comes before is dropped

    ~SoundFile() {
        av_frame_free(&frame);
        av_packet_free(&packet);
        avcodec_free_context(&codec);
        avformat_close_input(&format);
        if (reader)
            av_freep(&reader->buffer);
        avio_context_free(&reader);
    }
    [[noreturn]] void Fail(const std::string& message) const { throw std::runtime_error(name + ": " + message); }
    void Check(int result) const {
        if (result < 0) {
            char reason[AV_ERROR_MAX_STRING_SIZE] = {};
            av_strerror(result, reason, sizeof reason);
            Fail(std::string("this is no sound that can be played: ") + reason);
        }
    }
    const AVStream& Stream() const { return *format->streams[0]; }
    bool NextBlock();
};

static int ReadBytes(void* opaque, uint8_t* to, int size) {
    auto& file = *static_cast<SoundFile*>(opaque);
    int count = int(std::min<int64_t>(size, int64_t(file.bytes.size()) - file.at));
    if (count <= 0)
        return AVERROR_EOF;
    std::memcpy(to, file.bytes.data() + file.at, size_t(count));
    file.at += count;
    return count;
}

static int64_t SeekBytes(void* opaque, int64_t offset, int from) {
    auto& file = *static_cast<SoundFile*>(opaque);
    int64_t size = int64_t(file.bytes.size());
    if (from & AVSEEK_SIZE)
        return size;
    int64_t to = (from & 3) == SEEK_CUR ? file.at + offset : (from & 3) == SEEK_END ? size + offset : offset;
    return to < 0 || to > size ? AVERROR(EINVAL) : file.at = to;
}

AudioDecoder::AudioDecoder(const std::string& name, std::string_view bytes)
    : _file(std::make_unique<SoundFile>()) {
    av_log_set_level(AV_LOG_QUIET);  // what is wrong is told once, by the exception
    SoundFile& file = *_file;
    file.name = name;
    file.bytes = bytes;
    file.reader =
        avio_alloc_context(static_cast<uint8_t*>(av_malloc(READ_AHEAD)), READ_AHEAD, 0, &file, ReadBytes, nullptr, SeekBytes);
    file.format = avformat_alloc_context();
    file.format->pb = file.reader;
    file.Check(avformat_open_input(&file.format, nullptr, av_find_input_format("ogg"), nullptr));
    if (file.format->nb_streams != 1 || file.Stream().codecpar->codec_id != AV_CODEC_ID_VORBIS)
        file.Fail("only .ogg files with one Vorbis stream are played");

    file.codec = avcodec_alloc_context3(avcodec_find_decoder(AV_CODEC_ID_VORBIS));
    file.Check(avcodec_parameters_to_context(file.codec, file.Stream().codecpar));
    file.Check(avcodec_open2(file.codec, nullptr, nullptr));
    if (Channels() < 1 || Channels() > 2 || Rate() < 8000 || Length() <= 0)
        file.Fail("it must have one or two channels and a length");
}

AudioDecoder::~AudioDecoder() = default;

int AudioDecoder::Channels() const { return _file->codec->ch_layout.nb_channels; }
int AudioDecoder::Rate() const { return _file->codec->sample_rate; }
int64_t AudioDecoder::Length() const { return _file->Stream().duration; }

bool SoundFile::NextBlock() {
    for (;;) {
        int result = avcodec_receive_frame(codec, frame);
        if (result == AVERROR_EOF)
            return false;
        if (result == AVERROR(EAGAIN)) {
            result = av_read_frame(format, packet);
            if (result == AVERROR_EOF) {
                Check(avcodec_send_packet(codec, nullptr));
                continue;
            }
            Check(result);
            result = avcodec_send_packet(codec, packet);
            av_packet_unref(packet);
            Check(result);
            continue;
        }
        Check(result);
        if (frame->ch_layout.nb_channels != codec->ch_layout.nb_channels || frame->format != AV_SAMPLE_FMT_FLTP)
            Fail("its form changes on the way");
        taken = int(std::clamp<int64_t>(wanted - frame->pts, 0, frame->nb_samples));
        if (taken < frame->nb_samples) {
            wanted = -1;
            return true;
        }
    }
}

int AudioDecoder::Read(float* samples, int frames) {
    AVFrame& block = *_file->frame;
    int channels = Channels(), done = 0;
    while (done < frames) {
        if (_file->taken >= block.nb_samples && !_file->NextBlock())
            break;
        int count = std::min(frames - done, block.nb_samples - _file->taken);
        for (int channel = 0; channel < channels; channel++) {
            auto from = reinterpret_cast<const float*>(block.data[channel]) + _file->taken;
            for (int i = 0; i < count; i++)
                samples[(done + i) * channels + channel] = from[i];
        }
        _file->taken += count;
        done += count;
    }
    return done;
}

void AudioDecoder::Seek(int64_t frame) {
    _file->Check(av_seek_frame(_file->format, 0, std::max<int64_t>(0, frame - LONGEST_BLOCK), AVSEEK_FLAG_BACKWARD));
    avcodec_flush_buffers(_file->codec);
    av_frame_unref(_file->frame);
    _file->taken = 0;
    _file->wanted = frame;
}
