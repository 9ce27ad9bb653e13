#include "engine/canvas/CanvasRenderer.h"
#include "engine/canvas/GlyphSheet.h"
#include <algorithm>
#include <cstddef>
#include <epoxy/gl.h>

static const char* const VERTICES = R"(
layout(location = 0) in vec4 place;             // centre and half size, pixels
layout(location = 1) in vec4 clip;
layout(location = 2) in vec2 axis;
layout(location = 3) in vec4 cell;              // from and to on the sheet
layout(location = 4) in vec4 topColor;
layout(location = 5) in vec4 lowColor;
layout(location = 6) in uvec2 kindAndLook;
layout(location = 7) in vec4 measures;          // scale, alpha, grey, reach
layout(location = 8) in vec4 maskPlace;
layout(location = 9) in vec3 maskCornerDissolveShine;
layout(location = 10) in vec4 boostColor;
layout(location = 11) in vec4 stretchSweepHides;
uniform vec2 screen;
uniform sampler2D looks;
out vec2 p, onSheet;
flat out uint kind;
flat out vec2 halfSize;
flat out vec4 ends, effects;
flat out vec4 mask, boost;
flat out vec4 bounds, top, low, shape, fillTop, fillLow, edgeTop, edgeLow, lineColor, shadeColor, shadowColor, glowColor, depth, around, studColor;

vec4 Look(int i) { return texelFetch(looks, ivec2(i, int(kindAndLook.y)), 0); }

void main() {
    vec2 corner = vec2[6](vec2(-1, -1), vec2(1, -1), vec2(-1, 1), vec2(-1, 1), vec2(1, -1), vec2(1, 1))[gl_VertexID];
    float scale = measures.x;
    kind = kindAndLook.x;
    halfSize = place.zw;
    p = corner * (halfSize + measures.w);
#ifdef TURNS
    vec2 at = place.xy + vec2(axis.x * p.x - axis.y * p.y, axis.y * p.x + axis.x * p.y) * stretchSweepHides.xy;
#else
    vec2 at = clamp(place.xy + p, clip.xy, clip.zw);
    p = at - place.xy;
#endif
    onSheet = mix(cell.xy, cell.zw, p / halfSize * 0.5 + 0.5);
    bounds = clip;
    top = topColor;
    low = lowColor;
    ends = vec4(measures.yzx, stretchSweepHides.w);
    mask = maskPlace;
    effects = vec4(maskCornerDissolveShine, stretchSweepHides.z);
    boost = boostColor;
    if (kind == 0u || kind == 4u) {
        shape = Look(0) * vec4(1, scale, scale, scale);
        fillTop = top.a + low.a > 0.0 ? top : Look(1);
        fillLow = top.a + low.a > 0.0 ? low : Look(2);
        edgeTop = Look(3); edgeLow = Look(4); lineColor = Look(5); shadeColor = Look(6); shadowColor = Look(7); glowColor = Look(8);
        if (top.a + low.a > 0.0) glowColor.rgb = top.rgb;
        depth = Look(9) * vec4(scale, scale, scale, 1);
        around = Look(10) * vec4(scale, scale, scale, 1);
        studColor = Look(11);
    }
    gl_Position = vec4(at / screen * vec2(2, -2) + vec2(-1, 1), 0, 1);
}
)";

static const char* const PIXELS = R"(
in vec2 p, onSheet;                             // from the middle of the quad
flat in uint kind;
flat in vec2 halfSize;
flat in vec4 ends;                              // alpha and grey of all; pixels a unit; how far it hides what is behind
flat in vec4 effects;                           // the mask's corner, dissolve, shine, sweep
flat in vec4 mask, boost;
flat in vec4 bounds, top, low, shape, fillTop, fillLow, edgeTop, edgeLow, lineColor, shadeColor, shadowColor, glowColor, depth, around, studColor;
uniform vec2 screen;
uniform sampler2D sheet, emoji, picture;
out vec4 color;                                 // premultiplied

float Outside(vec2 q, vec2 size, float form, float corner) {        // below 0 inside; round, cut or scooped
    float r = min(corner, min(size.x, size.y));
    q = abs(q) - size;
    float box = max(q.x, q.y);
    if (form < 0.5) return min(box + r, 0.0) + length(max(q + r, 0.0)) - r;
    return max(box, form < 1.5 ? (q.x + q.y + r) * 0.7071 : r - length(q));
}
float Round(vec2 q) { return Outside(q, halfSize, 0.0, shape.y); }
float Distance(vec2 q) { return Outside(q, halfSize, shape.x, shape.y); }
float Chance(vec2 cell) { return fract(sin(dot(cell, vec2(12.9898, 78.233))) * 43758.5); }
float Clouds(vec2 q) {
    vec2 cell = floor(q), t = smoothstep(0.0, 1.0, q - cell);
    return mix(mix(Chance(cell), Chance(cell + vec2(1, 0)), t.x), mix(Chance(cell + vec2(0, 1)), Chance(cell + 1.0), t.x), t.y);
}
void Over(vec4 c, float cover) { color = mix(color, vec4(c.rgb, 1), c.a * clamp(cover, 0.0, 1.0)); }

vec4 Fill(float shade) {
    float v = p.y / halfSize.y * 0.5 + 0.5;
    vec4 c = mix(fillTop, fillLow, v);
    c.rgb = mix(c.rgb, shadeColor.rgb, shadeColor.a * shade * shade);
    if (p.y < -0.25) c.rgb = mix(c.rgb, vec3(1), depth.w * (0.5 - v * 0.45));      // not at 0, where a row of pixels may lie
    c.rgb += (Chance(floor(p + 0.25)) - 0.5) * around.w;
    return c;
}

void FrameInside() {
    if (around.y > 0.0) Over(shadowColor, 1.0);
    if (around.z > 0.0) Over(glowColor, 1.0);
    Over(Fill(0.0), 1.0);
}

void Rimless() {
    float d = Distance(p);
    if (around.y > 0.0) Over(shadowColor, smoothstep(0.0, 1.0, 0.5 - Round(p - vec2(0, around.x)) / around.y));
    if (around.z > 0.0) { float t = max(0.0, 1.0 - max(Round(p), 0.0) / around.z); Over(glowColor, t * t); }
    if (d < 0.5) Over(Fill(depth.z > 0.0 ? max(0.0, 1.0 + d / depth.z) : 0.0), 0.5 - d);
}

void Frame() {
    Rimless();
    float d = Distance(p), inside = clamp(0.5 - d, 0.0, 1.0);
    if (inside <= 0.0) return;
    if (depth.y > 0.0) Over(lineColor, 1.0 - abs(-d - depth.x) / (depth.y * 0.5 + 0.5));
    if (shape.z > 0.0 && -d < shape.z + 1.0) {  // a raised rim: its outer half looks to the light, its inner half away
        vec2 n = vec2(Distance(p + vec2(1, 0)) - Distance(p - vec2(1, 0)), Distance(p + vec2(0, 1)) - Distance(p - vec2(0, 1)));
        float lit = dot(n, vec2(-0.35, -0.94)) / (length(n) + 1e-4) * clamp(shape.z + 2.0 * d, -1.0, 1.0);
        Over(mix(edgeLow, edgeTop, 0.5 + 0.5 * lit), inside * clamp(shape.z + d + 0.5, 0.0, 1.0));
        float hair = min(ends.z, 1.0);          // on a small screen its dark outlines would swallow it
        Over(vec4(0.05, 0.03, 0.04, 0.75 * hair), inside * (1.0 - abs(d + 0.8 * hair * hair) / hair));
        Over(vec4(0.05, 0.03, 0.04, 0.55 * hair), 1.0 - abs(-d - shape.z - (1.0 - hair)) / (1.2 * hair));
    }
}

void Stud() {                                   // a small pyramid seen from above
    float d = abs(p.x) + abs(p.y) - halfSize.x, side = p.x + p.y;
    Over(vec4(0, 0, 0, 0.7), 1.5 - (d - 1.5 * halfSize.x / 10.0));
    vec3 dark = studColor.rgb * vec3(0.45, 0.4, 0.35);
    float shade = side > 0.0 ? 0.8 : p.x < 0.0 && p.y < 0.0 ? 0.0 : 0.4;
    Over(vec4(mix(studColor.rgb, dark, shade), studColor.a), 0.5 - d);
}

void Glyph() { Over(mix(top, low, p.y / halfSize.y * 0.5 + 0.5), onSheet.x < 65000.0 ? texture(sheet, onSheet / 2048.0).r : 1.0); }
void Picture() { Over(texture(picture, onSheet / 65535.0, -0.35) * top, 1.0); }      // rather the sharper mipmap

vec2 Pixel() { return vec2(gl_FragCoord.x, screen.y - gl_FragCoord.y); }
bool IsClipped(vec2 at) { return at.x < bounds.x || at.y < bounds.y || at.x >= bounds.z || at.y >= bounds.w; }
float InMask(vec2 at) {
    return mask.z > 0.0 ? clamp(0.5 - Outside(at - mask.xy, mask.zw, effects.x < 0.0 ? 1.0 : 0.0, abs(effects.x)), 0.0, 1.0) : 1.0;
}

void MaskedFrame() { Frame(); color *= InMask(Pixel()); }
void TurnedPicture() { Picture(); color *= IsClipped(Pixel()) ? 0.0 : InMask(Pixel()); }

void Effects(vec2 at) {
    color.rgb /= max(color.a, 0.001);
    float unit = screen.y / 1080.0, solid = smoothstep(0.7, 1.0, color.a);      // shadows neither shine nor burn
    color.a *= InMask(at);
    if (effects.w < 1.0) color.a *= clamp((effects.w * 6.2832 - 3.1416 - atan(-p.x, p.y + 1e-4)) * length(p) + 0.5, 0.0, 1.0);
    if (effects.y > 0.0) {
        float left = Clouds(at / unit / 22.0) * 0.65 + Clouds(at / unit / 7.0) * 0.35 - (effects.y * 1.15 - 0.15);
        color.rgb = mix(color.rgb, vec3(1, 0.78, 0.3), solid * (1.0 - smoothstep(0.04, 0.14, left)));
        color.a *= smoothstep(0.0, 0.04, left);
    }
    float band = max(0.0, 1.0 - abs(at.x + at.y * 0.5 - effects.z) / (44.0 * unit));
    color.rgb = min(mix(color.rgb, boost.rgb, boost.a) + band * solid * (0.18 + color.rgb * 0.45), 1.0) * color.a;
}

void Anything() {
    vec2 at = Pixel();
    if (IsClipped(at)) discard;
    if (kind == 0u) Frame();
    else if (kind == 1u) Glyph();
    else if (kind == 2u) color = texture(emoji, onSheet / 1024.0);
    else if (kind == 3u) Picture();
    else Stud();
    Effects(at);
}

void main() {
    color = vec4(0);
    PAINT();
    color.rgb = mix(color.rgb, vec3(dot(color.rgb, vec3(0.3, 0.59, 0.11))), ends.y);
    color *= ends.x;
    color.a *= ends.w;
}
)";

static const char* const KEPT_VERTICES = R"(
layout(location = 0) in vec4 place;
uniform vec2 screen;
void main() {
    vec2 corner = vec2[6](vec2(0, 0), vec2(1, 0), vec2(0, 1), vec2(0, 1), vec2(1, 0), vec2(1, 1))[gl_VertexID];
    gl_Position = vec4(mix(place.xy, place.zw, corner) / screen * vec2(2, -2) + vec2(-1, 1), 0, 1);
}
)";
static const char* const KEPT_PIXELS = R"(
uniform sampler2D kept;
out vec4 color;
void main() { color = texelFetch(kept, ivec2(gl_FragCoord.xy), 0); }
)";

static constexpr int CELL = 64;  // pixels: as large as a software driver's

CanvasRenderer::CanvasRenderer() {
    glGenVertexArrays(1, &_array);
    glGenTextures(1, &_table);
    glGenVertexArrays(1, &_rowArray);
    glGenBuffers(1, &_rowBuffer);
    glBindVertexArray(_rowArray);
    glBindBuffer(GL_ARRAY_BUFFER, _rowBuffer);
    glEnableVertexAttribArray(0);
    glVertexAttribDivisor(0, 1);
    glVertexAttribPointer(0, 4, GL_FLOAT, false, sizeof(Vec4), nullptr);
    glBindVertexArray(0);
}

CanvasRenderer::~CanvasRenderer() {
    glDeleteVertexArrays(1, &_rowArray);
    glDeleteBuffers(1, &_rowBuffer);
    glDeleteVertexArrays(1, &_array);
    glDeleteTextures(1, &_table);
}

void CanvasRenderer::UpdateTable() {
    const std::vector<float>& table = StyleSheet::FrameTable();
    if (table.size() == _tableSize || table.empty())
        return;
    _tableSize = table.size();
    glBindTexture(GL_TEXTURE_2D, _table);
    glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA32F, FrameLook::TEXELS, GLsizei(table.size() / 4 / FrameLook::TEXELS), 0, GL_RGBA,
                 GL_FLOAT, table.data());
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_NEAREST);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, GL_NEAREST);
}

static void Attribute(GLuint place, GLint count, GLenum type, bool normal, size_t offset) {
    glEnableVertexAttribArray(place);
    glVertexAttribDivisor(place, 1);
    if (type == GL_UNSIGNED_INT)
        glVertexAttribIPointer(place, count, type, sizeof(Quad), reinterpret_cast<void*>(offset));
    else
        glVertexAttribPointer(place, count, type, normal, sizeof(Quad), reinterpret_cast<void*>(offset));
}

/// A shader for each, because a driver without a graphics card runs both sides of every branch.
const GlProgram& CanvasRenderer::ProgramOf(CanvasLayer::Shader shader) {
    static const std::string PAINT[CanvasLayer::SHADERS] = {"Anything",    "Frame", "Rimless", "MaskedFrame",
                                                            "FrameInside", "Glyph", "Picture", "TurnedPicture"};
    if (!_programs[shader]) {
        const bool turns = shader == CanvasLayer::ANY || shader == CanvasLayer::TURNED_PICTURE;
        std::string head = "#define PAINT " + PAINT[shader] + (turns ? "\n#define TURNS\n" : "\n");
        _programs[shader] = std::make_unique<GlProgram>("canvas, " + PAINT[shader], head + VERTICES, head + PIXELS);
        const GlProgram& program = *_programs[shader];
        program.Use();
        program.Set("sheet", 0);
        program.Set("emoji", 1);
        program.Set("picture", 2);
        program.Set("looks", 3);
    }
    return *_programs[shader];
}

void CanvasRenderer::Send(std::span<Widget* const> panels, int width, int height) {
    const int glyphs = GlyphSheet::Shared().Generation();
    if (_screen != glm::ivec2(width, height) || _glyphs != glyphs)
        _isKept = false;  // quads that stay the same look otherwise too
    _screen = {width, height};
    _glyphs = glyphs;
    for (size_t gone = panels.size(); gone < _layers.size(); gone++)
        _layers[gone].AddPlaces(_changed);
    _layers.resize(panels.size());
    for (size_t i = 0; i < panels.size(); i++)
        _layers[i].Send(*panels[i], _screen, _changed);
}

static float AreaOf(Vec4 place) { return (place.z - place.x) * (place.w - place.y); }
static Vec4 Around(Vec4 a, Vec4 b) { return {std::min(a.x, b.x), std::min(a.y, b.y), std::max(a.z, b.z), std::max(a.w, b.w)}; }

/// A few places that cover them all.
static std::vector<Vec4> Gather(std::span<const Vec4> places, Vec2 screen) {
    const size_t MOST = 8;
    std::vector<Vec4> gathered;
    for (Vec4 place : places) {
        place = {glm::max(Vec2(place), 0.f), glm::min(Vec2(place.z, place.w), screen)};
        if (place.x >= place.z || place.y >= place.w)
            continue;
        while (!gathered.empty()) {
            auto growth = [&](Vec4 other) { return AreaOf(Around(place, other)) - AreaOf(place) - AreaOf(other); };
            const auto nearest = std::ranges::min_element(gathered, {}, growth);
            if (growth(*nearest) > 0 && gathered.size() < MOST)
                break;
            place = Around(place, *nearest);
            gathered.erase(nearest);
        }
        gathered.push_back(place);
    }
    return gathered;
}

int CanvasRenderer::DrawCalls() const {
    size_t calls = 0;
    for (const CanvasLayer& layer : _layers)
        calls += layer.Calls().size();
    return int(calls);
}

void CanvasRenderer::Draw() {
    const float LITTLE = 0.3f;     // of the screen
    const float ONE_FRAME = 0.3f;  // its weight among the last few
    if (DrawCalls() == 0)
        return;
    glActiveTexture(GL_TEXTURE3);
    UpdateTable();
    GlyphSheet::Shared().Bind(0, 1);
    glActiveTexture(GL_TEXTURE3);
    glBindTexture(GL_TEXTURE_2D, _table);
    glDisable(GL_DEPTH_TEST);
    glDisable(GL_CULL_FACE);
    glEnable(GL_BLEND);
    glBlendFunc(GL_ONE, GL_ONE_MINUS_SRC_ALPHA);

    const Vec4 all(0, 0, _screen);
    std::vector<Vec4> places = Gather(std::exchange(_changed, {}), _screen);
    float area = 0;
    for (Vec4 place : places)
        area += AreaOf(place);
    _busy = glm::mix(_busy, area / AreaOf(all), ONE_FRAME);
    if (_busy < LITTLE) {
        if (!std::exchange(_isKept, true))
            places = {all};
        UpdateKept(places);
        DrawKept();
    } else {
        _isKept = false;
        DrawCalls([](const CanvasLayer& layer) { return layer.Calls(); });
    }
    glBindVertexArray(0);
    glDisable(GL_BLEND);
}

void CanvasRenderer::DrawCalls(const std::function<std::vector<CanvasLayer::Call>(const CanvasLayer&)>& callsOf) {
    glBindVertexArray(_array);
    for (const CanvasLayer& layer : _layers) {
        glBindBuffer(GL_ARRAY_BUFFER, layer.Buffer());
        for (const CanvasLayer::Call& call : callsOf(layer))
            Draw(call);
    }
}

void CanvasRenderer::UpdateKept(std::span<const Vec4> places) {
    if (places.empty())
        return;
    GLint target = 0;
    glGetIntegerv(GL_FRAMEBUFFER_BINDING, &target);
    if (!_kept || glm::ivec2(_kept->Width(), _kept->Height()) != _screen)
        _kept = std::make_unique<GlTarget>(_screen.x, _screen.y, 1, false);
    _kept->Bind();
    glEnable(GL_SCISSOR_TEST);
    glClearColor(0, 0, 0, 0);
    for (const Vec4 place : places) {
        const glm::ivec4 pixels(place);
        glScissor(pixels.x, _screen.y - pixels.w, pixels.z - pixels.x, pixels.w - pixels.y);
        glClear(GL_COLOR_BUFFER_BIT);
        DrawCalls([place](const CanvasLayer& layer) { return layer.CallsAt(place); });
    }
    glDisable(GL_SCISSOR_TEST);
    glBindFramebuffer(GL_FRAMEBUFFER, GLuint(target));
    FindRows();
}

void CanvasRenderer::FindRows() {
    const glm::ivec2 cells = (_screen + CELL - 1) / CELL;
    std::vector<bool> isFull(size_t(cells.x * cells.y));
    std::vector<Vec4> places, rows;
    for (const CanvasLayer& layer : _layers)
        layer.AddPlaces(places);
    for (const Vec4 place : places) {
        const glm::ivec2 from = glm::max(glm::ivec2(place), 0) / CELL,
                         to = glm::min(glm::ivec2(place.z, place.w) + CELL - 1, cells * CELL) / CELL;
        for (int y = from.y; y < to.y; y++)
            for (int x = from.x; x < to.x; x++)
                isFull[size_t(y * cells.x + x)] = true;
    }
    for (int y = 0; y < cells.y; y++)
        for (int x = 0; x < cells.x; x++)
            if (isFull[size_t(y * cells.x + x)]) {
                if (x == 0 || !isFull[size_t(y * cells.x + x - 1)])
                    rows.emplace_back(x * CELL, y * CELL, 0, (y + 1) * CELL);
                rows.back().z = float((x + 1) * CELL);
            }
    _keptRows = int(rows.size());
    glBindBuffer(GL_ARRAY_BUFFER, _rowBuffer);
    glBufferData(GL_ARRAY_BUFFER, GLsizeiptr(rows.size() * sizeof(Vec4)), rows.data(), GL_STREAM_DRAW);
}

void CanvasRenderer::DrawKept() {
    const int KEPT = 4;  // a unit that no shader reads while this is drawn into
    if (!_showKept)
        _showKept = std::make_unique<GlProgram>("kept canvas", KEPT_VERTICES, KEPT_PIXELS);
    _showKept->Use();
    _showKept->Set("screen", Vec2(_screen));
    _showKept->Set("kept", KEPT);
    _kept->Texture().Bind(KEPT);
    glBindVertexArray(_rowArray);
    glDrawArraysInstanced(GL_TRIANGLES, 0, 6, _keptRows);
}

void CanvasRenderer::Draw(const CanvasLayer::Call& call) {
    const size_t from = call.First * sizeof(Quad);
    const GlProgram& program = ProgramOf(call.With);
    program.Use();
    program.Set("screen", Vec2(_screen));
    if (call.Texture)
        call.Texture->Bind(2);
    Attribute(0, 4, GL_FLOAT, false, from + offsetof(Quad, Center));
    Attribute(1, 4, GL_FLOAT, false, from + offsetof(Quad, Clip));
    Attribute(2, 2, GL_FLOAT, false, from + offsetof(Quad, Axis));
    Attribute(3, 4, GL_UNSIGNED_SHORT, false, from + offsetof(Quad, From));
    Attribute(4, 4, GL_UNSIGNED_BYTE, true, from + offsetof(Quad, Top));
    Attribute(5, 4, GL_UNSIGNED_BYTE, true, from + offsetof(Quad, Low));
    Attribute(6, 2, GL_UNSIGNED_INT, false, from + offsetof(Quad, Kind));
    Attribute(7, 4, GL_FLOAT, false, from + offsetof(Quad, Scale));
    Attribute(8, 4, GL_FLOAT, false, from + offsetof(Quad, Mask));
    Attribute(9, 3, GL_FLOAT, false, from + offsetof(Quad, MaskCorner));
    Attribute(10, 4, GL_UNSIGNED_BYTE, true, from + offsetof(Quad, Boost));
    Attribute(11, 4, GL_FLOAT, false, from + offsetof(Quad, Stretch));
    glDrawArraysInstanced(GL_TRIANGLES, 0, 6, GLsizei(call.Count));
}
