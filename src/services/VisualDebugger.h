#pragma once
#include "engine/render/World.h"
#include "engine/scene/Component.h"
#include <span>

/// A shape that stays for a while.
struct VisualDebugData {
    virtual ~VisualDebugData() = default;
    virtual void Draw(World::Shapes& shapes) const = 0;

    float SecondsToExpire = 0, EndTime = 0;
    ::Color Color;
    Vec3 Position{0};
};

struct SphereGizmo : VisualDebugData {
    void Draw(World::Shapes& shapes) const override;
    float Radius = 0;
};

struct LineGizmo : VisualDebugData {
    void Draw(World::Shapes& shapes) const override;
    Vec3 Position2{0};
};

/// Shows where a battle's units look, go and strike, for whoever hunts a fault of movement. Only on the platform Editor, which
/// `fight --marks` pretends to be, are shapes kept and drawn.
class VisualDebugger : public Component {
    OBJECT(VisualDebugger, Component)
public:
    /// It goes with its scene, and the next one is empty.
    static VisualDebugger& Instance();

    static void AddSphere(Color color, Vec3 position, float radius, float seconds);
    static void AddLine(Color color, Vec3 from, Vec3 to, float seconds);
    /// From each point to the next.
    static void AddPath(Color color, std::span<const Vec3> points, float seconds);
    /// On the ground, from the middle of its near side ahead.
    static void AddRectangle(Color color, Vec3 origin, Vec3 ahead, float width, float length, float seconds);
    void Add(std::unique_ptr<VisualDebugData> data);
    void Clear() { _debugData.clear(); }

protected:
    void OnCreated() override;
    void OnFrame() override;

private:
    void Draw(World::Shapes& shapes);
    void ForgetEndedBefore(float time);

    static inline Ref<VisualDebugger> _visualDebugger;
    std::vector<std::unique_ptr<VisualDebugData>> _debugData;
    float _lastFrame = 0;
};
