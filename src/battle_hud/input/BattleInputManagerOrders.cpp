/*
 * Turns a pointer that is held or dragged from the selected squads into orders for them.
 * UpdateSelectedSquads settles what lies under the pointer and keeps it as the previewed target,
 * along with the centre and radius of the order ring. CompleteDrag then reads that same state to
 * choose between an ability, a focus order and a move, so the preview has to be up to date before
 * the drag is completed. Focus and move orders go out squad by squad and report whether all of
 * them obeyed.
 */
#include "battle_hud/input/BattleInputManager.h"
#include "battle_hud/overlays/HazardPlumbobOverlay.h"
#include "battle_hud/overlays/SquadPlumbobOverlay.h"
#include "combat/abilities/Hazard.h"
#include "combat/abilities/HazardManager.h"
#include "combat/ai/Squad.h"
#include "combat/ai/UnitStrategyDriver.h"
#include "combat/movement/GroundPositionFocus.h"
#include "combat/units/UnitManager.h"
#include "combat/visuals/UnitPostRender.h"
#include "engine/base/Time.h"
#include "model/abilities/BuffData.h"
#include "model/data/Records.h"
#include "model/globals/CombatGlobalsData.h"
#include "model/globals/GlobalsData.h"

/// A squad without a leader refuses nothing.
static bool Obeys(Squad& squad, UnitCapability commands) {
    const Unit* leader = squad.GetLeader();
    return !leader || leader->HasCapability(commands);
}

static bool MayTarget(const std::shared_ptr<Squad>& squad) { return Obeys(*squad, UnitCapability::GiveTargetingCommands); }

// Either capability lets the ground be considered. OrderMove is stricter: it sends a squad only
// with GiveMoveCommands, and GiveHoldCommands just decides whether the order may hold.
static bool MayMove(const std::shared_ptr<Squad>& squad) {
    return Obeys(*squad, UnitCapability::GiveMoveCommands) || Obeys(*squad, UnitCapability::GiveHoldCommands);
}

void BattleInputManager::UpdateSelectedSquads(Vec2 position, bool isFirstFrame) {
    // Has to come first, because passing the drag threshold clears _ignorePointerEvents and so
    // lets this same call go on.
    UpdateMoveDrag(position);
    if (_ignorePointerEvents)
        return;
    Hover hover = HoverAt(position);
    // One squad that may neither move nor hold drops the ground point for the whole selection, and
    // with it the search in TargetOnGround.
    const std::optional<Vec3> ground =
        std::ranges::all_of(MultiSelectedSquads, MayMove) ? TryGetGroundPosition(position) : std::nullopt;
    // A marker or unit hit directly wins; the search around the ground point is only the fallback.
    if (!hover.Target && ground)
        hover.Target = TargetOnGround(*ground);
    // The own squad is tested again here because the fallback above may have found an enemy behind
    // its marker.
    SetPreviewTarget(std::ranges::all_of(MultiSelectedSquads, MayTarget) && !hover.IsOwnSquad ? hover.Target : nullptr);

    // The selected squad's marker always blocks a ground order. Another player unit does so only
    // until the move drag has begun, so that squads can be sent to ground where their friends
    // stand.
    const bool isOnOwn = hover.IsOwnSquad || (hover.IsPlayerUnit && !_isMoveDragging);
    // Reads the preview target that was set just above, so these two steps can't be swapped.
    const bool isOnGround = !_previewTargetInteractable && ground && !isOnOwn && !isFirstFrame;
    if (isOnGround)
        GrowOrderRing(*ground);
    else
        ResetOrderRing();
    for (const std::shared_ptr<Squad>& squad : MultiSelectedSquads)
        squad->EnableGroundTargetFx(isOnGround || _previewTargetInteractable);
    ShowOrderLines(ground);
}

// Until the drag has begun, _startDownPosition must be set. With a threshold of 10, a distance of
// 10 still counts as holding and 11 starts the drag. Coming back within the threshold doesn't end
// it, as the distance is no longer asked.
void BattleInputManager::UpdateMoveDrag(Vec2 position) {
    if (!_isMoveDragging && glm::distance(position, *_startDownPosition) <= float(_dragThresholdPx)) {
        if (_holdTime)
            *_holdTime += Time::Delta();
        return;
    }
    _holdTime.reset();
    _ignorePointerEvents = false;
    _isMoveDragging = true;
    EnableWalkableAreaVisual(true);
    // The previewed target keeps its effect: SetPreviewTarget does nothing for an unchanged
    // target, so it wouldn't switch the effect on again.
    for (const std::shared_ptr<Squad>& squad : MultiSelectedSquads)
        if (const FocusRef focus = squad->CurrentFocus(); focus && focus != _previewTargetInteractable)
            focus->EnableSelectionFx(false);
}

// Markers go before units. A marker that is hit ends the search even if its squad can't be
// targeted, in which case the target is null.
BattleInputManager::Hover BattleInputManager::HoverAt(Vec2 position) const {
    Widget* hit = nullptr;
    const AbstractPlumbobOverlay* overlay = GetHoveredOverPlumbob(position, hit);
    if (const auto* marker = dynamic_cast<const SquadPlumbobOverlay*>(overlay))
        return {.Target = marker->Squad()->CanBeTargetedByPlayerSquad() ? marker->Squad() : nullptr,
                .IsOwnSquad = marker->Squad().get() == SelectedSquad()};
    if (const auto* marker = dynamic_cast<const HazardPlumbobOverlay*>(overlay))
        return {.Target = marker->Hazard()};
    Unit* unit = nullptr;
    if (!TryGetUnit(position, false, true, unit))
        return {};
    // IsPlayerUnit is told apart from a null target, so that the caller can distinguish a friend
    // from bare ground.
    return {.Target = IsValidHover(*unit) ? unit->Squad() : nullptr, .IsPlayerUnit = unit->PlayerControlled};
}

bool BattleInputManager::IsValidHover(const Unit& enemy) const {
    const std::shared_ptr<Squad>& squad = enemy.Squad();
    if (!squad || !squad->CanBeTargetedByPlayerSquad())
        return false;
    // Refused only if the selected squad already focuses on this squad and its initial leader is a
    // main boss.
    return SelectedSquad()->CurrentFocus() != squad || !squad->InitialLeader || !squad->InitialLeader->IsMainBoss();
}

FocusRef BattleInputManager::TargetOnGround(Vec3 ground) const {
    const Unit* nearest = nullptr;
    for (const Unit* unit : _unitManager->Units()) {
        if (unit->IsDestroyed() || unit->PlayerControlled || !unit->IsAlive() || !unit->CanBeTargeted())
            continue;
        const float distance = unit->DistanceToPosition(ground);
        // The point must lie within the unit's own radius, and the nearest such unit wins. At 1.2
        // from a unit of radius 1.5 and 0.8 from one of radius 1, the second is taken; were its
        // radius 0.5, the first would be.
        if (distance < unit->Radius() && (!nearest || distance < nearest->DistanceToPosition(ground)))
            nearest = unit;
    }
    if (nearest)
        return nearest->Squad();
    // Hazards count only when no enemy was found, and the first match in the list is taken, not
    // the nearest.
    for (const std::shared_ptr<Hazard>& hazard : _hazardManager->ActiveHazards())
        if (hazard->InRange(ground, 0) && hazard->CanBeTargetedByPlayerSquad())
            return hazard;
    return nullptr;
}

// Null clears the preview. Effects are touched only on a change, so this can be called on each
// update.
void BattleInputManager::SetPreviewTarget(FocusRef target) {
    if (target == _previewTargetInteractable)
        return;
    if (const FocusRef before = std::exchange(_previewTargetInteractable, target))
        before->EnableSelectionFx(false);
    if (target)
        target->EnableSelectionFx(true);
}

// An enemy leader's position goes before the ground point. With neither, the squads' preview
// targets aren't touched.
void BattleInputManager::ShowOrderLines(std::optional<Vec3> ground) const {
    const CombatGlobalsData& globals = *Records().Globals()->_combatGlobals;
    auto* enemies = dynamic_cast<Squad*>(_previewTargetInteractable.get());
    const Unit* enemy = enemies ? enemies->GetLeader() : nullptr;
    for (const std::shared_ptr<Squad>& squad : MultiSelectedSquads)
        if (enemy)
            squad->SetPreviewTarget(enemy->Position(), globals._selectionPreviewLineEnemyColor);
        else if (ground)
            squad->SetPreviewTarget(*ground, _previewTargetInteractable ? globals._selectionPreviewLineHazardColor
                                                                        : globals._selectionPreviewLineGroundColor);
}

void BattleInputManager::GrowOrderRing(Vec3 ground) {
    _previewTargetGroundPos = ground;
    _positionOrderTimeDown += Time::Delta();
    // Growth stops at the end radius. With radii 1 and 5 and a duration of 2, the ring is at 2
    // after half a second and stays at 5 from two seconds on.
    const float grown = std::min(1.f, _positionOrderTimeDown / _positionOrderLerpDuration);
    _positionOrderRadiusLerp = glm::mix(_positionOrderStartRadius, _positionOrderEndRadius, grown);
}

// Clearing the time as well makes the next ring grow from its start radius again.
void BattleInputManager::ResetOrderRing() {
    _positionOrderRadiusLerp = _positionOrderTimeDown = 0;
    _previewTargetGroundPos.reset();
}

void BattleInputManager::DrawOrderRing() const {
    auto draw = [this](Vec3 center, float radius, bool holds) {
        UnitPostRender::DrawArc(holds ? _holdFocusColor : _moveFocusColor, 360, radius, 0, {0, 0, 1}, center);
    };
    // The ring being placed hides the one of the standing order, which is drawn only if the
    // squad's focus is a ground position.
    if (_positionOrderRadiusLerp > 0 && _previewTargetGroundPos)
        return draw(*_previewTargetGroundPos, _positionOrderRadiusLerp, IsHoldOrder());
    const FocusRef focus = SelectedSquad() ? SelectedSquad()->CurrentFocus() : nullptr;
    if (auto* place = dynamic_cast<const GroundPositionFocus*>(focus.get()))
        draw(place->Position(), place->Radius(), place->WaitForever);
}

// False means that some squad refused. An ability, or a release with neither target nor ground,
// counts as done.
bool BattleInputManager::CompleteDrag(Vec2 position) {
    const std::optional<Vec3> ground = TryGetGroundPosition(position);
    bool isDone = true;
    if (_isAbilityDragging)
        OrderAbility(position);
    else if (_previewTargetInteractable)
        isDone = OrderFocus(_previewTargetInteractable, ground);
    else if (ground)
        isDone = OrderMove(*ground);
    // Cleared only now, since the choice above depends on it.
    SetPreviewTarget(nullptr);
    return isDone;
}

bool BattleInputManager::OrderFocus(FocusRef target, std::optional<Vec3> ground) {
    // Only a hazard gets a point with it; an enemy squad is focused on without one.
    const std::optional<Vec3> point = dynamic_cast<Hazard*>(target.get()) ? ground : std::nullopt;
    bool allObeyed = true;
    // For a hazard, a squad that has current danger zones is moved to the point instead of
    // focusing, and its targeting capability isn't asked.
    for (const std::shared_ptr<Squad>& squad : Squads(MultiSelectedSquads))
        if (point && !squad->GetCurrentDangerZones().empty())
            squad->OrderUnitsToMoveToPoint(*point, _positionOrderRadiusLerp, IsHoldOrder());
        else if (!MayTarget(squad))
            allObeyed = false;
        else {
            // The event is raised once for each squad that obeys, not once for the order.
            squad->OrderUnitsToFocusInteractable(target, point);
            OnFocusOnInteractable.Invoke(target);
        }
    return allObeyed;
}

bool BattleInputManager::OrderMove(Vec3 ground) {
    bool hold = IsHoldOrder(), allObeyed = true;
    for (const std::shared_ptr<Squad>& squad : Squads(MultiSelectedSquads)) {
        // Once false, hold stays false for the squads that follow. A holding squad gets radius 0,
        // the others the ring's radius.
        hold = hold && Obeys(*squad, UnitCapability::GiveHoldCommands);
        if (Obeys(*squad, UnitCapability::GiveMoveCommands))
            squad->OrderUnitsToMoveToPoint(ground, hold ? 0 : _positionOrderRadiusLerp, hold);
        else {
            // Takes back the effect that the preview had switched on.
            squad->EnableGroundTargetFx(false);
            allObeyed = false;
        }
    }
    // A single refusal keeps the event from being raised, but the squads that obeyed keep their
    // orders.
    if (allObeyed)
        OnGaveSquadMoveCommand.Invoke();
    else
        ResetOrderRing();
    return allObeyed;
}

void BattleInputManager::OrderAbility(Vec2 position) {
    Unit* caster = _draggingAbilityCaster.Get();
    const std::shared_ptr<Ability> ability = _draggingAbility;
    // The caster may have gone or lost the ability to act while the drag went on.
    if (!caster || !caster->StrategyDriver->CanExecuteActiveAbility(ability.get()))
        return;
    const std::optional<std::vector<TargetRef>> targets = GetTargetingData(position);
    if (!targets)
        return;
    IActiveAbilityOwner& owner = *SelectedSquad();
    auto* squad = dynamic_cast<Squad*>(&owner);
    // The owner's active ability and the squad's epic ability are ordered through the squad; what
    // remains goes straight to the caster's driver. Only the first raises the event, and only if
    // the order was accepted.
    if (caster == owner.ActiveAbilityUnit() && ability == caster->ActiveAbility) {
        if (owner.OrderUseLeaderAbility(*targets, false))
            OnGaveActiveAbilityCommand.Invoke();
    } else if (squad && caster == squad->EpicAbilityUnit() && ability == caster->EpicAbility)
        squad->OrderUseEpicAbility(*targets, false);
    else
        caster->StrategyDriver->TryExecuteActiveSuperAbility(ability, *targets, false);
}
