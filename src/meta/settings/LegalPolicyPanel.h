#pragma once
#include "engine/canvas/Text.h"
#include "ui/Panel.h"

/// A long text that the player has to have seen.
class LegalPolicyPanel : public Panel {
    OBJECT(LegalPolicyPanel, Panel)
public:
    void Init() override;
    /// After it was opened. OK runs the action, which may be none, and closes.
    void ShowMessage(std::string header, std::string message, Action action);
    void SetOKButtonOverride(Action action) { _action = std::move(action); }

private:
    void OnOkButton();

    Ref<Text> _header, _message;
    Ref<Button> _okButton;
    Ref<Scroll> _scrollRect;
    Action _action;
};
