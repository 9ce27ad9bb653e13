/*
 * Advances the object's clip by battle time and reports when the object has moved beyond a
 * threshold since its last report. The clip moves before the distance is measured, so a report
 * reflects the current step. Without a battle clock neither happens.
 */
#include "battle/ground/NavMeshDynamicObject.h"
#include "battle/session/BattleClock.h"
#include "combat/clock/BattleTime.h"
#include "combat/clock/Glide.h"
#include "engine/animation/ClipPlayer.h"
#include "engine/scene/Object.h"
#include "services/ServiceLocator.h"

FIELDS(NavMeshDynamicObject, _moveDistanceThreshold)

void NavMeshDynamicObject::OnStarted() {
    _lastBakedPosition = Owner().Position();
    auto* clock = ServiceLocator::Get<BattleClock>();
    if (!clock)  // the scene is only drawn
        return;
    clock->OnStep.AddListener(this, &NavMeshDynamicObject::OnStep);
    _clip = Owner().Get<ClipPlayer>();
    if (_clip)
        _clip->SetEnabled(false);  // it would go by frames
    Glide::Add(Owner());
}

void NavMeshDynamicObject::OnStep() {
    if (!ActiveAndEnabled())
        return;
    if (_clip && _clip->IsPlaying())
        _clip->Sample(_clip->Position() + BattleTime::Delta() * _clip->_speed);
    if (glm::distance(_lastBakedPosition, Owner().Position()) <= _moveDistanceThreshold)
        return;
    // Measuring from the last report, not the last step, lets slow movement add up until it
    // crosses the threshold.
    _lastBakedPosition = Owner().Position();
    OnNavMeshRebakeThreshold.Invoke(this);
}
