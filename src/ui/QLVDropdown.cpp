/*
 * Tells of the opening or closing and switches the attached objects before the base dropdown acts.
 * Showing an open one or hiding a closed one does nothing.
 */
#include "ui/QLVDropdown.h"

FIELDS(QLVDropdown, _enableWhileOpen)

void QLVDropdown::SetOpen(bool open) {
    OnOpenMenu.Invoke(open);
    for (const Ref<Object>& object : _enableWhileOpen)
        object->SetActive(open);
}

void QLVDropdown::Show() {
    if (IsOpen())
        return;
    SetOpen(true);
    Dropdown::Show();
}

void QLVDropdown::Hide() {
    if (!IsOpen())
        return;
    SetOpen(false);
    Dropdown::Hide();
}
