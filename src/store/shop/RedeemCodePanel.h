#pragma once
#include "ui/Panel.h"

class InputField;

/// Takes a code for which the game server gives something.
class RedeemCodePanel : public Panel {
    OBJECT(RedeemCodePanel, Panel)
public:
    void Init() override;

protected:
    void OnOpen() override;

private:
    void OnRedeemCodeInput();
    void OnRedeemCode();
    Task<> ClaimRedeemCode(std::string redeemCode);

    Ref<InputField> _editRedeemCodeInputField;
    Ref<Button> _confirmRedeemCodeButton, _closeButton;
};
