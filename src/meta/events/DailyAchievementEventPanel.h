/*
 * Declares the panel that lays out an event's quests by day, keeps the chosen day between redraws,
 * and holds the tabs and quest rows it has made from its two templates.
 */
#pragma once
#include "engine/canvas/Controls.h"
#include "engine/scene/Pattern.h"
#include "ui/Panel.h"

class AchievementItem;
class DailyAchievementEventSideTab;
struct AchievementData;
struct ScheduledEventData;

/// An event whose quests open day by day, on the way to one great reward.
class DailyAchievementEventPanel : public Panel {
    OBJECT(DailyAchievementEventPanel, Panel)
public:
    void Init() override;
    std::shared_ptr<Breadcrumb> BreadCrumb() override;
    /// After it was opened.
    void Setup(const ScheduledEventData* eventData);
    // Redraws the chosen day's list, the bar, the tab numbers and the speech, but not the locks.
    // It needs Setup first, because it reads the event and the tabs.
    void UpdateAchievements();

protected:
    void OnFrame() override;

private:
    void SetupSideTabs();
    void UpdateProgressBar();
    void UpdateTabNumbers();
    void UpdateCharacterSpeech();
    std::string GetCharacterGuid() const;
    bool IsUnlocked(const AchievementData* achievement) const;
    void OnTabSelected(DailyAchievementEventSideTab* tab);
    void OnDayBegan();
    void OnAchievementsUpdated();
    void OnCompletedAchievementButton() { Start(ClaimFeatured()); }
    Task<> ClaimFeatured();
    void OnShowFeaturedAchievementLootButton();
    void OnCharacterStatsButton();

    Ref<Button> _closeButton, _eventCompleteRewardButton, _featuredAchievementAcceptRewardButton, _characterRosterLinkButton;
    Ref<Text> _panelTitle, _eventDescription, _eventCompletedText, _eventTimer, _eventWhenUnlockText;
    Optional<Slider> _eventProgressSlider;
    Optional<Text> _eventProgressNumbers, _characterSpeechText;
    Optional<Image> _background, _eventCharacterImage, _finalRewardImage;
    Ref<Scroll> _tabsScrollRect, _achievementListScrollRect;
    Ref<Object> _tabsContent, _eventLockedState, _achievementListContent;
    TemplateOf<DailyAchievementEventSideTab> _tabsPrefab;
    TemplateOf<AchievementItem> _achievementPrefab;

    // Both lists only grow, and their rows are reused for other days and events; the tab at index
    // i stands for day i + 1.
    std::vector<Ref<DailyAchievementEventSideTab>> _tabsPrefabList;
    std::vector<Ref<AchievementItem>> _achievementPrefabList;
    // Not owned, and null until the first Setup.
    const ScheduledEventData* _eventData = nullptr;
    // Counts from 1, so 1 is subtracted to index the days. It returns to 1 when Setup gets another
    // event.
    int _currentSelectedDay = 1;
};
