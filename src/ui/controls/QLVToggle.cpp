/*
 * Shows extra objects while the toggle is on and plays a sound when a tap switches it on.
 * _isBeingTapped is set only around the base's handling of a click, so a change made by other code
 * stays silent.
 */
#include "ui/controls/QLVToggle.h"
#include "ui/controls/ControlSound.h"

FIELDS(QLVToggle, _text, _enableWhileSelected, _audioClip)

void QLVToggle::OnEnabled() {
    // The objects are matched to the value again here, in case they were switched meanwhile.
    Toggle::OnEnabled();
    ShowWhatIsSelected();
}

void QLVToggle::ShowWhatIsSelected() {
    for (const Ref<Object>& object : _enableWhileSelected)
        object->SetActive(IsOn());
}

void QLVToggle::IsOnChanged(bool tell) {
    ShowWhatIsSelected();
    if (IsOn() && tell && _isBeingTapped)
        PlayControlSound(_audioClip);
}

void QLVToggle::OnPointerClick(const PointerEvent& event) {
    _isBeingTapped = true;
    Toggle::OnPointerClick(event);
    _isBeingTapped = false;
}

void QLVToggle::OnPointerUp(const PointerEvent& event) {
    Toggle::OnPointerUp(event);
    if (!_interactable && !event.Dragged)
        OnClickDisabled.Invoke();
}
