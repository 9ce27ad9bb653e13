#pragma once
#include "engine/scene/Object.h"

class EncounterManager;

/// Part of a scene or a room that acts when one encounter parameter gets another value. It first looks when any is set.
class EncounterParameterListener : public Component {
    OBJECT(EncounterParameterListener, Component)
protected:
    void OnCreated() override;
    /// With 0 when the parameter has gone.
    virtual void DoAction(int value) = 0;

    EncounterManager* _encounterManager = nullptr;
    std::optional<int> _oldValue;

private:
    void OnCheckParameters();

    std::string _encounterParameter;  // "#dungeon_section#" in it stands for the number of its room
    bool _firstUpdate = true;
};
