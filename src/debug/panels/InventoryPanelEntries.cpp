/*
 * Adds two entries to the debug menu that open the inventory, one of them with all items.
 */
#include "characters/inventory/InventoryPanel.h"
#include "debug/menu/DebugMenuRoot.h"
#include "services/DebugMember.h"
#include "ui/UIManager.h"

DEBUG_MEMBER(InventoryPanel::ShowInventoryPanel, DebugButtonAttribute("Inventory/Inventory"))
DEBUG_MEMBER(InventoryPanel::ShowInventoryAllItemsPanel, DebugButtonAttribute("Inventory/AllItems"))

static void Show(bool showAllItems) {
    auto* uiManager = ServiceLocator::Get<UIManager>();
    // Written for both entries and before opening, so the choice of an earlier opening doesn't
    // linger.
    uiManager->Get<InventoryPanel>()->ShowAllItems = showAllItems;
    uiManager->Open<InventoryPanel>();
    DebugMenuRoot::Close();
}

void InventoryPanel::ShowInventoryPanel() { Show(false); }
void InventoryPanel::ShowInventoryAllItemsPanel() { Show(true); }
