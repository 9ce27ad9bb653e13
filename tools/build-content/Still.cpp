#include "Still.h"
#include <algorithm>

static const Vec3 RIM_COLOR = Vec3(0x1A, 0x0F, 0x16) / 255.f;
static constexpr int LARGEST = 4000, WIDEST = 32;

Still Still::Read(const Element& still, const Element& stills) {
    auto numbers = [&](const char* name, int least, int most) {
        std::vector<int> all;
        for (std::string_view word : Words(still.Get(name, stills.Get(name)))) {
            all.push_back(ToInt(NumberOf(word, still)));
            if (all.back() < least || all.back() > most)
                still.Fail(std::string(name) + " lies between " + std::to_string(least) + " and " + std::to_string(most));
        }
        return all;
    };
    const std::string name(still.Get("name"));
    const std::vector<int> size = numbers("size", 1, LARGEST), rim = numbers("clear", 0, WIDEST),
                           blur = numbers("blur", 0, WIDEST);
    if (still.Tag != "Still" || name.empty() || name.find_first_of(" /#.") != name.npos || size.empty() ||
        still.Children.size() != 1)
        still.Fail("a <Still> has a name of one word, a size, and one element in it");
    return {name,
            {size.front(), size.back()},
            rim.empty() ? std::nullopt : std::optional(rim[0]),
            blur.empty() ? 0 : blur[0],
            still.Children[0]};
}

int Still::Oversize() const {
    const int longer = std::max(Size.x, Size.y);
    return longer >= 1000 ? 1 : longer >= 300 ? 2 : 3;
}

/// Colours multiplied by their alpha, from 0 to 1.
struct Plane {
    glm::ivec2 Size;
    std::vector<Vec4> Pixels;

    /// Beyond its edge the edge goes on.
    const Vec4& At(int x, int y) const {
        return Pixels[size_t(std::clamp(y, 0, Size.y - 1) * Size.x + std::clamp(x, 0, Size.x - 1))];
    }

    template <class Pixel> static Plane Of(glm::ivec2 size, Pixel pixel) {
        Plane plane{size, {}};
        plane.Pixels.reserve(size_t(size.x * size.y));
        for (int y = 0; y < size.y; y++)
            for (int x = 0; x < size.x; x++)
                plane.Pixels.push_back(pixel(x, y));
        return plane;
    }
};

static Plane ScaledDown(const Picture& drawn, int factor) {
    return Plane::Of({drawn.Width / factor, drawn.Height / factor}, [&](int x, int y) {
        Vec4 sum(0);
        for (int i = 0; i < factor * factor; i++) {
            const uint8_t* pixel = drawn.At(x * factor + i % factor, y * factor + i / factor);
            sum += Vec4(pixel[0], pixel[1], pixel[2], pixel[3]);
        }
        return sum / (255.f * float(factor * factor));
    });
}

static Plane Blurred(const Plane& plane, int reach, glm::ivec2 along) {
    return Plane::Of(plane.Size, [&](int x, int y) {
        Vec4 sum(0);
        for (int i = -reach; i <= reach; i++)
            sum += plane.At(x + i * along.x, y + i * along.y) * float(reach + 1 - std::abs(i));
        return sum / float((reach + 1) * (reach + 1));
    });
}

/// Over its own outline, grown by that many pixels.
static Plane WithRim(const Plane& plane, int rim) {
    return Plane::Of(plane.Size, [&](int x, int y) {
        const Vec4 own = plane.At(x, y);
        float grown = own.a;
        for (int v = -rim; v <= rim && grown < 1; v++)
            for (int u = -rim; u <= rim; u++)
                if (float alpha = plane.At(x + u, y + v).a; alpha > grown)
                    grown = std::max(grown, alpha * std::clamp(float(rim) + 0.75f - glm::length(Vec2(u, v)), 0.f, 1.f));
        return own + Vec4(RIM_COLOR, 1) * grown * (1 - own.a);
    });
}

Picture Still::Finish(const Picture& drawn) const {
    Plane plane = ScaledDown(drawn, Oversize());
    if (Blur > 0)
        plane = Blurred(Blurred(plane, Blur, {1, 0}), Blur, {0, 1});
    if (Rim > 0)
        plane = WithRim(plane, *Rim);
    const Vec3 unseen = Rim > 0 ? RIM_COLOR : Vec3(1);  // filtering mixes it into the edge
    Picture picture{Size.x, Size.y, std::vector<uint8_t>(plane.Pixels.size() * 4)};
    uint8_t* to = picture.Pixels.data();
    for (const Vec4& pixel : plane.Pixels) {
        const Vec4 color = !Rim ? Vec4(Vec3(pixel), 1) : Vec4(pixel.a > 0 ? Vec3(pixel) / pixel.a : unseen, pixel.a);
        for (int i = 0; i < 4; i++)
            *to++ = uint8_t(std::min(color[i], 1.f) * 255 + 0.5f);
    }
    return picture;
}
