/*
 * Registers FirstTimeBackdropPanel with an empty field list, as it adds none.
 */
#include "start/first_time/FirstTimeBackdropPanel.h"

FIELDS(FirstTimeBackdropPanel)
