/*
 * Supplies the FIELDS entry for ToastPause, whose methods are all in its header.
 */
#include "ui/toasts/ToastPause.h"

FIELDS(ToastPause)
