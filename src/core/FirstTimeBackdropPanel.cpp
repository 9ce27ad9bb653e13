#include "core/FirstTimeBackdropPanel.h"

FIELDS(FirstTimeBackdropPanel)
