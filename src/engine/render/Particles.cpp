#include "engine/render/Particles.h"
#include "engine/base/Random.h"
#include "engine/render/Shapes.h"
#include "engine/scene/Object.h"
#include <algorithm>

FIELDS(Particles, _rate, _life, _burst, _delay, _duration, _speed, _spread, _radius, _gravity, _drag, _stretch, _spin, _size,
       _colors, _glow, SimulationSpeed, _zone, _pull)

static constexpr size_t MOST = 2000;

template <class Call> void Particles::ForAll(bool children, Call call) const {
    if (!children)
        return call(*const_cast<Particles*>(this));
    for (Particles* particles : Owner().GetAllInChildren<Particles>(true))
        call(*particles);
}

bool Particles::IsAlive(bool children) const {
    bool alive = false;
    ForAll(children, [&](Particles& p) {
        const bool hasMore = !p._isStopped && (p._rate > 0 || (p._burst > 0 && !p._hasBegun));
        alive = alive || (p.ActiveAndEnabled() && (!p._alive.empty() || hasMore));
    });
    return alive;
}

void Particles::Stop(bool children) {
    ForAll(children, [](Particles& p) { p._isStopped = true; });
}

void Particles::Clear(bool children) {
    ForAll(children, [](Particles& p) { p._alive.clear(); });
}

void Particles::Restart(bool children) {
    ForAll(children, [](Particles& p) {
        p._alive.clear();
        p._isStopped = p._hasBegun = false;
        p._time = p._owed = 0;
    });
}

void Particles::OnEnabled() {
    Renderer::OnEnabled();
    Restart(false);
}

void Particles::OnCloned(const Component& from) {
    Renderer::OnCloned(from);
    _facets = static_cast<const Particles&>(from)._facets;
}

void Particles::SetForm(const Form& form) {
    const Vec3 TO_LIGHT = Normalized(Vec3(-0.4f, 0.7f, -0.6f));
    const bool isFlat = form.Is == Form::Kind::Outline;
    std::vector<Facet> facets;
    for (const Triangle& triangle : BuildForm(form, {2, 2, isFlat ? 0.002f : 2}, 0, 2)) {
        const Vec3 normal = Normalized(glm::cross(triangle[1] - triangle[0], triangle[2] - triangle[0]));
        auto corner = [&](size_t i) { return Vec2(triangle[i].x, triangle[i].y - 1); };
        if (normal.z < -0.01f)
            facets.push_back({{corner(0), corner(1), corner(2)}, isFlat ? 1 : 0.7f + 0.3f * glm::dot(normal, TO_LIGHT)});
    }
    _facets = std::make_shared<const std::vector<Facet>>(std::move(facets));
}

static float Between(float least, float most) { return glm::mix(least, most, float(Random::Cosmetic().NextDouble())); }

void Particles::Emit(int count) {
    const Mat4& world = Owner().World();
    for (int i = 0; i < count && _alive.size() < MOST; i++) {
        float turn = Between(0, 360), out = _radius * std::sqrt(Between(0, 1)), lean = glm::radians(Between(0, _spread));
        Vec3 side(std::cos(glm::radians(turn)), 0, std::sin(glm::radians(turn)));
        Vec3 way = side * std::sin(lean) + Vec3(0, std::cos(lean), 0);
        _alive.push_back({.Position = Vec3(world * Vec4(side * out, 1)),
                          .Velocity = Vec3(world * Vec4(way * _speed * Between(0.7f, 1.3f), 0)),
                          .Age = 0,
                          .Life = _life * Between(0.7f, 1.3f),
                          .Roll = _spin > 0 ? turn : 0,
                          .Spin = Between(-_spin, _spin)});
    }
}

void Particles::Move(float seconds) {
    const bool pulled = _zone && _pull > 0;
    const Vec3 goal = pulled ? _zone->WorldBounds().Center() : Vec3(0);
    const float kept = std::exp(-_drag * seconds);
    for (Particle& particle : _alive) {
        particle.Age += seconds;
        particle.Velocity *= kept;
        particle.Velocity.y -= _gravity * seconds;
        if (pulled) {
            Vec3 way = Normalized(goal - particle.Position), aside = particle.Velocity - way * glm::dot(particle.Velocity, way);
            particle.Velocity += way * _pull * seconds - aside * std::min(_pull * seconds, 1.f);  // or they would circle it
        }
        particle.Position += particle.Velocity * seconds;
    }
}

/// They are taken out meanwhile, since a listener may emit more.
void Particles::ReportEntries(float seconds) {
    std::vector<Particle> entered, others;
    for (Particle& particle : _alive) {
        Vec3 step = particle.Velocity * seconds;
        float hit = _zone->RayHit(particle.Position - step, Normalized(step));
        bool inside = _zone->ClosestPoint(particle.Position) == particle.Position;
        bool enters = !std::exchange(particle.IsInZone, inside) && (inside || (hit >= 0 && hit <= glm::length(step)));
        (enters ? entered : others).push_back(particle);
    }
    if (entered.empty())
        return;
    _alive = std::move(others);
    OnZoneEntered.Invoke(entered);
    _alive.insert(_alive.end(), entered.begin(), entered.end());
}

void Particles::OnLateFrame() {
    float seconds = Time::Delta() * SimulationSpeed;
    if (seconds <= 0)
        return;
    Move(seconds);
    if (_zone && _zone->ActiveAndEnabled())
        ReportEntries(seconds);
    std::erase_if(_alive, [](const Particle& particle) { return particle.Age >= particle.Life; });
    if (!_isStopped)
        EmitWhatIsDue(seconds);
}

/// Of a frame, only the part counts that lies between the delay and the end.
void Particles::EmitWhatIsDue(float seconds) {
    const float from = std::max(0.f, _time - _delay);
    _time += seconds;
    const float now = _time - _delay, to = _duration > 0 ? std::min(now, _duration) : now;
    if (now < 0)
        return;
    if (!std::exchange(_hasBegun, true))
        Emit(_burst);
    _owed = std::min(_owed + _rate * std::max(0.f, to - from), float(MOST));
    int count = int(_owed);
    _owed -= float(count);
    Emit(count);
    _isStopped = _duration > 0 && now >= _duration;
}

Bounds Particles::WorldBounds() const {
    const Vec3 half(_size.x * SizeScale / 2);
    Bounds bounds{Owner().Position(), Owner().Position()};
    for (const Particle& particle : _alive)
        bounds.Add({particle.Position - half, particle.Position + half});
    return bounds;
}

void Particles::Draw(WorldPicture& picture) {
    const Mat4& view = picture.Camera.View;  // its rows are the camera's axes
    const Vec3 right(view[0][0], view[1][0], view[2][0]), up(view[0][1], view[1][1], view[2][1]);
    for (const Particle& particle : _alive) {
        float share = std::min(particle.Age / particle.Life, 1.f), half = glm::mix(_size.x, _size.y, share) * SizeScale / 2;
        Color color = _colors.Keys.empty() ? Color() : _colors.Evaluate(share);
        const Vec2 streak = Vec2(glm::dot(particle.Velocity, right), glm::dot(particle.Velocity, up)) * _stretch;
        const float length = glm::length(streak), roll = glm::radians(particle.Roll + particle.Spin * particle.Age);
        const Vec2 top = length > 0 ? streak / length : Vec2(std::sin(roll), std::cos(roll));
        Draw(picture, particle.Position, (right * top.y - up * top.x) * half, (right * top.x + up * top.y) * (half + length / 2),
             color);
    }
}

void Particles::Draw(WorldPicture& picture, Vec3 middle, Vec3 x, Vec3 y, const Color& color) const {
    if (!_facets) {
        auto corner = [&](Vec2 at) { return EffectVertex(middle + x * at.x + y * at.y, at, color, _glow); };
        return picture.AddQuad({corner({-1, -1}), corner({1, -1}), corner({1, 1}), corner({-1, 1})});
    }
    const float distance = picture.Camera.DistanceOf(middle);
    for (const Facet& facet : *_facets) {
        const Color lit{color.r * facet.Light, color.g * facet.Light, color.b * facet.Light, color.a};
        auto corner = [&](size_t i) {
            return EffectVertex(middle + x * facet.Corners[i].x + y * facet.Corners[i].y, Vec2(0), lit, _glow);
        };
        picture.Quads.push_back({{corner(0), corner(1), corner(2), corner(2)}, nullptr, distance});
    }
}
