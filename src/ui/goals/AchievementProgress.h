#pragma once
#include <string>

class Slider;
class Text;
struct AchievementData;

/// How far the player is in an achievement, as its rows, panels and toasts show it.
struct AchievementProgress {
    explicit AchievementProgress(const AchievementData& achievement);

    const AchievementData& Data;
    int Progress = 0, Target = 0;  // of all its goals
    bool IsReady = false;          // also once it is claimed
    bool IsClaimed = false;

    /// 0 without a target.
    float Share() const { return Target > 0 ? float(Progress) / float(Target) : 0; }
    void Show(Text& description, Slider& bar, Text& count) const;
};
