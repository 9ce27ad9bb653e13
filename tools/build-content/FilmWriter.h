#pragma once
#include "engine/base/Math.h"
#include "engine/render/Picture.h"
#include <memory>

/// Turns pictures into a .webm film without sound.
class FilmWriter {
public:
    static constexpr int RATE = 20;  // pictures a second

    explicit FilmWriter(glm::ivec2 size);
    FilmWriter(const FilmWriter&) = delete;
    ~FilmWriter();

    void Add(const Picture& picture);
    /// The whole file.
    std::string Finish();

private:
    std::unique_ptr<struct FilmFileParts> _parts;
};
