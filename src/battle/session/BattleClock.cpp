#include "battle/session/BattleClock.h"
#include "battle/encounters/EncounterManager.h"
#include "battle/session/BattleState.h"
#include "combat/abilities/HazardManager.h"
#include "combat/abilities/ProjectileManager.h"
#include "combat/clock/Glide.h"
#include "combat/units/UnitManager.h"
#include "engine/base/Time.h"
#include "engine/physics/Collider.h"
#include "services/FrameOrder.h"
#include "services/GameStateManager.h"

FIELDS(BattleClock)

static constexpr float ROUNDING = 1e-4f;  // seconds: frames as long as a step get one each

int BattleClock::FramePhase() const { return FrameOrder::Battle; }
void BattleClock::OnDestroyed() { BattleTime::Restart(); }

/// The steps run ahead, so that nothing is seen late: what moves is shown on its way to where the last one has taken it.
void BattleClock::OnFrame() {
    if (!BattleTime::HasBegun()) {
        _ahead = 0;
        return;
    }
    if (!_unitManager)
        ServiceLocator::Populate(_gameStateManager, _encounterManager, _unitManager, _projectileManager, _hazardManager);
    if (_encounterManager->IsPaused())
        return _encounterManager->FollowWallClock();
    Glide::BeginSteps();
    _ahead -= Time::Delta();
    while (_ahead < -ROUNDING && BattleTime::HasBegun() && !_encounterManager->IsPaused()) {
        const float seconds = Time::Scale() < 1 ? std::min(-_ahead, StepLength) : StepLength;
        Step(seconds);
        _ahead += seconds;
    }
    Glide::Show(1 - _ahead / BattleTime::Delta());
}

void BattleClock::Step(float seconds) {
    Glide::BeginStep();
    BattleTime::Advance(seconds);
    Frame::Guarded(*this, [this] { _gameStateManager->GetState<BattleState>()->Step(); });
    Frame::Guarded(*this, [this] { _encounterManager->Update(); });
    _unitManager->Tick();
    _projectileManager->Tick();
    _hazardManager->Tick();
    OnStep.Invoke();
    Collider::FindEntering();
}
