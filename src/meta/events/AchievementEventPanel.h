/*
 * Declares a panel that is opened first and given its event afterwards through Initialize. The
 * event pointer, the featured quest's id and the day of opening are its state between calls; the
 * rest are widgets that Redraw fills.
 */
#pragma once
#include "engine/canvas/Controls.h"
#include "model/time/DateTime.h"
#include "ui/Panel.h"

class AchievementItem;
enum class AchievementCategory : int;
struct AchievementData;
struct ScheduledEventData;

/// An event of quests: those of the day, those for its whole time, and one reward for everything.
class AchievementEventPanel : public Panel {
    OBJECT(AchievementEventPanel, Panel)
public:
    void Init() override;
    std::shared_ptr<Breadcrumb> BreadCrumb() override;
    /// After it was opened.
    void Initialize(const ScheduledEventData* eventData);

protected:
    void OnOpen() override;
    void OnFrame() override;

private:
    void Redraw();
    void RedrawFeatured();
    // The event's quests of one category that may be displayed, without the featured one.
    std::vector<const AchievementData*> QuestsOf(AchievementCategory category) const;
    void OnAchievementsUpdated();
    void OnDayBegan();
    // Starts the coroutine and returns at once; the claim goes on after the click.
    void OnFinalClaimButton() { Start(ClaimFeatured()); }
    Task<> ClaimFeatured();

    Ref<Text> _title, _descrition, _timerText, _dailyTimerText, _adText;
    std::vector<Ref<Button>> _closeButtons;
    Ref<Object> _centerGroup, _leftGroup, _rightGroup, _adClaimedGroup;
    std::vector<Ref<AchievementItem>> _centerColumnAchievements, _oneTimeAchievements, _dailyAchievements;
    std::vector<Ref<Object>> _adBottomObjects;
    Optional<Image> _background;
    Ref<Image> _adBgImage, _adForgroundImage;
    Ref<Button> _adButton;

    const ScheduledEventData* _eventData = nullptr;
    // Set anew on each redraw and read when claiming.
    std::string _bottomAchievementId;
    DateTime _originalOpenDate;
};
