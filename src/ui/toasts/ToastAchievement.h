/*
 * Declares the toasts for achievements: a common base for icon and colours, one kind that shows
 * progress and one for a reward that is ready. ToastPanel keeps a template of each of the two
 * kinds, and calls Setup and then SetAchievementType.
 */
#pragma once
#include "engine/canvas/Image.h"
#include "model/achievements/AchievementData.h"
#include "ui/toasts/ToastBasic.h"

class Glitter;
class Slider;
struct QuestLineData;

/// A toast about an achievement, with the picture and the colours of its category.
class ToastAchievement : public ToastBasic {
    OBJECT(ToastAchievement, ToastBasic)
public:
    // Null until ToastPanel::Show sets it after Setup. The panel compares its id with that of a
    // changed achievement to find hidden toasts that are out of date.
    const AchievementData* Achievement = nullptr;

    /// `quest` is the chapter, for one of the main quest.
    void SetAchievementType(AchievementCategory category, const QuestLineData* quest);

private:
    Ref<Widget> _bgImage;
    Ref<Image> _dailyAchievementIcon, _eventAchievementIcon, _defaultAchievementIcon, _loyaltyAchievementIcon,
        _mainQuestAchievementIcon;
    AchievementCategoryColorDictionary _achievementTextColor, _achievementBgColor;
    Color _defaultBGColor, _defaultTextColor;
};

class ToastAchievementProgress : public ToastAchievement {
    OBJECT(ToastAchievementProgress, ToastAchievement)
public:
    void Setup(std::string achievementName, std::string achievementCategory, int progress, int max);

private:
    Ref<Slider> _imageFill;
    Ref<Text> _achievementCategoryText, _progressText;
};

class ToastAchievementReadyToCollect : public ToastAchievement {
    OBJECT(ToastAchievementReadyToCollect, ToastAchievement)
public:
    void Setup(std::string achievementName, std::string achievementCategoryName);

private:
    Ref<Text> _achievementCategory;
    Ref<Glitter> _particle;
};
