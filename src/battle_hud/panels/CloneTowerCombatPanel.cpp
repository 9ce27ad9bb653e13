#include "battle_hud/panels/CloneTowerCombatPanel.h"
#include "assets/CanvasUtility.h"
#include "battle/session/BattleState.h"
#include "battle_hud/input/BattleInputManager.h"
#include "battle_hud/panels/SquadStatusElement.h"
#include "combat/ai/Squad.h"
#include "combat/units/UnitManager.h"
#include "services/GameStateManager.h"

FIELDS(CloneTowerCombatPanel, _playerSquadElements, _enemySquadsElements, _aggregateHealthBarFill)

void CloneTowerCombatPanel::Init() {
    Panel::Init();
    ServiceLocator::Populate(_unitManager);
    _gameStateManager->GetState<BattleState>()->OnBattleActive.AddListener(this, &CloneTowerCombatPanel::OnBatteActive);
    ServiceLocator::Get<BattleInputManager>()->OnSquadSelectionChanged.AddListener(
        this, &CloneTowerCombatPanel::OnSquadSelectionChange);
    for (const Ref<SquadStatusElement>& card : _enemySquadsElements)
        CanvasUtility::LetTouchesThrough(card->Owner());  // nobody orders them about
    Clear();
}

void CloneTowerCombatPanel::OnClose() {
    Panel::OnClose();
    Clear();
}

void CloneTowerCombatPanel::Clear() {
    for (const Cards* cards : {&_playerSquadElements, &_enemySquadsElements})
        for (const Ref<SquadStatusElement>& card : *cards) {
            card->Clear();
            card->SetActive(false);
        }
}

void CloneTowerCombatPanel::OnBatteActive() {
    if (State() != PanelState::Open)
        return;
    Clear();
    auto own = _playerSquadElements.begin(), others = _enemySquadsElements.begin();
    for (const std::shared_ptr<Squad>& squad : _unitManager->Squads()) {
        const Cards& cards = squad->IsPlayerControlled ? _playerSquadElements : _enemySquadsElements;
        auto& next = squad->IsPlayerControlled ? own : others;
        if (next == cards.end())
            continue;
        (*next)->SetActive(true);
        (*next++)->Init(squad);
    }
}

void CloneTowerCombatPanel::OnSquadSelectionChange(const std::vector<std::shared_ptr<Squad>>& selected) {
    if (State() == PanelState::Open)
        for (const Ref<SquadStatusElement>& card : _playerSquadElements)
            card->SetSelected(std::ranges::count(selected, card->Squad()) > 0);
}

void CloneTowerCombatPanel::OnFrame() {
    if (State() != PanelState::Open)
        return;
    int64_t left = 0, whole = 0;
    for (const Unit* unit : _unitManager->Units())
        if (!unit->PlayerControlled) {
            left += unit->HitPointsStat()->Current();
            whole += unit->HitPointsStat()->Max();
        }
    _aggregateHealthBarFill->SetFillAmount(whole > 0 ? float(double(left) / double(whole)) : 0);
}
