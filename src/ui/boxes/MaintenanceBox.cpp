/*
 * Tells an admin that he stays logged in; others get a box whose OK quits, with Discord switched
 * on after ShowMessage has hidden it.
 */
#include "ui/boxes/MaintenanceBox.h"
#include "ui/boxes/MessageBoxPanel.h"

void ShowMaintenanceBox(bool isAdmin) {
    const std::string begun = "Maintenance has begun and the server is down temporarily. ";
    if (isAdmin)
        MessageBoxPanel::ShowMessageBox("Maintenance - Admin", begun + "You are detected as an admin and will remain logged in.");
    else
        MessageBoxPanel::ShowMessageBox("Maintenance", begun + "Please check Discord for server status updates!", true)
            ->ShowDiscord(true);
}
