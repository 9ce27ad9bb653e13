#include "engine/render/FramePicture.h"
#include <cstring>
#include <stdexcept>
extern "C" {
#include <libavcodec/avcodec.h>
#include <libswscale/swscale.h>
}

static void Check(bool isRight) {
    if (!isRight)
        throw std::runtime_error("not a JPEG picture, or one that is too large");
}

struct JpegFile {
    AVCodecContext* Codec = avcodec_alloc_context3(avcodec_find_decoder(AV_CODEC_ID_MJPEG));
    AVPacket* Packet = av_packet_alloc();
    AVFrame* Frame = av_frame_alloc();
    SwsContext* Scaler = nullptr;

    ~JpegFile() {
        sws_freeContext(Scaler);
        av_frame_free(&Frame);
        av_packet_free(&Packet);
        avcodec_free_context(&Codec);
    }
};

Picture Picture::ReadJpeg(std::string_view bytes, int64_t mostPixels) {
    av_log_set_level(AV_LOG_QUIET);
    JpegFile file;
    file.Codec->max_pixels = mostPixels + (1 << 20);  // it counts whole blocks
    file.Codec->thread_count = 1;
    file.Codec->err_recognition = AV_EF_EXPLODE;
    Check(avcodec_open2(file.Codec, nullptr, nullptr) >= 0 && av_new_packet(file.Packet, int(bytes.size())) >= 0);
    std::memcpy(file.Packet->data, bytes.data(), bytes.size());
    Check(avcodec_send_packet(file.Codec, file.Packet) >= 0 && avcodec_receive_frame(file.Codec, file.Frame) >= 0);

    const AVFrame& frame = *file.Frame;
    Check(int64_t(frame.width) * frame.height <= mostPixels);
    std::optional<Picture> picture = PictureOf(frame, frame.width, frame.height, file.Scaler);
    Check(picture.has_value());
    return std::move(*picture);
}
