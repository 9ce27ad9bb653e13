/*
 * Sends the name in the input field to the server through AccountManager and closes the panel once
 * it is accepted. Submitting the field and pressing the button both lead to OnConfirm.
 */
#include "account/NameYourselfPanel.h"
#include "account/AccountManager.h"
#include "model/account/UserAccount.h"
#include "model/account/UserInfo.h"
#include "ui/boxes/WaitingGuard.h"
#include "ui/CloseBy.h"

FIELDS(NameYourselfPanel, _editUsernameInputField, _confirmEditUsernameButton, _closeButton)

void NameYourselfPanel::Init() {
    Panel::Init();
    _editUsernameInputField->SetText("Baby's_First_Guild");
    _editUsernameInputField->OnSubmit.AddListener(this, [this](const std::string&) { OnConfirm(); });
    _confirmEditUsernameButton->OnClick.AddListener(this, &NameYourselfPanel::OnConfirm);
    CloseBy({_closeButton}, this);
}

void NameYourselfPanel::SetUserNameToCurrent() {
    _closeButton->SetActive(true);
    if (const auto& account = _accountManager->UserAccount())
        _editUsernameInputField->SetText(account->UserInfo->GuildName);
}

void NameYourselfPanel::OnConfirm() {
    // Drops a confirmation that comes while the panel isn't fully open, for instance a second one
    // after it has begun to close.
    if (State() == PanelState::Open)
        Start(ChangeUserName(_editUsernameInputField->Value()));
}

// The name is taken by value, because the coroutine still needs it after the caller's string is
// gone.
Task<> NameYourselfPanel::ChangeUserName(std::string username) {
    WaitingGuard waiting;
    // A refused name leaves the panel open with the text as typed, ready for another try.
    if (co_await _accountManager->ChangeUserName(std::move(username)))
        Close(true);
}
