#include "engine/render/Footing.h"
#include "engine/animation/Ease.h"
#include <algorithm>

void Footing::Update(Pose& pose, const Build& build, const Mat4& place, float seconds) {
    const float TOO_FAR = 0.09f, TOO_TURNED = 28, STEP_TIME = 0.13f, LIFT = 0.07f, IN_THE_AIR = 0.004f;
    Mat4 figure = place;
    figure[0] *= build.Width;
    figure[1] *= build.Height;
    figure[2] *= build.Width;
    const Mat4 inwards = glm::inverse(figure);
    const float heading = glm::degrees(std::atan2(figure[2].x, figure[2].z));
    for (size_t i : {0, 1}) {
        Foot &foot = _feet[i], &other = _feet[1 - i];
        Vec3 &at = pose.At[Pose::RightFoot + i], &turn = pose.Turn[Pose::RightFoot + i], wish(figure * Vec4(at, 1));
        float yaw = heading + turn.y, turned = std::remainder(yaw - foot.Yaw, 360.f);
        if (!_placed || at.y > IN_THE_AIR) {  // the motion itself lifts the foot: a walk, a jump
            Vec3 ground(figure * Vec4(at.x, 0, at.z, 1));
            foot = {ground, ground, yaw, yaw, -1};
            continue;
        }
        if (foot.Step < 0 && other.Step < 0 && (glm::distance(wish, foot.Stands) > TOO_FAR || std::abs(turned) > TOO_TURNED)) {
            foot.Step = 0;
            foot.From = foot.Stands;
            foot.FromYaw = foot.Yaw;
        }
        float lift = 0;
        if (foot.Step >= 0) {
            foot.Step = std::min(foot.Step + seconds / STEP_TIME, 1.f);
            float t = Eased(Ease::InOut, foot.Step);
            foot.Stands = glm::mix(foot.From, wish, t);
            foot.Yaw = foot.FromYaw + std::remainder(yaw - foot.FromYaw, 360.f) * t;
            lift = LIFT * std::sin(foot.Step * glm::radians(180.f));
            if (foot.Step >= 1)
                foot.Step = -1;
        }
        at = Vec3(inwards * Vec4(foot.Stands + Vec3(0, lift, 0), 1));
        turn.y = std::remainder(foot.Yaw - heading, 360.f);
    }
    _placed = true;
}
