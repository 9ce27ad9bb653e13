/*
 * Declares the battle pass screen, which keeps a pointer to the current event, a reusable list of
 * level columns and a mark that says a redraw is due. Public calls choose the tab, while the
 * private handlers serve buttons, toggles and account signals.
 */
#pragma once
#include "engine/canvas/Controls.h"
#include "engine/scene/Pattern.h"
#include "ui/Panel.h"

class AchievementItem;
class BattlePassColumn;
class QLVPurchaseButton;
class TopBarHUD;
struct ScheduledEventData;

/// The battle pass: its levels with their two rewards each, and the missions that bring its experience.
class BattlePassPanel : public Panel {
    OBJECT(BattlePassPanel, Panel)
public:
    void Init() override;
    std::shared_ptr<Breadcrumb> BreadCrumb() override;
    void OpenBattlePassTab();
    void OpenXPMissionsTab();

protected:
    void OnOpen() override;
    void OnFrame() override;

private:
    bool UpdateEventData();
    void OnBattlePassTab(bool isOn);
    void OnXPMissionsTab(bool isOn);
    // Draws nothing itself, so it is cheap however often the signals come; OnFrame acts on the
    // mark.
    void OnGameDataUpdated() { _isStale = true; }
    void RedrawIfStale();

    void UpdateBattlePass();
    void UpdateBattlePassColumnList();
    void UpdateXPMissions();
    void UpdateToggleBadges();
    int GetNormalCollectionNumber() const;
    int GetPremiumCollectionNumber() const;
    bool GetXPMissionReadyToCollect() const;
    void ScrollBPToCurLevel(int index);

    // The premium flag is worked out at the tap, from the levels, whichever tab is open.
    void OnCollectAllButton() { Start(CollectAll(GetPremiumCollectionNumber() > 0)); }
    Task<> CollectAll(bool premium);
    void OnScrollMaxButton() { _battlePassScrollRect->SetPosition(1); }
    void OnBuyPremiumButton();
    void OnQuickUnlockPanelOpen(const std::string& level);
    void OnConfirmQuickUnlockPurchaseButton();
    void OnQuickUnlockPanelClose();
    Task<> CollectQuickUnlock();

    Ref<TopBarHUD> _topBar;
    Ref<Button> _backButton, _collectAllButton, _purchasePassButton, _scrollBattlePassToMax, _closeQuickPurchaseButton;
    Ref<Text> _title, _eventTimer, _totalLevel, _dailyQuestTimeUntiRefresh;
    Ref<Toggle> _battlePassToggle, _xpMissionsToggle;
    Ref<Object> _battlePassToggleBadge, _xpMissionsToggleBadge, _xpMissionsToggleNewQuestBadge;
    Ref<Object> _mainBodyObject, _battlePassContent, _dailyQuestObject;
    Ref<Scroll> _battlePassScrollRect;
    TemplateOf<BattlePassColumn> _battlePassColumPrefab;
    std::vector<Ref<AchievementItem>> _dailyQuestList;
    Optional<Object> _quickPurchConfirmObject;
    Optional<Text> _targetLevel;
    Ref<QLVPurchaseButton> _purchaseLevelButton;

    // In level order: the index is the level counted from 0. May hold more columns than the event
    // has levels.
    std::vector<Ref<BattlePassColumn>> _battlePassPrefabList;
    // Null until UpdateEventData first succeeds.
    const ScheduledEventData* _currentBattlePassEventData = nullptr;
    bool _isStale = false;
    // The column last scrolled to, or -1 to make the next redraw scroll.
    int _scrolledTo = -1;
};
