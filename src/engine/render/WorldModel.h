#pragma once
#include "engine/render/WorldMesh.h"
#include "engine/render/WorldStyle.h"
#include <optional>
#include <set>
#include <span>

struct LightSource {
    Vec3 At{};
    Vec3 Color{1};  // linear, with its power
    float Reach = 4, Halo = 0;
    int Bone = 0;  // of a figure
};

/// Sun, sky and fog of a scene. Colours are linear.
struct Surroundings {
    Vec3 ToSun{0, 1, 0}, SunColor{1}, ShadowMiddle{0};
    float ShadowReach = 9;  // metres round the middle in which things throw shadows
    float ShadowStep = 0;   // with one, the middle goes along with where the camera looks, in steps of so many metres
    Vec3 SkyTop{}, SkyMiddle{}, SkyLow{}, Above{}, Below{}, Rim{};
    float SkyTurn = 0, SkyHeight = 1, SkyGlow = 1, Stars = 0;
    float FogFrom = 30, FogTo = 160, FogMost = 0, Mist = 0;
    bool HasSky = false;

    Surroundings();
};

/// What an element and all that moves with it look like. Copies of the object share it.
class WorldModel {
public:
    /// Takes out of the element whatever needs no object of its own. What is left below it has its place in the attribute
    /// "place", and that of a figure its one "bone". With a `rig`, the element is a figure. Throws a TemplateError for what
    /// nobody knows.
    static std::shared_ptr<const WorldModel> Take(Element& element, const WorldStyle& style = WorldStyle::Current());

    /// Built at the first use, unless the content was baked.
    const std::shared_ptr<const WorldMesh>& Mesh() const;
    /// The same with the shade that corners hold. Takes a second for a scene.
    std::shared_ptr<const WorldMesh> BuildMesh(bool occlusion) const;
    uint64_t MeshKey() const { return _key; }
    bool IsEmpty() const { return _parts.empty(); }

    // Of a figure.
    const Rig* Skeleton = nullptr;
    const Stance* How = nullptr;
    Build Proportions;
    Vec3 Grip{0};  // where the second hand holds the weapon
    std::vector<LightSource> Lights;

    std::optional<Surroundings> Around;

private:
    friend class WorldReader;
    void FindFeatures();
    struct Part {
        const Form* What = nullptr;
        Vec3 Size{1};
        float Bevel = -1, Soft = 0, Glow = 0, Shine = 0;
        Mat4 Place{1};
        Vec4 Top{1}, Low{1};
        int Bone = 0, SecondBone = -1;
    };
    std::vector<Part> _parts;
    uint64_t _key = 0;
    mutable std::shared_ptr<const WorldMesh> _mesh;
};

LightSource ReadLight(const Element& element);
/// Fails for an attribute that is neither the engine's for any place nor among these.
void CheckAttributes(const Element& element, std::initializer_list<std::string_view> own);
/// Linear, as light adds up.
Vec4 LinearColor(const Color& color);
/// The element's place among its parent's: "place", or "at", "turn" and "scale".
Mat4 ReadPlace(const Element& element);

/// The meshes of a template and of the figures in it, with occlusion, for MeshLibrary::AddBaked.
std::string BakeWorld(std::string_view templateName);
/// But for those whose keys are `done`.
std::string BakeWorld(Element element, std::set<uint64_t> done);
