/*
 * Gives units health bars and gives squads and hazards markers, and places them on the canvas.
 * Events from the unit and hazard managers create and release the overlays, which come from a pool
 * and are kept in three maps keyed by plain pointers. OnLateFrame then works out highlight, scale
 * and position for what the maps hold. An entry must therefore leave its map when its unit, squad
 * or hazard goes. Markers that overlap are pushed apart, and the newer one gives way.
 */
#include "battle_hud/overlays/PlumbobPanel.h"
#include "assets/CanvasUtility.h"
#include "assets/TemplatePoolManager.h"
#include "battle/encounters/EncounterManager.h"
#include "battle_hud/input/BattleInputManager.h"
#include "battle_hud/overlays/HazardPlumbobOverlay.h"
#include "battle_hud/overlays/HpBarPlumbob.h"
#include "battle_hud/overlays/PlayerPlumbobOverlay.h"
#include "combat/abilities/Hazard.h"
#include "combat/abilities/HazardManager.h"
#include "combat/ai/Squad.h"
#include "combat/units/UnitManager.h"
#include "model/abilities/BuffData.h"
#include "model/battle/BattleType.h"
#include "ui/UIManager.h"
#include "ui/UIUtility.h"

FIELDS(PlumbobPanel, _content, _contentSizeRestriction, _plumbobPrefab, _hpBarPrefab, _hpBarEnemyPrefab, _enemyPlumbobPrefab,
       _hazardPlumbobPrefab)

static constexpr float SCALE = 2, LARGE_SCALE = 2.5f;
static const Vec3 FOCUSED_SCALE(2, 4, 2);

void PlumbobPanel::Init() {
    Panel::Init();
    ServiceLocator::Populate(_prefabPoolManager, _unitManager, _battleInputManager, _encounterManager, _hazardManager);
    RegisterListeners();
}

/// For good: also while it is closed, overlays come and go.
void PlumbobPanel::RegisterListeners() {
    _unitManager->OnClearAll.AddListener(this, &PlumbobPanel::ClearAllSquadPlumbobs);
    _unitManager->OnSquadAdded.AddListener(this, &PlumbobPanel::RegisterSquad);
    _unitManager->OnSquadMemberAdded.AddListener(this, &PlumbobPanel::RegisterSquad);
    _unitManager->OnSquadRemoved.AddListener(this, &PlumbobPanel::DeregisterSquad);
    _unitManager->OnUnitAdded.AddListener(this, &PlumbobPanel::OnUnitAdded);
    _unitManager->OnUnitRemoved.AddListener(this, &PlumbobPanel::OnUnitRemoved);
    _hazardManager->OnHazardRegistered.AddListener(this, &PlumbobPanel::RegisterHazard);
    _hazardManager->OnHazardDeregistered.AddListener(this, &PlumbobPanel::DeregisterHazard);
    _hazardManager->OnClearAll.AddListener(this, &PlumbobPanel::ClearAllHazardPlumbobs);
    _battleInputManager->OnFocusOnInteractable.AddListener(this, &PlumbobPanel::OnSquadSelected);
}

// Picks up what was there before the panel opened. Overlays that events have already made are
// skipped by the Contains checks, so nothing is doubled.
void PlumbobPanel::OnOpen() {
    Panel::OnOpen();
    _content->SetVisible(false);  // until all have their places
    for (Unit* unit : _unitManager->Units())
        OnUnitAdded(unit);
    for (const auto& squad : _unitManager->Squads())
        RegisterSquad(squad);
    for (const auto& hazard : _hazardManager->ActiveHazards())
        RegisterHazard(hazard);
}

template <class Overlay> Ref<Overlay> PlumbobPanel::Take(const TemplateOf<Overlay>& pattern) {
    Ref<Overlay> plumbob = _prefabPoolManager->RetrieveOrInstantiate(pattern, &_content->Owner());
    // Grows with each overlay taken, bars included. GetOverlapCorrectionVector uses it to decide
    // which of two markers moves.
    plumbob->SortPriority = _sortPriorityFactory++;
    return plumbob;
}

void PlumbobPanel::Release(const Ref<AbstractPlumbobOverlay>& plumbob) {
    if (!plumbob)
        return;
    // Before the pool gets it back, so that the overlay has dropped its listeners by the time it
    // can be handed out again.
    plumbob->OnReturnToPool();
    _prefabPoolManager->Release(&plumbob->Owner());
}

void PlumbobPanel::OnUnitAdded(Unit* unit) {
    if (!unit || unit->IsDestroyed() || _hpPlumbobs.Contains(unit))
        return;
    if (!_prefabPoolManager)
        return Log::Error("prefab pool manager is null!");
    // The main boss gets no bar from this panel, and outside a battle nobody does.
    if (!_encounterManager->BattleData() || unit->IsMainBoss())
        return;
    const Ref<HpBarPlumbob> bar = _hpPlumbobs[unit] = Take(unit->PlayerControlled ? _hpBarPrefab : _hpBarEnemyPrefab);
    bar->MoveToFirst();  // no bar covers a marker
    bar->Init(unit, _battleInputManager);
}

void PlumbobPanel::OnUnitRemoved(Unit* unit) {
    // A unit without a bar, such as the main boss, gives an empty reference here, which Release
    // ignores.
    Release(_hpPlumbobs.Get(unit));
    _hpPlumbobs.Remove(unit);
}

// Asked when a squad is added and again when a member joins. A squad still without a leader is
// turned down at first and gets its marker with a later member. The leader of a player's squad
// must be a character; an enemy leader need not be.
bool PlumbobPanel::NeedsMarker(Squad& squad) const {
    if (!_encounterManager->BattleData() || _encounterManager->BattleType() == BattleType::PvPArena ||
        !_battleInputManager->InputAllowed() || _squadPlumbobs.Contains(&squad))
        return false;
    const Unit* leader = squad.GetLeader();
    return leader && (leader->IsCharacter || !squad.IsPlayerControlled);
}

void PlumbobPanel::RegisterSquad(std::shared_ptr<Squad> squad) {
    if (!NeedsMarker(*squad))
        return;
    const Ref<SquadPlumbobOverlay> marker = Take(squad->IsPlayerControlled ? _plumbobPrefab : _enemyPlumbobPrefab);
    // The key is read before the move below empties `squad`.
    _squadPlumbobs[squad.get()] = marker;
    marker->Init(std::move(squad), _battleInputManager);
    // After Init, because GetScaleFactor asks the marker for its squad.
    marker->SetScale(Vec3(GetScaleFactor(*marker)), true);
}

void PlumbobPanel::DeregisterSquad(std::shared_ptr<Squad> squad) {
    Release(_squadPlumbobs.Get(squad.get()));
    _squadPlumbobs.Remove(squad.get());
}

void PlumbobPanel::RegisterHazard(std::shared_ptr<Hazard> hazard) {
    if (!hazard->CanBeTargetedByPlayerSquad() || _hazardPlumbobs.Contains(hazard.get()) || !_battleInputManager->InputAllowed())
        return;
    const Ref<HazardPlumbobOverlay> marker = _hazardPlumbobs[hazard.get()] = Take(_hazardPlumbobPrefab);
    marker->Init(std::move(hazard), _battleInputManager);
    // Starts at nothing; OnLateFrame asks for the large scale as soon as a squad is selected.
    marker->SetScale(Vec3(0), true);
}

void PlumbobPanel::DeregisterHazard(std::shared_ptr<Hazard> hazard) {
    Release(_hazardPlumbobs.Get(hazard.get()));
    _hazardPlumbobs.Remove(hazard.get());
}

// Clears the health bars too. Each map is emptied before its overlays are released, so the loop
// runs over a detached copy and can't be upset by a change to the member.
void PlumbobPanel::ClearAllSquadPlumbobs() {
    for (const auto& [squad, marker] : std::exchange(_squadPlumbobs, {}))
        Release(marker);
    for (const auto& [unit, bar] : std::exchange(_hpPlumbobs, {}))
        Release(bar);
}

void PlumbobPanel::ClearAllHazardPlumbobs() {
    for (const auto& [hazard, marker] : std::exchange(_hazardPlumbobs, {}))
        Release(marker);
}

PlayerPlumbobOverlay* PlumbobPanel::GetSquadPlumbob(const Squad* squad) const {
    // Null for a squad without a marker and also for an enemy squad, whose marker is of another
    // class.
    return dynamic_cast<PlayerPlumbobOverlay*>(_squadPlumbobs.Get(squad).Get());
}

HpBarPlumbob* PlumbobPanel::GetHpBar(Unit* unit) const { return _hpPlumbobs.Get(unit).Get(); }

// A passing stretch to acknowledge the choice: the next OnLateFrame asks for the usual scale
// again.
void PlumbobPanel::OnSquadSelected(FocusRef interactable) {
    if (const auto marker = _squadPlumbobs.Get(interactable.get()))
        marker->SetScale(FOCUSED_SCALE, true);
    else if (const auto hazardMarker = _hazardPlumbobs.Get(interactable.get()))
        hazardMarker->SetScale(FOCUSED_SCALE, true);
}

// A scale of 0 hides a marker. The player's squads stand at 2 with nothing selected; otherwise the
// selected ones get 2.5 and the rest 0. An enemy's marker appears at 2.5 only while squads are
// selected, no ability is dragged and he can be targeted.
float PlumbobPanel::GetScaleFactor(const SquadPlumbobOverlay& plumbob) const {
    const auto& selection = _battleInputManager->MultiSelectedSquads;
    const std::shared_ptr<Squad>& squad = plumbob.Squad();
    if (squad->IsPlayerControlled)
        return selection.empty() ? SCALE : std::ranges::count(selection, squad) ? LARGE_SCALE : 0;
    if (selection.empty() || _battleInputManager->IsDraggingAbility() || !squad->CanBeTargetedByPlayerSquad())
        return 0;
    auto takesOrders = [](const std::shared_ptr<Squad>& selected) {
        const Unit* leader = selected->GetLeader();
        return !leader || leader->HasCapability(UnitCapability::GiveTargetingCommands);
    };
    // One selected squad whose leader can't give targeting orders is enough to hide the enemy
    // markers; a squad without a leader doesn't stand in the way.
    return std::ranges::all_of(selection, takesOrders) ? LARGE_SCALE : 0;
}

void PlumbobPanel::OnLateFrame() {
    const Camera* camera = Camera::Live();
    const IActiveAbilityOwner* selected = _battleInputManager->SelectedSquad();
    const FocusRef focus = selected ? selected->CurrentFocus() : nullptr;
    auto updateMarker = [&](AbstractPlumbobOverlay& marker, const ICombatInteractable* marked, float scale) {
        // Filled under the pointer, and also while the selected squad is already busy with this
        // target.
        marker.EnableHighlight(_battleInputManager->IsHoveringOver(marked) || focus.get() == marked);
        marker.SetScale(Vec3(scale), false);
        UpdatePlumbob(marker, camera);
    };
    for (const auto& [squad, marker] : _squadPlumbobs)
        updateMarker(*marker, squad, GetScaleFactor(*marker));
    for (const auto& [hazard, marker] : _hazardPlumbobs)
        updateMarker(*marker, hazard, selected ? LARGE_SCALE : 0);
    for (const auto& [unit, bar] : _hpPlumbobs)
        UpdatePlumbob(*bar, camera);
    // Undoes the hiding in OnOpen, now that the positions have been set.
    _content->SetVisible(true);
}

void PlumbobPanel::UpdatePlumbob(AbstractPlumbobOverlay& plumbob, const Camera* camera) {
    const std::optional<Vec3> world = plumbob.GetDesiredWorldPosition();
    // Without a position or a camera the overlay keeps its last place.
    if (!world || !camera)
        return;
    const Canvas& canvas = _uiManager->RootCanvas();
    Vec2 position = CanvasUtility::WorldToCanvas(canvas, *world, *camera);
    // A marker scaled to nothing or without a radius takes no room, so it isn't moved aside.
    if (plumbob.DesiredScale() * plumbob.CollisionRaidusGetter() > 0)
        position = OutOfTheWay(plumbob, position);
    plumbob.SetLocalPosition(position, canvas.Place().Width);
}

Vec2 PlumbobPanel::OutOfTheWay(const AbstractPlumbobOverlay& plumbob, Vec2 position) const {
    // The bounds check counts y from the other edge. The flip is its own inverse, so it serves
    // both ways: at a height of 1080, y 100 becomes 980 and then 100 again.
    auto flipped = [height = _uiManager->RootCanvas().Place().Height](Vec2 point) { return Vec2(point.x, height - point.y); };
    position =
        flipped(UIUtility::GetBoundsCorrectedPosition(_contentSizeRestriction->Place(), flipped(position), plumbob.GetSize()));
    // Corrections add up, and each is measured from the position already shifted by those before
    // it. The marker meets itself in these loops too, and gets no correction then.
    for (const auto& [squad, other] : _squadPlumbobs)
        position += GetOverlapCorrectionVector(plumbob, *other, position).value_or(Vec2(0));
    for (const auto& [hazard, other] : _hazardPlumbobs)
        position += GetOverlapCorrectionVector(plumbob, *other, position).value_or(Vec2(0));
    return position;
}

std::optional<Vec2> PlumbobPanel::GetOverlapCorrectionVector(const AbstractPlumbobOverlay& plumbob,
                                                             const AbstractPlumbobOverlay& otherPlumbob, Vec2 selfPos) {
    const float OVERSHOOT = 1.2f;
    // Only the overlay with the higher SortPriority moves. If both gave way, they would push each
    // other about.
    if (&otherPlumbob == &plumbob || !otherPlumbob.Owner().ActiveInHierarchy() ||
        otherPlumbob.SortPriority > plumbob.SortPriority)
        return {};
    const Vec2 away = selfPos - otherPlumbob.LocalPosition();
    // With radii of 10 and the other marker at scale 2.5, the least distance is 25 + 10 = 35. At a
    // distance of 25 the overlap is 10, and the marker is moved 12 away, a little further than
    // needed.
    const float least = otherPlumbob.DesiredScale() * otherPlumbob.CollisionRaidusGetter() + plumbob.CollisionRaidusGetter();
    const float overlap = least - glm::length(away);
    return overlap > 0 ? std::optional(Normalized(away) * overlap * OVERSHOOT) : std::nullopt;
}
