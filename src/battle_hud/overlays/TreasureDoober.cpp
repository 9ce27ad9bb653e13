/*
 * Runs a loot drop through three stages: a burst, a flight to a point on the screen, and a short
 * finish before it goes back to its pool. OnFrame watches the burst and the timers, while the
 * flight is a coroutine that calls the last stage itself. A stage whose group is absent is passed
 * over at once. The first doober can also spawn copies of itself, which carry no loot box.
 */
#include "battle_hud/overlays/TreasureDoober.h"
#include "assets/AssetReferenceUtility.h"
#include "assets/TemplatePoolManager.h"
#include "battle_hud/panels/BattleLootPanel.h"
#include "battle_hud/panels/RaidManagementPanel.h"
#include "engine/animation/Tween.h"
#include "engine/base/Time.h"
#include "engine/render/Camera.h"
#include "engine/render/Particles.h"
#include "model/loot/LootRarityData.h"
#include "ui/IfThere.h"
#include "ui/UIManager.h"

FIELDS(TreasureDoober, _spawnGroup, _flyCompleteGroup, _spawnParticleSystem, _flyGroup, _flyTimeDuration, _killDelayTime,
       _spawnDuration, _flyDistanceFromCamera, _spawnExtra, _spawnDelayTime, _flyDestination)

static UIManager& UI() { return *ServiceLocator::Get<UIManager>(); }

void TreasureDoober::Spawn(const LootBoxData* lootBox, const LootRarityData& data, Vec3 spawnPos, bool isDummyCopy) {
    auto* pools = ServiceLocator::Get<TemplatePoolManager>();
    const Pattern* pattern = AssetReferenceUtility::LoadedTemplate(data.BattleDoober);
    if (pattern && pools && pools->IsIntialized())
        Ref(pools->Retrieve(*pattern)->Get<TreasureDoober>())->Init(lootBox, &data, spawnPos, isDummyCopy);
}

void TreasureDoober::Init(const LootBoxData* lootBox, const LootRarityData* data, Vec3 spawnPos, bool isDummyCopy) {
    LootBox = lootBox;
    LootRarity = data;
    _spawnPos = spawnPos;
    _extraSpawnCounter = isDummyCopy ? 0 : _spawnExtra;
    _extraSpawnTimer = Time::Now() + _spawnDelayTime;
    Owner().SetPosition(spawnPos);
    UI().Open<BattleLootPanel>();
    // Comes last, because Begin reads the owner's position, and with no spawn or fly group it runs
    // straight through to OnFlyUpComplete, which needs LootBox and the open panel.
    Begin();
}

void TreasureDoober::OnRetrievedFromPool() { Begin(); }

void TreasureDoober::OnReleasedToPool() {
    LootBox = nullptr;
    LootRarity = nullptr;
    _extraSpawnCounter = 0;
    _endTimer.reset();
    _isActive = false;
}

void TreasureDoober::End() { ServiceLocator::Get<TemplatePoolManager>()->Release(&Owner()); }

void TreasureDoober::Begin() {
    // Begin runs both on retrieval and from Init, so a flight may still be left from before; two
    // would pull the group to different places.
    _flight.Stop();
    _isActive = true;
    _lastParticlePosition = Owner().Position();
    _endTimer.reset();
    _spawnEndTime = Time::Now() + _spawnDuration;
    IfThere::Show(_flyGroup, false);
    IfThere::Show(_flyCompleteGroup, false);
    IfThere::Show(_spawnGroup, true);
    if (!_spawnGroup)
        OnSpawnGroupComplete();
}

void TreasureDoober::OnFrame() {
    if (!_isActive)
        return;
    if (_spawnGroup && _spawnGroup->ActiveSelf() && _spawnParticleSystem)
        WatchBurst();
    // Set only by OnFlyUpComplete. Copies still due when it runs out are not spawned.
    if (_endTimer && Time::Now() >= *_endTimer)
        return End();
    if (_extraSpawnCounter <= 0 || Time::Now() <= _extraSpawnTimer)
        return;
    // Counts on from the time that was due, not from now, so slow frames don't add up. With a
    // delay of 0.2 and Init at 10.0, copies fall due at 10.2, 10.4 and so on, at most one a frame.
    _extraSpawnTimer += _spawnDelayTime;
    _extraSpawnCounter--;
    // The null loot box keeps the copy from being counted on arrival, and the flag sets its own
    // counter to 0, so copies don't multiply.
    Spawn(nullptr, *LootRarity, _spawnPos, true);
}

/// The flight begins when and where the burst's particle ends.
void TreasureDoober::WatchBurst() {
    // Until a particle is seen after this time, the position stays the owner's, as set in Begin.
    if (Time::Now() > _spawnEndTime && !_spawnParticleSystem->Alive().empty())
        _lastParticlePosition = _spawnParticleSystem->Alive().front().Position;
    if (!_spawnParticleSystem->IsAlive())
        OnSpawnGroupComplete();
}

void TreasureDoober::OnSpawnGroupComplete() {
    IfThere::Show(_spawnGroup, false);
    if (!_flyGroup)
        return OnFlyUpComplete();
    _flyGroup->SetPosition(_lastParticlePosition);
    _flyGroup->SetActive(true);
    _flight = StartRoutine(Fly(_lastParticlePosition, Destination()));
}

Vec3 TreasureDoober::Destination() const {
    const Camera* camera = Camera::Live();
    if (!camera)
        return Vec3(0);
    // Worked out once, when the flight starts, so a camera that moves later doesn't change the
    // goal.
    const Vec2 pixel = _flyDestination == FlyDestination::GodAbility ? UI().Get<RaidManagementPanel>()->GodAbilityPos()
                                                                     : UI().Get<BattleLootPanel>()->DooberFlyToPosition();
    return camera->ScreenToWorld(Vec3(pixel, _flyDistanceFromCamera));
}

// The points are taken by value, since a coroutine outlives the call that started it.
Task<> TreasureDoober::Fly(Vec3 from, Vec3 to) {
    auto move = [this, from, to](float share) { _flyGroup->SetPosition(glm::mix(from, to, share)); };
    co_await Tween(_flyTimeDuration, move, Ease::ExponentialIn);
    OnFlyUpComplete();
}

void TreasureDoober::OnFlyUpComplete() {
    if (_flyCompleteGroup && _flyGroup)
        _flyCompleteGroup->SetPosition(_flyGroup->Position());
    IfThere::Show(_flyCompleteGroup, true);
    IfThere::Show(_flyGroup, false);
    if (LootBox)
        UI().Get<BattleLootPanel>()->OnLootDropped(LootBox);
    // Leaves the finish group on show for this long; OnFrame then calls End.
    _endTimer = Time::Now() + _killDelayTime;
}
