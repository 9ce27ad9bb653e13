#pragma once
#include "engine/physics/Collider.h"
#include "engine/render/Renderer.h"
#include <span>

struct Form;

/// Sparks, smoke, dust, leaves: soft discs, or small shapes, that leave its object upwards and live for a while. They stay where
/// they are when it moves.
class Particles : public Renderer {
    OBJECT(Particles, Renderer)
public:
    float _rate = 20, _life = 1;      // a second; seconds
    int _burst = 0;                   // so many at once when it begins
    float _delay = 0;                 // seconds until then
    float _duration = 0;              // seconds until it stops by itself; 0 never
    float _speed = 1, _spread = 20;   // metres a second; degrees from upwards
    float _radius = 0, _gravity = 0;  // of the disc that they leave; metres a second, each second, downwards
    float _drag = 0;                  // how fast the air slows them: at 1, to a good third in a second
    float _stretch = 0;               // each is longer by the way that it makes in so many seconds
    float _spin = 0;                  // degrees a second at most, either way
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
        float Roll = 0, Spin = 0;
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
    /// In place of discs: that form as it looks from the front, always facing the camera.
    void SetForm(const Form& form);

    Bounds WorldBounds() const override;
    bool IsParticles() const override { return true; }
    void Draw(WorldPicture& picture) override;

protected:
    void OnEnabled() override;
    void OnLateFrame() override;
    void OnCloned(const Component& from) override;

private:
    /// A triangle of the form, which reaches from -1 to 1.
    struct Facet {
        std::array<Vec2, 3> Corners;
        float Light;
    };

    template <class Call> void ForAll(bool children, Call call) const;
    void Move(float seconds);
    void ReportEntries(float seconds);
    void EmitWhatIsDue(float seconds);
    void Draw(WorldPicture& picture, Vec3 middle, Vec3 x, Vec3 y, const Color& color) const;

    std::vector<Particle> _alive;
    std::shared_ptr<const std::vector<Facet>> _facets;
    float _time = 0, _owed = 0;
    bool _isStopped = false, _hasBegun = false;
};
