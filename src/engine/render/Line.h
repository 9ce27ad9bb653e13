#pragma once
#include "engine/render/Renderer.h"

/// A line through points in the world, coloured from its first to its last, as wide at every distance.
class Line : public Renderer {
    OBJECT(Line, Renderer)
public:
    float _width = 0.05f;  // metres
    Gradient _colors;
    float _glow = 0;
    /// So much nearer to the eye than it is, in metres, and seen at the same place: what it lies on doesn't cut it.
    float _lift = 0;

    void SetPoints(std::vector<Vec3> points) { _points = std::move(points); }
    void SetEnds(Vec3 from, Vec3 to) { _points = {from, to}; }
    void SetColors(const Color& from, const Color& to) { _colors.Keys = {{0, from}, {1, to}}; }

    Bounds WorldBounds() const override;
    void Draw(WorldPicture& picture) override;

protected:
    /// `share` is 0 at the first point and 1 at the last.
    virtual float WidthAt(float /*share*/) const { return _width; }

    std::vector<Vec3> _points;
};

/// What a moving object leaves behind for a moment; it ends in a point.
class Trail : public Line {
    OBJECT(Trail, Line)
public:
    float _time = 0.3f;

    void Clear();

protected:
    float WidthAt(float share) const override { return _width * std::sqrt(share); }
    void OnEnabled() override;
    void OnLateFrame() override;

private:
    std::vector<float> _ages;
};
