#pragma once
#include "engine/canvas/Text.h"
#include "ui/Panel.h"

/// Tells the player one thing and waits for OK. There is one box: a new message takes the place of the old and its action.
class MessageBoxPanel : public Panel {
    OBJECT(MessageBoxPanel, Panel)
public:
    static MessageBoxPanel* ShowMessageBox(std::string header, std::string message, bool forceCloseApp = false);
    static MessageBoxPanel* ShowMessageBoxWithAction(std::string header, std::string message, Action action);

    void ShowMessage(std::string header, std::string message, bool forceCloseApp);
    void SetOKButtonOverride(Action action) { _action = std::move(action); }
    void ShowDiscord(bool show) { _discordButton->SetActive(show); }

    void Init() override;
    bool CloseAllExempt() const override { return _forcesClose; }
    /// Its message is the last one, and no other should take its place.
    bool EndsGame() const { return State() == PanelState::Open && _forcesClose; }

private:
    void OnOK();

    Ref<Text> _header, _message;
    Ref<Button> _okButton, _discordButton;
    Action _action;
    int _messagesShown = 0;
    bool _forcesClose = false;
};
