#include "ui/QLVToggle.h"

FIELDS(QLVToggle, _text, _enableWhileSelected, _audioClip)

void QLVToggle::OnEnabled() {
    Toggle::OnEnabled();
    ShowWhatIsSelected();
}

void QLVToggle::ShowWhatIsSelected() {
    for (const Ref<Object>& object : _enableWhileSelected)
        object->SetActive(IsOn());
}

void QLVToggle::IsOnChanged(bool) { ShowWhatIsSelected(); }

void QLVToggle::OnPointerUp(const PointerEvent& event) {
    Toggle::OnPointerUp(event);
    if (!_interactable && !event.Dragged)
        OnClickDisabled.Invoke();
}
