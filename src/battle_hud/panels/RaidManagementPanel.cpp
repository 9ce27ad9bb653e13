/*
 * Shows the player's hero squads on opening, on one large card or a row of small ones, and keeps
 * their selection marks in step with the input manager. The select-all button marks nothing
 * itself: it asks the input manager, and OnSquadSelectionChange paints whatever selection that
 * reports. Closing takes the listener away and empties the cards.
 */
#include "battle_hud/panels/RaidManagementPanel.h"
#include "battle/encounters/EncounterManager.h"
#include "battle_hud/input/BattleInputManager.h"
#include "battle_hud/panels/GodAbilityGroup.h"
#include "battle_hud/panels/SquadStatusElement.h"
#include "combat/ai/Squad.h"
#include "combat/units/UnitManager.h"
#include "model/battle/BattleData.h"
#include "model/battle/BattleType.h"
#include "services/ServiceLocator.h"

FIELDS(RaidManagementPanel, _singleSquadGroupParent, _multiSquadGroupParent, _squadDisplaysMulti, _allSelectedHighlight,
       _selectAllButton, _squadDisplaysSingle, _raidAbilityGroup)

void RaidManagementPanel::Init() {
    Panel::Init();
    ServiceLocator::Populate(_battleInputManager);
    _selectAllButton->OnClick.AddListener(this, &RaidManagementPanel::OnSelectAllButton);
}

static RaidManagementPanel::Squads SquadsOfHeroes() {
    RaidManagementPanel::Squads squads;
    // The leader that the squad began with decides, so a squad stays in the list after its lead
    // has passed on.
    for (const std::shared_ptr<Squad>& squad : ServiceLocator::Get<UnitManager>()->Squads())
        if (squad->IsPlayerControlled && squad->InitialLeader && squad->InitialLeader->IsCharacter)
            squads.push_back(squad);
    return squads;
}

void RaidManagementPanel::OnOpen() {
    const EncounterManager& encounters = *ServiceLocator::Get<EncounterManager>();
    if (encounters.BattleType() == BattleType::CloneTower)
        return;  // the tower has a panel of its own
    _battleInputManager->OnSquadSelectionChanged.AddListener(this, &RaidManagementPanel::OnSquadSelectionChange);
    // Two or more squads get the row. Without any, SetSquadSingle is given null, which hides both
    // groups.
    const Squads squads = SquadsOfHeroes();
    if (squads.size() > 1)
        SetSquadMulti(squads);
    else
        SetSquadSingle(squads.empty() ? nullptr : squads.front());
    // Binding a card clears its mark, and the event tells only of changes, so the present
    // selection is applied by hand once the cards are filled.
    OnSquadSelectionChange(_battleInputManager->MultiSelectedSquads);

    const bool hasAbility = encounters.BattleData() && !encounters.BattleData()->_raidAbilities.empty();
    _raidAbilityGroup->SetActive(hasAbility);
    if (hasAbility)
        _raidAbilityGroup->Setup(encounters.PlayerEncounterDirector(), false);
    Panel::OnOpen();
}

void RaidManagementPanel::OnClose() {
    _battleInputManager->OnSquadSelectionChanged.RemoveListener(this, &RaidManagementPanel::OnSquadSelectionChange);
    // Both kinds are cleared, whichever was shown, so that each card drops its squad and its
    // listener on it.
    _squadDisplaysSingle->Clear();
    for (const Ref<SquadStatusElement>& card : _squadDisplaysMulti)
        card->Clear();
    Panel::OnClose();
}

static void Bind(SquadStatusElement& card, std::shared_ptr<Squad> squad) {
    if (squad)
        card.Init(std::move(squad));
    else
        card.Clear();
}

void RaidManagementPanel::SetSquadSingle(std::shared_ptr<Squad> squad) {
    _multiSquadGroupParent->SetActive(false);
    // The pointer is tested before it is moved into Bind, since it is empty afterwards.
    _singleSquadGroupParent->SetActive(bool(squad));
    Bind(*_squadDisplaysSingle, std::move(squad));
}

void RaidManagementPanel::SetSquadMulti(const Squads& squads) {
    _singleSquadGroupParent->SetActive(false);
    _multiSquadGroupParent->SetActive(true);
    _allSelectedHighlight->SetActive(false);
    // With five cards and three squads, the last two cards are hidden and emptied. Squads beyond
    // the number of cards aren't shown.
    for (size_t i = 0; i < _squadDisplaysMulti.size(); i++) {
        _squadDisplaysMulti[i]->SetActive(i < squads.size());
        Bind(*_squadDisplaysMulti[i], i < squads.size() ? squads[i] : nullptr);
    }
}

void RaidManagementPanel::OnSelectAllButton() {
    if (!_battleInputManager->InputAllowed())
        return;
    Squads squads;
    bool allSelected = true;
    // Cards without a squad don't count. With three squads of which two are selected, allSelected
    // ends false and all three get selected; pressed again with all three selected, it deselects
    // them.
    for (const Ref<SquadStatusElement>& card : _squadDisplaysMulti)
        if (card->Squad()) {
            squads.push_back(card->Squad());
            allSelected &= card->Selected();
        }
    if (allSelected)
        _battleInputManager->DeselectSquad();
    else
        _battleInputManager->MultiSelectSquads(std::move(squads));
}

void RaidManagementPanel::OnSquadSelectionChange(const Squads& squads) {
    auto show = [&](SquadStatusElement& card) { card.SetSelected(std::ranges::count(squads, card.Squad()) > 0); };
    show(*_squadDisplaysSingle);
    for (const Ref<SquadStatusElement>& card : _squadDisplaysMulti)
        show(*card);
    _allSelectedHighlight->SetActive(squads.size() > 1);
}

Vec2 RaidManagementPanel::GodAbilityPos() const { return _raidAbilityGroup->ButtonPos(); }
