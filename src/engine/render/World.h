#pragma once
#include "engine/base/Signal.h"
#include "engine/render/Camera.h"
#include "engine/render/Renderer.h"

// The 3D world as templates write it: Node, Shape, Light, Locator, Camera, Sun, Sky, Fog, Particles, Line, Sprite become objects
// with the components of this folder.

namespace World {

/// What that camera sees now.
WorldPicture Look(const Camera& camera, float aspect);
/// Draws the live camera's view over the viewport of the bound frame buffer, then what OnPostRender adds. Without a camera it
/// only clears.
void Draw();
/// What the window shows behind the canvas: that view, drawn in the device's resolution and stretched over its whole screen.
void DrawOnScreen();
/// In its place, for a frame in which nothing of the world is seen.
void SkipOnScreen();
/// The same for any camera, such as one whose picture a widget shows. Only the live one gets what OnPostRender adds.
void Draw(const Camera& camera, Vec4 background = {0, 0, 0, 1});
void Draw(const WorldPicture& picture);

/// Triangles that are drawn over the finished picture, in world space: shapes on the ground, paths. Called once a picture.
struct Shapes {
    std::vector<EffectVertex> Triangles;

    void Triangle(Vec3 a, Vec3 b, Vec3 c, const Color& color);
    void Quad(Vec3 a, Vec3 b, Vec3 c, Vec3 d, const Color& color);
};
extern Signal<Shapes&> OnPostRender;

/// How smooth edges are on the screen: 0 not at all; 1 by two samples a pixel, or a filter without a graphics card; 2 by four.
int QualityLevel();
void SetQualityLevel(int level);
/// How far from the camera shadows are seen, in metres; 0 for none.
void SetShadowDistance(float metres);
/// Turns the glow on the horizon, in degrees.
void SetSkyRotation(float degrees);

const WorldRenderer::Count& LastCount();

}  // namespace World
