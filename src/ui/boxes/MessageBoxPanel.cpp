/*
 * Shows a message with an OK button, and runs an optional action when that is pressed. The box is
 * shared, so ShowMessage resets everything a former message may have changed; extras such as an
 * action or the Discord button must be set after it.
 */
#include "ui/boxes/MessageBoxPanel.h"
#include "engine/device/Device.h"
#include "services/Settings.h"
#include "ui/BackKey.h"
#include "ui/Reopen.h"

FIELDS(MessageBoxPanel, _header, _message, _okButton, _discordButton)

MessageBoxPanel* MessageBoxPanel::ShowMessageBox(std::string header, std::string message, bool forceCloseApp) {
    auto* box = Reopen<MessageBoxPanel>();
    box->ShowMessage(std::move(header), std::move(message), forceCloseApp);
    return box;
}

MessageBoxPanel* MessageBoxPanel::ShowMessageBoxWithAction(std::string header, std::string message, Action action) {
    auto* box = ShowMessageBox(std::move(header), std::move(message));
    box->SetOKButtonOverride(std::move(action));
    return box;
}

void MessageBoxPanel::Init() {
    Panel::Init();
    _okButton->OnClick.AddListener(this, &MessageBoxPanel::OnOK);
    _discordButton->OnClick.AddListener(this, [] { Device::OpenLink(Settings::CommunityLink()); });
}

void MessageBoxPanel::ShowMessage(std::string header, std::string message, bool forceCloseApp) {
    _messagesShown++;
    _forcesClose = forceCloseApp;
    // Replaces any action left from a message that was never answered.
    _action = forceCloseApp ? Action(Device::Quit) : Action();
    ShowDiscord(false);
    _okButton->Owner().Get<BackKey>()->SetEnabled(true);  // unless a message wants more than to be read
    _header->SetText(std::move(header));
    _message->SetText(std::move(message));
}

void MessageBoxPanel::OnOK() {
    // Remembered to notice whether the action shows another message in this box, which must then
    // stay open.
    int shown = _messagesShown;
    // Taken out before it runs, so an action set meanwhile isn't lost.
    if (Action action = std::exchange(_action, {}))
        action();
    if (_messagesShown == shown)  // the action may have had something to say itself
        Close(true);
}
