/*
 * Holds a callback back until the player confirms, or runs it at once if the prefs say not to ask.
 * ShowExpeditionConfirm opens the panel before ShowMessage reads that pref; the callback then
 * waits in the confirm button's listener.
 */
#include "modes/expeditions/ConfirmSendOnExpedition.h"
#include "account/AccountManager.h"
#include "account/PrefsWrapper.h"
#include "ui/CloseBy.h"
#include "ui/Reopen.h"

FIELDS(ConfirmSendOnExpedition, _confirmButton, _closeButtons, _changeSettingsToggle, _message)

void ConfirmSendOnExpedition::ShowExpeditionConfirm(std::string message, Action yesNoCallback) {
    Reopen<ConfirmSendOnExpedition>()->ShowMessage(std::move(message), std::move(yesNoCallback));
}

void ConfirmSendOnExpedition::Init() {
    Panel::Init();
    CloseBy(_closeButtons, this);
    _changeSettingsToggle->OnValueChanged.AddListener(this, &ConfirmSendOnExpedition::OnChangeSettingsToggle);
}

void ConfirmSendOnExpedition::ShowMessage(std::string message, Action yesNoCallback) {
    // The panel has been opened by now, so it must close itself before the callback runs.
    if (!_accountManager->UserPrefs()->ConfirmExpedition) {
        Close(true);
        return yesNoCallback();
    }
    _message->SetText(std::move(message));
    _changeSettingsToggle->SetIsOnSilently(false);
    // A question closed without a yes leaves its listener here, and its callback would run along
    // with this one.
    _confirmButton->OnClick.RemoveAllListeners();
    _confirmButton->OnClick.AddListener(this, [this, yesNoCallback] {
        Close(true);
        _confirmButton->OnClick.RemoveAllListeners();
        yesNoCallback();
    });
}

void ConfirmSendOnExpedition::OnChangeSettingsToggle(bool value) {
    _accountManager->UserPrefs()->ConfirmExpedition = !value;
    _accountManager->SaveUserPrefs();
}
