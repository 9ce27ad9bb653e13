#pragma once
#include "engine/physics/Collider.h"
#include "engine/render/Renderer.h"
#include <span>

/// Sparks, smoke, dust: soft discs that leave its object upwards and live for a while. They stay where they are when it moves.
class Particles : public Renderer {
    OBJECT(Particles, Renderer)
public:
    float _rate = 20, _life = 1;      // a second; seconds
    float _duration = 0;              // seconds until it stops by itself; 0 never
    float _speed = 1, _spread = 20;   // metres a second; degrees from upwards
    float _radius = 0, _gravity = 0;  // of the disc that they leave; metres a second, each second, downwards
    Vec2 _size{0.1f, 0.1f};           // metres, at first and at last
    Gradient _colors;
    float _glow = 1;  // 1 adds to what is behind, 0 covers it
    float SimulationSpeed = 1;
    float SizeScale = 1;  // its object's scale spreads them, but leaves their size
    Optional<Collider> _zone;
    float _pull = 0;  // metres a second, each second, towards the zone

    struct Particle {
        Vec3 Position, Velocity;
        float Age, Life;  // a zone that eats particles sets Age to Life
        bool IsInZone = false;
    };
    /// Those that reached the zone in this frame, however fast they were. They go on as the listeners leave them.
    Signal<std::span<Particle>> OnZoneEntered;
    std::vector<Particle>& Alive() { return _alive; }

    // `children`: also those on the objects below.
    /// Whether there are any, or more to come.
    bool IsAlive(bool children = true) const;
    void Stop(bool children = true);
    void Clear(bool children = true);
    void Restart(bool children = true);
    void Emit(int count);
    void SetDuration(float seconds) { _duration = seconds; }

    Bounds WorldBounds() const override;
    bool IsParticles() const override { return true; }
    void Draw(WorldPicture& picture) override;

protected:
    void OnEnabled() override;
    void OnLateFrame() override;

private:
    template <class Call> void ForAll(bool children, Call call) const;
    float Random();
    void Move(float seconds);
    void ReportEntries(float seconds);

    std::vector<Particle> _alive;
    float _time = 0, _owed = 0;
    uint32_t _random = 1;
    bool _isStopped = false;
};
