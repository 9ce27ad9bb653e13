#pragma once
#include "engine/animation/ClipPlayer.h"
#include "engine/canvas/Controls.h"

/// A button that lies under a lock until the player has earned it, and may watch it open.
class Lockable : public Component {
    OBJECT(Lockable, Component)
public:
    ::Button* Button() const { return &*_button; }
    /// Where the lock itself can be tapped.
    ::Button* LockButton() const { return &*_lockButton; }
    /// A lock that is just opening is none any more.
    bool IsLocked() const;
    void Setlocked(bool locked, std::string text);
    void PlayUnlockAnimation();

protected:
    /// A lock that was opening is open when it is seen again.
    void OnDisabled() override;

private:
    Task<> Unlock();
    void ShowLocked(bool locked);
    void ResetAnimation();

    Ref<Object> _lock;
    Ref<::Button> _button;
    Optional<::Button> _lockButton;
    Optional<Text> _text;
    Optional<ClipPlayer> _unlockAnimation;
    AssetReference _unlockAudio{"sounds/unlock"};
    float _unlockDelay = 0.75f;  // until the button can be pressed

    Routine _unlockAnimationCoroutine;
};
