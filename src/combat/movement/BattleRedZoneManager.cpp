/*
 * Keeps the list of tells now on show, draws them whenever the post-render signal fires, and
 * answers whether a circle touches one of them. Init subscribes to the signal and Cleanup
 * unsubscribes. Target positions are fetched anew for each drawing and each query, so moving tells
 * stay current.
 */
#include "combat/movement/BattleRedZoneManager.h"
#include "combat/abilities/TellUtility.h"
#include "combat/visuals/UnitPostRender.h"
#include "model/abilities/AbilityData.h"
#include "services/ServiceLocator.h"

static const AbilityTargeting& TargetingOf(const RedZonePayload& tell) { return *tell.Payload->_abilityTargeting; }
static TellType KindOf(const std::shared_ptr<const RedZonePayload>& tell) { return TargetingOf(*tell)._tellRenderType; }
static bool IsWarning(const std::shared_ptr<const RedZonePayload>& tell) { return KindOf(tell) == TellType::Warning; }

void BattleRedZoneManager::Init() {
    try {
        ServiceLocator::Populate(_unitPostRender);
        _unitPostRender->PostRenderSignal.AddListener(this, &BattleRedZoneManager::RenderTells);
    } catch (const std::exception& error) {
        Log::Error(error);
    }
}

void BattleRedZoneManager::Cleanup() {
    _currentlyRenderingTells.clear();
    // The pointer can still be null if Init failed, as Init only logs its errors.
    if (_unitPostRender)
        _unitPostRender->PostRenderSignal.RemoveListener(this, &BattleRedZoneManager::RenderTells);
}

void BattleRedZoneManager::AddTell(std::shared_ptr<const RedZonePayload> tell) {
    _currentlyRenderingTells.push_back(std::move(tell));
    // Higher kinds are drawn first, and the stable sort keeps tells of the same kind in the order
    // they were added.
    std::ranges::stable_sort(_currentlyRenderingTells, std::greater(), KindOf);
}

void BattleRedZoneManager::RemoveTell(const std::shared_ptr<const RedZonePayload>& tell) {
    // Compares pointers, so the caller must pass the same shared payload that it added.
    std::erase(_currentlyRenderingTells, tell);
}

void BattleRedZoneManager::RenderTells() {
    for (const auto& tell : _currentlyRenderingTells)
        for (Vec3 target : tell->GetTargetPositionsAction())
            TellUtility::Render(*tell->Caster, *tell->Payload, target, tell->RandomSeed, tell->OverrideScale);
}

bool BattleRedZoneManager::InZone(Vec3 position, float radius, bool ignoreWarningTells) const {
    // Warnings are ignored only while some other kind of tell is present; if only warnings are
    // shown, they count despite the flag.
    const bool skipsWarnings = ignoreWarningTells && !std::ranges::all_of(_currentlyRenderingTells, IsWarning);
    for (const auto& tell : _currentlyRenderingTells)
        if (!skipsWarnings || !IsWarning(tell))
            for (Vec3 target : tell->GetTargetPositionsAction())
                if (TellUtility::Touches(*tell->Caster, TargetingOf(*tell), target, tell->RandomSeed, tell->OverrideScale,
                                         position, radius))
                    return true;
    return false;
}
