#include "engine/render/Shapes.h"
#include "engine/render/Numbers.h"
#include <algorithm>
#include <unordered_map>

static float Cross(Vec2 a, Vec2 b) { return a.x * b.y - a.y * b.x; }

static float Area(const std::vector<Vec2>& p) {
    float area = 0;
    for (size_t i = 0; i < p.size(); i++)
        area += Cross(p[i], p[(i + 1) % p.size()]);
    return area;
}

static void Add(std::vector<Triangle>& out, Vec3 a, Vec3 b, Vec3 c) {
    if (glm::length(glm::cross(b - a, c - a)) > 1e-8f)
        out.push_back({a, b, c});
}

/// Cuts a polygon into triangles, ear by ear.
static std::vector<std::array<size_t, 3>> Ears(const std::vector<Vec2>& p) {
    std::vector<size_t> left(p.size());
    for (size_t i = 0; i < left.size(); i++)
        left[i] = i;
    std::vector<std::array<size_t, 3>> ears;
    while (left.size() > 2) {
        size_t n = left.size(), ear = n;
        for (size_t i = 0; i < n && ear == n; i++) {
            size_t a = left[(i + n - 1) % n], b = left[i], c = left[(i + 1) % n];
            bool free = Cross(p[b] - p[a], p[c] - p[a]) > 0;
            for (size_t k : left)
                if (free && k != a && k != b && k != c)
                    free = !(Cross(p[b] - p[a], p[k] - p[a]) >= 0 && Cross(p[c] - p[b], p[k] - p[b]) >= 0 &&
                             Cross(p[a] - p[c], p[k] - p[c]) >= 0);
            if (free) {
                ears.push_back({a, b, c});
                ear = i;
            }
        }
        if (ear == n)
            break;  // what is left has no area
        left.erase(left.begin() + ptrdiff_t(ear));
    }
    return ears;
}

/// Walls between rings of equally many points, then floor and lid. `hollow`: the points run along an outer and back on an inner
/// wall.
static std::vector<Triangle> Loft(const std::vector<std::vector<Vec3>>& rings, bool capped, bool hollow) {
    std::vector<Triangle> out;
    for (size_t i = 0; i + 1 < rings.size(); i++)
        for (size_t j = 0; j < rings[i].size(); j++) {
            size_t k = (j + 1) % rings[i].size();
            Add(out, rings[i][j], rings[i + 1][j], rings[i + 1][k]);
            Add(out, rings[i][j], rings[i + 1][k], rings[i][k]);
        }
    if (!capped)
        return out;
    for (bool top : {false, true}) {
        const std::vector<Vec3>& ring = top ? rings.back() : rings.front();
        std::vector<std::array<size_t, 3>> faces;
        if (hollow) {
            size_t n = ring.size();
            for (size_t j = 0; j + 1 < n / 2; j++) {
                faces.push_back({j, j + 1, n - 2 - j});
                faces.push_back({j, n - 2 - j, n - 1 - j});
            }
        } else {
            std::vector<Vec2> flat;
            for (Vec3 v : ring)
                flat.emplace_back(v.x, v.z);
            faces = Ears(flat);
        }
        for (auto& f : faces)
            top ? Add(out, ring[f[0]], ring[f[2]], ring[f[1]]) : Add(out, ring[f[0]], ring[f[1]], ring[f[2]]);
    }
    return out;
}

/// The outline moved inwards by `edge`, corner by corner.
static std::vector<Vec2> Inset(const std::vector<Vec2>& p, float edge) {
    std::vector<Vec2> out;
    for (size_t i = 0, n = p.size(); i < n; i++) {
        Vec2 before = Normalized(p[i] - p[(i + n - 1) % n]), after = Normalized(p[(i + 1) % n] - p[i]);
        Vec2 a(-before.y, before.x), b(-after.y, after.x), both = a + b;
        float length = glm::dot(both, both);
        Vec2 step = length < 0.2f ? a : both * (2 / length);
        if (glm::length(step) > 2.2f)
            step = Normalized(step) * 2.2f;  // a sharp tip would run through the other side
        out.push_back(p[i] + step * edge);
    }
    return out;
}

static std::vector<Triangle> BuildPlate(const Form& form, Vec3 size, float edge) {
    std::vector<Vec2> full;
    for (Vec2 v : form.Outline)
        full.push_back(v * Vec2(size));
    if (Area(full) < 0)
        std::reverse(full.begin(), full.end());
    std::vector<Vec2> flat = Inset(full, edge);
    auto at = [](const std::vector<Vec2>& p, float depth) {
        std::vector<Vec3> ring;
        for (Vec2 v : p)
            ring.emplace_back(v.x, depth, v.y);
        return ring;
    };
    float half = size.z / 2;
    auto out = Loft({at(flat, -half), at(full, -half * 0.15f), at(full, half * 0.15f), at(flat, half)}, true, false);
    for (Triangle& triangle : out)
        for (Vec3& v : triangle)
            v = {v.x, v.z, -v.y};
    return out;
}

/// Rolling ground in cells.
static std::vector<Triangle> BuildGround(Vec3 size) {
    const float CELL = 1.7f;
    int nx = std::clamp(ToInt(size.x / CELL), 1, 200), nz = std::clamp(ToInt(size.z / CELL), 1, 200);
    auto at = [&](int i, int k) {
        float x = (float(i) / float(nx) - 0.5f) * size.x, z = (float(k) / float(nz) - 0.5f) * size.z;
        float wave = std::sin(x * 0.35f + 1.3f) * std::cos(z * 0.27f) * 0.5f + std::sin(x * 0.9f + z * 0.7f) * 0.18f;
        return Vec3(x, size.y * wave, z);
    };
    std::vector<Triangle> out;
    for (int i = 0; i < nx; i++)
        for (int k = 0; k < nz; k++) {
            Add(out, at(i, k), at(i, k + 1), at(i + 1, k + 1));
            Add(out, at(i, k), at(i + 1, k + 1), at(i + 1, k));
        }
    return out;
}

/// One ring's points, one wide and one deep.
static std::vector<Vec2> Section(const Form& form, Vec3 size, float bevel) {
    std::vector<Vec2> out;
    bool box = form.Is == Form::Kind::Box;
    if (box || form.Corner >= 0) {
        float x = 0.5f - (box ? bevel / size.x : form.Corner), z = 0.5f - (box ? bevel / size.z : form.Corner);
        out = {{0.5f, z}, {x, 0.5f}, {-x, 0.5f}, {-0.5f, z}, {-0.5f, -z}, {-x, -0.5f}, {x, -0.5f}, {0.5f, -z}};
    } else if (form.Arc > 0) {
        for (int i = 0; i <= form.Sides; i++) {
            float a = glm::radians(-90 - form.Arc / 2 + form.Arc * float(i) / float(form.Sides));
            out.push_back(Vec2(std::cos(a), std::sin(a)) * 0.5f);
        }
        for (int i = form.Sides; i >= 0; i--)
            out.push_back(out[size_t(i)] * (1 - form.Thick));
    } else {
        float whole = glm::radians(360.f), sides = float(form.Sides);
        float radius = 0.5f / std::cos(whole / 2 / sides);  // flat sides, not corners, reach the size
        for (int i = 0; i < form.Sides; i++) {
            float a = (float(i) + 0.5f) * whole / sides;
            out.push_back(Vec2(std::sin(a), -std::cos(a)) * radius);
        }
    }
    if (Area(out) < 0)
        std::reverse(out.begin(), out.end());
    return out;
}

std::vector<Triangle> BuildForm(const Form& form, Vec3 size, float bevel, float stretch) {
    if (form.Is == Form::Kind::Ground)
        return BuildGround(size);
    if (form.Is == Form::Kind::Outline)
        return BuildPlate(form, size, bevel >= 0 ? bevel : form.Edge);
    if (bevel < 0)
        bevel = std::min(0.035f, std::min(size.x, size.z) * 0.16f);
    std::vector<Form::Ring> rings = form.Rings;
    if (form.Is == Form::Kind::Box) {
        float edge = std::min(bevel, size.y * 0.3f) / size.y, x = 1 - 2 * bevel / size.x, z = 1 - 2 * bevel / size.z;
        rings = {{0, x, z, 0}, {edge, 1, 1, 0}, {1 - edge, 1, 1, 0}, {1, x, z, 0}};
    }
    std::vector<Vec2> section = Section(form, size, bevel);
    std::vector<std::vector<Vec3>> points;
    for (size_t i = 0; i < rings.size(); i++) {
        const Form::Ring &a = rings[i], &b = rings[std::min(i + 1, rings.size() - 1)];
        int parts = std::clamp(int(std::abs(b.Height - a.Height) * size.y / stretch), 1, 12);
        for (int part = 0; part < parts; part++) {
            Vec4 r = glm::mix(Vec4(a.Height, a.Width, a.Depth, a.Shift), Vec4(b.Height, b.Width, b.Depth, b.Shift),
                              float(part) / float(parts));
            std::vector<Vec3>& ring = points.emplace_back();
            for (Vec2 v : section)
                ring.push_back(Vec3(v.x * r.y, r.x, v.y * r.z + r.w) * size);
        }
    }
    return Loft(points, !form.Open, form.Arc > 0);
}

std::vector<Corner> ShadeForm(const std::vector<Triangle>& triangles, const Mat4& place, float soft) {
    const float CREASE = 0.45f;  // the cosine from which two facets stay apart
    const size_t NONE = ~size_t(0);
    float low = std::numeric_limits<float>::max(), high = -low;
    float side = glm::determinant(glm::mat3(place)) < 0 ? -1.f : 1.f;
    std::vector<Corner> out;
    std::vector<Vec3> facets;                              // as long as the triangle is large
    std::vector<size_t> next(triangles.size() * 3, NONE);  // the other corners at the same place, as chains
    std::unordered_map<uint64_t, size_t> around;
    around.reserve(triangles.size());
    for (const Triangle& t : triangles) {
        for (Vec3 v : t) {
            low = std::min(low, v.y);
            high = std::max(high, v.y);
            size_t i = out.size();
            out.push_back({Vec3(place * Vec4(v, 1)), {}, {}, v.y});
            auto grid = [&](float value) { return uint64_t(int64_t(std::round(value * 2000))) & 0x1FFFFF; };
            Vec3 at = out.back().Position;
            size_t& first = around.try_emplace(grid(at.x) << 42 | grid(at.y) << 21 | grid(at.z), NONE).first->second;
            next[i] = first;
            first = i;
        }
        const Corner* c = &out[out.size() - 3];
        facets.push_back(glm::cross(c[1].Position - c[0].Position, c[2].Position - c[0].Position) * side);
    }
    std::vector<Vec3> flats;
    for (Vec3 facet : facets)
        flats.push_back(facet / std::max(glm::length(facet), 1e-20f));
    for (auto& [place, first] : around)
        for (size_t i = first; i != NONE; i = next[i]) {
            Vec3 flat = flats[i / 3], smooth(0), hull(0);
            for (size_t k = first; k != NONE; k = next[k]) {
                if (glm::dot(flats[k / 3], flat) > CREASE)
                    smooth += facets[k / 3];
                hull += flats[k / 3];
            }
            float length = glm::length(smooth), hullLength = glm::length(hull);
            Vec3 mixed = glm::mix(flat, length > 0 ? smooth / length : flat, soft);
            out[i].Normal = mixed / glm::length(mixed);
            out[i].Hull = hullLength > 0.1f ? hull / hullLength : flat;
            out[i].Height = (out[i].Height - low) / std::max(high - low, 1e-5f);
        }
    if (side < 0)  // mirrored shapes keep their outside
        for (size_t i = 0; i < out.size(); i += 3)
            std::swap(out[i + 1], out[i + 2]);
    return out;
}

/// Rows of numbers with commas between them.
static std::vector<Numbers> ReadRows(const Element& element, std::string_view text, int least, int most, const char* wrong) {
    std::vector<Numbers> rows;
    for (size_t at = 0; at <= text.size();) {
        size_t end = std::min(text.find(',', at), text.size());
        Numbers& row = rows.emplace_back();
        if (!Numbers::Parse(text.substr(at, end - at), row) || row.Count < least || row.Count > most)
            element.Fail(wrong);
        at = end + 1;
    }
    return rows;
}

Form Form::Read(const Element& element) {
    Form form;
    for (auto& [name, value] : element.Attributes) {
        auto number = [&](float& into) { into = ReadNumber(element, name, into); };
        if (name == "name")
            form.Name = value;
        else if (name == "rings") {
            for (const Numbers& n : ReadRows(element, value, 2, 4, "a ring is height, width, depth and shift"))
                form.Rings.push_back({n[0], n[1], n.Count > 2 ? n[2] : n[1], n[3]});
        } else if (name == "outline") {
            form.Is = Kind::Outline;
            for (const Numbers& n : ReadRows(element, value, 2, 2, "an outline is pairs of numbers"))
                form.Outline.emplace_back(n[0], n[1]);
        } else if (name == "kind") {
            if (value != "box" && value != "ground")
                element.Fail("a form's kind is box or ground");
            form.Is = value == "box" ? Kind::Box : Kind::Ground;
        } else if (name == "sides") {
            float sides = ReadNumber(element, name, 8);
            if (sides < 3 || sides > 64)
                element.Fail("a form has 3 to 64 sides");
            form.Sides = int(sides);
        } else if (name == "corner")
            number(form.Corner);
        else if (name == "arc")
            number(form.Arc);
        else if (name == "thick")
            number(form.Thick);
        else if (name == "edge")
            number(form.Edge);
        else if (name == "soft")
            number(form.Soft);
        else if (name == "open")
            form.Open = ReadYes(element, name);
        else if (name != "mirror")
            element.Fail("a form has no \"" + name + "\"");
    }
    if (ReadYes(element, "mirror"))
        for (size_t i = form.Outline.size(); i-- > 0;)
            if (std::abs(form.Outline[i].x) > 1e-4f)
                form.Outline.emplace_back(-form.Outline[i].x, form.Outline[i].y);
    if (form.Is == Kind::Rings && form.Rings.size() < 2)
        element.Fail("a form needs two rings, an outline or a kind");
    if (form.Is == Kind::Outline && form.Outline.size() < 3)
        element.Fail("an outline needs three points");
    return form;
}
