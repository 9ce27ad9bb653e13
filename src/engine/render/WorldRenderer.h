#pragma once
#include "engine/render/Gl.h"
#include "engine/render/WorldModel.h"
#include <memory>
#include <optional>

/// One thing to draw.
struct WorldItem {
    const WorldMesh* Mesh = nullptr;
    Mat4 Place{1};
    const Rig::BoneArray* Bones = nullptr;  // of a figure; they have to stay until all is drawn
    Vec4 Color{1}, Outline{0}, Blowout{0};  // Outline as it is on the screen, the others linear
    Vec3 Emission{0};
    float OutlineWidth = 0, Desaturate = 0;  // thousandths of the screen's height
    bool ShinesThrough = false;
    bool IsScenery = false;  // large and still: its shadow is drawn once
};

/// A corner of a particle, a line, a sprite or a flat shape.
struct EffectVertex {
    Vec3 Position;
    Vec2 Uv;  // -1 to 1 over a soft disc, 0 for a full colour; of a sprite its place in the picture
    uint8_t Color[4];
    float Glow;  // 1 adds to what is behind; of a sprite, how grey it is

    EffectVertex(Vec3 position, Vec2 uv, const ::Color& color, float glow = 0);
};

struct WorldCamera {
    Mat4 View{1}, Projection{1};
    float Exposure = 1;
    bool SortsByDepth = false;

    /// What is drawn first of two things that one sees through has the greater.
    float DistanceOf(Vec3 point) const;
};

/// All that one camera may see.
struct WorldPicture {
    std::vector<WorldItem> Items;
    std::vector<LightSource> Lights;
    Surroundings Around;
    WorldCamera Camera;
    Vec4 Background{0, 0, 0, 1};  // without a sky
    float ShadowDistance = 150;   // from the camera
    bool IsSimple = false;        // spares a slow machine the outlines of figures, save bright ones, and the finer shadows
    /// A particle, a piece of a line, a sprite.
    struct Quad {
        std::array<EffectVertex, 4> Corners;  // round it
        const GlTexture* Image;               // or nothing
        float Distance;
    };
    std::vector<Quad> Quads;

    void AddQuad(const std::array<EffectVertex, 4>& corners);
};

/// Draws the world: shadows, then everything else in one pass. No figure costs more than three calls, and equal ones share
/// theirs.
class WorldRenderer {
public:
    WorldRenderer();
    ~WorldRenderer();

    /// Into the bound frame buffer, over its viewport. Leaves depth test, blending and culling off.
    void Draw(const WorldPicture& picture);
    /// More triangles, over what was drawn last.
    void DrawEffects(const WorldCamera& camera, const std::vector<EffectVertex>& triangles);
    /// Stretches a picture with one sample a pixel over the viewport, and smooths its edges.
    void DrawSmoothed(const GlTexture& picture);

    struct Count {
        int Calls = 0, Triangles = 0;
        double Milliseconds = 0;  // of our own, before the driver got to work
    };
    const Count& Last() const { return _count; }

private:
    // Each item has ROWS, and the shaders know these names. Some drivers take no more than 1024 rows at once.
    static constexpr int BONE_ROWS = Rig::BoneCount * 3, ROWS = BONE_ROWS + 5, PER_CALL = 1024 / ROWS;

    static std::string TextOfVertices(const char* main);

    /// Equal meshes side by side: first those that only throw shadows, then those in sight.
    struct Batch {
        const WorldMesh* Mesh;
        size_t Data;                            // where their rows begin
        int Shadows, Hidden, Seen;              // how many throw shadows; how many are out of sight; how many are in sight
        bool IsFigure, IsClear, ShinesThrough;  // IsClear: one can see through all of it; then it is alone
        const WorldItem* Scenery;               // which is alone too; or nothing
        float Distance;                         // of a clear one
        bool IsNear = false;                    // one of them is large on the screen
        bool HasOutline = false;
    };
    /// The same shader for things and for figures.
    struct ProgramPair {
        ProgramPair(const std::string& name, const std::string& vertex, const std::string& fragment);
        const GlProgram& For(const Batch& batch) const { return batch.IsFigure ? Figures : Things; }

        GlProgram Things, Figures;
    };
    struct ShadowMap {
        ShadowMap(int size, bool isSoft);
        ShadowMap(const ShadowMap&) = delete;
        ~ShadowMap();

        const int Size;  // pixels
        uint32_t Texture = 0, Target = 0;
    };
    /// What a kept shadow was drawn from. Holding the buffers keeps another mesh from passing for this one.
    struct Caster {
        std::shared_ptr<MeshBuffers> Buffers;
        Mat4 InSun;
        bool operator==(const Caster&) const = default;
    };
    struct View {
        Mat4 Camera, Sun;
        Vec2 Screen;  // pixels
    };
    void Arrange(const WorldPicture& picture, const View& view);
    void AddData(const WorldItem& item);
    void SetLight(const GlProgram& program, const WorldPicture& picture, const View& view) const;
    void SetSurfaces(const WorldPicture& picture, const View& view) const;
    void DrawShadows(const Mat4& sun, bool isSimple);
    void DrawSolid(const WorldPicture& picture, const View& view);
    void DrawHidden();
    void DrawSky(const WorldPicture& picture, const View& view);
    void DrawClear(const WorldPicture& picture, const View& view);
    void DrawHalos(const WorldPicture& picture, const View& view);
    void DrawFarToNear(const WorldPicture& picture, const View& view);
    void DrawClearItem(const Batch& batch);
    void SendEffects(const Mat4& camera, const std::vector<EffectVertex>& triangles);
    void DrawSent(size_t first, size_t count, const GlTexture* image);
    enum class Layer { Solid, Clear, Afar, Hull, Shadow };  // the last three are the solid one, of a figure with fewer vertices
    void HandOver();
    void DrawBatch(const GlProgram& program, const Batch& batch, Layer layer, int first, int count);

    ProgramPair _surface, _clear, _shadow;
    GlProgram _outline, _sky, _halo, _effect, _smooth;
    std::optional<ShadowMap> _shadows, _sceneryShadows;
    std::vector<Caster> _scenery;
    uint32_t _dataBuffer = 0, _effectBuffer = 0, _effectArray = 0;
    Mat4 _through{1};  // what is drawn now is seen by: the sun or the camera
    std::vector<Vec4> _data;
    std::vector<Batch> _batches;
    std::vector<std::pair<int, int>> _order;  // how an item is seen, and which it is
    int _atOnce = 0, _waiting = 0;            // triangles: handed to the driver's threads together; not handed over yet
    Count _count;
};
