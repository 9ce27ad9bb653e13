/*
 * Makes a button for each battle that has no dungeon sections. A press hands the battle to the
 * raid state and closes the panel. The buttons are made in Init, not at each opening.
 */
#include "debug/panels/RaidSelectPanel.h"
#include "battle_setup/RaidSelectState.h"
#include "model/battle/BattleData.h"
#include "model/data/Records.h"
#include "services/GameStateManager.h"

FIELDS(RaidSelectPanel, _backButton, _buttonTemplate, _contentRect)

void RaidSelectPanel::Init() {
    Panel::Init();
    _backButton->OnClick.AddListener(this, &RaidSelectPanel::OnBackButton);
    for (BattleData* battle : AllRecords<BattleData>()) {
        if (!battle->_dungeonSections.empty())
            continue;
        Ref<Button> button = _buttonTemplate.Instantiate(_contentRect.Get());
        button->Owner().SetName(battle->_guid);
        button->Owner().GetInChildren<Text>(true)->SetText(battle->_name);
        // The pointer is caught by value, so each button keeps its own battle.
        button->OnClick.AddListener(this, [this, battle] { ConfigureRaid(battle); });
    }
}

void RaidSelectPanel::ConfigureRaid(BattleData* battleData) {
    _gameStateManager->GetState<RaidSelectState>()->EnterStateRaidConfig({.BattleData = battleData});
    Close(true);
}
