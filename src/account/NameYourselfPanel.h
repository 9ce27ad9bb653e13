#pragma once
#include "engine/canvas/InputField.h"
#include "ui/Panel.h"

/// Asks for the player's name. Without one he doesn't get on: it stays until the server has taken one.
class NameYourselfPanel : public Panel {
    OBJECT(NameYourselfPanel, Panel)
public:
    void Init() override;

    /// For one who has a name, and may keep it.
    void SetUserNameToCurrent();
    Task<> ChangeUserName(std::string username);

private:
    void OnConfirm();

    Ref<InputField> _editUsernameInputField;
    Ref<Button> _confirmEditUsernameButton, _closeButton;
};
