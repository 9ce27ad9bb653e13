/*
 * Runs the button of a unit's epic or active ability. Setup binds the unit and the services,
 * OnAbiltyChanged loads the ability's look, and OnFrame then chooses between following the finger
 * and the resting state. Taps go through DoubleTap to CastInPlace. A drag begins in OnBeginDrag,
 * which selects the side and hands the ability to the BattleInputManager; that drag state is then
 * read back here to draw the button and to refuse another use.
 */
#include "battle_hud/panels/GodAbilityGroup.h"
#include "assets/CanvasUtility.h"
#include "assets/TagUtility.h"
#include "battle/encounters/EncounterDirectorSquad.h"
#include "battle/encounters/EncounterManager.h"
#include "battle_hud/input/BattleInputManager.h"
#include "battle_hud/panels/AbilityCooldownTimer.h"
#include "battle_hud/panels/PvpAbilityCostGroup.h"
#include "combat/abilities/Ability.h"
#include "combat/ai/Squad.h"
#include "combat/ai/UnitStrategyDriver.h"
#include "combat/effects/BuffSimulation.h"
#include "combat/units/Unit.h"
#include "engine/device/Input.h"
#include "model/abilities/GodAbilityData.h"
#include "services/ServiceLocator.h"
#include "ui/IfThere.h"

FIELDS(GodAbilityGroup, _mainButton, _activeAbilityGroup, _activeAbilityIcons, _abilityCooldownTimer, _cancelGroup,
       _cancelHighlight, _usagesGroup, _usagesCount, _abilityName, _dragIcon, _disabledGroup, _ccDisabledGroup, _manaFillBar,
       _manaCostGroupMet)

void GodAbilityGroup::OnCreated() {
    _originalDragIconPos = _dragIcon->Offset();
    CanvasUtility::LetTouchesThrough(_dragIcon->Owner());  // or the finger that drags it would never leave the cards
    // CastInPlace answers whether the cast went through, so after a refusal the next quick tap
    // tries again.
    _mainButton->OnClick.AddListener(this, [this] { _doubleTap.Tap([this] { return CastInPlace(); }); });
}

void GodAbilityGroup::Setup(Unit* unit, bool useEpicAbility) {
    _unit = unit;
    _useEpicAbility = useEpicAbility;
    ServiceLocator::Populate(_battleInputManager, _encounterManager);
    _encounterManager->OnParameterChanged.AddListener(this, &GodAbilityGroup::OnParameterChanged);
    // Comes last, since it reads the unit and the choice of ability set above and may ask the
    // encounter manager for a count.
    OnAbiltyChanged();
}

void GodAbilityGroup::OnAbiltyChanged() {
    const std::shared_ptr<Ability> ability = GetAbility();
    _activeAbilityGroup->SetActive(bool(ability));
    _godAbilityData = nullptr;
    if (!ability) {
        // Without a unit OnFrame stops early, which keeps ShowAtRest from using an ability that
        // isn't there. GetAbility then finds nothing either, so a later ability appears only after
        // another Setup.
        _unit = nullptr;
        return _abilityCooldownTimer->Hide();
    }
    for (const Ref<Image>& icon : _activeAbilityIcons)
        icon->SetSprite(ability->Data()->_abilityIconAsset);
    _abilityCooldownTimer->Init(ability);
    IfThere::SetText(_abilityName, ability->Data()->_displayName);
    IfThere::Show(_manaCostGroupMet, ability->SquadManaCost > 0);
    // Drawn as too dear at first; ShowAtRest sets the true state once it has compared the cost
    // with the squad's mana.
    if (_manaCostGroupMet && ability->SquadManaCost > 0)
        _manaCostGroupMet->SetCost(*ability, false);
    auto* god = dynamic_cast<const GodAbilityData*>(ability->ActiveAbilityData);
    if (god && god->_usageRestiction == UsageRestrictionType::EncounterParameter) {
        // Must be set before the call below, which ignores parameters while it is null. The
        // current value is fetched by hand because the listener hears only of changes.
        _godAbilityData = god;
        const std::string& name = god->_usagesTrackingEncounterParamenter;
        OnParameterChanged(name, _encounterManager->GetCurrentEncounterParameter(name));
    }
    _usagesGroup->SetActive(_godAbilityData);
}

void GodAbilityGroup::OnParameterChanged(const std::string& name, int value) {
    if (_godAbilityData && TagUtility::MatchTag(name, _godAbilityData->_usagesTrackingEncounterParamenter))
        _usagesCount->SetText(NumberText(value, "N0"));
}

Vec2 GodAbilityGroup::ButtonPos() const { return Canvas::Screen().PixelOf(*Owner().Get<Widget>()); }

std::shared_ptr<Ability> GodAbilityGroup::GetAbility() const {
    return !_unit ? nullptr : _useEpicAbility ? _unit->EpicAbility : _unit->ActiveAbility;
}

// The director's squad comes from the encounter manager and not from the unit, so selecting,
// dragging and casting each branch on this.
bool GodAbilityGroup::IsDirector() const { return _unit.Get() == _encounterManager->PlayerEncounterDirector(); }

// One member with a queued active ability is enough. Members that are gone are skipped, and a unit
// without a squad is never busy.
bool GodAbilityGroup::IsSquadBusy() const {
    return _unit->Squad() && std::ranges::any_of(_unit->Squad()->Units, [](const Ref<Unit>& member) {
               return member && member->StrategyDriver->HasActiveAbilityQueued();
           });
}

// False during any ability drag, this button's own included, so no second drag can begin
// meanwhile. The unit is tested first because the later checks use it.
bool GodAbilityGroup::CanUseAbility() const {
    return _unit && (_useEpicAbility ? _unit->CanExecuteEpicAbility() : _unit->CanExecuteActiveAbility()) &&
           !_battleInputManager->IsDraggingAbility() && !IsSquadBusy();
}

// Holds only while the ability is otherwise available and its counter is below 1. An ability whose
// uses aren't counted is never used up.
bool GodAbilityGroup::IsUsedUp() const {
    return _godAbilityData && GetAbility()->IsAvailable() &&
           _encounterManager->GetCurrentEncounterParameter(_godAbilityData->_usagesTrackingEncounterParamenter) < 1;
}

bool GodAbilityGroup::IsSideSelected() const {
    const IActiveAbilityOwner* selected = _battleInputManager->SelectedSquad();
    return IsDirector() ? selected == _encounterManager->PlayerEncounterDirectorSquad().get() : selected == _unit->Squad().get();
}

// The director's order goes straight to its squad without asking CanUseAbility; other units must
// pass that check first.
bool GodAbilityGroup::CastInPlace() {
    if (!_unit || !_battleInputManager->InputAllowed())
        return false;
    if (IsDirector())
        return _encounterManager->PlayerEncounterDirectorSquad()->OrderUseLeaderAbility({}, true);
    return CanUseAbility() && (_useEpicAbility ? _unit->AttemptEpicAbility(true, {}) : _unit->AttemptActiveAbility(true, {}));
}

void GodAbilityGroup::OnBeginDrag(const PointerEvent& event) {
    if (!_battleInputManager || !_battleInputManager->InputAllowed())
        return;
    // Forgotten even if the drag is then refused, so a tap before a drag and one after it don't
    // make a double tap.
    _doubleTap.Forget();
    _lastPointerEvent = event;
    if (!CanUseAbility())
        return;
    _battleInputManager->DeselectSquad();
    if (IsDirector())
        _battleInputManager->SelectSpecialSquad(_encounterManager->PlayerEncounterDirectorSquad());
    else
        _battleInputManager->SelectSquad(_unit->Squad());
    _battleInputManager->FingerIdDown = event.Finger;
    // Comes after the CanUseAbility check, which would fail once a drag is under way.
    _battleInputManager->SetIsDraggingAbility(true, GetAbility(), _unit.Get());
}

void GodAbilityGroup::OnPointerEnter(const PointerEvent&) {
    _cancelHighlight->SetActive(_battleInputManager && _battleInputManager->IsDraggingAbility());
}

void GodAbilityGroup::OnFrame() {
    if (!_unit)
        return;
    // Each button of the selected side offers to cancel, but only the one whose ability is being
    // dragged follows the finger.
    const bool isCancel = _battleInputManager->IsDraggingAbility() && IsSideSelected();
    _cancelGroup->SetActive(isCancel);
    if (isCancel && _lastPointerEvent && _battleInputManager->DraggingAbility() == GetAbility())
        FollowFinger();
    else
        ShowAtRest(isCancel);
}

void GodAbilityGroup::FollowFinger() {
    _manaFillBar->SetFillAmount(1);
    _dragIcon->SetActive(true);
    _disabledGroup->SetActive(false);
    _ccDisabledGroup->SetActive(false);
    // Once the touch has ended, the icon stays where it last was until ShowAtRest puts it back.
    if (const Touch* touch = Input::FindTouch(_lastPointerEvent->Finger))
        CanvasUtility::MoveTo(*_dragIcon, touch->Position);
}

void GodAbilityGroup::ShowAtRest(bool isCancel) {
    const Squad* squad = _unit->Squad().get();
    const int cost = GetAbility()->SquadManaCost;
    // With 3 mana against a cost of 5 the bar fills to 0.6. A squad without a mana pool is never
    // short, so its bar stays full.
    const bool isShort = squad && squad->SquadManaMax() > 0 && squad->SquadManaCurrent() < cost;
    if (_manaCostGroupMet && squad && squad->SquadManaMax() > 0)
        _manaCostGroupMet->SetCost(*GetAbility(), !isShort);
    _manaFillBar->SetFillAmount(isShort ? float(squad->SquadManaCurrent()) / float(cost) : 1);

    const bool usable = CanUseAbility();
    _dragIcon->SetOffset(_originalDragIconPos);
    _dragIcon->SetActive(usable);

    // While mana is short, its bar says why the ability can't be used.
    const BuffSimulation& buffs = *_unit->Buffs;
    // Short of mana and nothing else: no overlay. Short and stunned: the _ccDisabledGroup. Short,
    // stunned and with a busy squad: waits wins, so the _disabledGroup shows. With enough mana
    // isBarred is true and waits false, so a stun comes before a busy squad. The two overlays
    // never show together.
    const bool isBarred = !isShort || IsUsedUp(), waits = !isBarred && IsSquadBusy();
    const bool isHeld = !waits && (buffs.IsCharmed() || buffs.IsFrozen() || buffs.IsStunned());
    const bool saysWhy = !usable && !isCancel;
    _ccDisabledGroup->SetActive(saysWhy && isHeld);
    _disabledGroup->SetActive(saysWhy && !isHeld && (isBarred || waits));
}
