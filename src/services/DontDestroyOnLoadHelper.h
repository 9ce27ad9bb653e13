#pragma once
#include "engine/scene/Component.h"

/// Keeps its object, with all that is on it, across scene loads. Only a soft reset ends it.
class DontDestroyOnLoadHelper : public Component {
    OBJECT(DontDestroyOnLoadHelper, Component)
protected:
    void OnCreated() override;
};
