#pragma once
#include "engine/canvas/Text.h"
#include "ui/Panel.h"

/// Asks before something that can't be undone. There is one: a new question takes the place of the old.
class ConfirmYesNoPanel : public Panel {
    OBJECT(ConfirmYesNoPanel, Panel)
public:
    static void ShowConfirmPanel(std::string header, std::string message, Action yesCallback);
    /// Waits for the answer. Whatever closes the box otherwise means no.
    static Task<bool> Confirms(std::string header, std::string message);

    /// No only closes.
    void ShowMessage(std::string header, std::string message, Action yesCallback);
    void ShowMessage(std::string header, std::string message, std::function<void(bool yes)> yesNoCallback);

private:
    void Ask(std::string header, std::string message);
    void Answer(Action callback);

    Ref<Text> _header, _message;
    Ref<Button> _yesButton, _noButton;
};
