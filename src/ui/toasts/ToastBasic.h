#pragma once
#include "engine/base/AssetReference.h"
#include "engine/canvas/Text.h"

class ClipPlayer;

/// A short notice that comes, is pushed up by newer ones, and goes by itself.
class ToastBasic : public Component {
    OBJECT(ToastBasic, Component)
public:
    Signal<ToastBasic*> OnPlayComplete;

    void Setup(std::string text);
    /// To its place in the stack; the newest has 0.
    void AnimateUp(int index);
    /// How high above the stack's foot it ends there.
    float TopAt(int index) const;
    bool IsPlaying() const;
    /// Out of sight where it is, until it may go on.
    void Hold(bool isHeld);
    /// Of its kind, on the screen at once.
    int MaxCount() const { return _maxCount; }

protected:
    void OnFrame() override;

    Ref<Text> _text;

private:
    float Height() const { return Owner().Get<Widget>()->Place().Height; }

    Ref<ClipPlayer> _clip;
    AssetReference _audioClip;
    float _animateInYDistance = 80, _animateInTravelTime = 0.25f, _paddingY = 0;
    int _maxCount = 3;
    bool _checkIsPlaying = false;
    Routine _animateUpAnim;
};
