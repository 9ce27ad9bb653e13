#pragma once
#include "engine/render/Rig.h"

/// Lets feet stand. A pose says where a foot wishes to be; it stays where it is until that is too far off, then makes a step.
class Footing {
public:
    /// `place`: of the figure in the world.
    void Update(Pose& pose, const Build& build, const Mat4& place, float seconds);
    /// After a jump to another place, the feet stand there at once.
    void Reset() { _placed = false; }

private:
    struct Foot {
        Vec3 Stands{}, From{};
        float Yaw = 0, FromYaw = 0, Step = -1;  // Step: 0 to 1 while it is on its way
    };
    std::array<Foot, 2> _feet;
    bool _placed = false;
};
