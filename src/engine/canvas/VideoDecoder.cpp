/*
 * Opens a film held in memory, finds its video stream and hands out the frames as pictures, in
 * batches. The constructor sets up the file and its codec step by step and checks each result
 * before the next step needs it. Next then pulls single frames through FilmFile::NextFrame, which
 * feeds the codec with packets as it runs dry. The position in the film lives in FilmFile and only
 * moves forwards, so starting over takes a new decoder.
 */
#include "engine/canvas/VideoDecoder.h"
#include "engine/audio/MediaReader.h"
#include "engine/render/FramePicture.h"
extern "C" {
#include <libavcodec/avcodec.h>
#include <libavformat/avformat.h>
#include <libswscale/swscale.h>
}

static const int LARGEST = 4096;

struct FilmFile : MediaReader {
    using MediaReader::MediaReader;

    AVCodecContext* codec = nullptr;
    SwsContext* scaler = nullptr;
    AVPacket* packet = av_packet_alloc();
    AVFrame* frame = av_frame_alloc();
    int stream = 0;

    // Each of these calls accepts null, so it also cleans up when the constructor of VideoDecoder
    // throws before there is a codec or a scaler.
    ~FilmFile() {
        sws_freeContext(scaler);
        av_frame_free(&frame);
        av_packet_free(&packet);
        avcodec_free_context(&codec);
    }
    bool NextFrame();
};

VideoDecoder::VideoDecoder(const std::string& name, std::string_view bytes)
    : _file(std::make_unique<FilmFile>(name, bytes)) {
    FilmFile& file = *_file;
    // Not left to the library's guess: some of its formats are lists of further files and addresses to open.
    AVFormatContext* format = file.Open(bytes.starts_with("\x1A\x45\xDF\xA3") ? "webm" : "mp4");
    file.Check(avformat_find_stream_info(format, nullptr));
    const AVCodec* decoder = nullptr;
    file.stream = av_find_best_stream(format, AVMEDIA_TYPE_VIDEO, -1, -1, &decoder, 0);
    file.Check(file.stream);
    file.codec = avcodec_alloc_context3(decoder);
    file.Check(avcodec_parameters_to_context(file.codec, format->streams[file.stream]->codecpar));
    file.Check(avcodec_open2(file.codec, decoder, nullptr));
    if (Width() < 1 || Height() < 1 || Width() > LARGEST || Height() > LARGEST)
        file.Fail("its pictures have a size that can't be shown");
}

// Stands here and not in the header, because the unique_ptr needs the whole FilmFile to delete it.
VideoDecoder::~VideoDecoder() = default;
int VideoDecoder::Width() const { return _file->codec->width; }
int VideoDecoder::Height() const { return _file->codec->height; }
// AV_TIME_BASE counts millionths of a second, so 12500000 gives 12.5. An unknown duration is
// negative and becomes 0.
float VideoDecoder::Length() const { return float(double(std::max<int64_t>(_file->Format()->duration, 0)) / AV_TIME_BASE); }

// Asks the codec first and reads on only at EAGAIN, as one packet may give no frame or several. At
// the end of the file a null packet makes the codec give out the frames it still holds; its own
// AVERROR_EOF after that ends the film.
bool FilmFile::NextFrame() {
    for (;;) {
        int result = avcodec_receive_frame(codec, frame);
        if (result >= 0)
            return true;
        if (result == AVERROR_EOF)
            return false;
        if (result != AVERROR(EAGAIN))
            Check(result);
        result = av_read_frame(Format(), packet);
        if (result == AVERROR_EOF) {
            Check(avcodec_send_packet(codec, nullptr));
            continue;
        }
        Check(result);
        if (packet->stream_index == stream)
            result = avcodec_send_packet(codec, packet);
        // Released before the check, which would skip it by throwing. For a packet of another
        // stream the result is still that of the reading, so the check passes.
        av_packet_unref(packet);
        Check(result);
    }
}

std::vector<VideoFrame> VideoDecoder::Next(int count) {
    std::vector<VideoFrame> frames;
    FilmFile& file = *_file;
    while (int(frames.size()) < count && file.NextFrame()) {
        std::optional<Picture> shown = PictureOf(*file.frame, Width(), Height(), file.scaler);
        if (!shown)
            file.Fail("its pictures have a form that can't be shown");
        // A stream counts time in its own unit: a timestamp of 3003 with a time base of 1/90000 is
        // about 0.033 seconds.
        frames.push_back({double(file.frame->best_effort_timestamp) * av_q2d(file.Format()->streams[file.stream]->time_base),
                          std::move(*shown)});
    }
    return frames;
}
