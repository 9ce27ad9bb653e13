#pragma once
#include "engine/scene/Object.h"

/// A curve without corners through the children of its object, in their order. A place on it goes from 0 at the first, by 1 for
/// each further one. In a template the children are Locators, since plain Nodes are merged away.
class SmoothPath final : public Component {
    OBJECT(SmoothPath, Component)
public:
    /// In the world. Without children it is where its object is.
    Vec3 EvaluatePosition(float place) const;
    float FindClosestPoint(Vec3 point, int stepsPerSegment) const;
    /// The place of the last child.
    int Segments() const { return int(Owner().Children().size()) - 1; }
};
