#pragma once
#include "engine/scene/Scene.h"
#include "services/ServiceLocator.h"

/// In the order of a soft reset: tasks, then objects, then the services that both may use to the last.
inline void EndClient() {
    Frame::RequestReset(ServiceLocator::SoftReset);
    Frame::Run(0.1);
}
