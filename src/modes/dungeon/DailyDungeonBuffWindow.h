#pragma once
#include "engine/scene/Pattern.h"
#include "ui/controls/QLVButton.h"
#include "ui/Panel.h"

class BuffHistoryItem;
class DailyDungeonBuffCard;
struct BattleBuffWrapper;
struct BattleResult;

/// Between two phases of the daily dungeon: what the party has, what it may take, and how far it goes next.
class DailyDungeonBuffWindow : public Panel {
    OBJECT(DailyDungeonBuffWindow, Panel)
public:
    /// The buff that was taken, and whether to skip ahead.
    Signal<const BattleBuffWrapper&, bool> OnDailyDungeonBuffSelection;

    void Init() override;
    /// After it was opened.
    void OpenDDBuffWindow(bool canSkip, const std::vector<BattleBuffWrapper>& battleBuffs);

private:
    void ShowHistory(const BattleResult& run);
    void OnCardClick(DailyDungeonBuffCard* pressedCard);
    void OnCharacterDetailsButton();
    void CloseDDBuffWindow(bool skipAhead);

    Ref<Text> _title, _skipButtonText;
    std::vector<Ref<DailyDungeonBuffCard>> _cards;
    Ref<QLVButton> _skipLevelsButton, _nextFloor, _characterStatsButton;
    Ref<Object> _buffHistoryContent, _noBuffsObject, _skipTooltip;
    TemplateOf<BuffHistoryItem> _historyPrefab;

    Ref<DailyDungeonBuffCard> _selected;
    bool _canSkipLevels = false;
};
