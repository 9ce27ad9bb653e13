/*
 * Decodes Vorbis through FFmpeg, one block at a time. Read copies out of the current block and
 * calls NextBlock when that is used up, which feeds packets to the codec until a block comes out.
 * Seek empties this chain and sets `wanted`, by which NextBlock drops what comes before the frame
 * asked for.
 */
#include "engine/audio/AudioDecoder.h"
#include "engine/audio/MediaReader.h"
#include <algorithm>
extern "C" {
#include <libavcodec/avcodec.h>
#include <libavformat/avformat.h>
}

static constexpr int64_t LONGEST_BLOCK = 8192;  // a Vorbis block needs the one before it

struct SoundFile : MediaReader {
    using MediaReader::MediaReader;

    AVCodecContext* codec = nullptr;
    AVPacket* packet = av_packet_alloc();
    AVFrame* frame = av_frame_alloc();
    int taken = 0;        // frames of `frame` that were read
    int64_t wanted = -1;  // after a seek: what comes before is dropped

    // Also runs when the constructor of AudioDecoder throws, as `_file` is complete by then. The
    // free functions accept what is still null, and the base class goes after the codec.
    ~SoundFile() {
        av_frame_free(&frame);
        av_packet_free(&packet);
        avcodec_free_context(&codec);
    }
    const AVStream& Stream() const { return *Format()->streams[0]; }
    bool NextBlock();
};

AudioDecoder::AudioDecoder(const std::string& name, std::string_view bytes)
    : _file(std::make_unique<SoundFile>(name, bytes)) {
    SoundFile& file = *_file;
    if (file.Open("ogg")->nb_streams != 1 || file.Stream().codecpar->codec_id != AV_CODEC_ID_VORBIS)
        file.Fail("only .ogg files with one Vorbis stream are played");

    file.codec = avcodec_alloc_context3(avcodec_find_decoder(AV_CODEC_ID_VORBIS));
    file.Check(avcodec_parameters_to_context(file.codec, file.Stream().codecpar));
    file.Check(avcodec_open2(file.codec, nullptr, nullptr));
    // A length that FFmpeg doesn't know is a negative number and is refused here too.
    if (Channels() < 1 || Channels() > 2 || Rate() < 8000 || Length() <= 0)
        file.Fail("it must have one or two channels and a length");
}

AudioDecoder::~AudioDecoder() = default;

int AudioDecoder::Channels() const { return _file->codec->ch_layout.nb_channels; }
int AudioDecoder::Rate() const { return _file->codec->sample_rate; }
// The time base of a Vorbis stream in Ogg is one frame, so the duration needs no conversion. Seek
// relies on the same.
int64_t AudioDecoder::Length() const { return _file->Stream().duration; }

// False at the end of the sound. Otherwise `frame` holds a block with at least one frame from
// `taken` on that hasn't been read.
bool SoundFile::NextBlock() {
    for (;;) {
        int result = avcodec_receive_frame(codec, frame);
        if (result == AVERROR_EOF)
            return false;
        if (result == AVERROR(EAGAIN)) {
            result = av_read_frame(Format(), packet);
            if (result == AVERROR_EOF) {
                // An empty packet makes the codec give out what it still holds; after that it
                // reports the end itself.
                Check(avcodec_send_packet(codec, nullptr));
                continue;
            }
            Check(result);
            result = avcodec_send_packet(codec, packet);
            // Released before the check, which may throw.
            av_packet_unref(packet);
            Check(result);
            continue;
        }
        Check(result);
        // Read takes one plane of floats per channel, as many as the codec had at the start, so
        // any other form has to stop here.
        if (frame->ch_layout.nb_channels != codec->ch_layout.nb_channels || frame->format != AV_SAMPLE_FMT_FLTP)
            Fail("its form changes on the way");
        // With 10000 wanted, a block of 1024 frames at 8704 is dropped whole, and in one at 9728
        // the first 272 are skipped. Without a seek `wanted` is -1, which skips nothing.
        taken = int(std::clamp<int64_t>(wanted - frame->pts, 0, frame->nb_samples));
        if (taken < frame->nb_samples) {
            wanted = -1;
            return true;
        }
    }
}

int AudioDecoder::Read(float* samples, int frames) {
    // NextBlock refills this same AVFrame, so the reference stays good through the loop.
    AVFrame& block = *_file->frame;
    int channels = Channels(), done = 0;
    while (done < frames) {
        if (_file->taken >= block.nb_samples && !_file->NextBlock())
            break;
        int count = std::min(frames - done, block.nb_samples - _file->taken);
        for (int channel = 0; channel < channels; channel++) {
            // From one plane per channel to interleaved: in stereo, frame 2 of the right channel
            // goes to sample 5.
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
    // Starts a block's length early, so that the block with the wanted frame is decoded with the
    // one before it.
    _file->Check(av_seek_frame(_file->Format(), 0, std::max<int64_t>(0, frame - LONGEST_BLOCK), AVSEEK_FLAG_BACKWARD));
    // Drops what was decoded for the old place and lets the codec take packets again after it had
    // reached the end.
    avcodec_flush_buffers(_file->codec);
    // Leaves a block of 0 frames, so the next Read has to fetch a new one.
    av_frame_unref(_file->frame);
    _file->taken = 0;
    _file->wanted = frame;
}
