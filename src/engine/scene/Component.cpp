#include "engine/scene/Component.h"
#include "engine/scene/Object.h"
#include "engine/scene/SceneRunner.h"

static constexpr Field NoFields[] = {{nullptr, nullptr, 0}};
constinit const Class Component::_classTable{"Component", nullptr, NoFields, 0, nullptr, nullptr};

std::string Component::Path() const { return _owner ? _owner->Path() + " (" + ClassOf().name + ")" : ClassOf().name; }

void Component::SetEnabled(bool enabled) {
    if (_enabled == enabled || IsDestroyed())
        return;
    _enabled = enabled;
    if (!enabled)
        SceneRunner::Disable(*this);
    else if (_owner->ActiveInHierarchy())
        SceneRunner::Wake(*this);
}

bool Component::Active() const { return _owner->ActiveInHierarchy(); }
void Component::SetActive(bool active) { _owner->SetActive(active); }
void Component::Destroy() { _owner->Destroy(); }
void Component::MoveToFirst() { _owner->MoveToFirst(); }
void Component::MoveToLast() { _owner->MoveToLast(); }

Routine Component::StartRoutine(TaskBase task) {
    Routine routine(std::move(task));
    if (!_enabled || !_owner->ActiveInHierarchy()) {
        routine.Stop();
        return routine;
    }
    std::erase_if(_routines, [](const Routine& old) { return !old.IsRunning(); });
    if (routine.IsRunning())
        _routines.push_back(routine);
    return routine;
}

void Component::StopRoutines() {
    for (Routine& routine : std::exchange(_routines, {}))
        routine.Stop();
}
