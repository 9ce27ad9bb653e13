/*
 * Works out which marks a cast shows, draws them, answers whether a place lies within them, and
 * plays the effects of payloads as they land. The marks are picked from the undelivered rest of
 * the timeline, so they have to be determined again after the delivery index moves. Drawing and
 * zone tests then share that list, the target positions and the random seed. The looping cast
 * effect is separate: it is stopped here and released after a fade.
 */
#include "assets/TemplatePoolManager.h"
#include "combat/abilities/AbilityUtils.h"
#include "combat/abilities/CasterUtils.h"
#include "combat/abilities/CastingState.h"
#include "combat/abilities/TellUtility.h"
#include "combat/movement/GroundPositionFocus.h"
#include "combat/units/Unit.h"
#include "combat/visuals/EffectSpawning.h"
#include "engine/render/Particles.h"
#include "model/abilities/ProjectileData.h"
#include "model/abilities/WalkedPath.h"

// What a cast shows: where its payloads are about to land, and their effects when they do.

static constexpr double LOOP_FADE_SECONDS = 0.75;

// Dereferences the targeting, which holds because a Tell is made only for a payload whose own
// targeting was found.
bool CastingState::Tell::IsWarning() const { return Payload->_abilityTargeting->_tellRenderType == TellType::Warning; }

/// That of what its projectile delivers, or else its own.
std::optional<CastingState::Tell> CastingState::TryGetTellTargeting(const AbilityPayload& payload, const WalkedPath& before) {
    std::optional<float> scale;
    const EffectData* effect = payload._abilityEffect.get();
    const bool launches = effect && effect->_effectType == EffectType::Projectile && !effect->_projectiles.list.empty();
    // Only the first projectile of the list is looked at.
    if (const ProjectileData* projectile = launches ? effect->_projectiles.list.front().Data() : nullptr) {
        // The path holds this payload and those that led to it. A carried payload already on it is
        // skipped, so data in which a projectile launches itself still ends.
        const WalkedPath path = before.Then(&payload);
        for (const AbilityPayload& carried : projectile->_payloads) {
            if (path.Contains(&carried))
                continue;
            const std::optional<Tell> found = TryGetTellTargeting(carried, path);
            // Set even if the carried payload has no tell, because the payload's own tell below
            // then uses this scale.
            if (projectile->_overrideScale)
                scale = projectile->_scale;
            // The outer projectile's scale wins: with 2 outside and 3 inside the result is 2, and
            // without an outer override it is 3. The first carried payload with a tell decides.
            if (found)
                return Tell{found->Payload, scale ? scale : found->Scale};
        }
    }
    const AbilityTargeting* targeting = AbilityUtils::OwnTargeting(payload);
    if (targeting && AbilityUtils::CanRenderTell(*targeting))
        return Tell{&payload, scale};
    return {};
}

/// Those of the next delivery's time; with `findNext`, of the next one that has any.
void CastingState::DetermineCurrentlyRenderingTells(bool findNext) {
    _currentlyRenderingTells.clear();
    // Once all is delivered the index equals the size, which gives an empty span, and no tells are
    // left.
    const auto coming = std::span(_payloadTimeline).subspan(_payloadTimeineExecutionIndex);
    if (coming.empty())
        return;
    float time = coming.front().ExecutionTime;
    for (const PayloadBlob& delivery : coming) {
        // The list is sorted, so the first different time ends the search. With deliveries at 0.5,
        // 0.5 and 1.0, only the first two are considered, even if neither has a tell. With
        // findNext the search goes on to 1.0 in that case. Data that persists all tells runs
        // through to the end.
        if (!findNext && !Data()._persistAllTells && delivery.ExecutionTime != time)
            break;
        const std::optional<Tell> tell = TryGetTellTargeting(*delivery.Payload, {});
        if (!tell)
            continue;
        auto place = _currentlyRenderingTells.end();
        // A warning goes in front of the first real tell, so W1, R1 followed by W2 becomes W1, W2,
        // R1.
        if (tell->IsWarning())
            place = std::ranges::find_if_not(_currentlyRenderingTells, &Tell::IsWarning);
        _currentlyRenderingTells.insert(place, *tell);
        // The first tell found fixes the time, and from then on the loop stops at the next later
        // delivery.
        if (std::exchange(findNext, false))
            time = delivery.ExecutionTime;
    }
}

std::vector<const AbilityPayload*> CastingState::CurrentlyRenderingTells() const {
    std::vector<const AbilityPayload*> payloads;
    for (const Tell& tell : _currentlyRenderingTells)
        payloads.push_back(tell.Payload);
    return payloads;
}

Vec3 CastingState::GetOriginPosition(const AbilityTargeting& targeting) const { return OriginAt(targeting, GetTargetPosition()); }

Vec3 CastingState::OriginAt(const AbilityTargeting& targeting, Vec3 targetPosition) const {
    // The seed is the one also given to the tells, the zone tests and the effects built on
    // delivery; a different one here could set what is shown apart from what lands.
    return CasterUtils::GetOriginPosition(*_unit, targeting, targetPosition, _randomSeed, 0);
}

void CastingState::RenderTells() {
    if (_currentlyRenderingTells.empty() || _unit->IsDestroyed())
        return;
    const std::vector<Vec3> positions = GetTargetPositions();
    for (const Tell& tell : _currentlyRenderingTells)
        for (Vec3 position : positions)
            TellUtility::Render(*_unit, *tell.Payload, position, _randomSeed, tell.Scale);
}

bool CastingState::InZone(Vec3 position, float radius, bool ignoreWarningTells) const {
    // When all the tells are warnings they count after all, whatever the caller asked for.
    const bool skipsWarnings = ignoreWarningTells && !std::ranges::all_of(_currentlyRenderingTells, &Tell::IsWarning);
    // Without a command there is no cast to take target positions from, so nothing is in the zone.
    return _command && std::ranges::any_of(_currentlyRenderingTells, [&](const Tell& tell) {
               return !(skipsWarnings && tell.IsWarning()) &&
                      InZone(position, *tell.Payload->_abilityTargeting, tell.Scale, radius);
           });
}

bool CastingState::InZone(Vec3 position, const AbilityTargeting& targeting, std::optional<float> overrideScale,
                          float radius) const {
    auto covers = [&](Vec3 aim) {
        return TellUtility::Touches(*_unit, targeting, aim, _randomSeed, overrideScale, position, radius);
    };
    // Locked positions are read in place, which saves building a new list on each test.
    return _targetPositions.empty() ? std::ranges::any_of(GetTargetPositions(), covers)
                                    : std::ranges::any_of(_targetPositions, covers);
}

void CastingState::PlayFXForPayload(const AbilityPayload& payload, const std::vector<TargetRef>& aimTargets) {
    if (!payload._onPayloadExecute && !payload._onPayloadExecuteAimTargets)
        return;
    const AbilityTargeting* targeting = AbilityUtils::OwnTargeting(payload);
    // A payload without targeting of its own plays along the unit's facing.
    const Vec3 direction = targeting ? CasterUtils::GetForwardVector(*_unit, *targeting, GetTargetPosition()) : _unit->Forward();
    const bool onlyShows = payload._abilityEffect && payload._abilityEffect->_effectType == EffectType::Nothing;
    // Payloads that exist only for show, and those that hit an area, get the high priority.
    const VFXPriority priority = onlyShows || AbilityUtils::HitsArea(payload) ? VFXPriority::High : VFXPriority::Default;
    auto spawn = [&](const std::unique_ptr<CastFXLocatorPair>& fx, const ITargetable& on, Vec3 from) {
        AssetReferenceUtility::SpawnVfx(fx.get(), &on, from, direction, true, _unit->Scale(), _unit->SkillSpeed(), priority);
    };
    spawn(payload._onPayloadExecute, *_unit, _unit->Position() + direction);

    // Without aim targets a single empty reference keeps the loop running once, so an effect aimed
    // at the ground still plays. Otherwise repeats are dropped, and a target chosen twice shows
    // one effect per delivery.
    const std::vector<TargetRef> targets = aimTargets.empty() ? std::vector<TargetRef>(1) : ChosenAtLeast(aimTargets, 1);
    const std::vector<Vec3> positions = GetTargetPositions();
    for (size_t i = 0; i < targets.size(); i++) {
        const ITargetable* target = targets[i].Get();
        // Only a destroyed target is skipped; an empty one goes on, since a position may be
        // enough.
        if (target && target->IsDestroyed())
            continue;
        const Vec3 point = i < positions.size() ? positions[i] : GetTargetPosition();
        // Ground targeting plays at the origin worked out for the point, and other targeting at
        // the point itself with the target's radius. Without targeting the effect needs a target
        // to sit on, and an empty one shows nothing.
        if (targeting && AbilityUtils::IsGroundTargeting(*targeting))
            spawn(payload._onPayloadExecuteAimTargets, GroundPositionFocus(OriginAt(*targeting, point), 0), _unit->Position());
        else if (targeting)
            spawn(payload._onPayloadExecuteAimTargets, GroundPositionFocus(point, target ? target->Radius() : 0),
                  _unit->Position());
        else if (target)
            spawn(payload._onPayloadExecuteAimTargets, *target, _unit->Position());
    }
}

// The reference is taken by value so that the coroutine holds its own copy across the wait.
static Task<> ReleaseWhenFaded(Ref<Object> effect) {
    co_await Seconds(LOOP_FADE_SECONDS);
    AssetReferenceUtility::ReleaseVfx(effect);
}

void CastingState::StopLoopingCastFx() {
    // Emptied first, so a second call finds nothing to stop.
    const Ref<Object> effect = std::exchange(_loopingFX, nullptr);
    if (!effect)
        return;
    const std::vector<Particles*> emitters = effect->GetAllInChildren<Particles>();
    // With no emitters there is nothing to fade, and the effect is released at once.
    if (emitters.empty())
        return AssetReferenceUtility::ReleaseVfx(effect);
    for (Particles* emitter : emitters)
        emitter->Stop(false);
    Start(ReleaseWhenFaded(effect));
}
