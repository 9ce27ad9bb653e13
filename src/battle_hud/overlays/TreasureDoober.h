#pragma once
#include "assets/IPoolable.h"
#include "engine/base/Common.h"
#include "engine/scene/Component.h"

class Particles;
struct LootBoxData;
struct LootRarityData;

/// Where on the screen a chest flies to.
ENUM(FlyDestination, BattleLootPanel, GodAbility)

/// A chest that an enemy drops: it bursts out where he fell, and flies to the loot panel, which counts it when it arrives.
class TreasureDoober : public Component, public IPoolable {
    OBJECT(TreasureDoober, Component)
public:
    /// Of the rarity's template, from its pool. Nothing while that isn't loaded, or there are no pools.
    static void Spawn(const LootBoxData* lootBox, const LootRarityData& data, Vec3 spawnPos, bool isDummyCopy);

    /// A copy is only for show, and makes no further ones.
    void Init(const LootBoxData* lootBox, const LootRarityData* data, Vec3 spawnPos, bool isDummyCopy);
    void End();

    void OnRetrievedFromPool() override;
    void OnReleasedToPool() override;

protected:
    void OnFrame() override;

private:
    void Begin();
    void WatchBurst();
    void OnSpawnGroupComplete();
    Vec3 Destination() const;
    Task<> Fly(Vec3 from, Vec3 to);
    void OnFlyUpComplete();

    Optional<Object> _spawnGroup, _flyCompleteGroup, _flyGroup;
    Optional<Particles> _spawnParticleSystem;
    float _flyTimeDuration = 1.2f, _killDelayTime = 0.5f, _spawnDuration = 2, _spawnDelayTime = 0.2f;  // seconds
    float _flyDistanceFromCamera = 10;
    int _spawnExtra = 0;
    FlyDestination _flyDestination = FlyDestination::BattleLootPanel;

    const LootRarityData* LootRarity = nullptr;
    const LootBoxData* LootBox = nullptr;
    bool _isActive = false;
    int _extraSpawnCounter = 0;
    float _extraSpawnTimer = 0, _spawnEndTime = 0;
    std::optional<float> _endTimer;
    Vec3 _lastParticlePosition{0}, _spawnPos{0};
    Routine _flight;
};
