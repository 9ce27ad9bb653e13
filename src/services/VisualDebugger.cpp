/*
 * Collects shapes that last for a time and draws them after the world is rendered. The static
 * functions return at once off the Editor platform; there they build shapes and hand them to the
 * one instance, which sets their end times. Draw paints what is kept and then drops what has
 * ended, and OnFrame drops old shapes as well.
 */
#include "services/VisualDebugger.h"
#include "engine/device/Device.h"
#include "engine/scene/Object.h"

FIELDS(VisualDebugger)

void SphereGizmo::Draw(World::Shapes& shapes) const {
    // In steps of 30 degrees there are 6 bands of pitch with 12 quads each, so 72 for a sphere. At
    // pitch -90 and 90 one side of a quad shrinks to a point.
    constexpr float STEP = 30;
    auto at = [&](float pitch, float yaw) { return Position + Turned({pitch, yaw, 0}) * Vec3(0, 0, Radius); };
    for (float pitch = -90; pitch < 90; pitch += STEP)
        for (float yaw = 0; yaw < 360; yaw += STEP)
            shapes.Quad(at(pitch, yaw), at(pitch, yaw + STEP), at(pitch + STEP, yaw + STEP), at(pitch + STEP, yaw), Color);
}

/// Two ribbons that cross, so that it is seen from every side.
void LineGizmo::Draw(World::Shapes& shapes) const {
    constexpr float HALF_WIDTH = 0.02f;
    for (Vec3 axis : {Vec3(0, 1, 0), Vec3(1, 0, 0)}) {
        // Goes to both sides of the line, so a ribbon is 0.04 wide.
        const Vec3 aside = Normalized(glm::cross(Position2 - Position, axis)) * HALF_WIDTH;
        shapes.Quad(Position - aside, Position + aside, Position2 + aside, Position2 - aside, Color);
    }
}

VisualDebugger& VisualDebugger::Instance() {
    if (!_visualDebugger)
        _visualDebugger = Object::Create("Visual Debugger")->Add<VisualDebugger>();
    return *_visualDebugger;
}

void VisualDebugger::OnCreated() { World::OnPostRender.AddListener(this, &VisualDebugger::Draw); }

static bool IsShown() { return Device::Platform() == Device::PlatformKind::Editor; }

template <class Shape> static std::unique_ptr<Shape> NewShape(Color color, Vec3 position, float seconds) {
    auto shape = std::make_unique<Shape>();
    shape->Color = color;
    shape->Position = position;
    shape->SecondsToExpire = seconds;
    return shape;
}

void VisualDebugger::AddSphere(Color color, Vec3 position, float radius, float seconds) {
    if (!IsShown())
        return;
    auto sphere = NewShape<SphereGizmo>(color, position, seconds);
    sphere->Radius = radius;
    Instance().Add(std::move(sphere));
}

void VisualDebugger::AddLine(Color color, Vec3 from, Vec3 to, float seconds) {
    if (!IsShown())
        return;
    auto line = NewShape<LineGizmo>(color, from, seconds);
    line->Position2 = to;
    Instance().Add(std::move(line));
}

void VisualDebugger::AddPath(Color color, std::span<const Vec3> points, float seconds) {
    if (!IsShown())
        return;
    // Starts at the second point, so a path of none or one draws nothing.
    for (size_t i = 1; i < points.size(); i++)
        AddLine(color, points[i - 1], points[i], seconds);
}

void VisualDebugger::AddRectangle(Color color, Vec3 origin, Vec3 ahead, float width, float length, float seconds) {
    if (!IsShown())
        return;
    // A quarter turn of ahead on the ground: (0, 0, 1) gives (1, 0, 0). With width 2, length 3 and
    // the origin at zero, the corners lie at x -1 and 1, z 0 and 3. The measures hold only for an
    // ahead of length one.
    const Vec3 aside = Vec3(ahead.z, 0, -ahead.x) * (width / 2), end = origin + ahead * length;
    // The first corner comes again at the end, so that the path closes with its fourth side.
    AddPath(color, std::array{origin + aside, origin - aside, end - aside, end + aside, origin + aside}, seconds);
}

void VisualDebugger::Add(std::unique_ptr<VisualDebugData> data) {
    // The time runs from the adding, not from the making of the shape.
    data->EndTime = Time::Now() + data->SecondsToExpire;
    _debugData.push_back(std::move(data));
}

void VisualDebugger::Draw(World::Shapes& shapes) {
    for (const auto& data : _debugData)
        data->Draw(shapes);
    ForgetEndedBefore(Time::Now());
}

/// Where nothing draws them, they would pile up.
void VisualDebugger::OnFrame() { ForgetEndedBefore(std::exchange(_lastFrame, Time::Now())); }

// OnFrame passes the time of the frame before, so that Draw can still show a shape once more. With
// frames at 1.0 and 1.1 and an end at 1.05, OnFrame compares with 1.0 and keeps it; Draw paints it
// and then drops it.
void VisualDebugger::ForgetEndedBefore(float time) {
    // Strictly earlier, so a shape of zero seconds outlasts a check made at the very time it was
    // added.
    std::erase_if(_debugData, [time](const auto& data) { return data->EndTime < time; });
}
