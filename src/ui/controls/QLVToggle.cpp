#include "ui/controls/QLVToggle.h"
#include "ui/controls/ControlSound.h"

FIELDS(QLVToggle, _text, _enableWhileSelected, _audioClip)

void QLVToggle::OnEnabled() {
    Toggle::OnEnabled();
    ShowWhatIsSelected();
}

void QLVToggle::ShowWhatIsSelected() {
    for (const Ref<Object>& object : _enableWhileSelected)
        object->SetActive(IsOn());
}

void QLVToggle::IsOnChanged(bool tell) {
    ShowWhatIsSelected();
    if (IsOn() && tell && ActiveAndEnabled())  // a screen that is being set up makes no noise
        PlayControlSound(_audioClip);
}

void QLVToggle::OnPointerUp(const PointerEvent& event) {
    Toggle::OnPointerUp(event);
    if (!_interactable && !event.Dragged)
        OnClickDisabled.Invoke();
}
