#pragma once
#include "engine/canvas/Controls.h"

struct UserAccount;

/// The player's portrait, level and experience bar. The bar can fill up, level by level.
class PlayerProfileIconFill : public Component {
    OBJECT(PlayerProfileIconFill, Component)
public:
    /// Ends an animation, and shows the loaded account.
    void Init();
    void UpdateVisuals(const UserAccount& account);
    /// `sliderValue`: in the place of the share that `xp` is of the level.
    void SetXpInfo(int xp, int level, std::optional<float> sliderValue = {});

    /// Calls back once, when it has ended or is skipped.
    void AnimateXp(int originalXp, int originalLevel, int xpEarned, Action callback);
    void SkipAnimation();
    bool IsAnimating() const { return _isAnimating; }

private:
    Task<> Fill(int xp, int level, int left);
    void EndAnimation();
    void ShowLoadedAccount();

    Ref<Image> _portraitImage;
    Ref<Text> _levelText;
    Ref<Slider> _xpSlider;

    bool _isAnimating = false;
    Action _onAnimationComplete;
    Routine _animation;
};
