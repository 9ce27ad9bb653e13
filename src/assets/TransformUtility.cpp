#include "assets/TransformUtility.h"

static void AddChildren(const Object& object, std::vector<Object*>& all) {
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
