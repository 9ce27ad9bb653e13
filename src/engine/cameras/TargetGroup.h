#pragma once
#include "engine/scene/Object.h"

/// Several things that a camera follows as one. Its object stays in their weighted middle, and where it was while there are none.
class TargetGroup final : public Component {
    OBJECT(TargetGroup, Component)
public:
    struct Member {
        Ref<Object> Target;  // one that is destroyed leaves by itself
        float Weight, Radius;
    };

    void AddMember(Object& target, float weight, float radius) { _members.push_back({&target, weight, radius}); }
    void RemoveMember(const Object& target);
    void Clear() { _members.clear(); }
    const std::vector<Member>& Members() const { return _members; }

    /// Brings its members and its place up to date.
    void Update();

protected:
    void OnFrame() override { Update(); }

private:
    std::vector<Member> _members;
};
