/*
 * Flies a projectile along a straight line from its spawn position to a destination and delivers
 * payloads through CasterUtils. Initialize must come first: it registers the projectile, draws its
 * seed and picks the destination; after that Update moves it once a step. Two positions are kept:
 * `_internalCurrentPos` on the straight line decides progress, ticks and arrival, while
 * `_position` adds the curve offsets and places the visual. After arrival it lingers for a delay,
 * then End returns the visual and leaves the manager.
 */
#include "combat/abilities/Projectile.h"
#include "assets/AssetReferenceUtility.h"
#include "assets/TemplatePoolManager.h"
#include "assets/TransformUtility.h"
#include "combat/abilities/AbilityUtils.h"
#include "combat/abilities/CasterUtils.h"
#include "combat/abilities/ProjectileManager.h"
#include "combat/clock/BattleTime.h"
#include "combat/clock/Glide.h"
#include "combat/movement/GroundPositionFocus.h"
#include "combat/units/Unit.h"
#include "combat/visuals/EffectSpawning.h"
#include "engine/base/Ground.h"
#include "engine/base/MemberName.h"
#include "engine/navigation/NavMesh.h"
#include "model/abilities/ProjectileData.h"
#include "model/battle/RandomManager.h"
#include "services/ServiceLocator.h"

Unit* Projectile::Source() const { return _context ? UnitOrRemains(_context->Source) : nullptr; }

// Null when the context keeps no such list. The pointer leads into the shared context, whose list
// grows with each DeliverPayloads.
const std::vector<Ref<Unit>>* Projectile::PreviousTargets() const {
    return _context && _context->PreviousTargets ? &*_context->PreviousTargets : nullptr;
}

void Projectile::Initialize(std::shared_ptr<EffectContext> context, const ProjectileData* data, ProjectileTargetType targetType,
                            Vec3 spawnPosition, Vec3 seenFrom) {
    _context = std::move(context);
    _data = data;
    _targetType = targetType;
    _spawnPosition = _internalCurrentPos = _lastTickPos = spawnPosition;
    // With a spawn at height 1 and a weapon seen at height 2, the offset is 1 up. SetPosition
    // shows 0.75 of it at progress 0.25 and none at 1.
    _seenOffset = seenFrom - spawnPosition;
    if (_data->_overrideScale)
        _scale = _data->_scale;
    else if (Source())
        _scale = Source()->Scale();
    InitializeVisual();
    SetPosition(spawnPosition, 0);
    if (_visual)
        Glide::Add(*_visual);
    _projectileManager = ServiceLocator::Get<ProjectileManager>();
    // The manager shares ownership from here on, so the projectile must already be held by a
    // shared_ptr.
    _projectileManager->RegisterProjectile(shared_from_this());
    _randomSeed = ServiceLocator::Get<RandomManager>()->Next(RandomType::Combat, std::numeric_limits<int>::min(),
                                                             std::numeric_limits<int>::max());
    // Needs the seed from above for map locators, and `_position` for the wall check of a unit
    // target.
    ChooseDestination();
    TurnVisual(0);
    if (_data->_tickOnSpawn)
        DeliverPayloads(_data->_tickPayloads);
}

void Projectile::InitializeVisual() {
    auto* pools = ServiceLocator::Get<TemplatePoolManager>();
    if (!pools || !pools->IsIntialized())
        return;
    const Pattern* pattern = AssetReferenceUtility::LoadedTemplate(_data->_visualAsset);
    // Without a pattern or room in the effect count it flies unseen, so later code must check
    // `_visual` for null.
    if (!pattern || !pools->IncrementFXCount(Source() && Source()->IsMainBoss() ? VFXPriority::High : VFXPriority::Default))
        return;
    _visual = pools->Retrieve(*pattern);
    // Kept so that End can undo the scaling before the visual is released.
    _originalAssetScale = _visual->Local().Scale;
    _visual->SetLocalScale(_originalAssetScale * _scale);
    AssetReferenceUtility::KeepVfx(*_visual, _scale);
}

void Projectile::SetPosition(Vec3 position, float progress) {
    _position = position;
    if (_visual)
        _visual->SetPosition(position + _seenOffset * (1 - progress));
}

Vec3 Projectile::AtFlightHeight(Vec3 point) const {
    return _targetType == ProjectileTargetType::PreserveSourceY ? AtHeight(point, _spawnPosition.y) : point;
}

// A map locator goes before a target position, and that before a target unit. The first two lock
// the destination at once.
void Projectile::ChooseDestination() {
    const Unit* source = Source();
    if (const std::string& tag = _context->MapLocatorTag; !tag.empty()) {
        const std::optional<Vec3> found = AbilityUtils::GetWorldPosFromMapLocatorTag(tag, _randomSeed);
        if (!found)
            Log::Error("map locator " + tag + " not found");
        _currentDestination = AtFlightHeight(found.value_or(source ? source->Position() : _spawnPosition));
        _currentDestinationLocked = true;
    } else if (const std::optional<Vec3>& place = _context->TargetPosition) {
        const Vec3 onGround = source ? AtHeight(*place, source->GroundPosition.y) : *place;
        // A wall between the spawn position and the place cuts the flight short at the hit.
        const NavMesh::RayHit hit = NavMesh::Raycast(_spawnPosition, onGround);
        _currentDestination = AtFlightHeight(hit.Blocked ? hit.Position : onGround);
        _currentDestinationLocked = true;
    } else if (const Unit* target = UnitOrRemains(_context->Target)) {
        // If the target is already destroyed the flight is over at once: Update then only waits
        // out the delay, and Arrive is never called.
        _isComplete = target->IsDestroyed();
        UpdateDestination();
        // Locked only after UpdateDestination, which does nothing once the lock is set. Without
        // tracking, this first aim is the final one.
        _currentDestinationLocked = !_data->_trackTarget;
    } else {
        const AbilityData* ability = _context->SourceAbilityData();
        Log::Error("unable to set target destination for projectile " + (ability ? ability->_guid : ""));
    }
}

Vec3 Projectile::AimPointOn(const Unit& target) const {
    Vec3 offset = _data->_targetPositionOffset;
    if (_data->_offsetType == PositionOffsetType::Multiplicative)
        offset *= target.Radius();
    else if (_data->_offsetType != PositionOffsetType::Additive)
        throw NotImplemented(_data->_offsetType);
    const Vec3 point = _data->_aimForCenterOfMass ? target.CenterOfMass()
                       : _data->_aimAtGround      ? target.GroundPosition
                                                  : target.GetNearestPositionOnCollider(_spawnPosition);
    // The flight height is applied before the offset, so a vertical offset still counts when the
    // source's height is preserved.
    return AtFlightHeight(point) + TurnedLike(offset, target.Forward());
}

/// A wall that stands between stops it.
void Projectile::UpdateDestination() {
    // When the target has gone, the last destination stands and the projectile flies on to it.
    if (_currentDestinationLocked || !_context->Target)
        return;
    const Vec3 aim = AimPointOn(*_context->Target);
    const NavMesh::RayHit hit = NavMesh::Raycast(_position, aim);
    _currentDestination = hit.Blocked ? AtHeight(hit.Position, aim.y) : aim;
}

static Vec3 MovedTowards(Vec3 from, Vec3 to, float step) {
    const float distance = glm::distance(from, to);
    // The last step returns `to` itself, not a computed point, because Update tests arrival by
    // exact equality. With 3 left and a step of 5 it lands on `to`; with 10 left and a step of 4
    // it moves 4.
    return distance == 0 || distance <= step ? to : from + (to - from) / distance * step;
}

void Projectile::Update() {
    if (!_context || _isDestroyed)
        return;
    // Arrived or without a living aim: it stays for the delay, so that its visual can play out,
    // and then ends.
    if (_isComplete) {
        _completeTimer += BattleTime::Delta();
        if (_completeTimer > _data->_destroyDelaySeconds)
            End();
        return;
    }
    UpdateDestination();
    const float whole = glm::distance(_spawnPosition, _currentDestination);
    // The share of the straight line covered before this step's move: 4 of 10 gives 0.4. A tracked
    // target changes the length, so it can also fall. A line without length counts as done, which
    // avoids a division by zero.
    const float progress = whole > 0 ? glm::distance(_spawnPosition, _internalCurrentPos) / whole : 1;
    TurnVisual(progress);
    _tickTime += BattleTime::Delta();
    const float step = _data->_speed * BattleTime::Delta() * _data->_speedCurve.Evaluate(progress);
    _internalCurrentPos = MovedTowards(_internalCurrentPos, _currentDestination, step);
    SetPosition(WithCurveOffsets(_internalCurrentPos, progress), progress);
    if (TickIsDue())
        DeliverPayloads(_data->_tickPayloads);
    // A tick payload may have ended the projectile just above, and then it must not arrive any
    // more.
    if (_internalCurrentPos == _currentDestination && !_isDestroyed)
        Arrive();
}

Vec3 Projectile::WithCurveOffsets(Vec3 point, float progress) const {
    if (!_data->_usePositionalCurves)
        return point;
    // Flying along +z makes `aside` point to -x, so a curve value of 0.5 with a multiplier of 2
    // shifts it by 1 that way. On a slope `aside` gets shorter, and straight up or down it
    // vanishes.
    const Vec3 up(0, 1, 0), aside = glm::cross(Normalized(_currentDestination - _spawnPosition), up);
    return point + aside * (_data->_xPositionalCurve.Evaluate(progress) * _data->_xMultiplier) +
           up * (_data->_yPositionalCurve.Evaluate(progress) * _data->_yMultiplier);
}

/// On a bent path it points at where the next key of its curves will have it.
void Projectile::TurnVisual(float progress) const {
    if (!_visual || !_data->_rotateToTarget)
        return;
    Vec3 ahead = _currentDestination;
    if (_data->_usePositionalCurves) {
        // The earliest key of either curve that is still ahead, or the end. With keys at 0.5 and
        // 0.3 and a progress of 0.2, it looks at the bent path's point at 0.3.
        float next = 1;
        for (const Curve* curve : {&_data->_xPositionalCurve, &_data->_yPositionalCurve})
            for (const Curve::Key& key : curve->Keys)
                if (key.Time > progress)
                    next = std::min(next, key.Time);
        ahead = WithCurveOffsets(glm::mix(_spawnPosition, _currentDestination, next), next);
    }
    TransformUtility::LookAlong(*_visual, ahead - _position);
}

/// Once for each tick.
bool Projectile::TickIsDue() {
    if (_data->_tickType == ProjectileTickType::None)
        return false;
    const bool byDistance = _data->_tickType == ProjectileTickType::OverDistance;
    // Distance is measured on the straight line, without the curve offsets.
    const float since = byDistance ? glm::distance(_lastTickPos, _internalCurrentPos) : _tickTime - _lastTickTime;
    if (since <= _data->_tickRate)
        return false;
    // The surplus is not carried over, and one step gives at most one tick. With a rate of 1 and
    // steps of 0.4, ticks come at 1.2 and 2.4.
    _lastTickPos = _internalCurrentPos;
    _lastTickTime = _tickTime;
    return true;
}

void Projectile::Arrive() {
    // Set before anything is spawned or delivered: if that throws, the manager goes on to the next
    // projectile, and this one does not arrive again in the next step.
    _isComplete = true;
    const GroundPositionFocus here(_position, 0);
    AssetReferenceUtility::SpawnVfx(_data->_hitFX.get(), &here, _spawnPosition, Normalized(_position - _spawnPosition), true, 1,
                                    1, VFXPriority::Default);
    DeliverPayloads(_data->_payloads);
}

void Projectile::DeliverPayloads(const std::vector<AbilityPayload>& payloads) {
    // Added on tick deliveries as well as on arrival. Projectiles of one effect share the context,
    // so they add to the same list.
    if (_context->PreviousTargets)
        _context->PreviousTargets->push_back(_context->Target);
    std::vector<TargetRef> aimingTargets;
    if (Unit* target = UnitOrRemains(_context->Target))
        aimingTargets.emplace_back(target);
    for (const AbilityPayload& payload : payloads) {
        PlayFXForPayload(payload);
        // The effects get the point on the straight line as their position, not the bent one that
        // is seen.
        for (const auto& effect : CasterUtils::BuildEffects(shared_from_this(), _randomSeed, aimingTargets, {_internalCurrentPos},
                                                            payload, _context->AppliedStats, _context->SourceAbility))
            effect->Apply();
    }
}

void Projectile::PlayFXForPayload(const AbilityPayload& payload) const {
    if (const Unit* source = _context->Source.Get(); source && payload._onPayloadExecute)
        AssetReferenceUtility::SpawnVfx(payload._onPayloadExecute.get(), source, true, source->Scale(), source->SkillSpeed(),
                                        VFXPriority::Default);
    const ICaster* caster = _context->Caster.Get();
    if (!caster || !payload._onPayloadExecuteAimTargets)
        return;
    const GroundPositionFocus destination(_currentDestination, 0);
    // With a locked destination the effect plays at that place, even if the target has moved away
    // since.
    const ITargetable* target = _currentDestinationLocked ? nullptr : _context->Target.Get();
    const Unit* unit = _context->Caster.AsUnit();
    // A visual that fails here must not keep the payload's effects from being applied, as
    // DeliverPayloads builds them after this call.
    try {
        AssetReferenceUtility::SpawnVfx(payload._onPayloadExecuteAimTargets.get(), target ? target : &destination,
                                        caster->Position(), unit ? unit->Forward() : Vec3(0, 0, 1), true, caster->Scale(),
                                        unit ? unit->SkillSpeed() : 1,
                                        AbilityUtils::HitsArea(payload) ? VFXPriority::High : VFXPriority::Default);
    } catch (const std::exception&) {
        Log::Error("projectile " + _data->_guid + " failed to do VFX. Exception: " + Log::CurrentException());
    }
}

void Projectile::End() {
    if (std::exchange(_isDestroyed, true))
        return;
    if (_visual) {
        Glide::Remove(*_visual);
        // The visual is pooled, so its next user must not inherit this projectile's scale.
        _visual->SetLocalScale(_originalAssetScale);
    }
    AssetReferenceUtility::ReleaseVfx(std::exchange(_visual, nullptr));
    _projectileManager->DeregisterProjectile(this);  // last: it may be its only holder
}
