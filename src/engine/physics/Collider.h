#pragma once
#include "engine/base/Signal.h"
#include "engine/scene/Bounds.h"
#include "engine/scene/Component.h"

/// A simple shape for rays and distances. It moves with its object; nothing here falls or bounces.
class Collider : public Component {
    OBJECT(Collider, Component)
public:
    Vec3 _center{0};
    bool _isTrigger = false;

    /// Of a trigger: a collider that is none has begun to touch it, or one of the two was switched on while they touch.
    Signal<Ref<Collider>> OnTriggerEnter;
    /// Lets all triggers look who has come since they last did. For whoever moves things, after each of its steps.
    static void FindEntering();

    /// Where the ray first meets it, in metres along `way`, which is 1 long; below 0 when it doesn't.
    virtual float RayHit(Vec3 from, Vec3 way) const = 0;
    /// The point itself when it lies inside.
    virtual Vec3 ClosestPoint(Vec3 point) const = 0;
    virtual Bounds WorldBounds() const = 0;
    virtual bool Touches(const Collider& other) const = 0;

    static const std::vector<Collider*>& All();

protected:
    void OnEnabled() override;
    void OnDisabled() override;

private:
    void FindWhoEnters();

    std::vector<Collider*> _inside;
};

class SphereCollider : public Collider {
    OBJECT(SphereCollider, Collider)
public:
    float _radius = 0.5f;

    float RayHit(Vec3 from, Vec3 way) const override;
    Vec3 ClosestPoint(Vec3 point) const override;
    Bounds WorldBounds() const override;
    bool Touches(const Collider& other) const override;
};

/// Upright in its object.
class CapsuleCollider : public Collider {
    OBJECT(CapsuleCollider, Collider)
public:
    float _radius = 0.5f, _height = 2;

    float RayHit(Vec3 from, Vec3 way) const override;
    Vec3 ClosestPoint(Vec3 point) const override;
    Bounds WorldBounds() const override;
    bool Touches(const Collider& other) const override;

private:
    struct Shape {
        Vec3 Low, High;  // middles of its round ends
        float Radius;
    };
    Shape InWorld() const;
};

class BoxCollider : public Collider {
    OBJECT(BoxCollider, Collider)
public:
    Vec3 _size{1};

    float RayHit(Vec3 from, Vec3 way) const override;
    Vec3 ClosestPoint(Vec3 point) const override;
    Bounds WorldBounds() const override;
    bool Touches(const Collider& other) const override;
};

namespace Physics {

constexpr uint32_t ALL_LAYERS = ~0u;

struct RayHit {
    Collider* Hit = nullptr;
    Vec3 Point{0};
    float Distance = 0;
    explicit operator bool() const { return Hit != nullptr; }
};
/// The first collider on the way, of objects on these layers. It passes triggers, and leaves unnoticed what it starts in.
RayHit Raycast(Vec3 from, Vec3 way, float distance, uint32_t layers = ALL_LAYERS);
/// All of them, nearest first.
std::vector<RayHit> RaycastAll(Vec3 from, Vec3 way, float distance, uint32_t layers = ALL_LAYERS);
/// The first collider that a moving shape touches, and where on it. What it overlaps from the start counts, at distance 0: of
/// several, the nearest to its middle. Both pass triggers.
RayHit SphereCast(Vec3 from, float radius, Vec3 way, float distance, uint32_t layers = ALL_LAYERS);
/// The box lies along the world's axes.
RayHit BoxCast(Vec3 from, Vec3 halfExtents, Vec3 way, float distance, uint32_t layers = ALL_LAYERS);

}  // namespace Physics
