/*
 * Turns events of the running battle into lines that float up and fade. The encounter manager's
 * log calls Show, which queues the events that pass its filter, and OnFrame turns the whole queue
 * into one staggered batch of pooled lines. The next batch waits until a line of the current one
 * completes, which OnAnimationComplete signals through _canDequeue. Closing the panel empties the
 * queue and hands its lines back to the pool.
 */
#include "battle_hud/results/BattleLogDisplayPanel.h"
#include "assets/TemplatePoolManager.h"
#include "battle/encounters/EncounterManager.h"
#include "battle_hud/results/BattleLogDisplayItem.h"
#include "model/battle/BattleUtility.h"
#include "services/DebugMember.h"
#include "services/ServiceLocator.h"

FIELDS(BattleLogDisplayPanel, _battleLogElementPrefab, _contentRect, ToggleOnOff, ToggleOnOffText, Main)
DEBUG_MEMBER(BattleLogDisplayPanel::ShowAllEvents, DebugToggleAttribute("BattleLog/Show All Battle Log Events"))

static constexpr float SECONDS_BETWEEN_FADES = 0.2f;

void BattleLogDisplayPanel::Init() {
    Panel::Init();
    ServiceLocator::Populate(_prefabPoolManager, _encounterManager);
    _encounterManager->BattleEventLog().OnEventAdded.AddListener(this, &BattleLogDisplayPanel::Show);
    // Must agree with _isOn, which starts false: SetBattleLogEnabled returns early when nothing
    // changes, so asking it for "off" here would hide nothing.
    Main->SetVisible(false);
    ToggleOnOff->OnClick.AddListener(this, &BattleLogDisplayPanel::OnToggleOnOff);
}

void BattleLogDisplayPanel::OnOpen() {
    _eventQueue.clear();
    Panel::OnOpen();
    const BattleData* battle = _encounterManager->BattleData();
    // Without a battle, or in a FirstTime one, the feed keeps the state it had.
    if (battle && BattleUtility::GetBattleType(battle) != BattleType::FirstTime)
        SetBattleLogEnabled(true);
}

void BattleLogDisplayPanel::OnClose() {
    _eventQueue.clear();
    // The list is swapped for an empty one first. An empty list also lets the next Show start a
    // batch.
    for (const Ref<BattleLogDisplayItem>& line : std::exchange(_currentList, {}))
        if (line)
            _prefabPoolManager->Release(&line->Owner());
    Panel::OnClose();
}

void BattleLogDisplayPanel::SetBattleLogEnabled(bool enable) {
    if (std::exchange(_isOn, enable) == enable)
        return;
    Main->SetVisible(enable);
    ToggleOnOffText->SetText(
        Format("BATTLE LOG\n<color={0}>{1}</color>", enable ? "\"green\"" : "\"red\"", enable ? "ON" : "OFF"));
}

void BattleLogDisplayPanel::Show(const BattleEventLogItem& item) {
    if (State() != PanelState::Open || (!ShowAllEvents && item.Priority < BattleEventPriority::High))
        return;
    _eventQueue.push_back(item);
    // With no line in flight, no completion will come to set this, so the first event has to do
    // it.
    _canDequeue |= _currentList.empty();
}

void BattleLogDisplayPanel::OnFrame() {
    if (!_canDequeue || _eventQueue.empty())
        return;
    // Takes the whole queue at once, so an event that arrives during the loop waits for the next
    // batch. Three events begin to fade after 0, 0.2 and 0.4 seconds.
    for (float before = 0; const BattleEventLogItem& item : std::exchange(_eventQueue, {})) {
        const Ref<BattleLogDisplayItem> line = CreateBattleLogItem(item);
        line->PlayAnimation(0, before++ * SECONDS_BETWEEN_FADES, [this, line] { OnAnimationComplete(line); });
    }
    _canDequeue = false;
}

Ref<BattleLogDisplayItem> BattleLogDisplayPanel::CreateBattleLogItem(const BattleEventLogItem& item) {
    Ref<BattleLogDisplayItem> line = _prefabPoolManager->RetrieveOrInstantiate(_battleLogElementPrefab, _contentRect.Get());
    line->Setup(item);
    _currentList.push_back(line);
    return line;
}

void BattleLogDisplayPanel::OnAnimationComplete(Ref<BattleLogDisplayItem> line) {
    // `line` is passed by value, so it still refers to the line once the list has dropped it.
    std::erase(_currentList, line);
    _prefabPoolManager->Release(&line->Owner());
    _canDequeue = true;
}
