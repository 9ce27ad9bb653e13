/*
 * Sends a typed code to the server and shows what it brings. The confirm button follows the input
 * field and is off while that is empty, so an empty code is not sent by it. Only a claim that
 * succeeds closes the panel.
 */
#include "store/shop/RedeemCodePanel.h"
#include "account/AccountManager.h"
#include "engine/canvas/InputField.h"
#include "rewards/RewardState.h"
#include "services/GameStateManager.h"
#include "ui/boxes/WaitingGuard.h"

FIELDS(RedeemCodePanel, _editRedeemCodeInputField, _confirmRedeemCodeButton, _closeButton)

void RedeemCodePanel::Init() {
    Panel::Init();
    _editRedeemCodeInputField->OnValueChanged.AddListener(this, &RedeemCodePanel::OnRedeemCodeInput);
    _confirmRedeemCodeButton->OnClick.AddListener(this, &RedeemCodePanel::OnRedeemCode);
    _closeButton->OnClick.AddListener(this, [this] { Close(false); });
}

void RedeemCodePanel::OnOpen() {
    Panel::OnOpen();
    _editRedeemCodeInputField->SetText("");
    // Called directly, so that the button is right on opening even if setting the text raises no
    // change.
    OnRedeemCodeInput();
}

void RedeemCodePanel::OnRedeemCodeInput() {
    _confirmRedeemCodeButton->SetInteractable(!_editRedeemCodeInputField->Value().empty());
}

void RedeemCodePanel::OnRedeemCode() { Start(ClaimRedeemCode(_editRedeemCodeInputField->Value())); }

// The code is a copy, so the field may change during the wait.
Task<> RedeemCodePanel::ClaimRedeemCode(std::string redeemCode) {
    WaitingGuard waiting;
    const auto loot = co_await _accountManager->ClaimRedeemCode(redeemCode);
    // After a failure the panel stays open with the code still in the field, to be corrected or
    // tried again.
    if (!loot)
        co_return;
    _gameStateManager->GetState<RewardState>()->EnterState(*loot, {}, {}, true);
    Close(true);
}
