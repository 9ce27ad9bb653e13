#include "engine/canvas/CanvasRenderer.h"
#include "engine/canvas/GlyphSheet.h"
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
uniform vec2 screen;
uniform sampler2D looks;
out vec2 p, onSheet;
flat out uint kind;
flat out vec2 halfSize;
flat out vec3 ends;
flat out vec3 effects;
flat out vec4 mask, boost;
flat out vec4 bounds, top, low, shape, fillTop, fillLow, edgeTop, edgeLow, lineColor, shadeColor, shadowColor, glowColor, depth, around, studColor;

vec4 Look(int i) { return texelFetch(looks, ivec2(i, int(kindAndLook.y)), 0); }

void main() {
    vec2 corner = vec2[6](vec2(-1, -1), vec2(1, -1), vec2(-1, 1), vec2(-1, 1), vec2(1, -1), vec2(1, 1))[gl_VertexID];
    float scale = measures.x;
    kind = kindAndLook.x;
    halfSize = place.zw;
    p = corner * (halfSize + measures.w);
    vec2 at = place.xy + vec2(axis.x * p.x - axis.y * p.y, axis.y * p.x + axis.x * p.y);
    onSheet = mix(cell.xy, cell.zw, corner * 0.5 + 0.5);
    bounds = clip;
    top = topColor;
    low = lowColor;
    ends = measures.yzx;
    mask = maskPlace;
    effects = maskCornerDissolveShine;
    boost = boostColor;
    if (kind == 0u || kind == 4u) {
        shape = Look(0) * vec4(1, scale, scale, scale);
        fillTop = top.a + low.a > 0.0 ? top : Look(1);
        fillLow = top.a + low.a > 0.0 ? low : Look(2);
        edgeTop = Look(3); edgeLow = Look(4); lineColor = Look(5); shadeColor = Look(6); shadowColor = Look(7); glowColor = Look(8);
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
flat in vec3 ends;                              // alpha and grey of all; pixels a unit
flat in vec3 effects;                           // the mask's corner, dissolve, shine
flat in vec4 mask, boost;
flat in vec4 bounds, top, low, shape, fillTop, fillLow, edgeTop, edgeLow, lineColor, shadeColor, shadowColor, glowColor, depth, around, studColor;
uniform vec2 screen;
uniform sampler2D sheet, emoji, picture;
out vec4 color;                                 // not premultiplied until the end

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
void Over(vec4 c, float cover) {
    float a = c.a * clamp(cover, 0.0, 1.0), o = a + color.a * (1.0 - a);
    color = vec4(mix(color.rgb, c.rgb, o > 0.0 ? a / o : 0.0), o);
}

void Frame() {
    float d = Distance(p), inside = clamp(0.5 - d, 0.0, 1.0);
    if (around.y > 0.0) Over(shadowColor, smoothstep(0.0, 1.0, 0.5 - Round(p - vec2(0, around.x)) / around.y));
    if (around.z > 0.0) { float t = max(0.0, 1.0 - max(Round(p), 0.0) / around.z); Over(glowColor, t * t); }
    if (inside <= 0.0) return;
    float v = p.y / halfSize.y * 0.5 + 0.5;
    vec4 c = mix(fillTop, fillLow, v);
    if (depth.z > 0.0) { float t = max(0.0, 1.0 + d / depth.z); c.rgb = mix(c.rgb, shadeColor.rgb, shadeColor.a * t * t); }
    if (v < 0.5) c.rgb = mix(c.rgb, vec3(1), depth.w * (0.5 - v * 0.45));
    c.rgb += (Chance(floor(p)) - 0.5) * around.w;
    Over(c, inside);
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

void Effects(vec2 at) {
    float unit = screen.y / 1080.0, solid = smoothstep(0.7, 1.0, color.a);      // shadows neither shine nor burn
    if (mask.z > 0.0) color.a *= clamp(0.5 - Outside(at - mask.xy, mask.zw, effects.x < 0.0 ? 1.0 : 0.0, abs(effects.x)), 0.0, 1.0);
    if (effects.y > 0.0) {
        float left = Clouds(at / unit / 22.0) * 0.65 + Clouds(at / unit / 7.0) * 0.35 - (effects.y * 1.15 - 0.15);
        color.rgb = mix(color.rgb, vec3(1, 0.78, 0.3), solid * (1.0 - smoothstep(0.04, 0.14, left)));
        color.a *= smoothstep(0.0, 0.04, left);
    }
    float band = max(0.0, 1.0 - abs(at.x + at.y * 0.5 - effects.z) / (44.0 * unit));
    color.rgb = min(mix(color.rgb, boost.rgb, boost.a) + band * solid * (0.18 + color.rgb * 0.45), 1.0);
}

void main() {
    vec2 at = vec2(gl_FragCoord.x, screen.y - gl_FragCoord.y);
    if (at.x < bounds.x || at.y < bounds.y || at.x >= bounds.z || at.y >= bounds.w) discard;
    color = vec4(0);
    if (kind == 0u) Frame();
    else if (kind == 1u) {
        color = mix(top, low, p.y / halfSize.y * 0.5 + 0.5);
        if (onSheet.x < 65000.0) color.a *= texture(sheet, onSheet / 2048.0).r;
    }
    else if (kind == 2u) {
        color = texture(emoji, onSheet / 1024.0);
        color.rgb /= max(color.a, 0.001);       // comes premultiplied
    }
    else if (kind == 3u) color = texture(picture, onSheet / 65535.0) * top;
    else Stud();
    Effects(at);
    color.rgb = mix(color.rgb, vec3(dot(color.rgb, vec3(0.3, 0.59, 0.11))), ends.y);
    color.a *= ends.x;
    color.rgb *= color.a;
}
)";

CanvasRenderer::CanvasRenderer()
    : _program("canvas", VERTICES, PIXELS) {
    glGenBuffers(1, &_buffer);
    glGenVertexArrays(1, &_array);
    glGenTextures(1, &_table);
}

CanvasRenderer::~CanvasRenderer() {
    glDeleteBuffers(1, &_buffer);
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

void CanvasRenderer::Draw(const Painter& painter, int width, int height, bool changed) {
    _drawCalls = 0;
    if (painter.Quads().empty())
        return;
    glActiveTexture(GL_TEXTURE3);
    UpdateTable();
    _program.Use();
    _program.Set("screen", Vec2(width, height));
    GlyphSheet::Shared().Bind(0, 1);
    _program.Set("sheet", 0);
    _program.Set("emoji", 1);
    _program.Set("picture", 2);
    _program.Set("looks", 3);
    glActiveTexture(GL_TEXTURE3);
    glBindTexture(GL_TEXTURE_2D, _table);

    glBindVertexArray(_array);
    glBindBuffer(GL_ARRAY_BUFFER, _buffer);
    if (changed)
        glBufferData(GL_ARRAY_BUFFER, GLsizeiptr(painter.Quads().size() * sizeof(Quad)), painter.Quads().data(), GL_STREAM_DRAW);
    glDisable(GL_DEPTH_TEST);
    glDisable(GL_CULL_FACE);
    glEnable(GL_BLEND);
    glBlendFunc(GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
    for (const Painter::Batch& batch : painter.Batches()) {
        if (batch.Texture)
            batch.Texture->Bind(2);
        size_t from = batch.First * sizeof(Quad);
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
        glDrawArraysInstanced(GL_TRIANGLES, 0, 6, GLsizei(batch.Count));
        _drawCalls++;
    }
    glBindVertexArray(0);
    glDisable(GL_BLEND);
}
