#include "engine/render/World.h"
#include "engine/render/Figure.h"
#include "engine/render/Light.h"
#include "engine/render/Locator.h"
#include "engine/render/Numbers.h"
#include "engine/render/SceneMesh.h"
#include "engine/scene/Pattern.h"
#include <epoxy/gl.h>

namespace World {

Signal<Shapes&> OnPostRender;

void Shapes::Triangle(Vec3 a, Vec3 b, Vec3 c, const Color& color) {
    for (Vec3 corner : {a, b, c})
        Triangles.emplace_back(corner, Vec2(0), color);
}
void Shapes::Quad(Vec3 a, Vec3 b, Vec3 c, Vec3 d, const Color& color) {
    Triangle(a, b, c, color);
    Triangle(a, c, d, color);
}

static WorldRenderer& TheRenderer() {
    static WorldRenderer* renderer = new WorldRenderer;     // as long as the context
    return *renderer;
}

WorldPicture Look(const Camera& camera, float aspect) {
    WorldPicture picture;
    picture.Camera = camera.View(aspect);
    for (Renderer* renderer : Renderer::All())
        renderer->Draw(picture);
    for (const Light* light : Light::All())
        picture.Lights.push_back({light->Owner().Position(), light->_color, light->_reach, light->_halo});
    return picture;
}

void Draw(const Camera& camera, Vec4 background) {
    GLint viewport[4];
    glGetIntegerv(GL_VIEWPORT, viewport);
    WorldPicture picture = Look(camera, float(std::max(viewport[2], 1)) / float(std::max(viewport[3], 1)));
    picture.Background = background;
    TheRenderer().Draw(picture);
    Shapes shapes;
    OnPostRender.Invoke(shapes);
    TheRenderer().DrawEffects(picture.Camera, shapes.Triangles);
}

void Draw() {
    if (const Camera* camera = Camera::Live())
        return Draw(*camera);
    glClearColor(0, 0, 0, 1);
    glClear(GL_COLOR_BUFFER_BIT | GL_DEPTH_BUFFER_BIT);
}

const WorldRenderer::Count& LastCount() { return TheRenderer().Last(); }

// From here on: what becomes of a template's elements.

static bool MakeNode(Element& element, Object& object, const std::vector<Element*>&) {
    object.SetLocal(Transform::From(ReadPlace(element)));
    auto model = WorldModel::Take(element);
    if (model->How) {
        auto* figure = object.Add<Figure>();
        figure->SetModel(model);
        if (Templates::IsPreview()) {
            std::string_view sample = element.Get("sample"), motion = sample.substr(0, sample.find(' '));
            Numbers share;
            Numbers::Parse(sample.substr(motion.size()), share);
            figure->SetStill(motion, share[0]);
        }
    } else if (model->Around || !model->IsEmpty())
        object.Add<SceneMesh>()->SetModel(model);
    return true;
}

static bool MakeLight(Element& element, Object& object, const std::vector<Element*>&) {
    object.SetLocal(Transform::From(ReadPlace(element)));
    LightSource source = ReadLight(element);
    auto* light = object.Add<Light>();
    light->_color = source.Color;
    light->_reach = source.Reach;
    light->_halo = source.Halo;
    return false;
}

static bool MakeLocator(Element& element, Object& object, const std::vector<Element*>&) {
    object.SetLocal(Transform::From(ReadPlace(element)));
    CheckAttributes(element, {"tag"});
    object.Add<Locator>()->_tag = element.Get("tag");
    return false;
}

static bool MakeCamera(Element& element, Object& object, const std::vector<Element*>&) {
    CheckAttributes(element, {"look", "view", "exposure", "priority"});
    Mat4 place = ReadPlace(element);
    if (element.Find("look")) {
        Vec3 eye(place[3]), at = ReadNumbers(element, "look", 3, 3).ToVec3();
        place = glm::inverse(glm::lookAtLH(eye, at, Vec3(0, 1, 0)));
    }
    object.SetLocal(Transform::From(place));
    auto* camera = object.Add<Camera>();
    camera->_fieldOfView = ReadNumber(element, "view", camera->_fieldOfView);
    camera->_exposure = ReadNumber(element, "exposure", camera->_exposure);
    camera->_priority = ToInt(ReadNumber(element, "priority", 0));
    return false;
}

static const bool Registered = [] {
    Templates::AddElement("Node", MakeNode);
    Templates::AddElement("Shape", MakeNode);
    Templates::AddElement("Light", MakeLight);
    Templates::AddElement("Locator", MakeLocator);
    Templates::AddElement("Camera", MakeCamera);
    return true;
}();

}
