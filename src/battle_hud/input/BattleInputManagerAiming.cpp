/*
 * Previews what a dragged ability would reach and turns the finger's position into its targets.
 * SetIsDraggingAbility opens and closes the drag; in between, UpdateAbilityDrag wipes the last
 * preview, asks GetAffectedUnits whom the ability reaches and marks them. GetAffectedUnits also
 * leaves behind the area positions, the draw flag and _detatchedSelfAoe. ShowAimLines,
 * GetTargetingData and DrawAbilityAreas depend on that state, so it has to run before them.
 * Nothing is painted during the update itself: DrawAbilityAreas does that later, from the
 * post-render signal.
 */
#include "assets/AssetReferenceUtility.h"
#include "battle/ground/NavMeshRenderer.h"
#include "battle_hud/input/AbilityForecast.h"
#include "battle_hud/input/BattleInputManager.h"
#include "combat/abilities/Ability.h"
#include "combat/abilities/AbilityUtils.h"
#include "combat/ai/Squad.h"
#include "combat/ai/UnitStrategyDriver.h"
#include "combat/movement/GroundPositionFocus.h"
#include "combat/units/UnitManager.h"
#include "combat/visuals/UnitVisuals.h"
#include "engine/base/Ground.h"
#include "engine/base/MemberName.h"
#include "engine/render/Line.h"
#include "engine/scene/Pattern.h"
#include "model/abilities/BuffData.h"
#include "model/globals/CombatGlobalsData.h"

using enum ActiveAbilityAimType;

static const Color CYAN{0, 1, 1, 1};

/// Aiming decides nothing: what it draws from the battle's source is put back.
struct KeptRandom {
    // The whole generator is copied and written back when the scope ends, so a preview drawn on
    // every frame does not shift the battle's later random results.
    Random Before = Random::Default();
    ~KeptRandom() { Random::Default() = Before; }
};

static ActiveAbilityAimType AimTypeOf(const Ability& ability) { return ability.ActiveAbilityData->AimType(); }

static bool AimsAtUnits(const Ability& ability) {
    return AimTypeOf(ability) == UnitTarget || AimTypeOf(ability) == UnitTargetAoe;
}

// The longest range among the payloads that have targeting of their own. If none has, the result
// is 0, which ClampToRange takes as no limit.
static float GetPayloadRange(const AbilityUtils::Payloads& payloads, float scale) {
    float range = 0;
    for (const AbilityPayload* payload : payloads)
        if (const AbilityTargeting* targeting = AbilityUtils::OwnTargeting(*payload))
            range = std::max(range, targeting->GetAbilityRange(scale));
    return range;
}

// A range of 0 or less leaves the point alone. On level ground, a point 30 away with a range of 10
// is pulled back to 10 along the same direction.
static Vec3 ClampToRange(Vec3 point, Vec3 origin, float range) {
    return range > 0 && FlatDistance(point, origin) > range ? origin + Normalized(point - origin) * range : point;
}

// Gives null when the template is not loaded, so callers have to check before using the object.
static Object* Instantiate(const AssetReference& asset) {
    const Pattern* pattern = AssetReferenceUtility::LoadedTemplate(asset);
    return pattern ? pattern->Instantiate(nullptr) : nullptr;
}

void BattleInputManager::SetIsDraggingAbility(bool value, std::shared_ptr<Ability> ability, Unit* caster) {
    // Repeating the current state does nothing, which lets DeselectSquad call this freely. It also
    // means that a running drag must be ended before another ability can be dragged.
    if (value == _isAbilityDragging)
        return;
    if (!value)
        return EndAbilityDrag();
    if (!SelectedSquad())
        return Log::Error("somehow set ability dragging to true even though theres not currnetly selected squad set.");
    if (!ability)
        return Log::Error("did not specify what ability!");
    _draggingAbility = std::move(ability);
    // Must be a real unit when a drag starts, as BeginAbilityDrag reads its scale straight away.
    // Later it may vanish, and the per-frame code checks for that.
    _draggingAbilityCaster = caster;
    BeginAbilityDrag();
}

void BattleInputManager::BeginAbilityDrag() {
    // Set before HighlightTargetableUnits, which reads it to decide whether circles are shown at
    // all.
    _isAbilityDragging = true;
    _numTimesDraggedAwayFromCancelButton = 0;
    _hoveredOverCancelButton = _detatchedSelfAoe = false;
    if (const FocusRef focus = SelectedSquad()->CurrentFocus())
        focus->EnableSelectionFx(false);
    SetPreviewTarget(nullptr);
    ResetOrderRing();
    HighlightTargetableUnits();
    SelectedSquad()->EnableGroundTargetFx(false);
    _previewRenderShapeData = AbilityUtils::GetAbilityEffectRadius(*_draggingAbility, _draggingAbilityCaster->Scale());
    // ClearAbilityPreview leaves these positions in place, so they are emptied here to keep the
    // last drag's area from being drawn for this one.
    _previewRenderTargetPosition.clear();
    TintGround();
}

void BattleInputManager::EndAbilityDrag() {
    // Cleared first: with the flag down, HighlightTargetableUnits turns every circle off and never
    // touches the ability, which is null by then.
    _isAbilityDragging = false;
    _draggingAbility = nullptr;
    ClearAbilityPreview();
    // These are plain pointers, so none are kept beyond the drag.
    _previewRenderShapeData.clear();
    if (_abilityRangeTargetFx)
        _abilityRangeTargetFx->SetActive(false);
    HighlightTargetableUnits();
    EnableWalkableAreaVisual(false);
}

void BattleInputManager::HighlightTargetableUnits() const {
    for (Unit* unit : _unitManager->Units())
        unit->Visuals->HighlightGroundCircle(
            _isAbilityDragging && unit->IsAlive() && unit->CanBeTargeted() && unit->Squad() &&
            unit->Squad()->CanActiveAbilityTarget(_draggingAbilityCaster.Get(), _draggingAbility.get()));
}

void BattleInputManager::TintGround() const {
    using enum TargetAffiliation;
    const TargetAffiliation side = _draggingAbility->ActiveAbilityData->PrimaryTargetType();
    // Any target type on the player's side gets the ally tint, Enemy gets its own, and whatever
    // remains falls back to the general one.
    const bool helps = side == Ally || side == SquadmateAlly || side == PlayerControlled || side == AllyNotSelf;
    const Color& other = side == Enemy ? _abilityEnemyTargetingMaterial : _abilityTargetingMaterial;
    if (_navMeshRenderer)
        _navMeshRenderer->EnableWalkableAreaVisual(true, helps ? _abilityAllyTargetingMaterial : other);
}

void BattleInputManager::ClearAbilityPreview() {
    // The references may have gone empty since the last frame, because units can disappear while
    // the finger is down.
    for (const Ref<Unit>& unit : _previewAbilityTargets)
        if (unit)
            unit->Visuals->EnableSelectionFX(false);
    _previewAbilityTargets.clear();
    _previewDoRenderPreviewShapeData = false;
    // Lines are hidden rather than destroyed, so ShowPreviewLines can use them again on the next
    // frame.
    for (const Ref<Line>& line : _abilityLinePreviewFx)
        if (line)
            line->SetActive(false);
}

void BattleInputManager::UpdateAbilityDrag(Vec2 position) {
    // An empty hold time marks the press as a drag, and clearing the ignore flag lets its release
    // give an order even if the same press selected the squad.
    _holdTime.reset();
    _ignorePointerEvents = false;
    ClearAbilityPreview();
    if (!_draggingAbilityCaster)
        return;
    ShowRangeRing();

    // Counts how often the finger has left the cancel area. A drag that starts on a squad card is
    // over it with a count of 0, so the ground keeps the ability's tint. Leaving makes the count
    // 1, and coming back then shows the plain walkable area as the sign of cancelling.
    const bool wasOverCancel = std::exchange(_hoveredOverCancelButton, IsOverCancelButton(position));
    if (wasOverCancel && !_hoveredOverCancelButton)
        _numTimesDraggedAwayFromCancelButton++;
    if (_hoveredOverCancelButton && _numTimesDraggedAwayFromCancelButton > 0)
        EnableWalkableAreaVisual(true);
    else
        TintGround();
    if (_hoveredOverCancelButton || !_draggingAbilityCaster->IsAlive())
        return;

    std::vector<Vec3> marked;
    const TargetAffiliation side = _draggingAbility->ActiveAbilityData->PrimaryTargetType();
    for (Unit* unit : GetAffectedUnits(position)) {
        // All affected units are remembered, but just those of the ability's primary side are lit
        // and get a line. ClearAbilityPreview switches the effect off for all of them.
        _previewAbilityTargets.emplace_back(unit);
        if (UnitManager::MatchesAffiliation(*unit, *_draggingAbilityCaster, side)) {
            unit->Visuals->EnableSelectionFX(true);
            marked.push_back(unit->Position());
        }
    }
    // Has to follow GetAffectedUnits, which has just worked out _detatchedSelfAoe for this
    // position.
    ShowAimLines(position, std::move(marked));
}

void BattleInputManager::ShowRangeRing() {
    const Unit& caster = *_draggingAbilityCaster;
    if (!_abilityRangeTargetFx)
        _abilityRangeTargetFx = Instantiate(caster.CombatGlobals()._abilityRangePreviewPrefab);
    if (!_abilityRangeTargetFx)
        return;
    const float range = AbilityForecast::GetAimRange(*_draggingAbility);
    // For these two types the range comes from a dash, so a caster who cannot move gets no ring.
    const bool isDashRange = AimTypeOf(*_draggingAbility) == FixedSelfAoe || AimTypeOf(*_draggingAbility) == ConeOrLine;
    const bool shows = range > 0 && std::isfinite(range) && (!isDashRange || caster.HasCapability(UnitCapability::Move));
    _abilityRangeTargetFx->SetActive(shows);
    if (!shows)
        return;
    // The scale is a diameter: a range of 6 gives 12.
    _abilityRangeTargetFx->SetLocalScale(Vec3(2 * range));
    _abilityRangeTargetFx->SetPosition(caster.Position());
}

void BattleInputManager::ShowAimLines(Vec2 position, std::vector<Vec3> marked) {
    const Unit& caster = *_draggingAbilityCaster;
    const CombatGlobalsData& globals = caster.CombatGlobals();
    std::optional<Vec3> ground = TryGetGroundPosition(position);
    if (AimsAtUnits(*_draggingAbility)) {
        // With no unit to point at, a single line follows the finger over the ground.
        if (marked.empty() && ground)
            marked.push_back(*ground);
        return ShowPreviewLines(_draggingAbility->TargetsAllies ? globals._selectionPreviewLineAllyColor
                                                                : globals._selectionPreviewLineEnemyColor,
                                marked);
    }
    // Other abilities get a line only when the area leaves the caster, to show where he would
    // dash.
    if (!_detatchedSelfAoe || !ground)
        return;
    // A cone or line starts at some distance from what it is aimed at, so the line leads to that
    // starting point and not to the finger.
    if (AimTypeOf(*_draggingAbility) == ConeOrLine)
        ground = AbilityUtils::GetOriginPositionForConeAttack(caster.Position(), _previewRenderShapeData, *ground, caster.Scale(),
                                                              false);
    ShowPreviewLines(globals._selectionPreviewLineGroundColor, {*ground});
}

void BattleInputManager::ShowPreviewLines(const Gradient& gradient, const std::vector<Vec3>& positions) {
    const Unit& caster = *_draggingAbilityCaster;
    // At most eight lines are shown; further positions go without. Each line is made when first
    // needed, and if that fails the rest are skipped, as they share the same prefab.
    for (size_t i = 0; i < std::min(positions.size(), _abilityLinePreviewFx.size()); i++) {
        Ref<Line>& line = _abilityLinePreviewFx[i];
        if (Object* made = line ? nullptr : Instantiate(caster.CombatGlobals()._unitSelectionLinePrefab))
            line = made->Get<Line>();
        if (!line)
            return;
        line->SetActive(true);
        line->_colors = gradient;
        UnitVisuals::LayLine(*line, caster.Position(), positions[i], caster.GroundPosition.y);
    }
}

Vec3 BattleInputManager::WithinAbilityRange(Vec3 point) const {
    return ClampToRange(point, _draggingAbilityCaster->Position(), AbilityForecast::GetAimRange(*_draggingAbility));
}

// The point is limited by the aim range, except for a cone or line whose caster cannot move: he
// turns on the spot, so the reach of the payloads limits it instead. _detatchedSelfAoe is left
// alone on the paths that keep the area with the caster's own position or on a ground target, so
// it must be false on entry.
Vec3 BattleInputManager::AimArea(Vec3 ground) {
    const Unit& caster = *_draggingAbilityCaster;
    const Vec3 here = caster.Position(), point = WithinAbilityRange(ground);
    const bool canMove = caster.HasCapability(UnitCapability::Move);
    if (AimTypeOf(*_draggingAbility) == GroundTarget)
        return point;
    if (AimTypeOf(*_draggingAbility) == FixedSelfAoe) {
        // An area round the caster follows the finger only if he can dash there; otherwise it
        // stays where he stands.
        _detatchedSelfAoe = canMove && FlatDistance(point, here) > 0;
        return _detatchedSelfAoe ? point : here;
    }
    if (!canMove)
        return ClampToRange(ground, here, GetPayloadRange(_previewRenderShapeData, caster.Scale()));
    // Detached when the attack would have to start anywhere but where the caster stands. Without
    // shapes there is no starting point to work out, so the list is tested first.
    _detatchedSelfAoe =
        !_previewRenderShapeData.empty() &&
        FlatDistance(AbilityUtils::GetOriginPositionForConeAttack(here, _previewRenderShapeData, point, caster.Scale(), true),
                     here) > 0;
    return point;
}

std::vector<TargetRef> BattleInputManager::GetAimedTargets(Vec2 position, Vec3& mainTargetPosition) const {
    const KeptRandom kept;
    const Unit& caster = *_draggingAbilityCaster;
    const Ability& ability = *_draggingAbility;
    Unit* unit = nullptr;
    // The order matters: the unit is null unless the first test succeeds, and the other two
    // dereference it.
    if (!TryGetUnitInVector(position, caster.Position(), ability.TargetsAllies, ability.TargetsEnemies, unit) ||
        !UnitManager::ValidTargetForUnitAbility(*unit, caster, ability.Data()->_targetRequirements) ||
        !AbilityUtils::TargetInRange(caster, *unit, AbilityForecast::GetAimRange(ability)))
        return {};
    // Written only on success; on an empty answer the caller's value is unchanged.
    mainTargetPosition = unit->Position();
    if (ability.Data()->_aimTargetCount > 1)
        return caster.StrategyDriver->GetAllAimTargetsForActiveAbility(caster, ability, unit);
    return {unit};
}

std::vector<Unit*> BattleInputManager::GetAffectedUnits(Vec2 position) {
    // Reads _detatchedSelfAoe when called, not when defined, so AimArea must have run before it in
    // the cases that use the ground.
    auto gather = [this](const std::vector<TargetRef>& aimed, std::optional<Vec3> point) {
        const KeptRandom kept;
        return AbilityForecast::GatherAffectedUnits(*_draggingAbilityCaster, *_draggingAbility, aimed, point, _detatchedSelfAoe);
    };
    _detatchedSelfAoe = false;
    switch (AimTypeOf(*_draggingAbility)) {
    case FixedSelf:
    case FixedSelfSquad:
    case Summon: return gather({}, {});
    // Set before the ground is looked up, so with no ground under the finger the area stays drawn
    // where it last lay. A cone or ground target disappears instead.
    case FixedSelfAoe: _previewDoRenderPreviewShapeData = true; [[fallthrough]];
    case ConeOrLine:
    case GroundTarget: {
        const std::optional<Vec3> ground = TryGetGroundPosition(position);
        if (!ground)
            return {};
        _previewDoRenderPreviewShapeData = true;
        _previewRenderTargetPosition = {AimArea(*ground)};
        return gather({}, _previewRenderTargetPosition.front());
    }
    case UnitTarget:
    case UnitTargetAoe: {
        Vec3 mainTargetPosition{0};
        const std::vector<TargetRef> aimed = GetAimedTargets(position, mainTargetPosition);
        if (aimed.empty())
            return {};
        _previewDoRenderPreviewShapeData = true;
        _previewRenderTargetPosition.clear();
        // One position for each aimed unit, so DrawAbilityAreas can paint around all of them.
        for (const TargetRef& target : aimed)
            _previewRenderTargetPosition.push_back(target->Position());
        return gather(aimed, mainTargetPosition);
    }
    }
    throw NotImplemented(AimTypeOf(*_draggingAbility));
}

// No value means that the ability cannot be used there, while an empty list means that it can and
// needs no target.
std::optional<std::vector<TargetRef>> BattleInputManager::GetTargetingData(Vec2 position) {
    using Targets = std::vector<TargetRef>;
    const std::optional<Vec3> ground = TryGetGroundPosition(position);
    auto onGround = [&] { return Targets{GroundPositionFocus::At(WithinAbilityRange(*ground))}; };
    switch (AimTypeOf(*_draggingAbility)) {
    case FixedSelf:
    case FixedSelfAoe:
    // _detatchedSelfAoe comes from the last GetAffectedUnits call. If it is set, the ground point
    // is passed on as the target of the dash.
    case FixedSelfSquad: return _detatchedSelfAoe && ground ? onGround() : Targets();
    case ConeOrLine:
    case Summon:
    case GroundTarget: return ground ? std::optional(onGround()) : std::nullopt;
    case UnitTarget:
    case UnitTargetAoe: {
        Vec3 mainTargetPosition{0};
        Targets aimed = GetAimedTargets(position, mainTargetPosition);
        return aimed.empty() ? std::nullopt : std::optional(std::move(aimed));
    }
    }
    throw NotImplemented(AimTypeOf(*_draggingAbility));
}

bool BattleInputManager::CanActivateAbility(Vec2 position) {
    if (!_draggingAbilityCaster || !_draggingAbilityCaster->StrategyDriver->CanExecuteActiveAbility(_draggingAbility.get()))
        return false;
    // Abilities aimed at units need somebody to affect; the others need ground under the finger,
    // even those that act on the caster. GetAffectedUnits also rewrites the preview state as it
    // answers.
    return AimsAtUnits(*_draggingAbility) ? !GetAffectedUnits(position).empty() : TryGetGroundPosition(position).has_value();
}

bool BattleInputManager::DrawAbilityAreas() const {
    if (!_isAbilityDragging || !_draggingAbilityCaster || _previewRenderShapeData.empty() || _hoveredOverCancelButton ||
        !_previewDoRenderPreviewShapeData || _previewRenderTargetPosition.empty())
        return false;
    const Unit& caster = *_draggingAbilityCaster;
    for (const Vec3& target : _previewRenderTargetPosition)
        for (const AbilityPayload* payload : _previewRenderShapeData) {
            const AbilityTargeting* targeting = AbilityUtils::OwnTargeting(*payload);
            // Compares addresses rather than values, because two targets may share a position.
            const bool isFirst = &target == &_previewRenderTargetPosition.front();
            // The first target gets every shape. Further ones get just those without targeting of
            // their own or placed on the ground at the target: with three targets, any other shape
            // is drawn once, not three times.
            if (!isFirst && targeting && targeting->_targetType != TargetingType::GroundPosFromTarget)
                continue;
            const bool isCone =
                targeting && AbilityUtils::IsGroundTargeting(*targeting) && AimTypeOf(*_draggingAbility) == ConeOrLine;
            const Vec3 origin = isCone ? AbilityUtils::GetOriginPositionForConeAttack(
                                             caster.Position(), *payload, _previewRenderShapeData, target, caster.Scale(), false)
                                       : target;
            AbilityUtils::RenderAoeZone(caster, *payload, origin, target, CYAN);
        }
    // Tells OnPostRender to leave out the order ring.
    return true;
}
