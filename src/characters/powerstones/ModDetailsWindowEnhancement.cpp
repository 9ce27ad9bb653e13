/*
 * Lets the player choose one stat of a stone and pay to raise it. OnEnhanceButton opens the mode,
 * OnStatSelected stores the index of the chosen row, and UpdateCostVisuals redraws the cost area
 * from that index. The choice lives in _selectedsubStat, which EnhanceStatAsync sends to the
 * account manager. Afterwards the stone is shown again and the mode is entered anew, whether or
 * not the attempt succeeded.
 */
#include "account/PlayerAccount.h"
#include "characters/cards/CraftItemIcon.h"
#include "characters/powerstones/ModDetailsWindow.h"
#include "characters/powerstones/ModDetailsWindowStatRow.h"
#include "characters/powerstones/ModPayments.h"
#include "model/characters/Mod.h"
#include "model/characters/ModData.h"
#include "model/costs/CurrencyData.h"
#include "model/data/Records.h"
#include "model/globals/GlobalsData.h"
#include "model/stats/StatTypeUtility.h"
#include "ui/boxes/MessageBoxPanel.h"
#include "ui/boxes/WaitingGuard.h"
#include "ui/controls/QLVPurchaseButton.h"
#include "ui/IfThere.h"

void ModDetailsWindow::OnEnhanceButton() {
    OpenMode(false);
    UpdateCostVisuals();
}

void ModDetailsWindow::EnableStatSelection(bool enable) {
    // -1 stands for no choice, and UpdateCostVisuals relies on it.
    _selectedsubStat = -1;
    for (const auto* rows : {&_mainStatLines, &_subStatLines})
        for (const Ref<ModDetailsWindowStatRow>& row : *rows) {
            row->AllowStatSelection(enable);
            row->SetSelected(false);
        }
}

void ModDetailsWindow::OnStatSelected(int subStatSelected) {
    _selectedsubStat = subStatSelected;
    for (const auto* rows : {&_mainStatLines, &_subStatLines})
        for (const Ref<ModDetailsWindowStatRow>& row : *rows)
            row->SetSelected(row->StatIndex() == subStatSelected);
    UpdateCostVisuals();
}

bool ModDetailsWindow::CanEnhanceAny() const {
    // A hidden row must not count, since its maximum flag says nothing about the stone on view.
    auto isOpen = [](const Ref<ModDetailsWindowStatRow>& row) { return row->Owner().ActiveSelf() && !row->IsMax(); };
    return std::ranges::any_of(_mainStatLines, isOpen) || std::ranges::any_of(_subStatLines, isOpen);
}

void ModDetailsWindow::UpdateCostVisuals() {
    // The cast turns -1 into the largest size_t, so one comparison rejects both no choice and an
    // index past the end. With five costs, 4 passes while 5 and -1 fail.
    const bool isChosen = _data && size_t(_selectedsubStat) < _data->_enhanceStatIndexCosts.size();
    _substatTextChooseStat->SetActive(!isChosen);
    _substatTextChooseStat->SetText(CanEnhanceAny() ? "Choose a stat to enhance" : "Nothing left to enhance");
    _substatTextEnhancingStat->SetActive(isChosen);
    if (isChosen)
        return ShowEnhanceCosts(_data->_enhanceStatIndexCosts[size_t(_selectedsubStat)]);
    _costButtonCTAText->SetActive(false);
    _costWarningText->SetActive(false);
    _costPurchaseButton->SetInteractable(false);
    _costPurchaseButton->SetCostText("Enhance");
    IfThere::ShowFirst(_craftIcons, 0);
}

void ModDetailsWindow::ShowEnhanceCosts(const CostCollection& costs) {
    // Index 0 is the main stat and the substats follow from 1, so index 3 reads entry 2 of
    // SubStats.
    const StatType stat = _selectedsubStat == 0 ? _data->_primaryStat : _mod->SubStats.begin()[_selectedsubStat - 1].first;
    const std::string name = StatTypeUtility::GetDisplayName(stat);
    _substatTextEnhancingStat->SetText("Enhancing Stat: " + name);
    _costButtonCTAText->SetText("Enhance stat " + name);

    std::vector<CostData> materials = costs._costs;
    // The costs mix craft items with currency. Only the craft items fill the icons and decide
    // whether the button can be pressed; the price is looked up separately below.
    std::erase_if(materials, [](const CostData& cost) { return !cost._craftItem; });
    ModPayments::ShowMaterials(_craftIcons, materials, nullptr);
    const bool isReady = ModPayments::HasAll(materials);
    _costButtonCTAText->SetActive(isReady);
    _costWarningText->SetActive(!isReady);
    _costPurchaseButton->SetInteractable(isReady);

    auto price = std::ranges::find_if(costs._costs, [](const CostData& cost) { return bool(cost._currency); });
    _costPurchaseButton->SetCost(Records().Globals()->_hardCurrency.Data(), price == costs._costs.end() ? 0 : price->_amount);
}

Task<> ModDetailsWindow::EnhanceStatAsync() {
    WaitingGuard waiting;
    // Taken before the wait, so that the later steps don't depend on what _mod points to by then.
    const int modId = _mod->ModId;
    const bool isEnhanced = co_await ServiceLocator::Get<AccountManager>()->EnhanceMod(modId, _selectedsubStat);
    if (isEnhanced)
        MessageBoxPanel::ShowMessageBox("Enhance Powerstone", "Successfully enhanced powerstone!");
    ShowAgain(modId);
    OnEnhanceButton();
    OnModEnhanced.Invoke(modId);
    if (isEnhanced)
        Celebrate();
}
