/*
 * Keeps an object at the weighted mean of its members' positions, dropping members whose targets
 * are gone before it reads them.
 */
#include "engine/cameras/TargetGroup.h"

FIELDS(TargetGroup)

void TargetGroup::RemoveMember(const Object& target) {
    std::erase_if(_members, [&](const Member& member) { return member.Target.Get() == &target; });
}

void TargetGroup::Update() {
    std::erase_if(_members, [](const Member& member) { return !member.Target; });
    Vec3 sum(0);
    float weight = 0;
    for (const Member& member : _members) {
        sum += member.Target->Position() * member.Weight;
        weight += member.Weight;
    }
    // Weights that add up to nothing must not divide the sum.
    if (weight > 0)
        Owner().SetPosition(sum / weight);
}
