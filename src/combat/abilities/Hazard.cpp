/*
 * Runs an area that affects the units inside it: it applies effects when they enter, at each tick,
 * when they leave, and when it starts and ends. Initialize has to come before the first Update,
 * which then either ends the hazard or lets it tick. The occupants of the last tick are
 * remembered, and comparing them with the present ones shows who came and who went. Effects can
 * end the hazard while it is applying them, so the flags for ending and ended decide what may
 * still run.
 */
#include "combat/abilities/Hazard.h"
#include "assets/AssetReferenceUtility.h"
#include "assets/TemplatePoolManager.h"
#include "battle/encounters/EncounterManager.h"
#include "combat/abilities/HazardManager.h"
#include "combat/clock/BattleTime.h"
#include "combat/clock/Glide.h"
#include "combat/effects/Effect.h"
#include "combat/units/UnitManager.h"
#include "combat/visuals/EffectSpawning.h"
#include "combat/visuals/UnitPostRender.h"
#include "engine/base/Ground.h"
#include "engine/render/Particles.h"
#include "model/abilities/HazardData.h"
#include "services/ServiceLocator.h"

// The hazard must already be owned by a shared_ptr, because it registers itself through
// shared_from_this. The data is kept as a pointer and has to outlive it.
void Hazard::Initialize(EffectContext context, const HazardData* data, Vec3 position, Unit* attachToTarget) {
    if (!data)
        throw std::invalid_argument("can't initialize hazard with null data");
    // Only logged: the hazard goes on with a source scale of 1.
    if (!UnitOrRemains(context.Source))
        Log::Error("Null source from context when creating hazard");
    _attachToTarget = attachToTarget;
    _position = position;
    _context = std::move(context);
    _data = data;
    // The first tick comes more than a full tick rate after the start.
    _startTime = _lastTicktime = BattleTime::Now();
    ServiceLocator::Populate(_units, _encounterManager, _hazardManager);
    InitializeVisuals();
    ServiceLocator::Get<UnitPostRender>()->PostRenderSignal.AddListener(this, &Hazard::DrawSelection);
    _hazardManager->RegisterHazard(shared_from_this());
    // These units get their enter effects right here, and being remembered keeps the first tick
    // from treating them as new.
    Gather(_unitsInsideHazardLastTick);
    ApplyEffects(_data->_startEffects, _unitsInsideHazardLastTick);
    ApplyEffects(_data->_enterEffects, _unitsInsideHazardLastTick);
}

/// The template is one metre across.
void Hazard::InitializeVisuals() {
    const Unit* source = UnitOrRemains(_context.Source);
    // What a player's unit lays down, unless it is an aura, gets the default priority. The rest,
    // including hazards without a source, are high.
    const VFXPriority priority = IsAura() || !source || !source->PlayerControlled ? VFXPriority::High : VFXPriority::Default;
    auto* pools = ServiceLocator::Get<TemplatePoolManager>();
    // The key is tested first so that no place in the effect count is taken for a hazard without a
    // visual.
    if (!AssetReferenceUtility::IsValidKey(_data->_visualAsset) || !pools->IncrementFXCount(priority))
        return;
    const Pattern* pattern = AssetReferenceUtility::LoadedTemplate(_data->_visualAsset);
    if (!pattern) {
        Log::Error("failed to preload hazard asset " + _data->_guid);
        // Gives back the place taken above, as no visual will come of it.
        return pools->DecrimentFXCount();
    }
    _visual = pools->IsIntialized() ? pools->Retrieve(*pattern) : pattern->Instantiate(nullptr);
    _visual->SetPosition(_position);
    // A radius of 1.5 gives a scale of 3, the diameter.
    _visual->SetLocalScale(Vec3(2 * Radius()));
    AssetReferenceUtility::KeepVfx(*_visual, SourceScale());
    if (IsAura())
        Glide::Add(*_visual);
    if (!_data->_syncParticlesToDuration)
        return;
    for (Particles* emitter : _visual->GetAllInChildren<Particles>(true)) {
        // The duration is set before the restart, so that the emitter's new run uses it.
        emitter->SetDuration(_data->_duration);
        emitter->Restart(false);
    }
}

void Hazard::DrawSelection() {
    if (_showSelectionFX)
        UnitPostRender::DrawArc(Color(), 360, Radius(), 0, {0, 0, 1}, _position);
}

float Hazard::SourceScale() const {
    const Unit* source = UnitOrRemains(_context.Source);
    return source ? source->Scale() : 1;
}

// Worked out on each call, so the area follows the source's scale.
float Hazard::Radius() const { return _data->GetRadius(SourceScale()); }
Unit* Hazard::AttachToTarget() const { return UnitOrRemains(_attachToTarget); }
bool Hazard::CanBeTargetedByPlayerSquad() { return _data->_isTargetable && !_ended; }
float Hazard::DurationRemaining() const {
    // 0 stands for endless here, not for over. The value can also fall below 0 before the Update
    // that ends the hazard.
    return _data->_infiniteDuration ? 0 : _data->_duration - (BattleTime::Now() - _startTime);
}
float Hazard::TickTimeRemaining() const { return _data->_tickRate - (BattleTime::Now() - _lastTicktime); }
// Touching is enough: with a radius of 2, a unit of radius 0.5 at 2.4 is in range, since 1.9 is
// less than 2. To be encompassed it has to be nearer than 1.5.
bool Hazard::InRange(Vec3 point, float radius) const { return !_ended && FlatDistance(point, _position) - radius < Radius(); }

bool Hazard::IsUnitEncompassed(const Unit& unit) const {
    return !_ended && FlatDistance(unit.Position(), _position) < Radius() - unit.Radius();
}

bool Hazard::ShouldAvoid(const Unit* unit) const {
    // Avoided by units of the side opposite the source, and only if the hazard is meant for
    // enemies. Auras are left out, and without a source nobody avoids it.
    const Unit* source = UnitOrRemains(_context.Source);
    return !_ended && _data && source && unit && source->PlayerControlled != unit->PlayerControlled &&
           _data->_hazardFilter == TargetAffiliation::Enemy && !IsAura();
}

std::string Hazard::Path() const { return "hazard " + (_data ? _data->_guid : ""); }

void Hazard::Update() {
    if (!_data)
        return Log::Error("hazard has be instantiated wtihout calling Init (did you use a hazard as an effect?)");
    if (_ended)
        return;
    // The end is tested before the tick, so an Update that ends the hazard doesn't tick as well.
    const bool isOver = !_data->_infiniteDuration && BattleTime::Now() - _startTime > _data->_duration;
    if (isOver || (IsAura() && !FollowUnit()))
        return End();
    // At most one tick per Update, and the excess isn't carried over: with a rate of 1, a tick at
    // 1.3 puts the next one after 2.3.
    if (BattleTime::Now() - _lastTicktime > _data->_tickRate)
        Tick();
}

/// False when it has nobody to follow any more.
bool Hazard::FollowUnit() {
    // A dead unit is still followed if the data persists past its death, but a lost reference ends
    // the hazard either way.
    if (!_attachToTarget || (!_data->_persistOnSourceDeath && !_attachToTarget->IsAlive()))
        return false;
    _position = _attachToTarget->Position();
    if (_visual)
        _visual->SetPosition(_position);
    return true;
}

/// The filter is seen from the unit's side, so that a charmed one counts with its new friends.
void Hazard::Gather(Units& occupants) const {
    const Unit* source = UnitOrRemains(_context.Source);
    const TargetAffiliation filter = _data->_hazardFilter;
    occupants.clear();
    for (Unit* unit : _units->Units()) {
        // A maximum of 0 or less means no limit. Otherwise the first matches in the manager's
        // order are taken, not the nearest.
        if (_data->_maxTargets > 0 && int(occupants.size()) == _data->_maxTargets)
            return;
        if (!unit->IsDestroyed() && unit->IsAlive() && InRange(*unit) &&
            (source ? UnitManager::MatchesAffiliation(*source, *unit, filter) : filter == TargetAffiliation::All))
            occupants.emplace_back(unit);
    }
}

// The list added to may also be the one searched, which then keeps repeats out too. It must not be
// the one being walked, as growing it would break the loop.
static void AppendMissing(std::vector<Ref<Unit>>& to, const std::vector<Ref<Unit>>& units, const std::vector<Ref<Unit>>& from) {
    for (const Ref<Unit>& unit : units)
        if (std::ranges::find(from, unit) == from.end())
            to.push_back(unit);
}

void Hazard::Tick() {
    const auto inside = ListPool<Ref<Unit>>::Retrieve(), entered = ListPool<Ref<Unit>>::Retrieve(),
               left = ListPool<Ref<Unit>>::Retrieve();
    Gather(*inside);
    // If A and B were inside and now B and C are, C has entered and A has left.
    AppendMissing(*entered, *inside, _unitsInsideHazardLastTick);
    AppendMissing(*left, _unitsInsideHazardLastTick, *inside);
    // Remembered before any effect runs: one that ends the hazard makes End read this list for the
    // exit effects.
    _unitsInsideHazardLastTick = *inside;
    _lastTicktime = BattleTime::Now();
    ApplyEffects(_data->_enterEffects, *entered);
    ApplyEffects(_data->_tickEffects, *inside);
    ApplyEffects(_data->_exitEffects, *left);
    // If an effect has ended the hazard, End has already reported 0, and this keeps the old count
    // from overwriting it.
    if (!ReportsToEncounter())
        return;
    _lastTargetCount = int(inside->size());
    _encounterManager->UpdateParameter(_data->_parameterName, _lastTargetCount);
}

bool Hazard::ReportsToEncounter() const {
    return !_ended && !_data->_parameterName.empty() && _encounterManager->CurrentEncounter();
}

void Hazard::ApplyEffects(const std::vector<EffectData>& effects, const Units& units) const {
    auto apply = [&](const EffectData& effect, const Ref<Unit>& target, std::optional<Vec3> position) {
        // Tested before each effect, so the rest are dropped once one has ended the hazard. The
        // last effects still get through, because End sets this flag after them.
        if (_ended)
            return;
        EffectContext context{.Source = _context.Source,
                              .Caster = _context.Caster,
                              .SourceAbility = _context.SourceAbility,
                              .Target = target,
                              .TargetPosition = position,
                              .AppliedStats = _context.AppliedStats};
        EffectFactory::CreateEffect(std::move(context), effect)->Apply();
    };
    for (const EffectData& effect : effects)
        if (effect._effectType == EffectType::Summon || effect._effectType == EffectType::EventParameter)
            apply(effect, nullptr, _position);
        else
            for (const Ref<Unit>& unit : units)
                if (unit)
                    apply(effect, unit, {});
}

void Hazard::End(bool withLastEffects) {
    // An end effect may itself end the hazard; that inner call returns here.
    if (std::exchange(_isEnding, true))
        return;
    // Deregistering may drop the last other owner, so this reference keeps the object alive to the
    // end of the function.
    const std::shared_ptr<Hazard> self = shared_from_this();
    if (withLastEffects)
        Frame::Guarded(*this, [this] { ApplyLastEffects(); });  // whatever they do, it is over
    // Must come before the ended flag is set, after which nothing is reported.
    if (ReportsToEncounter())
        _encounterManager->UpdateParameter(_data->_parameterName, 0);
    _hazardManager->DeregisterHazard(self);
    _ended = true;
    ServiceLocator::Get<UnitPostRender>()->PostRenderSignal.RemoveListener(this, &Hazard::DrawSelection);
    if (_visual)
        Glide::Remove(*_visual);
    // The member is emptied as the visual is handed over, so it isn't used after its release.
    AssetReferenceUtility::ReleaseVfx(std::exchange(_visual, nullptr));
}

void Hazard::ApplyLastEffects() const {
    const auto units = ListPool<Ref<Unit>>::Retrieve();
    Gather(*units);
    ApplyEffects(_data->_endEffects, *units);
    // Adds those who were inside at the last tick but have left since, as no tick has given them
    // their exit effects. With A and B then and only B now, the end effects go to B and the exit
    // effects to B and A.
    AppendMissing(*units, _unitsInsideHazardLastTick, *units);
    ApplyEffects(_data->_exitEffects, *units);
}
