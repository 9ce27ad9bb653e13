/*
 * Slides a unit in a straight line to a destination that is fixed on entering, then holds it for a
 * delay before it searches again. The way in is EnterPushPullState, which stores the data that
 * Enter and Update read without checking for null.
 */
#include "combat/movement/PushpullState.h"
#include "combat/clock/BattleTime.h"
#include "combat/movement/UnitStateMachine.h"
#include "combat/units/Unit.h"
#include "engine/base/Ground.h"
#include "engine/navigation/NavMesh.h"
#include "engine/scene/Object.h"
#include "model/abilities/PushpullAnimationData.h"
#include "services/VisualDebugger.h"

void PushpullState::EnterPushPullState(const PushpullAnimationData& data, Vec3 sourcePosition, float sourceRadius) {
    _sourceRadius = std::max(sourceRadius, data._stopRadius);
    _pushPullData = &data;
    _sourcePosition = sourcePosition;
    // Comes last, because Enter works from the fields set above.
    _stateMachine->ChangeState(this);
}

void PushpullState::Enter() {
    // The object serves for one push after another, so the last one's result is cleared. This must
    // precede GetOffset, which may set the flag again.
    _reachedDestination = false;
    _time = 0;
    _startPosition = _unit->Position();
    const Vec3 end = NavMesh::Raycast(_startPosition, _startPosition + GetOffset()).Position;
    _destinationPos = NavMesh::SamplePosition(end, 100).value_or(end);
    VisualDebugger::AddSphere({0, 0, 1, 1}, _destinationPos, 0.15f, 1);
}

Vec3 PushpullState::GetOffset() {
    float distance = _pushPullData->_distance;
    if (_pushPullData->_useWorldSpacePushDirection)
        return _pushPullData->_pushDirection * distance;
    // A negative distance pulls, and stops where the bodies would touch. With 5 between the
    // middles and radii of 1 and 0.5 the gap is 3.5, so -10 becomes -3.5 and -2 stays. Without a
    // gap the slide is skipped and only the delay remains.
    if (distance < 0) {
        const float gap = FlatDistance(_sourcePosition, _startPosition) - _sourceRadius - _unit->Radius();
        if (gap <= 0)
            _reachedDestination = true;
        else
            distance = std::max(distance, -gap);
    }
    return FlatDirection(_sourcePosition, _startPosition) * distance;
}

void PushpullState::Update() {
    if (!_reachedDestination)
        return Slide();
    _time += BattleTime::Delta();
    if (_time >= _pushPullData->_endTimeDelaySeconds)
        _stateMachine->ChangeToSearching();
}

void PushpullState::Slide() {
    const Vec3 position = _unit->Position();
    const float left = FlatDistance(position, _destinationPos), total = FlatDistance(_startPosition, _destinationPos);
    // Also keeps the division by `total` below from dividing by zero.
    if (left == 0 || total == 0) {
        _reachedDestination = true;
        return;
    }
    // The curve is read by the share of the way covered, not by time: with 3 of 4 left it is read
    // at 0.25.
    const float step = _pushPullData->_moveCurve.Evaluate(std::clamp((total - left) / total, 0.f, 1.f)) * BattleTime::Delta() *
                       _pushPullData->_speed;
    const Vec3 next = position + Normalized(_destinationPos - position) * std::min(step, left);
    _unit->Owner().SetPosition(next);
    _reachedDestination = left < step || (BattleTime::Delta() > 0 && next == position);  // a curve that is at 0 stays there
}
