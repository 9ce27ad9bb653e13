#include "engine/render/Particles.h"
#include "engine/scene/Object.h"
#include <algorithm>

FIELDS(Particles, _rate, _life, _duration, _speed, _spread, _radius, _gravity, _size, _colors, _glow, SimulationSpeed, _zone,
       _pull)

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
        alive = alive || (p.ActiveAndEnabled() && (!p._alive.empty() || (!p._isStopped && p._rate > 0)));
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
        p._isStopped = false;
        p._time = p._owed = 0;
    });
}

void Particles::OnEnabled() {
    Renderer::OnEnabled();
    _random = uint32_t(InstanceId() * 2654435761u) | 1;
    Restart(false);
}

/// 0 to 1.
float Particles::Random() {
    _random ^= _random << 13;
    _random ^= _random >> 17;
    _random ^= _random << 5;
    return float(_random >> 8) / float(1 << 24);
}

void Particles::Emit(int count) {
    const Mat4& world = Owner().World();
    for (int i = 0; i < count && _alive.size() < MOST; i++) {
        float turn = Random() * 360, out = _radius * std::sqrt(Random()), lean = glm::radians(_spread * Random());
        Vec3 side(std::cos(glm::radians(turn)), 0, std::sin(glm::radians(turn)));
        Vec3 way = side * std::sin(lean) + Vec3(0, std::cos(lean), 0);
        _alive.push_back({Vec3(world * Vec4(side * out, 1)), Vec3(world * Vec4(way * _speed * (0.7f + 0.6f * Random()), 0)), 0,
                          _life * (0.7f + 0.6f * Random())});
    }
}

void Particles::Move(float seconds) {
    const bool pulled = _zone && _pull > 0;
    const Vec3 goal = pulled ? _zone->WorldBounds().Center() : Vec3(0);
    for (Particle& particle : _alive) {
        particle.Age += seconds;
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
    _time += seconds;
    if (_duration > 0 && _time >= _duration)
        _isStopped = true;
    if (_isStopped)
        return;
    _owed = std::min(_owed + _rate * seconds, float(MOST));
    int count = int(_owed);
    _owed -= float(count);
    Emit(count);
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
        Vec3 x = right * half, y = up * half;
        picture.AddQuad({EffectVertex{particle.Position - x - y, {-1, -1}, color, _glow},
                         EffectVertex{particle.Position + x - y, {1, -1}, color, _glow},
                         EffectVertex{particle.Position + x + y, {1, 1}, color, _glow},
                         EffectVertex{particle.Position - x + y, {-1, 1}, color, _glow}});
    }
}
