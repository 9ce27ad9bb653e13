#include "engine/render/WorldModel.h"
#include "engine/render/MeshTrimming.h"
#include "engine/render/Numbers.h"
#include "engine/render/Occlusion.h"
#include <algorithm>
#include <charconv>
#include <cstring>
#include <random>
#include <set>

Vec4 LinearColor(const Color& color) {
    auto part = [](float value) { return std::pow(value, 2.2f); };
    return {part(color.r), part(color.g), part(color.b), color.a};
}

static Vec4 ReadColor(const Element& element, std::string_view text, const WorldStyle& style) {
    Color color;
    if (!style.FindColor(text, color))
        element.Fail("there is no colour \"" + std::string(text) + "\"");
    return LinearColor(color);
}

static constexpr std::string_view PLACE = "place";

static std::string PlaceText(const Mat4& matrix) {
    std::string text;
    char number[32];
    for (int column = 0; column < 4; column++)
        for (int row = 0; row < 3; row++) {
            text.append(number, std::to_chars(number, number + sizeof number, matrix[column][row]).ptr);
            text += ' ';
        }
    return text;
}

/// One number turns about the upright.
static Vec3 ReadTurn(const Element& element) {
    Numbers turn = ReadNumbers(element, "turn", 1, 3);
    return turn.Count == 1 ? Vec3(0, turn[0], 0) : turn.ToVec3();
}
/// One number is meant for all three.
static Vec3 ReadVector(const Element& element, std::string_view attribute, float otherwise) {
    Numbers n = ReadNumbers(element, attribute, 1, 3);
    return n.Count == 3 ? n.ToVec3() : n.Count == 2 ? Vec3(n[0], n[1], otherwise) : Vec3(n.Count ? n[0] : otherwise);
}

Mat4 ReadPlace(const Element& element) {
    if (const std::string* text = element.Find(PLACE)) {
        Mat4 matrix(1);
        const char *at = text->data(), *end = at + text->size();
        for (int i = 0; i < 12 && at < end; i++)
            at = std::from_chars(at, end, matrix[i / 3][i % 3]).ptr + 1;
        return matrix;
    }
    return glm::translate(Mat4(1), ReadVector(element, "at", 0)) * TurnMatrix(ReadTurn(element)) *
           glm::scale(Mat4(1), ReadVector(element, "scale", 1));
}

static const std::set<std::string_view> PLACING{"at",   "turn",   "scale", "bone", "mirror", "repeat",
                                                "step", "around", "span",  "vary", PLACE};
static const std::set<std::string_view> OF_OBJECT{"hidden", "layer", "id", "class", "tag", "when", "clip"};
void CheckAttributes(const Element& element, std::initializer_list<std::string_view> own) {
    for (auto& [name, value] : element.Attributes)
        if (std::find(own.begin(), own.end(), name) == own.end() && !PLACING.count(name) && !OF_OBJECT.count(name) &&
            std::islower(uint8_t(name[0])))
            element.Fail("<" + element.Tag + "> has no \"" + name + "\"");
}

Surroundings::Surroundings() {
    auto color = [](const char* text) {
        Color read;
        Color::Parse(text, read);
        return Vec3(LinearColor(read));
    };
    ToSun = -Vec3(TurnMatrix({40, 30, 0})[2]);
    SunColor = color("#FFD0A0") * 1.6f;
    SkyTop = color("#2A2350");
    SkyMiddle = color("#7A4A70");
    SkyLow = color("#E08A5A");
    Above = color("#6A6AA0");
    Below = color("#5A3A3A");
    Rim = color("#FFB080");
}

/// Whether it moves with what it lies in: nobody switches, moves or finds it by itself.
static bool IsMerged(const Element& element) {
    return (element.Tag == "Node" || element.Tag == "Shape") &&
           std::none_of(element.Attributes.begin(), element.Attributes.end(), [](auto& attribute) {
               auto& name = attribute.first;
               return name == "id" || name == "class" || name == "rig" || name == "when" || name == "clip" ||
                      !std::islower(uint8_t(name[0]));
           });
}

/// Leaves what makes the mesh.
static void DropUnmerged(Element& element) {
    std::erase_if(element.Children, [](const Element& child) { return !IsMerged(child); });
    for (Element& child : element.Children)
        DropUnmerged(child);
}

/// Walks through an element and puts its shapes into a model.
class WorldReader {
public:
    WorldReader(const WorldStyle& style, WorldModel& model, bool figure)
        : _style(style)
        , _model(model)
        , _isFigure(figure) {}

    struct Where {
        Mat4 Matrix{1};
        int Bone = 0;
        float Tint = 0;  // brighter or darker, of many that vary
    };

    void ReadChildren(Element& element, const Where& where) {
        for (Element& child : element.Children)
            Read(child, where);
    }
    void ReadShape(const Element& element, const Where& where) {
        CheckAttributes(element, {"form", "size", "soft", "bevel", "color", "glow", "shine"});
        const Form* form = _style.FindForm(element.Get("form"));
        if (!form)
            element.Fail("there is no form \"" + std::string(element.Get("form")) + "\"");
        Numbers size = ReadNumbers(element, "size", 1, 3);
        WorldModel::Part part;
        part.What = form;
        part.Size = {size[0], size.Count > 1 ? size[1] : size[0], size.Count > 2 ? size[2] : size[0]};
        part.Bevel = ReadNumber(element, "bevel", -1);
        part.Soft = ReadNumber(element, "soft", form->Soft);
        part.Glow = ReadNumber(element, "glow", 0);
        part.Shine = ReadNumber(element, "shine", 0);
        if (!size.Count)
            part.Size = Vec3(1);
        if (part.Size.x <= 0 || part.Size.y <= 0 || part.Size.z <= 0)
            element.Fail("a shape needs a size above 0");

        std::string_view colors = element.Get("color"), top = colors.substr(0, colors.find(' '));
        colors.remove_prefix(std::min(colors.find_first_not_of(' ', top.size()), colors.size()));
        part.Top = ReadColor(element, top, _style);
        if (!colors.empty())
            part.Low = ReadColor(element, colors, _style);
        else
            part.Low = part.Top * (part.Glow > 0 || part.Top.a < 0.99f ? Vec4(1) : Vec4(0.72f, 0.68f, 0.74f, 1));

        EachPlace(element, where, [&](const Where& at) {
            WorldModel::Part& made = _model._parts.emplace_back(part);
            float tint = std::max(0.7f, 1 + at.Tint * 1.6f);
            made.Top *= Vec4(tint, tint, tint, 1);
            made.Low *= Vec4(tint, tint, tint, 1);
            made.Place = at.Matrix;
            made.Bone = at.Bone;
            if (at.Bone == Rig::Cape)
                made.SecondBone = Rig::CapeEnd;
            else if (at.Bone == Rig::Skirt) {  // hangs from the hips
                made.Bone = Rig::Hips;
                made.SecondBone = Rig::Skirt;
            }
        });
    }
    std::vector<Element> Rest;  // what needs objects

    void Read(Element& element, const Where& where) {
        if (element.Get("hidden", "no") == "yes" && !element.Find("id"))
            return;
        if (element.Tag == "Shape" && IsMerged(element))
            ReadShape(element, where);
        else if (element.Tag == "Sun")
            ReadSun(element);
        else if (element.Tag == "Sky")
            ReadSky(element);
        else if (element.Tag == "Fog")
            ReadFog(element);
        else if (_isFigure && element.Tag == "Light")
            EachPlace(element, where, [&](const Where& at) {
                LightSource light = ReadLight(element, _style);
                light.At = Vec3(at.Matrix[3]);
                light.Bone = at.Bone;
                _model.Lights.push_back(light);
            });
        else if (_isFigure && element.Tag == "Locator" && element.Get("tag") == "grip")
            EachPlace(element, where, [&](const Where& at) { _model.Grip = Vec3(at.Matrix[3]); });
        else if (!IsMerged(element))
            EachPlace(element, where, [&](const Where& at) {
                Element& made = Rest.emplace_back(element);
                std::erase_if(made.Attributes, [](auto& attribute) { return PLACING.count(attribute.first); });
                made.Set(PLACE, PlaceText(at.Matrix));
                if (_isFigure)
                    made.Set("bone", std::string(Rig::BoneName(at.Bone)));
            });
        else {
            CheckAttributes(element, {});
            EachPlace(element, where, [&](const Where& at) {
                Where inside = at;
                inside.Tint = 0;
                ReadChildren(element, inside);
            });
        }
    }

    /// Where the element stands, once or many times.
    template <class Visit> void EachPlace(const Element& element, const Where& parent, Visit visit) {
        Numbers repeat = ReadNumbers(element, "repeat", 1, 2);
        int columns = repeat.Count ? ToInt(repeat[0]) : 1, rows = repeat.Count > 1 ? ToInt(repeat[1]) : 1;
        if (columns < 1 || rows < 1 || columns > 1000 || rows > 1000)
            element.Fail("repeat counts from 1 to 1000");
        Vec3 at = ReadVector(element, "at", 0), turn = ReadTurn(element), size = ReadVector(element, "scale", 1),
             step = ReadVector(element, "step", 0);
        bool inRing = element.Find("around"), mirrored = ReadYes(element, "mirror");
        float around = ReadNumber(element, "around", 0), span = ReadNumber(element, "span", 360),
              vary = ReadNumber(element, "vary", 0);
        int bones[2], sides = FindBones(element, bones);
        for (int bone = 0; bone < std::max(sides, 1); bone++)
            for (int mirror = 0; mirror < (mirrored ? 2 : 1); mirror++)
                for (int i = 0; i < columns; i++)
                    for (int k = 0; k < rows; k++) {
                        Where where = parent;
                        if (sides) {
                            where.Bone = bones[bone];
                            where.Matrix = glm::scale(Mat4(1), Vec3(bone ? -1 : 1, _style.Skeleton().LimbLength(bones[bone]), 1));
                        }
                        Mat4& matrix = where.Matrix;
                        if (mirror)
                            matrix = glm::scale(matrix, Vec3(-1, 1, 1));
                        if (inRing) {
                            float share = span == 360   ? float(i) / float(columns)
                                          : columns > 1 ? float(i) / float(columns - 1) - 0.5f
                                                        : 0;
                            matrix = glm::translate(matrix, at) * TurnMatrix({0, span * share, 0}) *
                                     glm::translate(Mat4(1), Vec3(0, 0, around));
                        } else {
                            float x = float(i) - float(columns - 1) / 2, z = float(k) - float(rows - 1) / 2;
                            matrix = glm::translate(matrix, at + (rows > 1 ? Vec3(x * step.x, 0, z * step.z) : step * x));
                        }
                        matrix *= TurnMatrix(turn);
                        Vec3 scale = size;
                        if (vary > 0) {
                            float r[9];
                            for (float& value : r)
                                value = Random() * vary;
                            matrix = glm::translate(matrix, Vec3(r[4], 0, r[3]) * 0.25f) *
                                     TurnMatrix(Vec3(r[2], r[1] * 4, r[0]) * 9.f);
                            scale *= Vec3(1 + r[7], 1 + r[6], 1 + r[5]);
                            where.Tint = r[8];
                        }
                        matrix = glm::scale(matrix, scale);
                        visit(where);
                    }
    }

    static LightSource ReadLight(const Element& element, const WorldStyle& style) {
        CheckAttributes(element, {"color", "power", "reach", "halo"});
        LightSource light;
        light.Color = Vec3(ReadColor(element, element.Get("color"), style)) * ReadNumber(element, "power", 1);
        light.Reach = ReadNumber(element, "reach", light.Reach);
        light.Halo = ReadNumber(element, "halo", 0);
        if (light.Reach <= 0)
            element.Fail("a light reaches further than 0");
        return light;
    }

private:
    /// None, one, or both sides of the body.
    int FindBones(const Element& element, int (&bones)[2]) const {
        std::string_view name = element.Get("bone");
        if (name.empty())
            return 0;
        if (!_isFigure)
            element.Fail("only a figure has bones");
        static constexpr std::tuple<std::string_view, Rig::Bone, Rig::Bone> BOTH[] = {
            {"arms", Rig::RightArm, Rig::LeftArm},    {"forearms", Rig::RightForearm, Rig::LeftForearm},
            {"hands", Rig::RightHand, Rig::LeftHand}, {"legs", Rig::RightLeg, Rig::LeftLeg},
            {"shins", Rig::RightShin, Rig::LeftShin}, {"feet", Rig::RightFoot, Rig::LeftFoot},
            {"brows", Rig::RightBrow, Rig::LeftBrow}};
        for (auto& [both, right, left] : BOTH)
            if (name == both) {
                bones[0] = right;
                bones[1] = left;
                return 2;
            }
        bones[0] = Rig::FindBone(name);
        if (bones[0] < 0)
            element.Fail("there is no bone \"" + std::string(name) + "\"");
        return 1;
    }

    /// -1 to 1, the same in every build.
    float Random() { return float(_random()) / 4294967296.f * 2 - 1; }

    Surroundings& Around() { return _model.Around ? *_model.Around : _model.Around.emplace(); }
    void ReadColorInto(const Element& element, std::string_view name, Vec3& color) {
        if (std::string_view text = element.Get(name); !text.empty())
            color = Vec3(ReadColor(element, text, _style));
    }
    void ReadSun(const Element& element) {
        CheckAttributes(element, {"color", "power", "reach", "follows"});
        Surroundings& around = Around();
        around.ShadowStep = ReadNumber(element, "follows", 0);
        if (element.Find("turn"))
            around.ToSun = -Vec3(TurnMatrix(ReadNumbers(element, "turn", 2, 2).ToVec3())[2]);
        around.ShadowMiddle = ReadVector(element, "at", 0);
        around.ShadowReach = std::max(ReadNumber(element, "reach", around.ShadowReach), 0.1f);
        around.SunColor /= 1.6f;
        ReadColorInto(element, "color", around.SunColor);
        around.SunColor *= ReadNumber(element, "power", 1.6f);
    }
    void ReadSky(const Element& element) {
        CheckAttributes(element, {"top", "middle", "low", "above", "below", "rim", "height", "stars", "glow"});
        Surroundings& around = Around();
        around.HasSky = true;
        ReadColorInto(element, "top", around.SkyTop);
        ReadColorInto(element, "middle", around.SkyMiddle);
        ReadColorInto(element, "low", around.SkyLow);
        ReadColorInto(element, "above", around.Above);
        ReadColorInto(element, "below", around.Below);
        ReadColorInto(element, "rim", around.Rim);
        around.SkyTurn = ReadNumber(element, "turn", 0);
        around.SkyHeight = std::max(ReadNumber(element, "height", 1), 0.01f);
        around.Stars = ReadNumber(element, "stars", 0);
        around.SkyGlow = ReadNumber(element, "glow", 1);
    }
    void ReadFog(const Element& element) {
        CheckAttributes(element, {"from", "to", "most", "mist"});
        Surroundings& around = Around();
        around.FogFrom = ReadNumber(element, "from", around.FogFrom);
        around.FogTo = ReadNumber(element, "to", around.FogTo);
        around.FogMost = ReadNumber(element, "most", 0.9f);
        around.Mist = ReadNumber(element, "mist", around.Mist);
    }

    const WorldStyle& _style;
    WorldModel& _model;
    bool _isFigure;
    std::mt19937 _random{7};
};

LightSource ReadLight(const Element& element) { return WorldReader::ReadLight(element, WorldStyle::Current()); }

std::shared_ptr<const WorldModel> WorldModel::Take(Element& element, const WorldStyle& style) {
    auto model = std::make_shared<WorldModel>();
    bool isFigure = element.Find("rig");
    Element look = element;  // its own place is the object's, and so is the bone that it hangs on
    std::erase_if(look.Attributes, [hangs = element.Find(PLACE)](auto& attribute) {
        auto& name = attribute.first;
        return (hangs && name == "bone") || name == "at" || name == "turn" || name == "scale" || name == PLACE ||
               name == "sample" || OF_OBJECT.count(name) || !std::islower(uint8_t(name[0]));
    });
    DropUnmerged(look);
    model->_key = HashOf(look, style.VersionFor(look));
    WorldReader reader(style, *model, isFigure);
    if (element.Tag == "Shape")
        reader.ReadShape(look, {});
    else {
        if (isFigure)
            CheckAttributes(element, {"rig", "build", "stance", "sample"});
        else
            CheckAttributes(element, {});
        reader.EachPlace(look, {}, [&](const WorldReader::Where& where) { reader.ReadChildren(element, where); });
    }
    if (isFigure) {
        if (element.Get("rig") != "humanoid")
            element.Fail("there is no rig \"" + std::string(element.Get("rig")) + "\"");
        model->Skeleton = &style.Skeleton();
        model->How = style.Skeleton().FindStance(element.Get("stance", "free"));
        if (!model->How)
            element.Fail("there is no stance \"" + std::string(element.Get("stance")) + "\"");
        Numbers build = ReadNumbers(element, "build", 1, 3);
        model->Proportions = {build.Count ? build[0] : 1, build.Count > 1 ? build[1] : 1, build.Count > 2 ? build[2] : 1};
        if (model->Proportions.Width <= 0 || model->Proportions.Height <= 0 || model->Proportions.Head <= 0)
            element.Fail("a build is width, height and head above 0");
        model->FindFeatures();
    }
    element.Children = std::move(reader.Rest);
    return model;
}

void WorldModel::FindFeatures() {
    for (size_t i = 0; i < Proportions.Features.size(); i++) {
        Vec4 sum(0);
        for (const Part& part : _parts)
            if (part.Bone == Rig::RightBrow + int(i))
                sum += Vec4(Vec3(part.Place * Vec4(0, part.Size.y / 2, 0, 1)), 1);
        Proportions.Features[i] = Vec3(sum) / std::max(sum.w, 1.f);
    }
}

/// Puts equal vertices together.
class MeshWelder {
public:
    explicit MeshWelder(WorldMesh& mesh)
        : _mesh(mesh) {}
    void Add(const WorldVertex& vertex, std::vector<uint32_t>& indices) {
        uint64_t hash = HashOf(std::string_view(reinterpret_cast<const char*>(&vertex), sizeof vertex), 0);
        auto [found, added] = _known.try_emplace(hash, uint32_t(_mesh.Vertices.size()));
        if (added || std::memcmp(&_mesh.Vertices[found->second], &vertex, sizeof vertex) != 0) {
            indices.push_back(uint32_t(_mesh.Vertices.size()));
            _mesh.Vertices.push_back(vertex);
        } else
            indices.push_back(found->second);
    }

private:
    WorldMesh& _mesh;
    std::unordered_map<uint64_t, uint32_t> _known;
};

static uint8_t ToByte(float value) { return uint8_t(std::lround(std::clamp(value, 0.f, 1.f) * 255)); }

std::shared_ptr<const WorldMesh> WorldModel::BuildMesh(bool occlusion) const {
    auto mesh = std::make_shared<WorldMesh>();
    std::vector<uint32_t> clear;
    MeshWelder welder(*mesh);
    for (const Part& part : _parts) {
        bool isClear = part.Top.a < 0.995f || part.Low.a < 0.995f;
        for (const Corner& corner :
             ShadeForm(BuildForm(*part.What, part.Size, part.Bevel, Skeleton ? 9 : 0.9f), part.Place, part.Soft)) {
            WorldVertex vertex{};
            vertex.Position = corner.Position;
            vertex.Normal = PackNormal(corner.Normal);
            vertex.Hull = PackNormal(corner.Hull);
            PackColor(glm::mix(part.Low, part.Top, corner.Height), vertex.Color);
            vertex.Occlusion = 255;
            vertex.Glow = ToByte(part.Glow / 2);
            vertex.Shine = ToByte(part.Shine);
            vertex.Bones[0] = uint8_t(part.Bone);
            if (part.SecondBone >= 0) {  // cloth bends more the lower it hangs
                vertex.Bones[1] = uint8_t(part.SecondBone);
                float y = corner.Position.y;
                vertex.Share = ToByte(part.SecondBone == Rig::Skirt ? std::pow(std::clamp(-y / 0.5f, 0.f, 1.f), 0.7f)
                                                                    : std::pow(std::clamp((0.34f - y) / 0.9f, 0.f, 1.f), 1.3f));
            }
            welder.Add(vertex, isClear ? clear : mesh->Indices);
        }
    }
    mesh->SolidIndices = uint32_t(mesh->Indices.size());
    mesh->Indices.insert(mesh->Indices.end(), clear.begin(), clear.end());

    Rig::BoneArray bones;
    if (Skeleton) {
        Skeleton->PlaceBones(How->Rest, Proportions, Grip, bones);
        bones[Rig::Arcs] = bones[Rig::Gape] = bones[Rig::Head];  // shaded as they are when they are seen
    }
    if (occlusion)
        BakeOcclusion(*mesh, Skeleton ? 0.55f : 1.6f, Skeleton ? &bones : nullptr);
    if (!Skeleton)
        SplitLongSides(*mesh, 1.3f);
    if (occlusion)
        DropBuriedTriangles(*mesh);
    if (!Skeleton)
        SortByPlace(*mesh);
    DropUnusedVertices(*mesh);
    mesh->Low = mesh->Vertices.empty() ? Vec3(0) : Vec3(std::numeric_limits<float>::max());
    mesh->High = -mesh->Low;
    for (const WorldVertex& vertex : mesh->Vertices) {
        Vec3 at = Skeleton ? Vec3(bones[vertex.Bones[0]] * Vec4(vertex.Position, 1)) : vertex.Position;
        mesh->Low = glm::min(mesh->Low, at);
        mesh->High = glm::max(mesh->High, at);
    }
    return mesh;
}

const std::shared_ptr<const WorldMesh>& WorldModel::Mesh() const {
    if (!_mesh)
        _mesh = MeshLibrary::Current().Find(_key);
    if (!_mesh) {
        _mesh = BuildMesh(false);
        MeshLibrary::Current().Add(_key, _mesh);
    }
    return _mesh;
}

static void BakeElement(Element& element, std::set<uint64_t>& done, std::string& data) {
    if (element.Tag == "Node" || element.Tag == "Shape") {
        auto model = WorldModel::Take(element);
        uint64_t key = model->MeshKey();
        if (auto mesh = done.insert(key).second ? model->BuildMesh(true) : nullptr; mesh && !mesh->IsEmpty()) {
            data.append(reinterpret_cast<const char*>(&key), sizeof key);
            mesh->Write(data);
        }
    }
    for (Element& child : element.Children)
        BakeElement(child, done, data);
}

std::string BakeWorld(std::string_view templateName) { return BakeWorld(Templates::Expand(templateName), {}); }

std::string BakeWorld(Element element, std::set<uint64_t> done) {
    std::string data;
    BakeElement(element, done, data);
    return data;
}
