/*
 * Hangs the child first, then resets its local placement, which counts from the new parent.
 */
#include "services/SceneObjectUtility.h"

void SceneObjectUtility::SetParentAndAlign(Object& child, Object* parent) {
    if (!parent)
        return;
    child.SetParent(parent, false);
    child.SetLocal({});
    child.SetLayer(parent->Layer(), true);
}
