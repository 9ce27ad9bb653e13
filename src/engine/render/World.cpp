#include "engine/render/World.h"
#include "engine/animation/Condition.h"
#include "engine/content/Content.h"
#include "engine/device/Device.h"
#include "engine/render/FigureAnimator.h"
#include "engine/render/Light.h"
#include "engine/render/Line.h"
#include "engine/render/Locator.h"
#include "engine/render/Numbers.h"
#include "engine/render/Particles.h"
#include "engine/render/SceneMesh.h"
#include "engine/render/Sprite.h"
#include "engine/render/WorldClipPlayer.h"
#include "engine/scene/Pattern.h"
#include <epoxy/gl.h>

namespace World {

Signal<Shapes&> OnPostRender;
static float ShadowDistance = 150, SkyRotation = 0;
static int Quality = 2;
int QualityLevel() { return Quality; }
void SetQualityLevel(int level) { Quality = std::clamp(level, 0, 2); }
void SetShadowDistance(float metres) { ShadowDistance = metres; }
void SetSkyRotation(float degrees) { SkyRotation = degrees; }

void Shapes::Triangle(Vec3 a, Vec3 b, Vec3 c, const Color& color) {
    for (Vec3 corner : {a, b, c})
        Triangles.emplace_back(corner, Vec2(0), color);
}
void Shapes::Quad(Vec3 a, Vec3 b, Vec3 c, Vec3 d, const Color& color) {
    Triangle(a, b, c, color);
    Triangle(a, c, d, color);
}

static WorldRenderer& TheRenderer() {
    static WorldRenderer* renderer = new WorldRenderer;  // as long as the context
    return *renderer;
}

/// In steps, since each has the scenery's shadows drawn anew; a camera that sways between two places takes none.
static void MoveShadows(Surroundings& around, const Object& camera) {
    static Vec3 reached{0};
    const Vec3 from = camera.Position(), way = camera.Forward();
    if (around.ShadowStep <= 0 || way.y >= 0)
        return;
    const Vec3 seen = from - way * (from.y / way.y);
    if (glm::distance(seen, reached) > around.ShadowStep * 0.9f)
        reached = glm::round(seen / around.ShadowStep) * around.ShadowStep;
    around.ShadowMiddle += reached;
}

WorldPicture Look(const Camera& camera, float aspect) {
    WorldPicture picture;
    picture.Camera = camera.View(aspect);
    for (Renderer* renderer : Renderer::All())
        renderer->Draw(picture);
    for (const Light* light : Light::All())
        picture.Lights.push_back({light->Owner().Position(), light->_color * light->Strength, light->_reach, light->_halo});
    MoveShadows(picture.Around, camera.Owner());
    picture.Around.SkyTurn += SkyRotation;
    picture.ShadowDistance = ShadowDistance;
    picture.IsSimple = Quality == 0;
    return picture;
}

void Draw(const WorldPicture& picture) { TheRenderer().Draw(picture); }

void Draw(const Camera& camera, Vec4 background) {
    GLint viewport[4];
    glGetIntegerv(GL_VIEWPORT, viewport);
    WorldPicture picture = Look(camera, float(std::max(viewport[2], 1)) / float(std::max(viewport[3], 1)));
    picture.Background = background;
    Draw(picture);
    if (&camera != Camera::Live())
        return;
    Shapes shapes;
    OnPostRender.Invoke(shapes);
    TheRenderer().DrawEffects(picture.Camera, shapes.Triangles);
}

void Draw() {
    if (const Camera* camera = Camera::Live())
        Draw(*camera);
    else
        Gl::Clear({0, 0, 0, 1});
}

/// More samples cost a graphics card next to nothing, and the processor as much as all the rest.
static int Samples() { return Quality == 1 && Gl::IsSoftware() ? 1 : 1 << Quality; }

static const GlTarget& ScreenTarget() {
    static auto& target = *new std::unique_ptr<GlTarget>;  // as long as the context
    int width = Device::ResolutionWidth(), height = Device::ResolutionHeight();
    if (!target || target->Width() != width || target->Height() != height || target->Samples() != Samples())
        target = std::make_unique<GlTarget>(width, height, Samples());
    return *target;
}

void SkipOnScreen() { glViewport(0, 0, Device::Screen().Width, Device::Screen().Height); }

void DrawOnScreen() {
    SkipOnScreen();
    if (!Camera::Live())
        return Draw();
    GLint window = 0;
    glGetIntegerv(GL_FRAMEBUFFER_BINDING, &window);
    auto returnToWindow = [window] {
        glBindFramebuffer(GL_FRAMEBUFFER, GLuint(window));
        SkipOnScreen();
    };
    try {
        ScreenTarget().Bind();
        Draw(*Camera::Live());
    } catch (const std::exception&) {  // or nothing would reach the window ever again
        returnToWindow();
        throw;
    }
    const GlTarget& target = ScreenTarget();
    if (Quality == 0 || target.Samples() > 1)
        return target.StretchOver(uint32_t(window), Device::Screen().Width, Device::Screen().Height);
    returnToWindow();
    TheRenderer().DrawSmoothed(target.Texture());
}

const WorldRenderer::Count& LastCount() { return TheRenderer().Last(); }

// From here on: what becomes of a template's elements.

/// On a figure it hangs on a bone and moves with him.
static void PlaceObject(const Element& element, Object& object) {
    Mat4 place = ReadPlace(element);
    object.SetLocal(Transform::From(place));
    int bone = Rig::FindBone(element.Get("bone"));
    auto* figure = object.Parent() ? object.Parent()->Get<Figure>() : nullptr;
    if (figure && bone > Rig::Root)
        figure->Carry(object, bone, place);
    if (element.Find("when"))
        object.Add<Animated>()->_when = Condition::Read(element);
    if (const std::string* clip = element.Find("clip")) {
        WorldStyle::Current().ClipOf(*clip, element);
        object.Add<WorldClipPlayer>()->_clip = *clip;
    }
}

static bool MakeNode(Element& element, Object& object, const std::vector<Element*>&) {
    PlaceObject(element, object);
    auto model = WorldModel::Take(element);
    if (model->How) {
        auto* figure = object.Add<Figure>();
        figure->SetModel(model);
        object.Add<FigureAnimator>();
        if (std::string_view sample = element.Get("sample"); !sample.empty() && Templates::IsPreview()) {
            std::string_view motion = sample.substr(0, sample.find(' '));
            Numbers share;
            Numbers::Parse(sample.substr(motion.size()), share);
            figure->SetStill(motion, share[0]);
        }
    } else if (model->Around || !model->IsEmpty())
        object.Add<SceneMesh>()->SetModel(model);
    return true;
}

static bool MakeLight(Element& element, Object& object, const std::vector<Element*>&) {
    PlaceObject(element, object);
    LightSource source = ReadLight(element);
    auto* light = object.Add<Light>();
    light->_color = source.Color;
    light->_reach = source.Reach;
    light->_halo = source.Halo;
    return false;
}

static bool MakeLocator(Element& element, Object& object, const std::vector<Element*>&) {
    CheckAttributes(element, {"tag"});
    PlaceObject(element, object);
    if (!element.Find("class"))  // else that is the locator
        object.Add<Locator>();
    element.Set("_tag", std::string(element.Get("tag")));
    return false;
}

static bool MakeCamera(Element& element, Object& object, const std::vector<Element*>&) {
    CheckAttributes(element, {"look", "view", "exposure", "priority"});
    PlaceObject(element, object);
    if (element.Find("look")) {
        Vec3 at = ReadNumbers(element, "look", 3, 3).ToVec3();
        object.SetLocal(Transform::From(glm::inverse(glm::lookAtLH(object.LocalPosition(), at, Vec3(0, 1, 0)))));
    }
    auto* camera = object.Add<Camera>();
    camera->_fieldOfView = ReadNumber(element, "view", camera->_fieldOfView);
    camera->_exposure = ReadNumber(element, "exposure", camera->_exposure);
    camera->_priority = ToInt(ReadNumber(element, "priority", 0));
    return false;
}

/// Colours apart by blanks, evenly spread.
static Gradient ReadGradient(const Element& element) {
    Gradient gradient;
    std::vector<std::string_view> words = Words(element.Get("color"));
    for (size_t i = 0; i < words.size(); i++) {
        float time = words.size() > 1 ? float(i) / float(words.size() - 1) : 0;
        Color color;
        if (!WorldStyle::Current().FindColor(words[i], color))
            element.Fail("there is no colour \"" + std::string(words[i]) + "\"");
        gradient.Keys.push_back({time, color});
    }
    return gradient;
}

static bool MakeParticles(Element& element, Object& object, const std::vector<Element*>&) {
    CheckAttributes(element, {"rate", "life", "duration", "speed", "spread", "radius", "gravity", "pull", "size", "color", "glow",
                              "burst", "delay", "drag", "stretch", "form", "spin"});
    PlaceObject(element, object);
    auto* particles = object.Add<Particles>();
    auto read = [&](std::string_view name, float& value) { value = ReadNumber(element, name, value); };
    particles->_burst = ToInt(ReadNumber(element, "burst", 0));
    if (element.Find("burst"))
        particles->_rate = 0;
    read("rate", particles->_rate);
    read("delay", particles->_delay);
    read("life", particles->_life);
    read("duration", particles->_duration);
    read("speed", particles->_speed);
    read("spread", particles->_spread);
    read("radius", particles->_radius);
    read("gravity", particles->_gravity);
    read("drag", particles->_drag);
    read("stretch", particles->_stretch);
    read("spin", particles->_spin);
    read("pull", particles->_pull);
    read("glow", particles->_glow);
    if (Numbers size = ReadNumbers(element, "size", 1, 2); size.Count)
        particles->_size = {size[0], size[size.Count - 1]};
    particles->_colors = ReadGradient(element);
    if (std::string_view name = element.Get("form"); !name.empty()) {
        const Form* form = WorldStyle::Current().FindForm(name);
        if (!form)
            element.Fail("there is no form \"" + std::string(name) + "\"");
        particles->SetForm(*form);
    }
    return true;
}

template <class LineKind> static bool MakeLine(Element& element, Object& object, const std::vector<Element*>&) {
    CheckAttributes(element, {"time", "width", "color", "glow", "lift"});
    PlaceObject(element, object);
    auto* line = object.Add<LineKind>();
    line->_width = ReadNumber(element, "width", line->_width);
    line->_glow = ReadNumber(element, "glow", line->_glow);
    line->_lift = ReadNumber(element, "lift", line->_lift);
    line->_colors = ReadGradient(element);
    if constexpr (std::is_same_v<LineKind, Trail>)
        line->_time = ReadNumber(element, "time", line->_time);
    return true;
}

static bool MakeSprite(Element& element, Object& object, const std::vector<Element*>&) {
    CheckAttributes(element, {"faces"});
    PlaceObject(element, object);
    object.Add<Sprite>()->_facesCamera = element.Get("faces") == "camera";
    return true;
}

static const bool Registered = [] {
    Content::AddLoader<MaterialProperties>(".material", MaterialProperties::Parse);
    Templates::AddElement("Node", MakeNode);
    Templates::AddElement("Shape", MakeNode);
    Templates::AddElement("Light", MakeLight);
    Templates::AddElement("Locator", MakeLocator);
    Templates::AddElement("Camera", MakeCamera);
    Templates::AddElement("Particles", MakeParticles);
    Templates::AddElement("Line", MakeLine<Line>);
    Templates::AddElement("Trail", MakeLine<Trail>);
    Templates::AddElement("Sprite", MakeSprite);
    return true;
}();

}  // namespace World
