/*
 * Encodes pictures as VP8 and packs them into a WebM file held in memory, by way of FFmpeg. The
 * constructor sets up encoder, container and colour conversion; each Add converts one picture and
 * passes on whatever packets are ready; Finish drains the encoder and hands out the bytes. Finish
 * has to come last and only once, since it gives the memory buffer away.
 */
#include "FilmWriter.h"
#include "engine/content/ContentError.h"
#include <utility>
extern "C" {
#include <libavcodec/avcodec.h>
#include <libavformat/avformat.h>
#include <libavutil/opt.h>
#include <libswscale/swscale.h>
}

static void Check(int result) {
    if (result >= 0)
        return;
    char reason[AV_ERROR_MAX_STRING_SIZE] = {};
    av_strerror(result, reason, sizeof reason);
    throw ContentError(std::string("a film can't be written: ") + reason);
}

struct FilmFileParts {
    AVFormatContext* Format = nullptr;
    AVCodecContext* Codec = avcodec_alloc_context3(avcodec_find_encoder_by_name("libvpx"));
    AVFrame* Frame = av_frame_alloc();
    AVPacket* Packet = av_packet_alloc();
    SwsContext* Scaler = nullptr;

    // These take null as well, so it also works when the constructor throws halfway.
    ~FilmFileParts() {
        sws_freeContext(Scaler);
        av_packet_free(&Packet);
        av_frame_free(&Frame);
        avcodec_free_context(&Codec);
        avformat_free_context(Format);
    }
    void Write(const AVFrame* frame);
};

FilmWriter::FilmWriter(glm::ivec2 size)
    : _parts(std::make_unique<FilmFileParts>()) {
    av_log_set_level(AV_LOG_ERROR);
    AVCodecContext* codec = _parts->Codec;
    codec->width = size.x;
    codec->height = size.y;
    codec->pix_fmt = AV_PIX_FMT_YUV420P;
    codec->time_base = {1, RATE};
    codec->framerate = {RATE, 1};
    codec->bit_rate = 700'000;
    // A key frame at least every 100 pictures, which is 5 seconds.
    codec->gop_size = RATE * 5;
    codec->thread_count = 2;
    // Speed before quality, together with cpu-used.
    av_opt_set(codec->priv_data, "deadline", "realtime", 0);
    av_opt_set_int(codec->priv_data, "cpu-used", 6, 0);
    Check(avcodec_open2(codec, nullptr, nullptr));

    Check(avformat_alloc_output_context2(&_parts->Format, nullptr, "webm", nullptr));
    AVFormatContext* format = _parts->Format;
    format->flags |= AVFMT_FLAG_BITEXACT;  // the same film is the same file
    AVStream* stream = avformat_new_stream(format, nullptr);
    stream->time_base = codec->time_base;
    Check(avcodec_parameters_from_context(stream->codecpar, codec));
    // The header is written right after this, so the buffer in memory has to be there first.
    Check(avio_open_dyn_buf(&format->pb));
    Check(avformat_write_header(format, nullptr));

    AVFrame* frame = _parts->Frame;
    frame->format = codec->pix_fmt;
    frame->width = size.x;
    frame->height = size.y;
    // Add counts up before it encodes, so the first picture gets 0.
    frame->pts = -1;
    Check(av_frame_get_buffer(frame, 0));
    _parts->Scaler =
        sws_getContext(size.x, size.y, AV_PIX_FMT_RGBA, size.x, size.y, codec->pix_fmt, SWS_BILINEAR, nullptr, nullptr, nullptr);
}

FilmWriter::~FilmWriter() = default;

void FilmFileParts::Write(const AVFrame* frame) {
    Check(avcodec_send_frame(Codec, frame));
    // The encoder may hold pictures back, so one frame can give no packet or several.
    while (avcodec_receive_packet(Codec, Packet) >= 0) {
        // The container may choose its own unit of time when the header is written. In
        // thousandths, picture 3 of 20 a second becomes 150.
        av_packet_rescale_ts(Packet, Codec->time_base, Format->streams[0]->time_base);
        Check(av_interleaved_write_frame(Format, Packet));
    }
}

void FilmWriter::Add(const Picture& picture) {
    AVFrame* frame = _parts->Frame;
    // The encoder may still refer to the last picture's buffer; then the frame gets a new one.
    Check(av_frame_make_writable(frame));
    frame->pts++;
    // A single plane of four bytes a pixel. The scaler was made for the constructor's size, so
    // each picture has to have it.
    const uint8_t* rows[] = {picture.Pixels.data()};
    const int strides[] = {picture.Width * 4};
    sws_scale(_parts->Scaler, rows, strides, 0, picture.Height, frame->data, frame->linesize);
    _parts->Write(frame);
}

std::string FilmWriter::Finish() {
    // No frame means the end: the encoder gives out what it held back, which has to be in the file
    // before the trailer.
    _parts->Write(nullptr);
    Check(av_write_trailer(_parts->Format));
    uint8_t* bytes = nullptr;
    const int size = avio_close_dyn_buf(std::exchange(_parts->Format->pb, nullptr), &bytes);
    std::string film(reinterpret_cast<const char*>(bytes), size_t(size));
    // The buffer is FFmpeg's, and it is ours to free once copied.
    av_free(bytes);
    return film;
}
