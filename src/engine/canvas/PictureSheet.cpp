#include "engine/canvas/PictureSheet.h"
#include "engine/base/FlagGuard.h"
#include "engine/base/Log.h"
#include "engine/base/PictureEntry.h"
#include "engine/base/Time.h"
#include "engine/render/Gl.h"
#include <algorithm>

static constexpr int LEVELS = 4, MARGIN = 1 << (LEVELS - 1);  // one pixel of the smallest level
static constexpr int LARGEST = 4080;
static constexpr glm::ivec2 PAGE{2048, 1024};  // a software driver clears each first, which no frame should be long for

static glm::ivec2 WithMargin(glm::ivec2 size) { return (size + 3 * MARGIN - 1) / MARGIN * MARGIN; }

PictureSheet::PictureSheet(std::string bytes)
    : _bytes(std::move(bytes)) {
    ReadParts();
    PlaceParts();
}

void PictureSheet::ReadParts() {
    for (const PictureEntry& entry : PictureEntry::ReadAll(_bytes)) {
        if (std::min(entry.Size.x, entry.Size.y) < 1 || std::max(entry.Size.x, entry.Size.y) > LARGEST)
            throw std::runtime_error("the picture " + entry.Name + " doesn't fit a sheet");
        _parts[entry.Name] = {entry.Size, entry.Png};
    }
}

/// In rows, the highest first. One that is larger than a page gets a larger page.
void PictureSheet::PlaceParts() {
    std::vector<Part*> parts;
    for (auto& [name, part] : _parts)
        parts.push_back(&part);
    std::ranges::stable_sort(parts, std::greater(), [](const Part* part) { return part->Size.y; });
    glm::ivec2 at(0);
    for (Part* part : parts) {
        const glm::ivec2 size = WithMargin(part->Size);
        if (at.x > 0 && at.x + size.x > PAGE.x)
            at = {0, _pages.back().Size.y};
        if (_pages.empty() || (at.y > 0 && at.y + size.y > PAGE.y)) {
            _pages.emplace_back();
            at = {0, 0};
        }
        part->Page = _pages.size() - 1;
        part->Corner = at;
        _pages.back().Size = glm::max(_pages.back().Size, at + size);
        at.x += size.x;
    }
}

std::vector<std::string> PictureSheet::Names() const {
    std::vector<std::string> names;
    for (auto& [name, part] : _parts)
        names.push_back(name);
    return names;
}

PictureSheet::Part* PictureSheet::Find(std::string_view name) {
    auto found = _parts.find(name);
    return found == _parts.end() ? nullptr : &found->second;
}

/// Its outermost pixels fill the margin, so that no level shows anything of a neighbour.
static std::vector<Picture> LevelsOf(std::string_view png, glm::ivec2 size) {
    const Picture picture = Picture::FromPng(png);
    if (glm::ivec2(picture.Width, picture.Height) != size)
        throw std::runtime_error("a picture isn't of the size that its sheet says");
    const glm::ivec2 whole = WithMargin(size);
    std::vector<Picture> levels(1, {whole.x, whole.y, {}});
    levels[0].Pixels.resize(size_t(whole.x * whole.y) * 4);
    uint8_t* to = levels[0].Pixels.data();
    for (int y = 0; y < whole.y; y++) {
        const int row = std::clamp(y - MARGIN, 0, size.y - 1);
        for (int x = 0; x < MARGIN; x++)
            to = std::copy_n(picture.At(0, row), 4, to);
        to = std::copy_n(picture.At(0, row), size.x * 4, to);
        for (int x = MARGIN + size.x; x < whole.x; x++)
            to = std::copy_n(picture.At(size.x - 1, row), 4, to);
    }
    while (levels.size() < LEVELS)
        levels.push_back(levels.back().Smaller(2));
    return levels;
}

static bool IsOpaque(const Picture& picture) {
    for (size_t alpha = 3; alpha < picture.Pixels.size(); alpha += 4)
        if (picture.Pixels[alpha] < 255)
            return false;
    return true;
}

void PictureSheet::Fill(Part& part, const std::vector<Picture>& levels) {
    Page& page = _pages[part.Page];
    if (!page.Texture)
        page.Texture = std::make_shared<GlTexture>(page.Size.x, page.Size.y, LEVELS);
    for (int level = 0; level < int(levels.size()); level++)
        page.Texture->FillLevel(level, part.Corner.x >> level, part.Corner.y >> level, levels[size_t(level)]);
    part.IsUnpacked = true;
    part.IsOpaque = !levels.empty() && IsOpaque(levels[0]);
}

PictureSheet::View PictureSheet::Show(Part& part) {
    if (!part.IsUnpacked)
        try {
            Fill(part, LevelsOf(part.Png, part.Size));
        } catch (const std::exception& error) {  // one picture mustn't take the whole canvas with it
            Log::Error(error);
            Fill(part, {});
        }
    const Page& page = _pages[part.Page];
    const Vec2 from(part.Corner + MARGIN);
    return {page.Texture, from / Vec2(page.Size), (from + Vec2(part.Size)) / Vec2(page.Size)};
}

Task<> PictureSheet::Unpack(std::shared_ptr<PictureSheet> sheet, Part* part) {
    const FlagGuard unpacking(part->IsBeingUnpacked);
    auto levels = std::make_shared<std::vector<Picture>>();
    try {
        co_await OnWorker([levels, png = std::string(part->Png), size = part->Size] { *levels = LevelsOf(png, size); });
    } catch (const std::exception& error) {
        Log::Error(error);
    }
    static int frameOfLastPage = -1;
    const Page& page = sheet->_pages[part->Page];
    while (!page.Texture && std::exchange(frameOfLastPage, Time::Frame()) == Time::Frame())
        co_await NextFrame();
    if (!part->IsUnpacked && Gl::HasWindow())
        sheet->Fill(*part, *levels);
}

const GlTexture* PictureSheet::OldestPage() const {
    const GlTexture* oldest = nullptr;
    for (const Page& page : _pages)
        if (page.Texture.use_count() == 1 && (!oldest || page.Texture->LastUsed() < oldest->LastUsed()))
            oldest = page.Texture.get();
    return oldest;
}

void PictureSheet::DropPage(const GlTexture* texture) {
    for (auto& [name, part] : _parts)
        if (_pages[part.Page].Texture.get() == texture)
            part.IsUnpacked = false;
    for (Page& page : _pages)
        if (page.Texture.get() == texture)
            page.Texture.reset();
}
