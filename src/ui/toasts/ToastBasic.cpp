/*
 * Plays a toast's clip and sound, slides it to its place in the stack and reports once when both
 * clip and slide are done. Setup must come first, as it arms that report.
 */
#include "ui/toasts/ToastBasic.h"
#include "assets/AudioManager.h"
#include "engine/animation/ClipPlayer.h"
#include "engine/animation/Tween.h"
#include "services/ServiceLocator.h"

FIELDS(ToastBasic, _text, _clip, _audioClip, _animateInYDistance, _animateInTravelTime, _paddingY, _maxCount)

void ToastBasic::Setup(std::string text) {
    Owner().Get<Widget>()->SetOffset({0, 0});
    _checkIsPlaying = true;
    _text->SetText(std::move(text));
    _clip->Stop();
    _clip->Play();
    if (auto* audio = ServiceLocator::Get<AudioManager>())
        audio->PlayUI(_audioClip);
}

// The upper edge, so the toast's own height is added: with distance 80, padding 0 and height 100,
// index 0 gives 180 and index 1 gives 280.
float ToastBasic::TopAt(int index) const { return _animateInYDistance + (_paddingY + Height()) * float(index) + Height(); }

void ToastBasic::AnimateUp(int index) {
    Widget* toast = Owner().Get<Widget>();
    const Vec2 from = toast->Offset(), to(0, TopAt(index) - Height());
    _animateUpAnim.Stop();
    _animateUpAnim = StartRoutine(
        Tween(_animateInTravelTime, [=](float share) { toast->SetOffset(glm::mix(from, to, share)); }, Ease::Linear));
}

bool ToastBasic::IsPlaying() const { return _clip->IsPlaying() || _animateUpAnim.IsRunning(); }

void ToastBasic::Hold(bool isHeld) {
    _clip->_speed = isHeld ? 0 : 1;
    Owner().Get<Widget>()->SetVisible(!isHeld);
}

void ToastBasic::OnFrame() {
    // The exchange disarms the flag, so listeners hear of the end once and not on every later
    // frame.
    if (!IsPlaying() && std::exchange(_checkIsPlaying, false))
        OnPlayComplete.Invoke(this);
}
