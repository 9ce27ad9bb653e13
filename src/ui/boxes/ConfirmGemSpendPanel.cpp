/*
 * Asks before a cost is paid, or runs the callback at once. The cost's currency decides whether to
 * ask, and for some questions a saved preference can switch them off. `_preference` points to the
 * setting behind the question on show: it is set before ShowMessage, which reads it to set up the
 * toggle, and cleared when the panel closes. Each way on closes the panel before the callback
 * runs.
 */
#include "ui/boxes/ConfirmGemSpendPanel.h"
#include "account/AccountManager.h"
#include "account/PrefsWrapper.h"
#include "assets/ClientStaticDataManager.h"
#include "model/costs/CostData.h"
#include "model/globals/GlobalsData.h"
#include "ui/CloseBy.h"
#include "ui/controls/QLVPurchaseButton.h"
#include "ui/Reopen.h"

FIELDS(ConfirmGemSpendPanel, _confirmButton, _closeButtons, _changeSettingsToggle, _bodyText)

static constexpr const char* PURCHASE_TEXT = "Do you want to purchase this?";

void ConfirmGemSpendPanel::Show(const CostData& cost, Action yesNoCallback) {
    Reopen<ConfirmGemSpendPanel>()->ShowHardCurrency(cost, std::move(yesNoCallback));
}

void ConfirmGemSpendPanel::Init() {
    Panel::Init();
    CloseBy(_closeButtons, this);
    _changeSettingsToggle->OnValueChanged.AddListener(this, &ConfirmGemSpendPanel::OnChangeSettingsToggle);
    // What he is asked about may be done, by a try whose answer was lost, and the next one may have another price.
    _accountManager->OnUserAccountUpdated.AddListener(this, [this](const UserAccount&) { Close(true); });
}

void ConfirmGemSpendPanel::OnClose() {
    // A later question without a setting must not inherit this one.
    _preference = nullptr;
    Panel::OnClose();
}

void ConfirmGemSpendPanel::ShowHardCurrency(const CostData& cost, Action yesNoCallback) {
    const GlobalsData& globals = *_staticDataManager->Globals();
    // Hard currency asks unless switched off, alliance coins ask each time, and any other cost
    // goes through unasked.
    if (cost._currency && cost._currency._guid == globals._hardCurrency._guid)
        AskUnlessSwitchedOff(&PrefsWrapper::ConfirmOnGemSpend, PURCHASE_TEXT, cost, std::move(yesNoCallback));
    else if (cost._currency && cost._currency._guid == globals._allianceCoinCurrency._guid) {
        // Cleared before ShowMessage, which hides the toggle when there is no setting.
        _preference = nullptr;
        ShowMessage(PURCHASE_TEXT, cost, std::move(yesNoCallback));
    } else
        GoOnUnasked(yesNoCallback);
}

void ConfirmGemSpendPanel::ShowModUnequipCost(const CostData& cost, Action yesNoCallback) {
    if (!cost._currency)
        return GoOnUnasked(yesNoCallback);
    AskUnlessSwitchedOff(&PrefsWrapper::ConfirmModUnequip, "Are you sure you want to change Powerstones?", cost,
                         std::move(yesNoCallback));
}

void ConfirmGemSpendPanel::AskUnlessSwitchedOff(Preference preference, std::string message, const CostData& cost,
                                                Action yesNoCallback) {
    if (!(_accountManager->UserPrefs()->*preference))
        return GoOnUnasked(yesNoCallback);
    _preference = preference;
    ShowMessage(std::move(message), cost, std::move(yesNoCallback));
}

void ConfirmGemSpendPanel::GoOnUnasked(const Action& yesNoCallback) {
    // Closing comes first, so that a callback which opens this panel again doesn't have it closed
    // behind it.
    Close(true);
    yesNoCallback();
}

void ConfirmGemSpendPanel::ShowMessage(std::string message, const CostData& cost, Action yesNoCallback) {
    // Set silently, because otherwise OnChangeSettingsToggle would save a choice the player didn't
    // make.
    if (_preference)
        _changeSettingsToggle->SetIsOnSilently(!(_accountManager->UserPrefs()->*_preference));
    _changeSettingsToggle->SetActive(_preference != nullptr);
    _bodyText->SetText(std::move(message));
    _confirmButton->SetCost(cost);
    // The panel is used again and again. A listener left from an unanswered question would run its
    // callback too.
    _confirmButton->OnClick.RemoveAllListeners();
    _confirmButton->OnClick.AddListener(this, [this, yesNoCallback] {
        Close(true);
        _confirmButton->OnClick.RemoveAllListeners();
        yesNoCallback();
    });
}

void ConfirmGemSpendPanel::OnChangeSettingsToggle(bool value) {
    if (!_preference)
        return;
    // The toggle means "don't ask", the setting "ask", hence the negation.
    _accountManager->UserPrefs()->*_preference = !value;
    _accountManager->SaveUserPrefs();
}
