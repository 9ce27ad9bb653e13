/*
 * Shows a spoken line with its sound and aims the bubble's tail.
 */
#include "battle_hud/speech/FancySpeechBubble.h"
#include "assets/AudioManager.h"
#include "services/ServiceLocator.h"

FIELDS(FancySpeechBubble, _label, _audioClip, bubbleBackground, _tail)

void FancySpeechBubble::OnCreated() {
    for (Widget* widget : Owner().GetAllInChildren<Widget>(true))
        widget->SetTakesHits(false);
}

void FancySpeechBubble::Set(std::string text) {
    _label->SetText(std::move(text));
    if (auto* audioManager = ServiceLocator::Get<AudioManager>())
        audioManager->PlayUI(_audioClip);
}

Vec2 FancySpeechBubble::Size() const { return {bubbleBackground->Place().Width, Owner().Get<Widget>()->Place().Height}; }

void FancySpeechBubble::PointAt(float offset) {
    // A bubble 200 wide with a tail of 20 gives a reach of 70, so an offset of 90 becomes 70. The
    // zero floor keeps the clamp's bounds in order for narrow bubbles.
    float reach = std::max(0.f, bubbleBackground->Place().Width / 2 - _tail->Place().Width * 1.5f);
    _tail->SetOffset({std::clamp(offset, -reach, reach), _tail->Offset().y});
}
