#pragma once
#include "engine/canvas/Widget.h"

/// Shows one of the workshop's examples.
class GameCanvas : public Component {
    OBJECT(GameCanvas, Component)
public:
    Optional<Widget> canvas;
    std::string _emblemName;

protected:
    void OnStarted() override;
};
