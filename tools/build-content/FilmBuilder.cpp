/*
 * Draws films from an XML description and a sheet of pictures, and leaves each as a .webm beside
 * its description. BuildFilms looks in the cache first; only for an unknown key does it read the
 * shots, draw frame by frame and hand the frames to FilmWriter. A frame starts out black, and the
 * shots visible at that moment are laid over it in order. The pixel work is done in whole numbers
 * with shares in 256ths, where 256 means all.
 */
#include "FilmBuilder.h"
#include "engine/base/Files.h"
#include "engine/base/PictureEntry.h"
#include "engine/content/ContentError.h"
#include "engine/render/WorldStyle.h"
#include "FilmWriter.h"
#include "Stamp.h"
#include <cstring>

namespace fs = std::filesystem;

/// Raise it whenever the same pictures give another film than before.
static constexpr int VERSION = 1;
static constexpr double FADE = 0.8;  // seconds

// Which part of a picture fills the frame. Middle is in shares of the picture's width and height,
// so 0.5 0.5 is its centre. The height shown follows from the frame's shape.
struct View {
    Vec2 Middle;
    float Share;  // of the picture's width
};

// Glides from one view to the other. Seconds is the time until the next shot begins; the shot
// itself stays for another FADE beneath it.
struct Shot {
    Picture Place, Words;
    double Seconds;
    View From, To;
};

static std::vector<float> Numbers(const Element& element, const char* name, size_t count) {
    std::vector<float> numbers;
    for (std::string_view word : Words(element.Get(name)))
        numbers.push_back(NumberOf(word, element));
    if (numbers.size() != count)
        element.Fail(std::string(name) + " needs " + std::to_string(count) + " numbers");
    return numbers;
}

static View ViewOf(const Element& shot, const char* name) {
    const std::vector<float> numbers = Numbers(shot, name, 3);
    return {{numbers[0], numbers[1]}, numbers[2]};
}

static std::vector<Shot> ReadShots(const Element& film, const std::vector<PictureEntry>& sheet) {
    std::vector<Shot> shots;
    for (const Element& shot : film.Children) {
        auto picture = [&](const char* name) {
            for (const PictureEntry& entry : sheet)
                if (entry.Name == shot.Get(name))
                    return Picture::FromPng(entry.Png);
            shot.Fail("there is no such picture in the sheet");
        };
        shots.push_back({picture("picture"), picture("words"), double(Numbers(shot, "seconds", 1)[0]), ViewOf(shot, "from"),
                         ViewOf(shot, "to")});
    }
    return shots;
}

/// Where between two pixels a place lies, in 256ths.
struct Between {
    int First, Second;
    uint32_t Share;

    // Place 3.25 of 10 gives 3, 4 and a share of 64. Places outside are moved to the edge, and at
    // the last pixel both are the same, so nothing is read beyond the row.
    Between(float at, int size) {
        at = std::clamp(at, 0.f, float(size - 1));
        First = int(at);
        Second = std::min(First + 1, size - 1);
        Share = uint32_t((at - float(First)) * 256);
    }
};

static uint32_t PixelAt(const uint8_t* row, int x) {
    uint32_t pixel;
    // Copied, since the bytes needn't be aligned for a uint32_t.
    std::memcpy(&pixel, row + x * 4, sizeof pixel);
    return pixel;
}

/// Two of the four colours at a time: a film has half a billion pixels.
static uint32_t Mixed(uint32_t one, uint32_t other, uint32_t share) {
    // Takes every other byte, which leaves each one 16 bits to grow into. The shares add up to
    // 256, so a sum is at most 255 * 256 and can't spill into its neighbour. Half of 200 and half
    // of 100 are (25600 + 12800) >> 8 = 150. The second line shifts before multiplying, so its
    // results already lie in place.
    const uint32_t EVEN = 0x00FF00FF, rest = 256 - share;
    return ((((one & EVEN) * rest + (other & EVEN) * share) >> 8) & EVEN) |
           (((one >> 8 & EVEN) * rest + (other >> 8 & EVEN) * share) & ~EVEN);
}

/// From 0 to 1 and back, at both ends of a time.
static float Presence(double time, double begin, double end) {
    // From 0 to 10, time 0.4 gives 0.5 and time 9.8 gives 0.25; outside it is 0.
    return float(std::clamp(std::min(time - begin, end - time) / FADE, 0.0, 1.0));
}

static void Draw(const Shot& shot, double time, float presence, Picture& frame) {
    const Picture& place = shot.Place;
    // Spread over the additional FADE too, so that the picture doesn't stand still while the next
    // one comes up.
    const float share = float(time / (shot.Seconds + FADE)),
                zoom = std::lerp(shot.From.Share, shot.To.Share, share) * float(place.Width) / float(frame.Width);
    // Zoom is the number of picture pixels to one of the frame, so this is the upper left corner
    // of the view in picture pixels.
    const Vec2 corner = glm::mix(shot.From.Middle, shot.To.Middle, share) * Vec2(place.Width, place.Height) -
                        Vec2(frame.Width, frame.Height) * zoom / 2.f;
    // The words wait until the picture is up and are gone when the next shot begins: with 5
    // seconds they rise from 0.8 to 1.6 and fade from 4.2 to 5.
    const uint32_t words = uint32_t(Presence(time, FADE, shot.Seconds) * 256), whole = uint32_t(presence * 256);
    // The same for each row, so worked out once.
    std::vector<Between> columns;
    for (int x = 0; x < frame.Width; x++)
        columns.emplace_back(corner.x + float(x) * zoom, place.Width);
    uint8_t* to = frame.Pixels.data();
    for (int y = 0; y < frame.Height; y++) {
        const Between row(corner.y + float(y) * zoom, place.Height);
        // The words aren't scaled or moved, so their picture has to be as large as the frame.
        const uint8_t *above = place.At(0, row.First), *below = place.At(0, row.Second), *word = shot.Words.At(0, y);
        for (const Between& column : columns) {
            uint32_t color = Mixed(Mixed(PixelAt(above, column.First), PixelAt(above, column.Second), column.Share),
                                   Mixed(PixelAt(below, column.First), PixelAt(below, column.Second), column.Share), row.Share);
            if (word[3] > 0)
                color = Mixed(color, PixelAt(word, 0), word[3] * words / 255);
            color = Mixed(PixelAt(to, 0), color, whole);
            std::memcpy(to, &color, sizeof color);
            to += 4;
            word += 4;
        }
    }
}

/// Each shot comes up over the one before, out of the dark and back into it.
static std::string DrawFilm(const std::vector<Shot>& shots, glm::ivec2 size) {
    FilmWriter film(size);
    double length = 0;
    for (const Shot& shot : shots)
        length += shot.Seconds;
    for (double time = 0; time < length; time += 1.0 / FilmWriter::RATE) {
        Picture frame{size.x, size.y, std::vector<uint8_t>(size_t(size.x) * size_t(size.y) * 4)};
        double begin = 0;
        for (const Shot& shot : shots) {
            // For a FADE two shots overlap, and the later is drawn over the earlier. Beginning at
            // -FADE, Presence is already 1 at time 0, so here it only darkens the end of the film.
            if (time >= begin && time < begin + shot.Seconds + FADE)
                Draw(shot, time - begin, std::min(float((time - begin) / FADE), Presence(time, -FADE, length)), frame);
            begin += shot.Seconds;
        }
        film.Add(frame);
    }
    return film.Finish();
}

int BuildFilms(const fs::path& built, const BuildCache& cache) {
    int drawn = 0;
    if (!fs::exists(built / "films"))
        return drawn;
    for (const fs::directory_entry& entry : fs::directory_iterator(built / "films")) {
        // Also passes over the films that this loop itself puts into the folder.
        if (entry.path().extension() != ".xml")
            continue;
        const std::string text = ReadFile(entry.path());
        const Element film = ReadPlainXml(entry.path().filename().native(), text);
        const std::string sheet = ReadFile(built / (std::string(film.Get("pictures")) + ".sheet"));
        // Made from contents, not from the file's name. The word "film" sets the key apart from
        // others in the shared cache.
        const uint64_t key = Mix(Mix(Mix(VERSION, "film"), text), sheet);
        // Taken before looking: whoever waited here then finds the film that the other has drawn.
        // One name serves all films, so they are drawn one at a time.
        const BuildCache::Lock lock(cache, "films");
        std::optional<std::string> bytes = cache.Find(key);
        if (!bytes) {
            const std::vector<float> size = Numbers(film, "size", 2);
            bytes = DrawFilm(ReadShots(film, PictureEntry::ReadAll(sheet)), {int(size[0]), int(size[1])});
            cache.Add(key, *bytes);
            drawn++;
        }
        WriteIfChanged(fs::path(entry.path()).replace_extension(".webm"), *bytes);
    }
    return drawn;
}
