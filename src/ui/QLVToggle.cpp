/*
 * Keeps the attached objects switched on just while the toggle is on, and answers a release on a
 * disabled toggle with OnClickDisabled, unless it ended a drag.
 */
#include "ui/QLVToggle.h"
#include "assets/AudioManager.h"
#include "core/ServiceLocator.h"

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
    // Only switching on with `tell` is heard; switching off or a silent change makes no sound.
    if (auto* audioManager = IsOn() && tell ? ServiceLocator::Get<AudioManager>() : nullptr)
        audioManager->PlayUI(_audioClip);
}

void QLVToggle::OnPointerUp(const PointerEvent& event) {
    Toggle::OnPointerUp(event);
    if (!_interactable && !event.Dragged)
        OnClickDisabled.Invoke();
}
