/*
 * Shows a slot's price and, when tapped, checks that it can be paid, asks for a yes and has the
 * panel send the upgrade.
 */
#include "modes/expeditions/ExpeditionAddSlotListItem.h"
#include "characters/roster/Affording.h"
#include "modes/expeditions/ExpeditionPanel.h"
#include "ui/boxes/ConfirmYesNoPanel.h"
#include "ui/controls/QLVPurchaseButton.h"

FIELDS(ExpeditionAddSlotListItem, _button)

void ExpeditionAddSlotListItem::Initialize(const CostData& cost, ExpeditionPanel* panel) {
    _cost = cost;
    _panel = panel;
    _button->SetCost(cost);
    // Rows are filled again on redraws; without this, one tap would ask several times.
    _button->OnClick.RemoveAllListeners();
    _button->OnClick.AddListener(this, &ExpeditionAddSlotListItem::OnPurchaseButton);
}

void ExpeditionAddSlotListItem::OnPurchaseButton() {
    if (AffordsOrOffers(_cost))
        ConfirmYesNoPanel::ShowConfirmPanel("Confirm", "Add new expedition slot?", [self = Ref(this)] { self->AddSlot(); });
}

void ExpeditionAddSlotListItem::AddSlot() { Start(_panel->ExpeditionUpgrade("", ExpeditionUpgradeType::MaxSlots)); }
