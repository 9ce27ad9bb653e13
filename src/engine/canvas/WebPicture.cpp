/*
 * Downloads a picture, decodes it on a worker and makes a texture of it; a failed request, or
 * bytes that can't be decoded, give null and no exception.
 */
#include "engine/canvas/WebPicture.h"
#include "engine/http/Http.h"
#include "engine/render/Gl.h"

static const size_t LARGEST_FILE = 8 << 20;
static const int MOST_PIXELS = 4 << 20;

Task<std::shared_ptr<GlTexture>> WebPicture::Fetch(std::string url) {
    const HttpReply reply = co_await Http::Send({.Url = std::move(url), .MostBytes = LARGEST_FILE});
    // Without a started Gl no texture could be made, so the decoding is spared.
    if (reply.NetworkError || reply.Status != 200 || !Gl::IsStarted())
        co_return nullptr;
    try {
        const Picture picture = co_await OnWorker([bytes = reply.Body] { return Picture::Decode(bytes, MOST_PIXELS); });
        co_return std::make_shared<GlTexture>(picture);
    } catch (const std::exception&) {
        co_return nullptr;
    }
}
