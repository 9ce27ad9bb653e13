#pragma once
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

/// Pixels in memory: red, green, blue, alpha, from the top left.
struct Picture {
    int Width = 0, Height = 0;
    std::vector<uint8_t> Pixels;

    const uint8_t* At(int x, int y) const { return &Pixels[(size_t(y) * size_t(Width) + size_t(x)) * 4]; }

    /// Throws a std::runtime_error that says what is wrong with the file.
    static Picture FromPng(std::string_view bytes);
    /// PNG or JPEG, from outside. One with more pixels is refused before it is unpacked.
    static Picture Decode(std::string_view bytes, int mostPixels);
    /// `small` takes several times as long.
    std::string ToPng(bool small = false) const;
    void Save(const std::string& path) const;
    /// Each pixel the mean of `factor` by `factor`.
    Picture Smaller(int factor) const;

private:
    static Picture ReadPng(std::string_view bytes, int64_t mostPixels);
    static Picture ReadJpeg(std::string_view bytes, int64_t mostPixels);
};
