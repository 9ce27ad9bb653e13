#pragma once
#include "engine/canvas/InputField.h"
#include "ui/Panel.h"

/// Asks for the player's name, and stays until the server has taken one.
class NameYourselfPanel : public Panel {
    OBJECT(NameYourselfPanel, Panel)
public:
    void Init() override;

    void SetUserNameToCurrent();
    Task<> ChangeUserName(std::string username);

private:
    void OnConfirm();

    Ref<InputField> _editUsernameInputField;
    Ref<Button> _confirmEditUsernameButton;
};
