#pragma once
#include "combat/movement/IZone.h"
#include "combat/units/TargetRef.h"
#include <functional>
#include <optional>

class UnitPostRender;
struct AbilityPayload;

using RedZonePayloadTargetGetter = std::function<std::vector<Vec3>()>;

/// A warning on the ground, where a payload will land.
struct RedZonePayload {
    int RandomSeed = 0;
    Ref<Unit> Source;
    std::optional<float> OverrideScale;
    CasterRef Caster;
    const AbilityPayload* Payload = nullptr;
    RedZonePayloadTargetGetter GetTargetPositionsAction;
};

/// Draws the warnings that belong to no unit's cast, and knows who stands in them.
class BattleRedZoneManager final : public Referable, public IZone {
public:
    void Init();
    void Cleanup();
    void AddTell(std::shared_ptr<const RedZonePayload> tell);
    void RemoveTell(const std::shared_ptr<const RedZonePayload>& tell);
    void RenderTells();
    /// Where all are mere warnings, none is ignored.
    bool InZone(Vec3 position, float radius, bool ignoreWarningTells) const override;

private:
    std::vector<std::shared_ptr<const RedZonePayload>> _currentlyRenderingTells;
    UnitPostRender* _unitPostRender = nullptr;
};
