#pragma once
#include "ui/Panel.h"

/// A box of which there is one for all messages. A message that comes while the old one is still fading out brings the box back.
class MessagePanel : public Panel {
    OBJECT(MessagePanel, Panel)
protected:
    /// To be called for each message.
    void StayForMessage() { _reopen = State() == PanelState::Closing; }
    void OnClose() override;

private:
    bool _reopen = false;
};
