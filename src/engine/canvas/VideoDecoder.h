#pragma once
#include "engine/render/Picture.h"
#include <memory>

struct VideoFrame {
    double Time = 0;  // seconds since the beginning
    Picture Shown;
};

/// Reads the frames of a film, one after the other. Used by one thread at a time.
class VideoDecoder {
public:
    /// `bytes` must outlive it. Throws a std::runtime_error that begins with the name.
    VideoDecoder(const std::string& name, std::string_view bytes);
    ~VideoDecoder();

    int Width() const;
    int Height() const;
    float Length() const;
    /// Up to `count` more; fewer only at the end.
    std::vector<VideoFrame> Next(int count);

private:
    std::unique_ptr<struct FilmFile> _file;
};
