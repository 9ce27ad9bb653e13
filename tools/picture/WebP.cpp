/*
 * Encodes a picture as a single WebP image through FFmpeg, or saves it as PNG, as the path's
 * ending says.
 */
#include "WebP.h"
#include <fstream>
extern "C" {
#include <libavcodec/avcodec.h>
}

// FFmpeg's free functions want the address of the pointer, so the deleter passes that of its own
// copy.
template <class T> static auto Owned(T* made, void (*free)(T**)) {
    return std::shared_ptr<T>(made, [free](T* owned) { free(&owned); });
}

void SaveWebP(const Picture& picture, const std::string& path) {
    const int QUALITY = 86;
    const AVCodec* codec = avcodec_find_encoder_by_name("libwebp");
    if (!codec)
        throw std::runtime_error("this FFmpeg writes no WebP");
    // The encoder is given BGRA, so red and blue change places in a copy. Alpha becomes 255, which
    // drops any transparency.
    std::vector<uint8_t> pixels = picture.Pixels;
    for (size_t i = 0; i < pixels.size(); i += 4) {
        std::swap(pixels[i], pixels[i + 2]);
        pixels[i + 3] = 255;
    }
    auto encoder = Owned(avcodec_alloc_context3(codec), avcodec_free_context);
    auto frame = Owned(av_frame_alloc(), av_frame_free);
    auto packet = Owned(av_packet_alloc(), av_packet_free);
    frame->width = encoder->width = picture.Width;
    frame->height = encoder->height = picture.Height;
    frame->format = encoder->pix_fmt = AV_PIX_FMT_BGRA;
    // The frame only borrows these pixels, so they must live until the encoding is done.
    frame->data[0] = pixels.data();
    frame->linesize[0] = picture.Width * 4;
    encoder->time_base = {1, 1};
    // FFmpeg counts this field in lambda units, hence the factor.
    encoder->global_quality = QUALITY * FF_QP2LAMBDA;
    av_log_set_level(AV_LOG_ERROR);
    if (avcodec_open2(encoder.get(), codec, nullptr) < 0 || avcodec_send_frame(encoder.get(), frame.get()) < 0 ||
        avcodec_receive_packet(encoder.get(), packet.get()) < 0)
        throw std::runtime_error("can't encode " + path);
    std::ofstream file(path, std::ios::binary);
    // Flushing before the test also catches an error that shows only when the buffer is written
    // out.
    if (!file.write(reinterpret_cast<const char*>(packet->data), packet->size).flush())
        throw std::runtime_error("can't write " + path);
}

void SavePicture(const Picture& picture, const std::string& path) {
    if (path.ends_with(".webp"))
        SaveWebP(picture, path);
    else if (path.ends_with(".png"))
        picture.Save(path);
    else
        throw std::invalid_argument(path + ": only .png and .webp are written");
}
