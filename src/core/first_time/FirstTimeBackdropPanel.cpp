#include "core/first_time/FirstTimeBackdropPanel.h"

FIELDS(FirstTimeBackdropPanel)
