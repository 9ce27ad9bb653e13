#include "engine/physics/Collider.h"
#include "engine/scene/Object.h"

FIELDS(SphereCollider, _radius)
FIELDS(CapsuleCollider, _radius, _height)
FIELDS(BoxCollider, _size)
FIELDS(Collider, _center, _isTrigger)

static std::vector<Collider*> Colliders;
const std::vector<Collider*>& Collider::All() { return Colliders; }
void Collider::OnEnabled() { Colliders.push_back(this); }

void Collider::OnDisabled() {
    std::erase(Colliders, this);
    _inside.clear();
    for (Collider* other : Colliders)
        std::erase(other->_inside, this);
}

void Collider::FindEntering() {
    std::vector<Ref<Collider>> triggers;
    std::ranges::copy_if(Colliders, std::back_inserter(triggers), &Collider::_isTrigger);
    for (const Ref<Collider>& trigger : triggers)
        if (trigger && trigger->ActiveAndEnabled())
            trigger->FindWhoEnters();
}

void Collider::FindWhoEnters() {
    const Bounds bounds = WorldBounds();
    const std::vector<Collider*> before = std::exchange(_inside, {});
    std::vector<Ref<Collider>> entered;
    for (Collider* other : Colliders)
        if (!other->_isTrigger && bounds.Touches(other->WorldBounds()) && Touches(*other)) {
            _inside.push_back(other);
            if (!std::ranges::count(before, other))
                entered.emplace_back(other);
        }
    for (const Ref<Collider>& other : entered)
        if (ActiveAndEnabled() && other && other->ActiveAndEnabled())  // a listener may switch either off
            OnTriggerEnter.Invoke(other);
}

static float DistanceTo(const Collider& collider, Vec3 point) { return glm::distance(collider.ClosestPoint(point), point); }

/// Round shapes stay round: the largest scale counts.
static float ScaleOf(const Object& object) {
    const Mat4& world = object.World();
    return std::max({glm::length(Vec3(world[0])), glm::length(Vec3(world[1])), glm::length(Vec3(world[2]))});
}

static float SphereHit(Vec3 from, Vec3 way, Vec3 middle, float radius) {
    Vec3 to = from - middle;
    float b = glm::dot(to, way), c = glm::dot(to, to) - radius * radius, root = b * b - c;
    if (c <= 0)
        return 0;
    return root < 0 || b > 0 ? -1 : -b - std::sqrt(root);
}

float SphereCollider::RayHit(Vec3 from, Vec3 way) const {
    return SphereHit(from, way, Owner().ToWorld(_center), _radius * ScaleOf(Owner()));
}

Vec3 SphereCollider::ClosestPoint(Vec3 point) const {
    Vec3 middle = Owner().ToWorld(_center), way = point - middle;
    float radius = _radius * ScaleOf(Owner());
    return glm::length(way) <= radius ? point : middle + Normalized(way) * radius;
}

Bounds SphereCollider::WorldBounds() const {
    Vec3 middle = Owner().ToWorld(_center), radius(_radius * ScaleOf(Owner()));
    return {middle - radius, middle + radius};
}

bool SphereCollider::Touches(const Collider& other) const {
    return DistanceTo(other, Owner().ToWorld(_center)) <= _radius * ScaleOf(Owner());
}

CapsuleCollider::Shape CapsuleCollider::InWorld() const {
    float straight = std::max(0.f, _height / 2 - _radius);
    return {Owner().ToWorld(_center - Vec3(0, straight, 0)), Owner().ToWorld(_center + Vec3(0, straight, 0)),
            _radius * ScaleOf(Owner())};
}

float CapsuleCollider::RayHit(Vec3 from, Vec3 way) const {
    auto [low, high, radius] = InWorld();
    if (ClosestPoint(from) == from)
        return 0;
    float best = -1;
    auto take = [&](float hit) {
        if (hit >= 0 && (best < 0 || hit < best))
            best = hit;
    };
    take(SphereHit(from, way, low, radius));
    take(SphereHit(from, way, high, radius));
    Vec3 axis = high - low;
    float length = glm::length(axis);
    if (length > 1e-5f) {  // the wall between the round ends
        axis /= length;
        Vec3 flatWay = way - axis * glm::dot(way, axis), to = from - low, flatTo = to - axis * glm::dot(to, axis);
        float a = glm::dot(flatWay, flatWay), b = glm::dot(flatTo, flatWay), c = glm::dot(flatTo, flatTo) - radius * radius,
              root = b * b - a * c;
        if (a > 1e-9f && root >= 0) {
            float hit = (-b - std::sqrt(root)) / a, along = glm::dot(to + way * hit, axis);
            if (along >= 0 && along <= length)
                take(hit);
        }
    }
    return best;
}

Vec3 CapsuleCollider::ClosestPoint(Vec3 point) const {
    auto [low, high, radius] = InWorld();
    Vec3 axis = high - low;
    float length = glm::dot(axis, axis), share = length > 0 ? std::clamp(glm::dot(point - low, axis) / length, 0.f, 1.f) : 0;
    Vec3 middle = low + axis * share, way = point - middle;
    return glm::length(way) <= radius ? point : middle + Normalized(way) * radius;
}

Bounds CapsuleCollider::WorldBounds() const {
    auto [low, high, radius] = InWorld();
    return {glm::min(low, high) - radius, glm::max(low, high) + radius};
}

/// No shape has a dent, so along the axis the distance has one lowest point.
bool CapsuleCollider::Touches(const Collider& other) const {
    auto [low, high, radius] = InWorld();
    for (int i = 0; i < 20; i++) {
        Vec3 lower = glm::mix(low, high, 1 / 3.f), higher = glm::mix(low, high, 2 / 3.f);
        if (DistanceTo(other, lower) < DistanceTo(other, higher))
            high = higher;
        else
            low = lower;
    }
    return DistanceTo(other, low) <= radius;
}

float BoxCollider::RayHit(Vec3 from, Vec3 way) const {
    Mat4 toLocal = glm::inverse(Owner().World());
    Vec3 start = Vec3(toLocal * Vec4(from, 1)) - _center, step = Vec3(toLocal * Vec4(way, 0)), half = _size / 2.f;
    float enter = 0, leave = std::numeric_limits<float>::max();
    for (int i = 0; i < 3; i++) {
        if (std::abs(step[i]) < 1e-9f) {
            if (std::abs(start[i]) > half[i])
                return -1;
            continue;
        }
        float a = (-half[i] - start[i]) / step[i], b = (half[i] - start[i]) / step[i];
        enter = std::max(enter, std::min(a, b));
        leave = std::min(leave, std::max(a, b));
    }
    return enter <= leave ? enter : -1;
}

Vec3 BoxCollider::ClosestPoint(Vec3 point) const {
    Vec3 local = Owner().ToLocal(point), half = _size / 2.f, inside = glm::clamp(local, _center - half, _center + half);
    return inside == local ? point : Owner().ToWorld(inside);
}

Bounds BoxCollider::WorldBounds() const { return Bounds::Of(_center - _size / 2.f, _center + _size / 2.f, Owner().World()); }

/// Two boxes are apart when they are so across a face of one, or across an edge of each.
bool BoxCollider::Touches(const Collider& other) const {
    auto* box = dynamic_cast<const BoxCollider*>(&other);
    if (!box)
        return other.Touches(*this);
    Vec3 halves[6], between = box->Owner().ToWorld(box->_center) - Owner().ToWorld(_center);
    for (int i = 0; i < 3; i++) {
        halves[i] = Vec3(Owner().World()[i]) * _size[i] / 2.f;
        halves[3 + i] = Vec3(box->Owner().World()[i]) * box->_size[i] / 2.f;
    }
    for (int a = 0; a < 6; a++)
        for (int b = 0; b < a; b++) {
            Vec3 across = Normalized(glm::cross(halves[a], halves[b]));
            float reach = 0;
            for (Vec3 half : halves)
                reach += std::abs(glm::dot(half, across));
            if (std::abs(glm::dot(between, across)) > reach)
                return false;
        }
    return true;
}

namespace Physics {

static bool IsSolid(const Collider& collider, uint32_t layers) {
    return !collider._isTrigger && (layers >> collider.Owner().Layer() & 1);
}

std::vector<RayHit> RaycastAll(Vec3 from, Vec3 way, float distance, uint32_t layers) {
    way = Normalized(way);
    std::vector<RayHit> hits;
    for (Collider* collider : Collider::All())
        if (IsSolid(*collider, layers))
            if (float at = collider->RayHit(from, way); at > 0 && at <= distance)
                hits.push_back({collider, from + way * at, at});
    std::stable_sort(hits.begin(), hits.end(), [](const RayHit& a, const RayHit& b) { return a.Distance < b.Distance; });
    return hits;
}

RayHit Raycast(Vec3 from, Vec3 way, float distance, uint32_t layers) {
    std::vector<RayHit> hits = RaycastAll(from, way, distance, layers);
    return hits.empty() ? RayHit() : hits.front();
}

/// Of a box with round edges. Neither shape has a dent, so it can always move on as far as the plane between their nearest
/// points.
static RayHit SweepAgainst(Collider& collider, Vec3 from, Vec3 half, float radius, Vec3 way, float distance) {
    constexpr int ROUNDS = 32;
    constexpr float CONTACT = 0.001f;
    float travelled = 0;
    for (int step = 0; step < ROUNDS && travelled <= distance; step++) {
        const Vec3 middle = from + way * travelled;
        Vec3 own = middle, other = collider.ClosestPoint(own);
        for (int round = 0; round < ROUNDS && own != glm::clamp(other, middle - half, middle + half); round++) {
            own = glm::clamp(other, middle - half, middle + half);
            other = collider.ClosestPoint(own);
        }
        const float gap = glm::distance(own, other) - radius, closing = glm::dot(Normalized(other - own), way);
        if (gap <= CONTACT)
            return {&collider, other, travelled};
        if (closing <= 0)
            break;
        travelled += gap / closing;
    }
    return {};
}

static RayHit Sweep(Vec3 from, Vec3 half, float radius, Vec3 way, float distance, uint32_t layers) {
    const auto order = [&](const RayHit& hit) { return std::pair(hit.Distance, DistanceTo(*hit.Hit, from)); };
    RayHit first;
    for (Collider* collider : Collider::All())
        if (IsSolid(*collider, layers))
            if (RayHit hit = SweepAgainst(*collider, from, half, radius, Normalized(way), distance))
                first = !first || order(hit) < order(first) ? hit : first;
    return first;
}

RayHit SphereCast(Vec3 from, float radius, Vec3 way, float distance, uint32_t layers) {
    return Sweep(from, Vec3(0), radius, way, distance, layers);
}

RayHit BoxCast(Vec3 from, Vec3 halfExtents, Vec3 way, float distance, uint32_t layers) {
    return Sweep(from, halfExtents, 0, way, distance, layers);
}

}  // namespace Physics
