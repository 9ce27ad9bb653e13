#pragma once
#include "engine/base/Signal.h"
#include "engine/scene/Component.h"

class Hazard;

/// Keeps the hazards and auras that are there, and moves them on once a step.
class HazardManager : public Component {
    OBJECT(HazardManager, Component)
public:
    using Hazards = std::vector<std::shared_ptr<Hazard>>;

    Signal<std::shared_ptr<Hazard>> OnHazardRegistered, OnHazardDeregistered;
    Signal<> OnClearAll;

    /// Whoever ends one walks a copy.
    const Hazards& ActiveHazards() const { return _activeHazards; }
    /// Upper and lower case are the same.
    Hazards GetHazardsByTag(std::string_view tag) const;
    void RegisterHazard(std::shared_ptr<Hazard> hazard);
    void DeregisterHazard(std::shared_ptr<Hazard> hazard);
    /// Each ends with its effects; what these place goes without any.
    void Clear();
    void Tick();

private:
    Hazards _activeHazards;
};
