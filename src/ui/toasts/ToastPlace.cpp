/*
 * Lists the places that are switched on in the order they came, and searches from the back for the
 * newest.
 */
#include "ui/toasts/ToastPlace.h"
#include "ui/Panel.h"

FIELDS(ToastPlace)

static std::vector<ToastPlace*> Places;
void ToastPlace::OnEnabled() { Places.push_back(this); }
void ToastPlace::OnDisabled() { std::erase(Places, this); }

ToastPlace* ToastPlace::NewestOn(const Panel* panel) {
    // The index is lowered after the test, so an empty list ends the loop at once.
    for (size_t i = Places.size(); i-- > 0;)
        if (!panel || Places[i]->Owner().GetInParents<Panel>() == panel)
            return Places[i];
    return nullptr;
}
