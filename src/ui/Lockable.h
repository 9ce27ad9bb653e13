#pragma once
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

private:
    Task<> Unlock();
    /// `opened`: from 0, shut, to 1, gone. `shaken` in degrees.
    void ShowLock(float opened, float shaken);

    Ref<Object> _lock;
    Ref<::Button> _button;
    Optional<::Button> _lockButton;
    Optional<Text> _text;
    float _unlockAnimation = 1.2f;          // its length in seconds; 0 for none
    float _unlockDelay = 0.75f;             // until the button can be pressed

    Routine _unlockAnimationCoroutine;
};
