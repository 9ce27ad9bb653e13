#pragma once
#include "engine/canvas/Controls.h"
#include "engine/canvas/Image.h"
#include "engine/canvas/Text.h"
#include "engine/scene/Pattern.h"
#include "model/time/DateTime.h"
#include "ui/Panel.h"

class AchievementItem;
class FancySpeechBubble;
class FeatsBossContainer;
class PlayerProfileIconFill;
enum class AchievementCategory : int;
struct QuestLineData;

/// The quests' screen: those of the day, and the chapter of the main quest that the player is in.
class AchievementPanel : public Panel {
    OBJECT(AchievementPanel, Panel)
public:
    void Init() override;
    std::shared_ptr<Breadcrumb> BreadCrumb() override;
    /// After it was opened: which tab.
    Task<> Init(AchievementCategory category);
    void OpenDailyTab();
    void OpenMainQuestTab();
    /// After rewards: if they were a chapter's last, the next chapter is announced.
    void PlayChapterSwapMQ();

protected:
    void OnOpen() override;
    void OnFrame() override;

private:
    void OpenTab(Toggle& tab);
    void OnTabChanged(bool isOn);
    void OnDayBegan();
    void UpdateVisuals();
    void UpdateDailyCampaignQuests();
    void UpdateMainStoryLine();
    void ShowQuests(const QuestLineData& line);
    void SetMainQuestVisuals(const QuestLineData& questLineActive, int currentChapter);
    void TestForChapterSwapMQ() { _playMQChapterSwap = true; }
    void OnClaimAll() { Start(ClaimAllAsync()); }
    Task<> ClaimAllAsync();

    Ref<Button> _backButton, _claimAll;
    Ref<Toggle> _dailyAchievements, _mainQuestAchievements;
    Ref<Object> _dailyAchievementsBadge, _mainQuestAchievementsBadge, _achievementContent, _noContentGroup;
    Ref<Object> _mainQuestObject, _questListContent;
    Ref<Text> _dailyTimer, _chapterTitle, _allChaptersCompleted;
    TemplateOf<AchievementItem> _achievementPrefab;
    std::vector<Ref<FeatsBossContainer>> _bossListOjectList;
    Ref<PlayerProfileIconFill> _playerProfileIcon;
    Ref<Image> _mainQuestBG, _mainQuestBoss;
    Ref<FancySpeechBubble> _mainQuestBossSpeechBubble;

    std::vector<Ref<AchievementItem>> _achievementItems;  // those left over are switched off
    DateTime _originalOpenDate;
    bool _playMQChapterSwap = false;
};
