/*
 * Signals and switches the extra objects before the base opens or closes the list. The early
 * returns keep a repeated call from sounding or signalling again.
 */
#include "ui/controls/QLVDropdown.h"
#include "ui/controls/ControlSound.h"

FIELDS(QLVDropdown, _enableWhileOpen, _audioClip)

void QLVDropdown::SetOpen(bool open) {
    OnOpenMenu.Invoke(open);
    for (const Ref<Object>& object : _enableWhileOpen)
        object->SetActive(open);
}

void QLVDropdown::Show() {
    if (IsOpen())
        return;
    PlayControlSound(_audioClip);
    SetOpen(true);
    Dropdown::Show();
}

void QLVDropdown::Hide() {
    if (!IsOpen())
        return;
    SetOpen(false);
    Dropdown::Hide();
}
