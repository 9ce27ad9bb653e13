#pragma once
#include "engine/scene/Component.h"

/// How much memory the game takes, in megabytes.
class MemoryMonitor : public Component {
    OBJECT(MemoryMonitor, Component)
public:
    float Allocated() const;  // in use
    float Reserved() const;   // taken from the system
};
