/*
 * Moves its object up to the highest place held by a switched-on sibling that has a LastOnTop too;
 * siblings without one that lie above that place stay above.
 */
#include "ui/LastOnTop.h"
#include "engine/scene/Object.h"

FIELDS(LastOnTop)

void LastOnTop::Raise() {
    if (!Owner().Parent())
        return;
    int top = Owner().SiblingIndex();
    for (const Object* other : Owner().Parent()->Children())
        if (other->ActiveSelf() && other->Get<LastOnTop>())
            top = std::max(top, other->SiblingIndex());
    Owner().SetSiblingIndex(top);
}
