/*
 * Binds a squad to a card and turns taps and drags on it into selection and orders. Init listens
 * for a change of leader, and each change rebuilds the members and the ability section, while
 * OnFrame refreshes only what depends on aiming and readiness. The selection itself is kept by
 * BattleInputManager; SetSelected just paints it. A drag is handed to the squad's marker.
 */
#include "battle_hud/panels/SquadStatusElement.h"
#include "assets/CanvasUtility.h"
#include "battle_hud/input/BattleInputManager.h"
#include "battle_hud/overlays/PlayerPlumbobOverlay.h"
#include "battle_hud/overlays/PlumbobPanel.h"
#include "battle_hud/panels/AbilityCooldownTimer.h"
#include "battle_hud/panels/GodAbilityGroup.h"
#include "battle_hud/panels/SquadMemberStatusElement.h"
#include "characters/cards/AbilityIcon.h"
#include "combat/abilities/Ability.h"
#include "combat/ai/Squad.h"
#include "combat/units/Unit.h"
#include "model/characters/CharacterClassData.h"
#include "model/squads/FormationData.h"
#include "services/ServiceLocator.h"
#include "ui/IfThere.h"
#include "ui/UIManager.h"

FIELDS(SquadStatusElement, _squadMembers, _button, _epicAbilityGroup, _activeAbilityGroup, _activeAbilityIcon,
       _abilityCooldownTimer, _abilityName, _abilityDescription, _formationGroup, _formationIcon, _formationName, _cancelGroup,
       _cancelHighlight)

void SquadStatusElement::OnCreated() {
    _button->OnClick.AddListener(this, &SquadStatusElement::OnClick);
    _activeAbilityIcon->MainButton()->SetEnabled(false);  // its taps are the card's
    if (_abilityDescription)
        CanvasUtility::LetTouchesThrough(_abilityDescription->Owner());
}

void SquadStatusElement::Init(std::shared_ptr<::Squad> squad) {
    // Has to run while _squad is still the old one, to take the listener off it.
    Clear();
    ServiceLocator::Populate(_battleInputManager);
    _squad = std::move(squad);
    _squad->OnActiveAbilityUnitChanged.AddListener(this, &SquadStatusElement::OnLeaderChanged);
    // The event tells only of later changes, so the first leader is shown by hand.
    OnLeaderChanged(_squad->ActiveAbilityUnit());
    _formationGroup->SetActive(_squad->FormationData);
    if (const FormationData* formation = _squad->FormationData) {
        _formationIcon->SetSprite(formation->_iconAsset);
        IfThere::SetText(_formationName, formation->_name);
    }
    // Asked again here, because ShowLeaderAbility hides this group when the leader has no active
    // ability, and the epic one may belong to another unit.
    ShowEpicAbility();
}

void SquadStatusElement::Clear() {
    if (_squad)
        _squad->OnActiveAbilityUnitChanged.RemoveListener(this, &SquadStatusElement::OnLeaderChanged);
    _squad = nullptr;
    for (const Ref<SquadMemberStatusElement>& member : _squadMembers)
        member->Clear();
    _selected = false;
    // A tap on the old squad mustn't pair with one on the next.
    _doubleTap.Forget();
    _epicAbilityGroup->Clear();
}

void SquadStatusElement::SetSelected(bool selected) {
    _selected = selected;
    for (const Ref<SquadMemberStatusElement>& member : _squadMembers)
        member->SetSelected(selected);
}

void SquadStatusElement::OnLeaderChanged(Unit* leader) {
    ShowMembers(leader);
    // ShowMembers binds the members anew, which clears their marks, so they are painted again from
    // _selected.
    SetSelected(_selected);
    ShowLeaderAbility(leader);
}

void SquadStatusElement::ShowMembers(Unit* leader) {
    // The leader comes first and the others follow in the squad's own order, without him a second
    // time.
    std::vector<Unit*> units;
    if (leader)
        units.push_back(leader);
    for (const Ref<Unit>& member : _squad->Units)
        if (!leader || member.Get() != leader)
            units.push_back(member.Get());
    // Cuts the list to the number of elements or fills it up with nulls. With four elements and
    // three units, the last element is hidden and cleared; a fifth unit wouldn't be shown.
    units.resize(_squadMembers.size());
    for (size_t i = 0; i < units.size(); i++) {
        _squadMembers[i]->SetActive(units[i]);
        if (units[i])
            _squadMembers[i]->Init(units[i]);
        else
            _squadMembers[i]->Clear();
    }
}

void SquadStatusElement::ShowLeaderAbility(const Unit* leader) {
    const std::shared_ptr<Ability> ability = leader ? leader->ActiveAbility : nullptr;
    _activeAbilityGroup->SetActive(bool(ability));
    IfThere::SetText(_abilityName, ability ? ability->Data()->_displayName : "");
    IfThere::SetText(_abilityDescription, ability ? ability->Data()->_displayDescription : "");
    IfThere::Show(_abilityDescription, bool(ability));
    // Without a leader or an active ability of his, the epic button and the timer go too.
    if (!ability) {
        _epicAbilityGroup->SetActive(false);
        return _abilityCooldownTimer->Hide();
    }
    _activeAbilityIcon->Init(dynamic_cast<const IUnlockableAbility*>(ability->ActiveAbilityData),
                             const_cast<UnitData*>(leader->UnitData), leader->Character);
    _abilityCooldownTimer->Init(ability);
    ShowEpicAbility();  // it went with the last leader, if all had fallen
}

void SquadStatusElement::ShowEpicAbility() {
    Unit* caster = _squad->EpicAbilityUnit();
    const bool hasOne = caster && caster->EpicAbility;
    _epicAbilityGroup->SetActive(hasOne);
    if (hasOne)
        _epicAbilityGroup->Setup(caster, true);
}

void SquadStatusElement::OnClick() {
    // The order matters: without a squad, or while input is barred, the tap isn't even counted
    // towards a double one. If Tap returns true, the click ends here and the selection stays as it
    // is.
    if (!_squad || !_battleInputManager->InputAllowed() ||
        _doubleTap.Tap([this] { return _squad->OrderUseLeaderAbility({}, true); }))
        return;
    // Asked before DeselectSquad, which would change the answer. A tap on the only selected squad
    // deselects it, a tap on one of several leaves it alone selected, and a tap on a fallen squad
    // just clears the selection.
    const bool selects = !_battleInputManager->IsSquadSingleSelected(_squad.get()) && _squad->IsAlive();
    _battleInputManager->DeselectSquad();
    if (selects)
        _battleInputManager->SelectSquad(_squad);
}

void SquadStatusElement::OnFrame() {
    const bool isAiming = IsAiming();
    // Set before the early return, so it also goes when there is no leader left.
    _cancelGroup->SetActive(isAiming);
    const Unit* leader = _squad ? _squad->ActiveAbilityUnit() : nullptr;
    if (!leader || !leader->ActiveAbility)
        return;
    _abilityCooldownTimer->ShowRefused(isAiming || !leader->CanExecuteActiveAbility());
    // Whoever sends the squad somewhere isn't asking what the ability does.
    IfThere::Show(_abilityDescription, isAiming || !_battleInputManager->IsInteractingWithWorld());
}

static PlayerPlumbobOverlay* MarkerOf(const Squad* squad) {
    return ServiceLocator::Get<UIManager>()->Get<PlumbobPanel>()->GetSquadPlumbob(squad);
}

void SquadStatusElement::OnBeginDrag(const PointerEvent& event) {
    if (!_squad || !_battleInputManager->InputAllowed())
        return;
    // A tap before the drag mustn't pair with one after it.
    _doubleTap.Forget();
    _inputDrag = true;
    Unit* leader = _squad->ActiveAbilityUnit();
    if (!leader || !leader->CanExecuteActiveAbility())
        return;
    // IsAiming looks at the selected squad, so this one has to be the sole selection before its
    // marker starts the drag.
    if (_battleInputManager->SelectedSquad() != _squad.get()) {
        _battleInputManager->DeselectSquad();
        _battleInputManager->SelectSquad(_squad);
    }
    if (PlayerPlumbobOverlay* marker = MarkerOf(_squad.get()))
        marker->OnBeginDrag(event);
}

void SquadStatusElement::OnEndDrag(const PointerEvent& event) {
    // The exchange stands first in the condition, so the flag is reset even if there is no marker.
    if (PlayerPlumbobOverlay* marker = MarkerOf(_squad.get()); std::exchange(_inputDrag, false) && marker)
        marker->OnEndDrag(event);
}

bool SquadStatusElement::IsAiming() const {
    // The squad is tested first, because the input manager is null until the first Init.
    return _squad && _battleInputManager->IsDraggingAbility() && _battleInputManager->SelectedSquad() == _squad.get();
}
