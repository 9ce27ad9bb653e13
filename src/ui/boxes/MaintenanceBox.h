#pragma once

/// Says that the servers are down for maintenance. Only an admin may play on.
void ShowMaintenanceBox(bool isAdmin);
