/*
 * Puts a yes-or-no question and passes the answer to a callback or to a waiting task. Both forms
 * of ShowMessage go through Ask, which reopens the panel and clears the former question, and then
 * hook the buttons to Answer.
 */
#include "ui/boxes/ConfirmYesNoPanel.h"
#include "ui/Reopen.h"

FIELDS(ConfirmYesNoPanel, _header, _message, _yesButton, _noButton)

void ConfirmYesNoPanel::ShowConfirmPanel(std::string header, std::string message, Action yesCallback) {
    ServiceLocator::Get<UIManager>()->Get<ConfirmYesNoPanel>()->ShowMessage(std::move(header), std::move(message),
                                                                            std::move(yesCallback));
}

Task<bool> ConfirmYesNoPanel::Confirms(std::string header, std::string message) {
    auto* panel = ServiceLocator::Get<UIManager>()->Get<ConfirmYesNoPanel>();
    // Starts as false, so closing without an answer counts as no. It is shared because the
    // button's listener keeps its own hold on it.
    const auto answer = std::make_shared<bool>();
    panel->ShowMessage(std::move(header), std::move(message), [answer](bool yes) { *answer = yes; });
    co_await Until([panel] { return panel->State() != PanelState::Open; });
    co_return *answer;
}

void ConfirmYesNoPanel::Ask(std::string header, std::string message) {
    // Read before Reopen, which changes the state.
    const bool wasThere = State() == PanelState::Closing;
    Reopen(*this);
    if (wasThere)
        _animator->Finish();  // what is behind it would flash up between two questions
    _header->SetText(std::move(header));
    _message->SetText(std::move(message));
    // Otherwise one click would answer the former question as well.
    _yesButton->OnClick.RemoveAllListeners();
    _noButton->OnClick.RemoveAllListeners();
}

void ConfirmYesNoPanel::ShowMessage(std::string header, std::string message, Action yesCallback) {
    Ask(std::move(header), std::move(message));
    _noButton->OnClick.AddListener(this, [this] { Answer({}); });
    _yesButton->OnClick.AddListener(this, [this, yesCallback] { Answer(yesCallback); });
}

void ConfirmYesNoPanel::ShowMessage(std::string header, std::string message, std::function<void(bool yes)> yesNoCallback) {
    Ask(std::move(header), std::move(message));
    _noButton->OnClick.AddListener(this, [this, yesNoCallback] { Answer([=] { yesNoCallback(false); }); });
    _yesButton->OnClick.AddListener(this, [this, yesNoCallback] { Answer([=] { yesNoCallback(true); }); });
}

void ConfirmYesNoPanel::Answer(Action callback) {
    // Closed first, so that a callback can put the next question in this same panel.
    Close(true);
    if (callback)
        callback();
}
