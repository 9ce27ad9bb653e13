/*
 * Shows an account's portrait, level and share of experience, and can count earned experience up
 * in a coroutine. SetXpInfo does the drawing for both the still view and the animation. Whether
 * Fill runs to its end or is skipped, EndAnimation calls back and then shows the loaded account.
 */
#include "ui/controls/PlayerProfileIconFill.h"
#include "account/AccountManager.h"
#include "assets/ClientStaticDataManager.h"
#include "engine/animation/Tween.h"
#include "model/account/AccountProgressInfo.h"
#include "model/account/ProfilePortraitUtility.h"
#include "model/account/UserAccount.h"
#include "model/account/UserInfo.h"
#include "model/globals/GlobalsData.h"
#include "model/stats/StatCurveData.h"
#include "services/ServiceLocator.h"

FIELDS(PlayerProfileIconFill, _portraitImage, _levelText, _xpSlider)

static constexpr float FILL_SECONDS = 0.85f;

static int XpToComplete(int level) {
    return ServiceLocator::Get<ClientStaticDataManager>()->Globals()->_accountLevelXPCurve->Evaluate(level);
}

/// A level that needs nothing is the last one, and full.
static float ShareOfLevel(int xp, int level) {
    int needed = XpToComplete(level);
    return needed > 0 ? float(xp) / float(needed) : 1;
}

void PlayerProfileIconFill::Init() {
    // First, because an animation left running would draw over the account in later frames.
    SkipAnimation();
    ShowLoadedAccount();
}

void PlayerProfileIconFill::ShowLoadedAccount() {
    if (const UserAccount* account = ServiceLocator::Get<AccountManager>()->UserAccount())
        UpdateVisuals(*account);
}

void PlayerProfileIconFill::UpdateVisuals(const UserAccount& account) {
    _portraitImage->SetSprite(ProfilePortraitUtility::GetProfilePortraitAsset(account.UserInfo->UserIcon));
    SetXpInfo(account.AccountProgress->AccountXPProgress, account.AccountProgress->AccountLevel);
}

void PlayerProfileIconFill::SetXpInfo(int xp, int level, std::optional<float> sliderValue) {
    _levelText->SetText(NumberText(level, "N0"));
    _xpSlider->SetValue(sliderValue ? *sliderValue : ShareOfLevel(xp, level));
}

void PlayerProfileIconFill::AnimateXp(int originalXp, int originalLevel, int xpEarned, Action callback) {
    _animation.Stop();
    _onAnimationComplete = std::move(callback);
    // The flag and the callback are in place before the routine starts: with nothing earned, Fill
    // reaches EndAnimation without a wait, and that uses both.
    _isAnimating = true;
    _animation = StartRoutine(Fill(originalXp, originalLevel, xpEarned));
}

Task<> PlayerProfileIconFill::Fill(int xp, int level, int left) {
    SetXpInfo(xp, level);
    // A level that needs nothing ends the loop too, since what is left could never fill it.
    while (left > 0 && XpToComplete(level) > 0) {
        // At 80 of 100 with 50 earned, the first step is 20 and fills the level; the next level
        // starts at 0 and takes the other 30.
        int step = std::min(left, XpToComplete(level) - xp);
        xp += step;
        left -= step;
        float from = _xpSlider->Value(), aim = ShareOfLevel(xp, level);
        co_await Tween(FILL_SECONDS, [=, this](float share) { SetXpInfo(xp, level, std::lerp(from, aim, share)); }, Ease::Out);
        // Reaching the need exactly also raises the level, so the bar ends empty on the next one.
        if (xp >= XpToComplete(level)) {
            xp = 0;
            level++;
        }
        SetXpInfo(xp, level);
        co_await NextFrame();
    }
    EndAnimation();
}

void PlayerProfileIconFill::SkipAnimation() {
    if (!_isAnimating)
        return;
    _animation.Stop();
    EndAnimation();
}

void PlayerProfileIconFill::EndAnimation() {
    _isAnimating = false;
    // Emptied before it is called, so that a callback which skips or starts an animation isn't
    // called a second time.
    if (Action callback = std::exchange(_onAnimationComplete, {}))
        callback();
    ShowLoadedAccount();
}
