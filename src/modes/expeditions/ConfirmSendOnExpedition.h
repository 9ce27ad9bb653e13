#pragma once
#include "ui/Panel.h"

/// Asks before a hero leaves who has nothing to gain there, unless the player doesn't want to be asked.
class ConfirmSendOnExpedition : public Panel {
    OBJECT(ConfirmSendOnExpedition, Panel)
public:
    static void ShowExpeditionConfirm(std::string message, Action yesNoCallback);

    void Init() override;
    void ShowMessage(std::string message, Action yesNoCallback);

private:
    void OnChangeSettingsToggle(bool value);

    Ref<Button> _confirmButton;
    std::vector<Ref<Button>> _closeButtons;
    Ref<Toggle> _changeSettingsToggle;
    Ref<Text> _message;
};
