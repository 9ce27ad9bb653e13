#pragma once
#include "ui/Panel.h"

class QLVPurchaseButton;
struct CostData;
struct PrefsWrapper;

/// Asks before something precious is spent. The callback runs when the player agrees, or at once where he needn't be asked.
class ConfirmGemSpendPanel : public Panel {
    OBJECT(ConfirmGemSpendPanel, Panel)
public:
    static void Show(const CostData& cost, Action yesNoCallback);

    void Init() override;
    void ShowHardCurrency(const CostData& cost, Action yesNoCallback);
    void ShowModUnequipCost(const CostData& cost, Action yesNoCallback);
    void ShowMessage(std::string message, const CostData& cost, Action yesNoCallback);

protected:
    void OnClose() override;

private:
    using Preference = bool PrefsWrapper::*;

    void AskUnlessSwitchedOff(Preference preference, std::string message, const CostData& cost, Action yesNoCallback);
    void GoOnUnasked(const Action& yesNoCallback);
    void OnChangeSettingsToggle(bool value);

    Ref<QLVPurchaseButton> _confirmButton;
    std::vector<Ref<Button>> _closeButtons;
    Ref<Toggle> _changeSettingsToggle;
    Ref<Text> _bodyText;

    Preference _preference = nullptr;  // whether this question is asked; the toggle shows its opposite
};
