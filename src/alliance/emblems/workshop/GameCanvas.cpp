/*
 * Loads the named example onto the canvas, or does nothing if either is missing.
 */
#include "alliance/emblems/workshop/GameCanvas.h"
#include "alliance/emblems/workshop/EmblemManager.h"

FIELDS(GameCanvas, canvas, _emblemName)

void GameCanvas::OnStarted() {
    if (canvas && !_emblemName.empty())
        EmblemManager::manager->LoadEmblem(_emblemName, false, &canvas->Owner(), true);
}
