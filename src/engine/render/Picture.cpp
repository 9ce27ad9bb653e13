#include "engine/render/Picture.h"
#include <fstream>
#include <png.h>
#include <stdexcept>

static const int LARGEST = 16384;

Picture Picture::FromPng(std::string_view bytes) { return ReadPng(bytes, int64_t(LARGEST) * LARGEST); }

Picture Picture::Decode(std::string_view bytes, int mostPixels) {
    return bytes.starts_with("\xFF\xD8") ? ReadJpeg(bytes, mostPixels) : ReadPng(bytes, mostPixels);
}

Picture Picture::ReadPng(std::string_view bytes, int64_t mostPixels) {
    png_image image{};
    image.version = PNG_IMAGE_VERSION;
    auto fail = [&] { throw std::runtime_error(std::string("not a picture: ") + image.message); };
    if (!png_image_begin_read_from_memory(&image, bytes.data(), bytes.size()))
        fail();
    if (image.width > LARGEST || image.height > LARGEST || int64_t(image.width) * image.height > mostPixels) {
        png_image_free(&image);
        throw std::runtime_error("the picture is too large");
    }
    image.format = PNG_FORMAT_RGBA;
    Picture picture{int(image.width), int(image.height), std::vector<uint8_t>(PNG_IMAGE_SIZE(image))};
    if (!png_image_finish_read(&image, nullptr, picture.Pixels.data(), 0, nullptr))
        fail();
    return picture;
}

std::string Picture::ToPng(bool small) const {
    png_image image{};
    image.version = PNG_IMAGE_VERSION;
    image.width = png_uint_32(Width);
    image.height = png_uint_32(Height);
    image.format = PNG_FORMAT_RGBA;
    image.flags = small ? 0 : PNG_IMAGE_FLAG_FAST;
    png_alloc_size_t size = PNG_IMAGE_PNG_SIZE_MAX(image);
    std::string bytes(size, '\0');
    if (!png_image_write_to_memory(&image, bytes.data(), &size, 0, Pixels.data(), 0, nullptr))
        throw std::runtime_error(std::string("can't write a picture: ") + image.message);
    bytes.resize(size);
    return bytes;
}

void Picture::Save(const std::string& path) const {
    std::string bytes = ToPng();
    std::ofstream file(path, std::ios::binary);
    file.write(bytes.data(), std::streamsize(bytes.size()));
    if (!file.flush())
        throw std::runtime_error("can't write " + path);
}

Picture Picture::Smaller(int factor) const {
    Picture out{Width / factor, Height / factor, {}};
    out.Pixels.resize(size_t(out.Width) * size_t(out.Height) * 4);
    uint8_t* to = out.Pixels.data();
    for (int y = 0; y < out.Height; y++)
        for (int x = 0; x < out.Width; x++)
            for (int part = 0; part < 4; part++) {
                int sum = factor * factor / 2;
                for (int v = 0; v < factor; v++)
                    for (int u = 0; u < factor; u++)
                        sum += At(x * factor + u, y * factor + v)[part];
                *to++ = uint8_t(sum / (factor * factor));
            }
    return out;
}
