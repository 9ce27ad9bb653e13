/*
 * Shows cards for the player's characters, a health bar for each side and the squad's mana. Init
 * subscribes to the battle state, whose OnBattleActive fills the cards, while OnFrame adds up
 * health and reads mana anew each frame. Both wait for the panel to be open, and closing it clears
 * and hides the cards.
 */
#include "battle_hud/panels/PvpCombatPanel.h"
#include "battle/session/BattleState.h"
#include "battle_hud/panels/PvpUnitStatusElement.h"
#include "combat/ai/Squad.h"
#include "combat/units/UnitManager.h"
#include "services/GameStateManager.h"
#include "ui/FillRows.h"
#include "ui/IfThere.h"

FIELDS(PvpCombatPanel, _allyUnits, _allySumHealth, _enemySumHealth, _allySquadManaPoolGroup, _allySquadManaText,
       _allySquadManaBar)

void PvpCombatPanel::Init() {
    Panel::Init();
    ServiceLocator::Populate(_unitManager);
    _battleState = _gameStateManager->GetState<BattleState>();
    _battleState->OnBattleActive.AddListener(this, &PvpCombatPanel::OnBatteActive);
    // No card has a hero yet, so they stay hidden until the battle becomes active.
    for (const Ref<PvpUnitStatusElement>& card : _allyUnits)
        card->SetActive(false);
}

void PvpCombatPanel::OnClose() {
    Panel::OnClose();
    Clear();
}

void PvpCombatPanel::Clear() {
    for (const Ref<PvpUnitStatusElement>& card : _allyUnits) {
        card->Clear();
        card->SetActive(false);
    }
}

void PvpCombatPanel::OnBatteActive() {
    if (State() != PanelState::Open)
        return;
    std::vector<Unit*> heroes;
    // Player units without a Character get no card.
    for (Unit* unit : _unitManager->PlayerUnits())
        if (unit->Character)
            heroes.push_back(unit);
    FillRows(_allyUnits, heroes, [](PvpUnitStatusElement& card, Unit* hero) { card.Init(hero); });
}

void PvpCombatPanel::OnFrame() {
    if (State() != PanelState::Open)
        return;
    struct Sum {
        float Current = 0, Most = 0;
        // Health is pooled, not averaged: 50 of 100 and 300 of 300 make 350 / 400 = 0.875. A side
        // without units gives 0.
        float Share() const { return Most > 0 ? Current / Most : 0; }
    } own, others;
    std::shared_ptr<Squad> squad;
    for (const Unit* unit : _unitManager->Units()) {
        // The sums go by class data, whereas the cards go by Character.
        if (!unit->CharacterClassData)
            continue;
        Sum& side = unit->PlayerControlled ? own : others;
        side.Current += float(unit->HitPointsStat()->Current());
        side.Most += float(unit->HitPointsStat()->Max());
        // The first counted player unit that has a squad decides whose mana is shown.
        if (unit->PlayerControlled && !squad)
            squad = unit->Squad();
    }
    _allySumHealth->SetFillAmount(own.Share());
    _enemySumHealth->SetFillAmount(others.Share());

    const bool hasMana = squad && squad->SquadManaMax() > 0;
    IfThere::Show(_allySquadManaPoolGroup, hasMana);
    if (!hasMana)
        return;
    IfThere::SetText(_allySquadManaText, Format("{0}/{1}", squad->SquadManaCurrent(), squad->SquadManaMax()));
    IfThere::SetValue(_allySquadManaBar, squad->SquadManaNormalized());
}
