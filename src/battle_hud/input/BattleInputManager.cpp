/*
 * Turns a finger's press, drag and release into selecting squads, giving orders and cancelling
 * them. OnTapDown runs for every frame of a press: the first may select a squad, and while one is
 * selected each updates either the ability drag or the squads' order. OnTapUp lets Release cancel,
 * carry out the order or name the next squad, and ForgetPress then clears the press. SelectedSquad
 * reads the selection from SpecialSelectedSquad or MultiSelectedSquads; selecting slows the battle
 * and DeselectSquad ends that. OnBattleStart and OnBattleEnd belong in pairs, as they add and
 * remove the same listeners.
 */
#include "battle_hud/input/BattleInputManager.h"
#include "battle/cinematics/CinematicBattleSequence.h"
#include "battle/encounters/EncounterDirectorSquad.h"
#include "battle/encounters/EncounterManager.h"
#include "battle/ground/NavMeshRenderer.h"
#include "battle_hud/overlays/PlayerPlumbobOverlay.h"
#include "combat/abilities/Hazard.h"
#include "combat/abilities/HazardManager.h"
#include "combat/ai/Squad.h"
#include "combat/units/UnitManager.h"
#include "combat/visuals/UnitPostRender.h"
#include "engine/device/Input.h"
#include "engine/render/Line.h"
#include "engine/scene/Object.h"
#include "model/battle/BattleData.h"
#include "services/ServiceLocator.h"

FIELDS(BattleInputManager, _walkableAreaMaterial, _abilityEnemyTargetingMaterial, _abilityAllyTargetingMaterial,
       _abilityTargetingMaterial, _positionOrderStartRadius, _positionOrderEndRadius, _positionOrderLerpDuration,
       _positionOrderHoldTimeThreshold, _holdFocusColor, _moveFocusColor)

static EncounterManager& Encounters() { return *ServiceLocator::Get<EncounterManager>(); }

void BattleInputManager::OnBattleStart(Camera* camera) {
    Initialize(camera);
    ForgetPress();  // the last battle may have ended under a finger
    _ignorePointerEvents = false;
    ServiceLocator::Populate(_unitManager, _hazardManager, _postRender);
    _postRender->PostRenderSignal.AddListener(this, &BattleInputManager::OnPostRender);
    _hazardManager->OnHazardDeregistered.AddListener(this, &BattleInputManager::OnHazardDeregistered);
    _unitManager->OnUnitDeath.AddListener(this, &BattleInputManager::OnUnitDeath);
    if (_navMeshRenderer)
        Log::Error("already generated nav mesh renderer. was init called twice?");
    else {
        _navMeshRenderer = Object::Create("NavMeshRenderer")->Add<NavMeshRenderer>();
        _navMeshRenderer->Init(_walkableAreaMaterial);
    }
    EnableWalkableAreaVisual(false);
}

// Clearing the reference lets the next OnBattleStart build a new renderer and lets
// ShowPreviewLines make new lines.
template <class T> static void DestroyAndForget(Ref<T>& component) {
    if (component)
        component->Owner().Destroy();
    component = nullptr;
}

void BattleInputManager::OnBattleEnd() {
    Unitialize();
    _previewTargetInteractable = nullptr;
    _previewAbilityTargets.clear();
    MultiSelectedSquads.clear();
    // Null until a battle has started, in which case there are no listeners to remove.
    if (_postRender) {
        _postRender->PostRenderSignal.RemoveListener(this, &BattleInputManager::OnPostRender);
        _hazardManager->OnHazardDeregistered.RemoveListener(this, &BattleInputManager::OnHazardDeregistered);
        _unitManager->OnUnitDeath.RemoveListener(this, &BattleInputManager::OnUnitDeath);
    }
    DestroyAndForget(_navMeshRenderer);
    std::ranges::for_each(_abilityLinePreviewFx, DestroyAndForget<Line>);
}

bool BattleInputManager::InputAllowed() const {
    const BattleData* battle = Encounters().BattleData();
    return !battle || !battle->_disallowInput;
}

/// While one finger drags, another may touch the HUD, which is no order.
bool BattleInputManager::IsOtherFinger(int fingerId) const {
    // Once the dragging finger is no longer among the touches, other fingers are let through, so a
    // drag whose release never arrived does not lock them out.
    return (_isMoveDragging || _isAbilityDragging) && fingerId != FingerIdDown && Input::FindTouch(FingerIdDown);
}

void BattleInputManager::OnTapDown(Vec2 position, int fingerId) {
    // A pause blocks presses but not releases, so a finger lifted during a pause still ends its
    // press.
    if (!InputAllowed() || Encounters().IsPaused() || IsOtherFinger(fingerId))
        return;
    // OnTapDown is called again for each frame the finger stays down; an empty start position is
    // what marks a new press.
    const bool isFirstFrame = !_startDownPosition;
    if (isFirstFrame) {
        _holdTime = 0;
        _startDownPosition = position;
        if (!SelectedSquad() && !CinematicBattleSequence::IsShown())  // a selection would slow the film down
            TrySelectSquad(position);
    }
    BaseInputManager::OnTapDown(position, fingerId);
    if (!SelectedSquad())
        return;
    if (_isAbilityDragging)
        UpdateAbilityDrag(position);
    else
        UpdateSelectedSquads(position, isFirstFrame);
}

void BattleInputManager::OnTapUp(Vec2 position, int fingerId) {
    if (!InputAllowed() || IsOtherFinger(fingerId))
        return;
    // A press that has only selected keeps its squad and shows where it can walk. A release whose
    // press was never taken up gives no order, because IsPointerDown is still false.
    std::shared_ptr<Squad> next;
    // A flick may begin an ability's drag in the very frame in which it ends.
    if (SelectedSquad() && IsPointerDown && (!_ignorePointerEvents || _isAbilityDragging))
        next = Release(position);
    else if (!MultiSelectedSquads.empty())
        EnableWalkableAreaVisual(true);
    ForgetPress();
    if (next)
        SelectSquad(next);
    // Comes last because SelectSquad sets the flag again. If it stayed set, the next press would
    // still count as one that only selects.
    _ignorePointerEvents = false;
}

void BattleInputManager::ForgetPress() {
    _isMoveDragging = IsPointerDown = false;
    _startDownPosition.reset();
    _holdTime.reset();
}

static bool CanBeSelected(const Unit& unit) { return unit.PlayerControlled && unit.IsAlive() && unit.CanBeInteractedWith(); }

// The checks run in order of precedence: the cancel button, then a drag or a previewed target,
// then a tap on one of the player's own units. Whatever is not such a tap goes to CompleteDrag,
// which answers whether the selection is finished.
std::shared_ptr<Squad> BattleInputManager::Release(Vec2 position) {
    HideFocusSelection();
    if (IsOverCancelButton(position)) {
        DeselectSquad();
        return nullptr;
    }
    Unit* tapped = nullptr;
    if (_isMoveDragging || _isAbilityDragging || _previewTargetInteractable || !TryGetUnit(position, true, true, tapped) ||
        !CanBeSelected(*tapped)) {
        if (CompleteDrag(position))
            DeselectSquad();
        return nullptr;
    }
    // Worked out before DeselectSquad empties the list. With squad A alone selected, a tap on B
    // returns B for OnTapUp to select, and a tap on A merely deselects. With A and B selected, a
    // tap on either merely deselects.
    const bool switches = MultiSelectedSquads.size() == 1 && MultiSelectedSquads.front() != tapped->Squad();
    DeselectSquad();
    return switches ? tapped->Squad() : nullptr;
}

bool BattleInputManager::IsInteractingWithWorld() const {
    // An empty hold time means that a drag has begun, which counts at once; otherwise the finger
    // must have been down for more than 0.03 seconds.
    return IsPointerDown && !_ignorePointerEvents && (!_holdTime || *_holdTime > HOLD_THRESHOLD);
}

bool BattleInputManager::IsHoveringOver(const ICombatInteractable* interactable) const {
    return interactable && interactable == _previewTargetInteractable.get();
}

IActiveAbilityOwner* BattleInputManager::SelectedSquad() const {
    // The director's squad takes precedence, which is why MultiSelectSquads has to clear it.
    if (SpecialSelectedSquad)
        return SpecialSelectedSquad.get();
    return MultiSelectedSquads.empty() ? nullptr : MultiSelectedSquads.front().get();
}

bool BattleInputManager::IsSquadSingleSelected(const Squad* squad) const {
    return MultiSelectedSquads.size() == 1 && MultiSelectedSquads.front().get() == squad;
}

void BattleInputManager::TrySelectSquad(Vec2 position) {
    Unit* unit = nullptr;
    // Units can stand behind one another: if the first cannot be interacted with, the rest of the
    // ray is searched for one that can.
    if (TryGetUnit(position, true, false, unit) && !unit->CanBeInteractedWith())
        TryGetUnitRaycastAll(position, true, false, unit);
    if (unit && CanBeSelected(*unit) && unit->Squad())
        SelectSquad(unit->Squad());
}

void BattleInputManager::MultiSelectSquads(Squads squads) {
    MultiSelectedSquads = squads;
    SpecialSelectedSquad = nullptr;
    for (const std::shared_ptr<Squad>& squad : squads) {
        ServiceLocator::Get<UnitManager>()->OnSquadSelectedModeEnabled(squad.get(), true);
        squad->EnableSquadSelectionFx(true);
        if (const FocusRef focus = squad->CurrentFocus())
            focus->EnableSelectionFx(true);
    }
    Encounters().SetSlowdownState(true);
    // Lifting the finger that selected must not give an order as well; OnTapUp clears this.
    _ignorePointerEvents = true;
    EnableWalkableAreaVisual(true);
    // Passes the local copy, so a listener that changes the selection does not alter the list
    // being handed round.
    OnSquadSelectionChanged.Invoke(squads);
}

// Taking the squad by value keeps it alive even if DeselectSquad drops another reference to it.
// OnSquadSelectionChanged is not raised for the new selection.
void BattleInputManager::SelectSpecialSquad(std::shared_ptr<EncounterDirectorSquad> squad) {
    DeselectSquad();
    SpecialSelectedSquad = std::move(squad);
    Encounters().SetSlowdownState(true);
    _ignorePointerEvents = true;
}

// May be called with nothing selected: drag, ring, preview and slowdown are reset regardless, but
// listeners are told only if squads were selected.
void BattleInputManager::DeselectSquad() {
    ResetOrderRing();
    EnableWalkableAreaVisual(false);
    SetIsDraggingAbility(false, nullptr, nullptr);
    SpecialSelectedSquad = nullptr;
    SetPreviewTarget(nullptr);
    if (!MultiSelectedSquads.empty()) {
        // Goes through MultiSelectedSquads, so it has to run before the list is cleared.
        HideFocusSelection();
        for (const std::shared_ptr<Squad>& squad : MultiSelectedSquads) {
            squad->EnableGroundTargetFx(false);
            squad->EnableSquadSelectionFx(false);
        }
        ServiceLocator::Get<UnitManager>()->OnSquadSelectedModeEnabled(nullptr, false);
        MultiSelectedSquads.clear();
        OnSquadSelectionChanged.Invoke(Squads());
    }
    Encounters().SetSlowdownState(false);
}

void BattleInputManager::HideFocusSelection() const {
    for (const std::shared_ptr<Squad>& squad : MultiSelectedSquads)
        if (const FocusRef focus = squad->CurrentFocus())
            focus->EnableSelectionFx(false);
}

void BattleInputManager::EnableWalkableAreaVisual(bool enable) const {
    if (_navMeshRenderer)
        _navMeshRenderer->EnableWalkableAreaVisual(enable, _walkableAreaMaterial);
}

void BattleInputManager::OnHazardDeregistered(std::shared_ptr<Hazard> hazard) {
    // Without this, lifting the finger could still aim an order at a hazard that is gone.
    if (IsHoveringOver(hazard.get()))
        _previewTargetInteractable = nullptr;
}

/// Nobody is left to take an order, and the battle goes on at its own pace.
void BattleInputManager::OnUnitDeath() {
    auto hasFallen = [](const std::shared_ptr<Squad>& squad) {
        // A squad without members counts as fallen too, as none_of is true for an empty list.
        return std::ranges::none_of(squad->Units, [](const Ref<Unit>& member) { return member && member->IsAlive(); });
    };
    // all_of is true for an empty list, so without the first test any death would deselect a
    // director's squad.
    if (!MultiSelectedSquads.empty() && std::ranges::all_of(MultiSelectedSquads, hasFallen))
        DeselectSquad();
}

void BattleInputManager::OnPostRender() {
    if (!DrawAbilityAreas())
        DrawOrderRing();
}

bool BattleInputManager::IsOverCancelButton(Vec2 position) const {
    Widget* hit = nullptr;
    const AbstractPlumbobOverlay* overlay = GetHoveredOverPlumbob(position, hit);
    // With no overlay, a hit means the squads' cards, and releasing there cancels as well.
    if (!overlay)
        return hit != nullptr;
    // On an overlay, just the cancel object of the selected squad's own marker counts; another
    // squad's marker does not cancel.
    const auto* marker = dynamic_cast<const PlayerPlumbobOverlay*>(overlay);
    return marker && marker->CancelObject() == &hit->Owner() && marker->Squad().get() == SelectedSquad();
}
