/*
 * Lists the objects below another and turns an object along a direction.
 */
#include "assets/TransformUtility.h"
#include "engine/render/Camera.h"

static void AddChildren(const Object& object, std::vector<Object*>& all) {
    // With children b and c, where b holds d, d holds e and c holds f, the order is b, c, d, e, f.
    all.insert(all.end(), object.Children().begin(), object.Children().end());
    for (Object* child : object.Children())
        AddChildren(*child, all);
}

std::vector<Object*> TransformUtility::GetAllChildrenRecursively(Object& object, bool includeSelf) {
    std::vector<Object*> all;
    if (includeSelf)
        all.push_back(&object);
    AddChildren(object, all);
    return all;
}

void TransformUtility::LookAlong(Object& object, Vec3 forward) {
    // A zero direction has no rotation to offer.
    if (Normalized(forward) != Vec3(0))
        object.SetRotation(LookingAlong(forward));
}
