#pragma once
#include "engine/canvas/Text.h"
#include "model/achievements/AchievementData.h"

class AchievementItem;
class LeftSideTabData;
class TavernBookPanel;

/// The quests that wait for nobody in particular, a category at a time.
class TavernBookProgressionChapter : public Component {
    OBJECT(TavernBookProgressionChapter, Component)
public:
    void InitListeners(TavernBookPanel* tavernBook);
    /// At each opening of the book.
    void InitializeProgressionChapter() { UpdateSideToggleBadges(); }
    /// When the chapter is chosen.
    void SetTopToggleSelected();
    /// From the chapter's first page to the one that is open.
    Action WayToPage() const;

private:
    void OnToggle(const LeftSideTabData& tab);
    void UpdateAchievementList(AchievementCategory category);
    void UpdateSideToggleBadges();
    void OnAchievementUpdated();

    std::vector<Ref<LeftSideTabData>> _leftSideTogglesList;
    std::vector<AchievementCategory> _leftSideTabOrder;
    Ref<Object> _content;
    std::vector<Ref<AchievementItem>> _achievementItems;  // those left over are switched off
    Ref<Text> _progressionPageTitle;
    Ref<TavernBookPanel> _tavernBookPanelReference;
};
