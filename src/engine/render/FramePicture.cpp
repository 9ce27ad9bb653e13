#include "engine/render/FramePicture.h"
extern "C" {
#include <libavutil/frame.h>
#include <libswscale/swscale.h>
}

static constexpr size_t OVERRUN = 64;  // the library writes whole registers, also at the end of the last row

std::optional<Picture> PictureOf(const AVFrame& frame, int width, int height, SwsContext*& scaler) {
    scaler = sws_getCachedContext(scaler, frame.width, frame.height, AVPixelFormat(frame.format), width, height, AV_PIX_FMT_RGBA,
                                  SWS_BILINEAR, nullptr, nullptr, nullptr);
    if (!scaler)
        return std::nullopt;
    const size_t size = size_t(width) * size_t(height) * 4;
    Picture picture{width, height, std::vector<uint8_t>(size + OVERRUN)};
    uint8_t* rows[] = {picture.Pixels.data()};
    const int strides[] = {width * 4};
    sws_scale(scaler, frame.data, frame.linesize, 0, frame.height, rows, strides);
    picture.Pixels.resize(size);
    return picture;
}
