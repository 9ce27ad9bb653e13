/*
 * Reads the player's progress in an achievement once, on construction, and writes it to a text, a
 * bar and a count. Later progress needs a new object, and the achievement must outlive this one,
 * which holds only a reference.
 */
#include "ui/goals/AchievementProgress.h"
#include "account/PlayerAccount.h"
#include "engine/canvas/Controls.h"
#include "engine/canvas/Text.h"
#include "model/account/AchievementInfo.h"
#include "model/achievements/AchievementData.h"
#include "model/achievements/AchievementUtility.h"

AchievementProgress::AchievementProgress(const AchievementData& achievement)
    : Data(achievement) {
    IsReady = AchievementUtility::AchievementReady(PlayerAccount(), &achievement, &Progress, &Target);
    IsClaimed = AchievementUtility::StateOf(PlayerAccount(), achievement._guid) == AchievementState::Claimed;
}

void AchievementProgress::Show(Text& description, Slider& bar, Text& count) const {
    // A claimed achievement looks full whatever its target: 12 of 10 reads "12/12", and "12/10"
    // before the claim.
    const int target = IsClaimed ? Progress : Target;
    description.SetText(IsClaimed ? "<s>" + Data._description + "</s>" : Data._description);
    count.SetText(Format("{0}/{1}", Progress, target));
    bar.SetRange(0, float(target));
    bar.SetValue(float(Progress));
}
