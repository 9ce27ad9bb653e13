/*
 * Hands the three parts of a saved emblem's row to FIELDS.
 */
#include "alliance/emblems/EmblemFileListItem.h"

FIELDS(EmblemFileListItem, preview, fileName, _delete)
