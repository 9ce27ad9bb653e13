/*
 * Shows a header and a long text, scrolled back to the start for each new one, and runs an
 * optional action on OK.
 */
#include "meta/settings/LegalPolicyPanel.h"

FIELDS(LegalPolicyPanel, _header, _message, _okButton, _scrollRect)

void LegalPolicyPanel::Init() {
    Panel::Init();
    _okButton->OnClick.AddListener(this, &LegalPolicyPanel::OnOkButton);
}

void LegalPolicyPanel::ShowMessage(std::string header, std::string message, Action action) {
    _scrollRect->SetPosition(0);
    _action = std::move(action);
    _header->SetText(std::move(header));
    _message->SetText(std::move(message));
}

void LegalPolicyPanel::OnOkButton() {
    // The copy keeps the action alive while it runs, even if it replaces _action.
    if (const Action action = _action)  // it may show another text
        action();
    Close(true);
}
