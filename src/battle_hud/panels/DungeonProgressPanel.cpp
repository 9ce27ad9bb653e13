/*
 * Shows how far a party has come in a dungeon, as a bar with pips and a text. OnOpen finds the
 * mapper, listens for encounters that start or end, places the pips and draws once. Each such
 * event calls UpdateVisuals, which sets _doUpdate; OnFrame then redraws until the party has
 * stopped moving between rooms. OnClose removes pips and listeners.
 */
#include "battle_hud/panels/DungeonProgressPanel.h"
#include "battle/dungeons/DungeonMapper.h"
#include "battle/encounters/EncounterManager.h"
#include "combat/ai/Squad.h"
#include "combat/units/UnitManager.h"
#include "engine/canvas/Canvas.h"
#include "model/battle/BattleData.h"
#include "model/battle/BattleType.h"
#include "model/battle/DungeonSectionData.h"
#include "ui/UIManager.h"

FIELDS(DungeonProgressPanel, _dungeonProgressFill, _dungeonRoomPip, _bossRoomPip, _treasureRoomPip, _healRoomPip,
       _progressFillHandle, _dungeonProgressText)

void DungeonProgressPanel::OnOpen() {
    Panel::OnOpen();
    _dungeonMapper = SceneObjectUtility::FindObjectOfType<DungeonMapper>();
    if (!_dungeonMapper)
        return Close(false);
    ServiceLocator::Populate(_encounterManager, _unitManager);
    _encounterManager->OnEncounterStarted.AddListener(this, &DungeonProgressPanel::UpdateVisuals);
    _encounterManager->OnEncounterEnded.AddListener(this, &DungeonProgressPanel::UpdateVisuals);
    // The pips come first because CreatePips brings the layout up to date, and UpdateVisuals may
    // need the bar's width to place the handle.
    CreatePips();
    UpdateVisuals();
}

void DungeonProgressPanel::OnClose() {
    DestroyPips();
    _doUpdate = false;
    // Still null if OnOpen found no mapper and closed the panel before fetching the services.
    if (_encounterManager) {
        _encounterManager->OnEncounterStarted.RemoveListener(this, &DungeonProgressPanel::UpdateVisuals);
        _encounterManager->OnEncounterEnded.RemoveListener(this, &DungeonProgressPanel::UpdateVisuals);
    }
    Panel::OnClose();
}

/// 0 where they are drawn as the party goes.
static int ListedRooms(const BattleData* battle) { return battle ? int(battle->_dungeonSections.size()) : 0; }

// The index counts from 0, so index 2 of 5 listed rooms reads "3 / 5" and fills 0.6. Without
// listed rooms only the text is set here, and the bar is left to OnFrame.
void DungeonProgressPanel::UpdateVisuals() {
    _doUpdate = true;
    const int total = ListedRooms(_encounterManager->BattleData()), room = _dungeonMapper->CurrentDungeonIndex() + 1;
    if (total == 0)
        return _dungeonProgressText->SetText(Format("Floor: {0}", _dungeonMapper->CompletedDungeonCount() + 1));
    _dungeonProgressText->SetText(Format("{0} / {1}", room, total));
    ShowProgress(float(room), total);
}

void DungeonProgressPanel::OnFrame() {
    if (!_doUpdate || !_dungeonMapper)
        return;
    // On the move, the bar stands half a room back: index 2 of 5 gives 2.5 / 5 = 0.5. The first
    // frame that finds the party settled draws the full 0.6 and ends the updates.
    _doUpdate = IsMovingBetweenRooms();
    ShowProgress(float(_dungeonMapper->CurrentDungeonIndex() + 1) - (_doUpdate ? 0.5f : 0), _dungeonMapper->DungeonCount());
}

bool DungeonProgressPanel::IsMovingBetweenRooms() const {
    const auto party = _unitManager->Squads().FirstOrDefault([](const auto& squad) { return squad->IsPlayerControlled; });
    return party && !party->HasFocus();
}

void DungeonProgressPanel::ShowProgress(float rooms, int total) {
    _dungeonProgressFill->SetValue(total > 0 ? rooms / float(total) : 0);
    PutOnBar(*_progressFillHandle, _dungeonProgressFill->Value());
}

// Half the widget's own width is taken off to centre it on the spot: on a bar 400 wide, a pip 20
// wide at share 0.5 gets offset 190.
void DungeonProgressPanel::PutOnBar(Widget& widget, float share) const {
    widget.SetOffset({_dungeonProgressFill->Place().Width * share - widget.Place().Width / 2, 0});
}

const TemplateOf<Widget>& DungeonProgressPanel::PipOf(const DungeonSectionData& room) const {
    switch (room._roomType) {
    case DungeonSectionRoomType::Chest: return _treasureRoomPip;
    case DungeonSectionRoomType::Heal: return _healRoomPip;
    case DungeonSectionRoomType::Boss: return _bossRoomPip;
    default: return _dungeonRoomPip;
    }
}

void DungeonProgressPanel::CreatePips() {
    DestroyPips();
    auto add = [this](const TemplateOf<Widget>& pip) { _activePips.push_back(pip.Instantiate(&_dungeonProgressFill->Owner())); };
    const BattleData* battle = _encounterManager->BattleData();
    // A daily dungeon goes by number alone: 5 rooms give four plain pips and a boss pip. Other
    // battles choose a pip by the type of each listed room, and without battle data there are
    // none.
    if (_encounterManager->BattleType() == BattleType::DailyDungeon)
        for (int left = ListedRooms(battle) ? ListedRooms(battle) : _dungeonMapper->DungeonCount(); left > 0; left--)
            add(left > 1 ? _dungeonRoomPip : _bossRoomPip);
    else if (battle)
        for (const DungeonSectionData* room : battle->_dungeonSections)
            add(PipOf(*room));
    _progressFillHandle->MoveToLast();
    // PutOnBar reads the widths of the bar and of the new pips, so they must be laid out before
    // the loop.
    _uiManager->RootCanvas().LayoutNow();
    for (size_t i = 0; i < _activePips.size(); i++)
        PutOnBar(*_activePips[i], float(i + 1) / float(_activePips.size()));
}

void DungeonProgressPanel::DestroyPips() {
    // The list is emptied before its pips are destroyed, so a second call finds nothing to do.
    for (const Ref<Widget>& pip : std::exchange(_activePips, {}))
        pip->Destroy();
}
