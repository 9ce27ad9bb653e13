#include "engine/render/WorldRenderer.h"
#include "engine/base/Format.h"
#include "engine/render/MeshTrimming.h"
#include "engine/render/WorldShaders.h"
#include <algorithm>
#include <chrono>
#include <cstring>
#include <epoxy/gl.h>
#include <glm/ext/matrix_clip_space.hpp>

static constexpr int MOST_LIGHTS = 8, MOST_HALOS = 32;
// Triangles that one of two cores may bring before the other begins to draw them. Each time costs, so more cores don't hurry.
static constexpr int FEW_AT_ONCE = 4000, MANY_AT_ONCE = 1 << 20;
static constexpr float NEAR_FIGURE = 160;      // pixels a metre from which one sees his facets
static constexpr float BRIGHT_OUTLINE = 0.3f;  // it tells of something: who is chosen, or aimed at

/// Whether something lies at least partly in what `view` shows.
class ViewPlanes {
public:
    explicit ViewPlanes(const Mat4& view) {
        for (int i = 0; i < 6; i++)
            for (int column = 0; column < 4; column++)
                _planes[i][column] = view[column][3] + (i % 2 ? -1.f : 1.f) * view[column][i / 2];
        for (Vec4& plane : _planes)
            plane /= std::max(glm::length(Vec3(plane)), 1e-9f);
    }
    bool Sees(Vec3 middle, float radius) const {
        for (const Vec4& plane : _planes)
            if (glm::dot(Vec3(plane), middle) + plane.w < -radius)
                return false;
        return true;
    }
    bool SeesBox(Vec3 low, Vec3 high) const {
        for (const Vec4& plane : _planes)
            if (glm::dot(Vec3(plane), glm::mix(low, high, glm::greaterThan(Vec3(plane), Vec3(0)))) + plane.w < 0)
                return false;
        return true;
    }

private:
    Vec4 _planes[6];
};

/// A mesh in the graphics memory.
struct MeshBuffers {
    MeshBuffers(const WorldMesh& mesh, bool isFigure)
        : wide(mesh.Vertices.size() > 65536) {
        glGenVertexArrays(1, &array);
        glGenBuffers(2, buffers);
        glBindVertexArray(array);
        glBindBuffer(GL_ARRAY_BUFFER, buffers[0]);
        glBufferData(GL_ARRAY_BUFFER, GLsizeiptr(mesh.Vertices.size() * sizeof(WorldVertex)), mesh.Vertices.data(),
                     GL_STATIC_DRAW);
        struct Part {
            GLint count;
            GLenum type;
            GLboolean normalized;
            size_t offset;
        };
        const Part parts[] = {{3, GL_FLOAT, false, offsetof(WorldVertex, Position)},
                              {4, GL_INT_2_10_10_10_REV, true, offsetof(WorldVertex, Normal)},
                              {4, GL_INT_2_10_10_10_REV, true, offsetof(WorldVertex, Hull)},
                              {4, GL_UNSIGNED_BYTE, true, offsetof(WorldVertex, Color)},
                              {4, GL_UNSIGNED_BYTE, true, offsetof(WorldVertex, Occlusion)},
                              {2, GL_UNSIGNED_BYTE, false, offsetof(WorldVertex, Bones)}};
        for (GLuint i = 0; i < std::size(parts); i++) {
            glEnableVertexAttribArray(i);
            glVertexAttribPointer(i, parts[i].count, parts[i].type, parts[i].normalized, sizeof(WorldVertex),
                                  reinterpret_cast<void*>(parts[i].offset));
        }
        std::vector<uint32_t> indices = mesh.Indices;
        layers = {0, mesh.SolidIndices, indices.size()};
        if (isFigure)
            for (auto make : {IndicesFromAfar, IndicesOfHull, IndicesOfShadow}) {
                std::ranges::copy(make(mesh), std::back_inserter(indices));
                layers.push_back(indices.size());
            }
        else
            CutInPieces(mesh);
        glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, buffers[1]);
        if (wide)
            glBufferData(GL_ELEMENT_ARRAY_BUFFER, GLsizeiptr(indices.size() * 4), indices.data(), GL_STATIC_DRAW);
        else {
            std::vector<uint16_t> narrow(indices.begin(), indices.end());
            glBufferData(GL_ELEMENT_ARRAY_BUFFER, GLsizeiptr(narrow.size() * 2), narrow.data(), GL_STATIC_DRAW);
        }
        glBindVertexArray(0);
    }
    ~MeshBuffers() {
        if (!Gl::IsStarted())
            return;
        glDeleteVertexArrays(1, &array);
        glDeleteBuffers(2, buffers);
    }
    /// Of what is large, some pieces may be out of sight.
    void CutInPieces(const WorldMesh& mesh) {
        const size_t PIECE = 512 * 3;
        for (size_t begin = 0; begin < mesh.SolidIndices; begin += PIECE) {
            Piece& piece = pieces.emplace_back(Piece{begin, std::min<size_t>(begin + PIECE, mesh.SolidIndices)});
            piece.low = piece.high = mesh.Vertices[mesh.Indices[begin]].Position;
            for (size_t i = begin; i < piece.end; i++) {
                piece.low = glm::min(piece.low, mesh.Vertices[mesh.Indices[i]].Position);
                piece.high = glm::max(piece.high, mesh.Vertices[mesh.Indices[i]].Position);
            }
        }
    }
    struct Piece {
        size_t begin, end;  // among the indices
        Vec3 low{}, high{};
    };

    GLuint array = 0, buffers[2] = {};
    std::vector<Piece> pieces;   // of a thing's solid triangles
    std::vector<size_t> layers;  // where the indices of each WorldRenderer::Layer begin, and where the last end
    bool wide;
};

EffectVertex::EffectVertex(Vec3 position, Vec2 uv, const ::Color& color, float glow)
    : Position(position)
    , Uv(uv)
    , Glow(glow) {
    const float parts[] = {color.r, color.g, color.b, color.a};
    for (int i = 0; i < 4; i++)
        Color[i] = uint8_t(std::clamp(parts[i], 0.f, 1.f) * 255 + 0.5f);
}

float WorldCamera::DistanceOf(Vec3 point) const {
    Vec3 seen(View * Vec4(point, 1));
    return SortsByDepth ? seen.z : glm::length(seen);
}

void WorldPicture::AddQuad(const std::array<EffectVertex, 4>& corners) {
    Quads.push_back({corners, nullptr, Camera.DistanceOf((corners[0].Position + corners[2].Position) / 2.f)});
}

static std::string Text(const char* a, const char* b) { return std::string(WorldShaders::LIGHT) + a + b; }

std::string WorldRenderer::TextOfVertices(const char* main) {
    return Format("#define BONE_ROWS {0}\n#define ROWS {1}\n#define PER_CALL {2}\n", BONE_ROWS, ROWS, PER_CALL) +
           Text(WorldShaders::WORLD_VERTEX, main);
}

static const std::string FIGURE = "#define FIGURE\n", CLEAR = "#define CLEAR\n";

WorldRenderer::ProgramPair::ProgramPair(const std::string& name, const std::string& vertex, const std::string& fragment)
    : Things(name, vertex, fragment)
    , Figures(name + " of figures", FIGURE + vertex, fragment) {}

WorldRenderer::ShadowMap::ShadowMap(int size, bool isSoft)
    : Size(size) {
    glGenTextures(1, &Texture);
    glBindTexture(GL_TEXTURE_2D, Texture);
    glTexStorage2D(GL_TEXTURE_2D, 1, GL_DEPTH_COMPONENT16, size, size);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, isSoft ? GL_LINEAR : GL_NEAREST);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, isSoft ? GL_LINEAR : GL_NEAREST);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_COMPARE_MODE, GL_COMPARE_REF_TO_TEXTURE);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_S, GL_CLAMP_TO_EDGE);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_T, GL_CLAMP_TO_EDGE);
    GLint bound = 0;
    glGetIntegerv(GL_FRAMEBUFFER_BINDING, &bound);
    glGenFramebuffers(1, &Target);
    glBindFramebuffer(GL_FRAMEBUFFER, Target);
    glFramebufferTexture2D(GL_FRAMEBUFFER, GL_DEPTH_ATTACHMENT, GL_TEXTURE_2D, Texture, 0);
    glClear(GL_DEPTH_BUFFER_BIT);
    glBindFramebuffer(GL_FRAMEBUFFER, GLuint(bound));
}

WorldRenderer::ShadowMap::~ShadowMap() {
    glDeleteFramebuffers(1, &Target);
    glDeleteTextures(1, &Texture);
}

WorldRenderer::WorldRenderer()
    : _surface("surface", TextOfVertices(WorldShaders::SURFACE_VERTEX), Text("", WorldShaders::SURFACE_PIXEL))
    , _clear("clear surface", CLEAR + TextOfVertices(WorldShaders::SURFACE_VERTEX), CLEAR + Text("", WorldShaders::SURFACE_PIXEL))
    , _shadow("shadow", TextOfVertices(WorldShaders::SHADOW_VERTEX), WorldShaders::SHADOW_PIXEL)
    , _outline("outline", FIGURE + TextOfVertices(WorldShaders::OUTLINE_VERTEX), WorldShaders::OUTLINE_PIXEL)
    , _sky("sky", Text("", WorldShaders::SKY_VERTEX), Text("", WorldShaders::SKY_PIXEL))
    , _halo("halo", Text("", WorldShaders::HALO_VERTEX), WorldShaders::HALO_PIXEL)
    , _effect("effect", WorldShaders::EFFECT_VERTEX, WorldShaders::EFFECT_PIXEL)
    , _smooth("smooth", WorldShaders::SMOOTH_VERTEX, WorldShaders::SMOOTH_PIXEL) {
    glGenBuffers(1, &_dataBuffer);

    glGenVertexArrays(1, &_effectArray);
    glGenBuffers(1, &_effectBuffer);
    glBindVertexArray(_effectArray);
    glBindBuffer(GL_ARRAY_BUFFER, _effectBuffer);
    auto attribute = [](GLuint i, GLint count, GLenum type, size_t offset) {
        glEnableVertexAttribArray(i);
        glVertexAttribPointer(i, count, type, type == GL_UNSIGNED_BYTE, sizeof(EffectVertex), reinterpret_cast<void*>(offset));
    };
    attribute(0, 3, GL_FLOAT, offsetof(EffectVertex, Position));
    attribute(1, 2, GL_FLOAT, offsetof(EffectVertex, Uv));
    attribute(2, 4, GL_UNSIGNED_BYTE, offsetof(EffectVertex, Color));
    attribute(3, 1, GL_FLOAT, offsetof(EffectVertex, Glow));
    glBindVertexArray(0);
}

WorldRenderer::~WorldRenderer() {
    glDeleteBuffers(1, &_dataBuffer);
    glDeleteBuffers(1, &_effectBuffer);
    glDeleteVertexArrays(1, &_effectArray);
}

void WorldRenderer::AddData(const WorldItem& item) {
    size_t at = _data.size();
    _data.resize(at + ROWS);
    Vec4* rows = &_data[at];
    auto add = [&](const Mat4& matrix) {
        for (int row = 0; row < 3; row++)
            *rows++ = {matrix[0][row], matrix[1][row], matrix[2][row], matrix[3][row]};
    };
    if (item.Bones)
        for (const Mat4& bone : *item.Bones)
            add(item.Place * bone);
    else
        add(item.Place);
    rows = &_data[at + BONE_ROWS];
    rows[0] = item.Color;
    rows[1] = item.Outline;
    rows[2] = item.Blowout;
    rows[3] = Vec4(item.Emission, item.Desaturate);
    rows[4] = {item.OutlineWidth, 0, 0, 0};
}

void WorldRenderer::Arrange(const WorldPicture& picture, const View& view) {
    enum Seen { ONLY_SHADOW, BOTH, ONLY_SIGHT };
    const ViewPlanes inSight(view.Camera), inSun(view.Sun);
    _order.clear();
    for (int i = 0; i < int(picture.Items.size()); i++) {
        const WorldItem& item = picture.Items[size_t(i)];
        const WorldMesh& mesh = *item.Mesh;
        if (mesh.IsEmpty() || item.Color.a <= 0)
            continue;
        float size =
            std::max({glm::length(Vec3(item.Place[0])), glm::length(Vec3(item.Place[1])), glm::length(Vec3(item.Place[2]))});
        float radius = glm::distance(mesh.Low, mesh.High) / 2 * size * (item.Bones ? 1.3f : 1);  // arms reach out
        Vec3 middle(item.Place * Vec4((mesh.Low + mesh.High) / 2.f, 1));
        bool seen = inSight.Sees(middle, radius), shadow = item.Color.a > 0.5f && inSun.Sees(middle, radius);
        if (seen || shadow)
            _order.emplace_back(seen ? (shadow ? BOTH : ONLY_SIGHT) : ONLY_SHADOW, i);
    }
    auto distance = [&](const WorldItem& item) {
        return item.Color.a < 1 ? picture.Camera.DistanceOf(Vec3(item.Place * Vec4((item.Mesh->Low + item.Mesh->High) / 2.f, 1)))
                                : 0;
    };
    auto key = [&](const std::pair<int, int>& entry) {
        const WorldItem& item = picture.Items[size_t(entry.second)];
        const int seen = item.IsScenery ? ONLY_SHADOW : entry.first;  // its order says whether its shadows have changed
        return std::tuple(item.Color.a < 1, -distance(item), item.Bones != nullptr, item.ShinesThrough, item.Mesh, seen,
                          entry.second);
    };
    std::sort(_order.begin(), _order.end(), [&](auto& a, auto& b) { return key(a) < key(b); });

    _data.clear();
    _batches.clear();
    for (auto& entry : _order) {
        const WorldItem& item = picture.Items[size_t(entry.second)];
        Batch* last = _batches.empty() ? nullptr : &_batches.back();
        bool isFigure = item.Bones, isClear = item.Color.a < 1;
        if (!last || last->Mesh != item.Mesh || last->IsFigure != isFigure || isClear || item.IsScenery || last->Scenery ||
            last->ShinesThrough != item.ShinesThrough || last->Hidden + last->Seen == PER_CALL) {
            _data.resize((_data.size() + 15) / 16 * 16);  // buffers are bound at multiples of 256 bytes
            last = &_batches.emplace_back(Batch{item.Mesh, _data.size(), 0, 0, 0, isFigure, isClear, item.ShinesThrough,
                                                item.IsScenery ? &item : nullptr, distance(item)});
        }
        last->Shadows += entry.first != ONLY_SIGHT;
        (entry.first == ONLY_SHADOW ? last->Hidden : last->Seen)++;
        float pixelsPerMetre = glm::length(Vec3(item.Place[1])) * picture.Camera.Projection[1][1] * view.Screen.y / 2 /
                               std::max((view.Camera * item.Place[3]).w, 0.01f);
        last->IsNear |= !picture.IsSimple && entry.first != ONLY_SHADOW && pixelsPerMetre > NEAR_FIGURE;
        last->HasOutline |= !picture.IsSimple || std::max({item.Outline.r, item.Outline.g, item.Outline.b}) > BRIGHT_OUTLINE;
        AddData(item);
    }
    _data.resize(_data.size() + PER_CALL * ROWS);  // what is bound has to be there
}

static const std::shared_ptr<MeshBuffers>& BuffersOf(const WorldMesh& mesh, bool isFigure) {
    if (!mesh.Buffers)
        mesh.Buffers = std::make_shared<MeshBuffers>(mesh, isFigure);
    return mesh.Buffers;
}

void WorldRenderer::DrawBatch(const GlProgram& program, const Batch& batch, Layer layer, int first, int count) {
    if (count <= 0)
        return;
    const MeshBuffers& buffers = *BuffersOf(*batch.Mesh, batch.IsFigure);
    size_t which = size_t(layer) + 1 < buffers.layers.size() ? size_t(layer) : 0;  // a thing has only the first two
    size_t begin = buffers.layers[which], end = buffers.layers[which + 1], width = buffers.wide ? 4 : 2;
    if (begin == end)
        return;
    auto draw = [&](size_t from, size_t to) {
        if (from == to)
            return;
        glDrawElementsInstanced(GL_TRIANGLES, GLsizei(to - from), width == 4 ? GL_UNSIGNED_INT : GL_UNSIGNED_SHORT,
                                reinterpret_cast<void*>(from * width), count);
        _count.Calls++;
        _count.Triangles += int(to - from) / 3 * count;
        _waiting += int(to - from) / 3 * count;
        if (_waiting >= _atOnce)
            HandOver();
    };
    program.Use();
    program.Set("first", first);
    glBindBufferRange(GL_UNIFORM_BUFFER, 0, _dataBuffer, GLintptr(batch.Data * sizeof(Vec4)), PER_CALL * ROWS * sizeof(Vec4));
    glBindVertexArray(buffers.array);
    if (!batch.Scenery || which > 0)
        return draw(begin, end);
    const ViewPlanes inSight(_through * batch.Scenery->Place);
    begin = end = 0;
    for (const MeshBuffers::Piece& piece : buffers.pieces) {
        if (!inSight.SeesBox(piece.low, piece.high))
            continue;
        if (piece.begin != end || end - begin >= size_t(_atOnce) * 3) {
            draw(begin, end);
            begin = piece.begin;
        }
        end = piece.end;
    }
    draw(begin, end);
}

/// To the driver's threads, if it has no graphics card.
void WorldRenderer::HandOver() {
    Gl::HandOver();
    _waiting = 0;
}

void WorldRenderer::SetLight(const GlProgram& program, const WorldPicture& picture, const View& view) const {
    const Surroundings& around = picture.Around;
    float turn = glm::radians(around.SkyTurn);
    program.Use();
    program.Set("camera", view.Camera);
    program.Set("eye", Vec3(glm::inverse(picture.Camera.View)[3]));
    program.Set("toSun", around.ToSun);
    program.Set("sunColor", around.SunColor);
    program.Set("skyTop", around.SkyTop);
    program.Set("skyMid", around.SkyMiddle);
    program.Set("skyLow", around.SkyLow);
    program.Set("above", around.Above);
    program.Set("below", around.Below);
    program.Set("rimColor", around.Rim);
    program.Set("glowAt", Vec2(std::sin(turn), std::cos(turn)));
    program.Set("fog", Vec4(around.FogFrom, around.FogTo, around.FogMost, around.Mist));
    program.Set("skyHeight", around.SkyHeight);
    program.Set("stars", around.Stars);
    program.Set("sunGlow", around.SkyGlow);
    program.Set("exposure", picture.Camera.Exposure);
    program.Set("screen", view.Screen);
}

static float Strength(const LightSource& light) { return glm::length(light.Color) * light.Reach; }

/// Their lamps are the strongest of those that reach something in sight.
void WorldRenderer::SetSurfaces(const WorldPicture& picture, const View& view) const {
    const ViewPlanes inSight(view.Camera);
    std::array<const LightSource*, MOST_LIGHTS + 1> strongest;
    size_t count = 0;
    for (const LightSource& light : picture.Lights) {
        if (!inSight.Sees(light.At, light.Reach))
            continue;
        size_t place = count;
        for (; place > 0 && Strength(*strongest[place - 1]) < Strength(light); place--)
            strongest[place] = strongest[place - 1];
        strongest[place] = &light;
        count = std::min<size_t>(count + 1, MOST_LIGHTS);
    }
    Vec4 places[MOST_LIGHTS] = {};
    Vec3 colors[MOST_LIGHTS] = {};
    for (size_t i = 0; i < count; i++) {
        places[i] = Vec4(strongest[i]->At, 1 / strongest[i]->Reach);
        colors[i] = strongest[i]->Color;
    }
    for (const GlProgram* program : {&_surface.Things, &_surface.Figures, &_clear.Things, &_clear.Figures}) {
        SetLight(*program, picture, view);
        glUniform4fv(program->Place("lightAt"), MOST_LIGHTS, &places[0].x);
        glUniform3fv(program->Place("lightColor"), MOST_LIGHTS, &colors[0].x);
        program->Set("sunView", view.Sun);
        program->Set("shadowDistance", picture.ShadowDistance);
    }
}

/// Those of the scenery are kept as long as it and the sun stay where they are; all others are added to a copy.
void WorldRenderer::DrawShadows(const Mat4& sun, bool isSimple) {
    const int size = isSimple ? 1024 : 2048;
    if (!_shadows || _shadows->Size != size) {
        _shadows.emplace(size, !isSimple);
        _sceneryShadows.emplace(size, !isSimple);
        _scenery.clear();
    }
    _through = sun;
    for (const GlProgram* program : {&_shadow.Things, &_shadow.Figures}) {
        program->Use();
        program->Set("sunView", sun);
    }
    glViewport(0, 0, size, size);
    glScissor(1, 1, size - 2, size - 2);  // what lies outside the map finds its empty rim, and is in the sun
    glEnable(GL_POLYGON_OFFSET_FILL);
    glPolygonOffset(2.5f, 4);
    auto drawAll = [&](bool scenery) {
        glEnable(GL_SCISSOR_TEST);
        for (const Batch& batch : _batches)
            if (bool(batch.Scenery) == scenery) {
                batch.IsFigure ? glEnable(GL_CULL_FACE) : glDisable(GL_CULL_FACE);  // a thing may have one side only
                DrawBatch(_shadow.For(batch), batch, batch.IsNear ? Layer::Hull : Layer::Shadow, 0, batch.Shadows);
            }
        glDisable(GL_SCISSOR_TEST);
    };
    std::vector<Caster> scenery;
    for (const Batch& batch : _batches)
        if (batch.Scenery && batch.Shadows)
            scenery.push_back({BuffersOf(*batch.Mesh, batch.IsFigure), sun * batch.Scenery->Place});
    glBindFramebuffer(GL_FRAMEBUFFER, _sceneryShadows->Target);
    if (scenery != _scenery) {
        _scenery = std::move(scenery);
        glClear(GL_DEPTH_BUFFER_BIT);
        drawAll(true);
    }
    glBindFramebuffer(GL_DRAW_FRAMEBUFFER, _shadows->Target);
    glBlitFramebuffer(0, 0, size, size, 0, 0, size, size, GL_DEPTH_BUFFER_BIT, GL_NEAREST);
    drawAll(false);
    glDisable(GL_POLYGON_OFFSET_FILL);
}

void WorldRenderer::DrawHalos(const WorldPicture& picture, const View& view) {
    const ViewPlanes inSight(view.Camera);
    Vec4 halos[MOST_HALOS];
    Vec3 colors[MOST_HALOS];
    int count = 0;
    for (const LightSource& light : picture.Lights)
        if (light.Halo > 0 && count < MOST_HALOS && inSight.Sees(light.At, light.Halo * 1.5f)) {
            halos[count] = Vec4(light.At, light.Halo);
            colors[count++] = light.Color;
        }
    if (!count)
        return;
    SetLight(_halo, picture, view);
    glUniform4fv(_halo.Place("halos"), count, &halos[0].x);
    glUniform3fv(_halo.Place("haloColors"), count, &colors[0].x);
    Gl::DrawTriangles(count * 6);
    _count.Calls++;
    _count.Triangles += count * 2;
}

void WorldRenderer::SendEffects(const Mat4& camera, const std::vector<EffectVertex>& triangles) {
    _effect.Use();
    _effect.Set("camera", camera);
    _effect.Set("image", 0);
    glBindBuffer(GL_ARRAY_BUFFER, _effectBuffer);
    glBufferData(GL_ARRAY_BUFFER, GLsizeiptr(triangles.size() * sizeof(EffectVertex)), triangles.data(), GL_STREAM_DRAW);
}

void WorldRenderer::DrawSent(size_t first, size_t count, const GlTexture* image) {
    _effect.Use();
    _effect.Set("hasImage", image ? 1.f : 0.f);
    if (image)
        image->Bind(0);
    glBindVertexArray(_effectArray);
    glDrawArrays(GL_TRIANGLES, GLint(first), GLsizei(count));
    if (image)
        glBindTexture(GL_TEXTURE_2D, _shadows->Texture);  // surfaces may follow
    _count.Calls++;
    _count.Triangles += int(count / 3);
}

void WorldRenderer::DrawEffects(const WorldCamera& camera, const std::vector<EffectVertex>& triangles) {
    if (triangles.empty())
        return;
    glEnable(GL_DEPTH_TEST);
    glDepthMask(GL_FALSE);
    glEnable(GL_BLEND);
    glBlendFunc(GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
    SendEffects(camera.Projection * camera.View, triangles);
    DrawSent(0, triangles.size(), nullptr);
    glDepthMask(GL_TRUE);
    glDisable(GL_BLEND);
    glDisable(GL_DEPTH_TEST);
}

void WorldRenderer::DrawSmoothed(const GlTexture& picture) {
    _smooth.Use();
    _smooth.Set("texel", 1.f / Vec2(picture.Width(), picture.Height()));
    picture.Bind(0);
    Gl::DrawTriangles(3);
}

/// Its depth first, or one would see its inside.
void WorldRenderer::DrawClearItem(const Batch& batch) {
    glDepthMask(GL_TRUE);
    glColorMask(GL_FALSE, GL_FALSE, GL_FALSE, GL_FALSE);
    DrawBatch(_surface.For(batch), batch, Layer::Solid, batch.Hidden, batch.Seen);
    glColorMask(GL_TRUE, GL_TRUE, GL_TRUE, GL_TRUE);
    glDepthMask(GL_FALSE);
    DrawBatch(_surface.For(batch), batch, Layer::Solid, batch.Hidden, batch.Seen);
    DrawBatch(_clear.For(batch), batch, Layer::Clear, batch.Hidden, batch.Seen);
}

/// Quads and clear items in one order. Quads that follow one another with the same picture share a call.
void WorldRenderer::DrawFarToNear(const WorldPicture& picture, const View& view) {
    std::vector<const WorldPicture::Quad*> quads;
    for (const WorldPicture::Quad& quad : picture.Quads)
        quads.push_back(&quad);
    std::ranges::stable_sort(quads, std::greater(), &WorldPicture::Quad::Distance);
    std::vector<EffectVertex> corners;
    corners.reserve(quads.size() * 6);
    for (const WorldPicture::Quad* quad : quads)
        for (size_t i : {0, 1, 2, 0, 2, 3})
            corners.push_back(quad->Corners[i]);
    if (!corners.empty())
        SendEffects(view.Camera, corners);

    size_t next = 0;
    auto drawQuadsBeyond = [&](float distance) {
        auto isDue = [&] { return next < quads.size() && quads[next]->Distance >= distance; };
        while (isDue()) {
            size_t first = next++;
            while (isDue() && quads[next]->Image == quads[first]->Image)
                next++;
            DrawSent(first * 6, (next - first) * 6, quads[first]->Image);
        }
    };
    for (const Batch& batch : _batches)
        if (batch.IsClear) {
            drawQuadsBeyond(batch.Distance);
            DrawClearItem(batch);
        }
    drawQuadsBeyond(std::numeric_limits<float>::lowest());
}

/// Who shines through is drawn wherever something stands before him, and then once more as everybody.
void WorldRenderer::DrawHidden() {
    if (std::none_of(_batches.begin(), _batches.end(), [](const Batch& batch) { return batch.ShinesThrough; }))
        return;
    _outline.Set("hidden", 1.f);
    glDepthFunc(GL_GREATER);
    glDepthMask(GL_FALSE);
    for (const Batch& batch : _batches)
        if (batch.ShinesThrough)
            DrawBatch(_outline, batch, Layer::Hull, batch.Hidden, batch.Seen);
    glDepthMask(GL_TRUE);
    glDepthFunc(GL_LESS);
}

void WorldRenderer::DrawSolid(const WorldPicture& picture, const View& view) {
    SetSurfaces(picture, view);
    glActiveTexture(GL_TEXTURE0);
    glBindTexture(GL_TEXTURE_2D, _shadows->Texture);
    glEnable(GL_CULL_FACE);
    auto drawAll = [&](const GlProgram& program, bool figures, Layer near, Layer afar) {
        for (const Batch& batch : _batches)
            if (batch.IsFigure == figures && !batch.IsClear && (near != Layer::Hull || batch.HasOutline))
                DrawBatch(program, batch, batch.IsNear ? near : afar, batch.Hidden, batch.Seen);
        HandOver();
    };
    drawAll(_surface.Things, false, Layer::Solid, Layer::Solid);
    SetLight(_outline, picture, view);
    DrawHidden();
    drawAll(_surface.Figures, true, Layer::Solid, Layer::Afar);
    _outline.Use();
    _outline.Set("hidden", 0.f);
    glCullFace(GL_FRONT);
    drawAll(_outline, true, Layer::Hull, Layer::Hull);
    glDisable(GL_CULL_FACE);
}

void WorldRenderer::DrawSky(const WorldPicture& picture, const View& view) {
    if (!picture.Around.HasSky)
        return;
    SetLight(_sky, picture, view);
    _sky.Set("unproject", glm::inverse(view.Camera));
    glDepthFunc(GL_LEQUAL);
    Gl::DrawTriangles(3);
    _count.Calls++;
    _count.Triangles++;
}

void WorldRenderer::DrawClear(const WorldPicture& picture, const View& view) {
    glEnable(GL_BLEND);
    glBlendFunc(GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
    glDepthMask(GL_FALSE);
    glDepthFunc(GL_LEQUAL);
    for (const Batch& batch : _batches)
        if (!batch.IsClear)  // panes and beams of a whole scene have no one distance
            DrawBatch(_clear.For(batch), batch, Layer::Clear, batch.Hidden, batch.Seen);
    DrawHalos(picture, view);
    DrawFarToNear(picture, view);
}

void WorldRenderer::Draw(const WorldPicture& picture) {
    auto start = std::chrono::steady_clock::now();
    _count = {};
    GLint target = 0, viewport[4];
    glGetIntegerv(GL_FRAMEBUFFER_BINDING, &target);
    glGetIntegerv(GL_VIEWPORT, viewport);
    const Surroundings& around = picture.Around;
    const float reach = around.ShadowReach;
    const Vec3 up = std::abs(around.ToSun.y) > 0.999f ? Vec3(0, 0, 1) : Vec3(0, 1, 0);
    const View view{picture.Camera.Projection * picture.Camera.View,
                    glm::orthoLH_NO(-reach, reach, -reach, reach, 5.f, 80.f) *
                        glm::lookAtLH(around.ShadowMiddle + around.ToSun * 40.f, around.ShadowMiddle, up),
                    Vec2(viewport[2], viewport[3])};
    _atOnce = picture.IsSimple ? FEW_AT_ONCE : MANY_AT_ONCE;
    Arrange(picture, view);
    _count.Milliseconds = std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - start).count();

    glBindBuffer(GL_UNIFORM_BUFFER, _dataBuffer);
    glBufferData(GL_UNIFORM_BUFFER, GLsizeiptr(_data.size() * sizeof(Vec4)), _data.data(), GL_STREAM_DRAW);
    glEnable(GL_DEPTH_TEST);
    glDepthFunc(GL_LESS);
    glDepthMask(GL_TRUE);
    glDisable(GL_BLEND);
    glFrontFace(GL_CW);
    glCullFace(GL_BACK);
    glDisable(GL_SCISSOR_TEST);
    DrawShadows(view.Sun, picture.IsSimple);
    _through = view.Camera;

    glBindFramebuffer(GL_FRAMEBUFFER, GLuint(target));
    glViewport(viewport[0], viewport[1], viewport[2], viewport[3]);
    glClearColor(picture.Background.r, picture.Background.g, picture.Background.b, picture.Background.a);
    glClear(GL_COLOR_BUFFER_BIT | GL_DEPTH_BUFFER_BIT);
    DrawSolid(picture, view);
    DrawSky(picture, view);
    DrawClear(picture, view);

    glDepthMask(GL_TRUE);
    glDisable(GL_BLEND);
    glDisable(GL_DEPTH_TEST);
    glDepthFunc(GL_LESS);
    glBindVertexArray(0);
}
