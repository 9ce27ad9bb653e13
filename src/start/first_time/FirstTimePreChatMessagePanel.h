#pragma once
#include "ui/controls/QLVButton.h"
#include "ui/Panel.h"

/// The very first screen on a new device: the title, and a few words that lead into the intro chat.
class FirstTimePreChatMessagePanel : public Panel {
    OBJECT(FirstTimePreChatMessagePanel, Panel)
public:
    void Init() override;

private:
    Ref<QLVButton> _continue;
};
