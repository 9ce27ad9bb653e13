/*
 * Fills in the toasts about achievements: texts, progress bar, icon and colours. Setup starts the
 * toast through ToastBasic::Setup, and SetAchievementType then dresses it for its category.
 */
#include "ui/toasts/ToastAchievement.h"
#include "engine/canvas/Controls.h"
#include "engine/canvas/Glitter.h"
#include "model/achievements/MainQuestGlobalsData.h"

FIELDS(ToastAchievement, _bgImage, _dailyAchievementIcon, _eventAchievementIcon, _defaultAchievementIcon, _loyaltyAchievementIcon,
       _mainQuestAchievementIcon, _achievementTextColor, _achievementBgColor, _defaultBGColor, _defaultTextColor)
FIELDS(ToastAchievementProgress, _imageFill, _achievementCategoryText, _progressText)
FIELDS(ToastAchievementReadyToCollect, _achievementCategory, _particle)

void ToastAchievement::SetAchievementType(AchievementCategory category, const QuestLineData* quest) {
    using enum AchievementCategory;
    // Every icon is switched on or off on each call, because ToastPanel reuses toasts and the icon
    // of the last achievement would otherwise stay.
    _dailyAchievementIcon->SetActive(category == Daily);
    _eventAchievementIcon->SetActive(category == DailyEvent || category == Event);
    _loyaltyAchievementIcon->SetActive(category == Recruit);
    _mainQuestAchievementIcon->SetActive(category == MainQuest);
    // The last test goes by the order of the enum: Collection and whatever has a higher value get
    // the default icon.
    _defaultAchievementIcon->SetActive(category == Campaign || category == Combat || category >= Collection);
    if (quest)
        _mainQuestAchievementIcon->SetSprite(quest->_questLineIcon);
    const Color *background = _achievementBgColor.Find(category), *text = _achievementTextColor.Find(category);
    _bgImage->SetColor(background ? *background : _defaultBGColor);
    _text->SetColor(text ? *text : _defaultTextColor);
}

void ToastAchievementProgress::Setup(std::string achievementName, std::string achievementCategory, int progress, int max) {
    ToastBasic::Setup(std::move(achievementName));
    _achievementCategoryText->SetText(std::move(achievementCategory));
    // The casts keep the fraction, so 3 of 4 fills 0.75 of the bar. A target of 0 leaves it empty
    // instead of dividing by zero.
    _imageFill->SetValue(max > 0 ? float(progress) / float(max) : 0);
    _progressText->SetText(Format("<size=150%>{0}</size>/{1}", progress, max));
}

void ToastAchievementReadyToCollect::Setup(std::string achievementName, std::string achievementCategoryName) {
    _achievementCategory->SetText(std::move(achievementCategoryName));
    ToastBasic::Setup(std::move(achievementName));
    _particle->Burst();
}
