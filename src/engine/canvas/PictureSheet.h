#pragma once
#include "engine/base/Math.h"
#include "engine/base/Task.h"
#include <map>
#include <memory>
#include <vector>

class GlTexture;
struct Picture;

/// Pictures that are loaded together and share a few textures, its pages, with mipmaps. Each stays compressed until it is needed.
class PictureSheet {
public:
    struct Part {
        glm::ivec2 Size{0};
        std::string_view Png;
        size_t Page = 0;
        glm::ivec2 Corner{0};  // of the margin round it
        bool IsUnpacked = false;
        bool IsBeingUnpacked = false;
        bool IsOpaque = false;  // known once it is unpacked
    };
    struct View {
        std::shared_ptr<const GlTexture> Texture;
        Vec2 From, To;
    };

    /// Throws a std::runtime_error that says what is wrong with the file.
    explicit PictureSheet(std::string bytes);
    PictureSheet(const PictureSheet&) = delete;

    const std::string& Bytes() const { return _bytes; }
    std::vector<std::string> Names() const;
    Part* Find(std::string_view name);
    View Show(Part& part);
    /// On a worker, so that no frame waits for it. `part` is one of the sheet's.
    static Task<> Unpack(std::shared_ptr<PictureSheet> sheet, Part* part);
    /// Whether the page that the part lies on is on the graphics card.
    bool HasPageOf(const Part& part) const { return _pages[part.Page].Texture != nullptr; }
    /// Of the pages on the card that nobody else holds, the one whose use is longest ago. Nothing if there is none.
    const GlTexture* OldestPage() const;
    /// Takes it from the card. Its pictures are unpacked again when they are needed.
    void DropPage(const GlTexture* texture);

private:
    struct Page {
        glm::ivec2 Size{0};
        std::shared_ptr<GlTexture> Texture;
    };

    void ReadParts();
    void PlaceParts();
    void Fill(Part& part, const std::vector<Picture>& levels);

    std::string _bytes;
    std::map<std::string, Part, std::less<>> _parts;
    std::vector<Page> _pages;
};
