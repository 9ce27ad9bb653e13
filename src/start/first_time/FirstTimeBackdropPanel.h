#pragma once
#include "ui/Panel.h"

/// What a new player sees behind the first messages and the choice of his name, where the scene is empty.
class FirstTimeBackdropPanel : public Panel {
    OBJECT(FirstTimeBackdropPanel, Panel)
};
