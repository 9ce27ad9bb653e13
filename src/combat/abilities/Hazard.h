#pragma once
#include "combat/ai/ICombatInteractable.h"
#include "combat/effects/EffectContext.h"
#include "combat/movement/IZone.h"

class EncounterManager;
class HazardManager;
class Object;
class UnitManager;
struct EffectData;
struct HazardData;

/// A circle on the ground that acts on those who stand in it, enter or leave it. Attached to a unit, it is an aura.
class Hazard final : public ICombatInteractable,
                     public ITargetable,
                     public IZone,
                     public Referable,
                     public std::enable_shared_from_this<Hazard> {
public:
    /// Hands it to the hazard manager: `std::make_shared<Hazard>()->Initialize(...)`.
    void Initialize(EffectContext context, const HazardData* data, Vec3 position, Unit* attachToTarget);
    std::string Path() const override;
    void Update();
    void Tick();
    /// Once; later calls do nothing.
    void End(bool withLastEffects = true);

    void EnableSelectionFx(bool enable) override { _showSelectionFX = enable; }
    bool CanBeTargetedByPlayerSquad() override;

    Vec3 Position() const override { return _position; }
    /// Grows and shrinks with its source.
    float Radius() const override;
    float Height() const override { return 2; }
    bool IsDestroyed() const override { return _ended; }
    bool InRange(Vec3 point, float radius) const override;
    using ITargetable::InRange;
    bool InZone(Vec3 position, float radius, bool) const override { return InRange(position, radius); }
    bool IsUnitEncompassed(const Unit& unit) const;
    bool ShouldAvoid(const Unit* unit) const;

    const HazardData* Data() const { return _data; }
    /// Perhaps remains.
    Unit* AttachToTarget() const;
    int LastTargetCount() const { return _lastTargetCount; }
    /// 0 for one that never ends by time.
    float DurationRemaining() const;
    float TickTimeRemaining() const;

private:
    using Units = std::vector<Ref<Unit>>;

    void InitializeVisuals();
    float SourceScale() const;
    bool IsAura() const { return _attachToTarget != Ref<Unit>(); }  // also when its unit has gone
    bool FollowUnit();
    void Gather(Units& occupants) const;
    void ApplyEffects(const std::vector<EffectData>& effects, const Units& units) const;
    void ApplyLastEffects() const;
    bool ReportsToEncounter() const;
    void DrawSelection();

    Ref<Object> _visual;
    Vec3 _position{0};
    bool _isEnding = false, _ended = false;
    float _startTime = 0, _lastTicktime = 0;
    int _lastTargetCount = 0;
    bool _showSelectionFX = false;
    UnitManager* _units = nullptr;
    EncounterManager* _encounterManager = nullptr;
    HazardManager* _hazardManager = nullptr;
    EffectContext _context;
    const HazardData* _data = nullptr;
    Ref<Unit> _attachToTarget;
    Units _unitsInsideHazardLastTick;
};
