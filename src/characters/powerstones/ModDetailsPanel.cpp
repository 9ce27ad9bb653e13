/*
 * Wraps the details window in a closable panel and gives it one powerstone, with nothing to
 * compare.
 */
#include "characters/powerstones/ModDetailsPanel.h"
#include "characters/powerstones/ModDetailsWindow.h"
#include "ui/CloseBy.h"

FIELDS(ModDetailsPanel, _details, _closeButtons)

void ModDetailsPanel::Init() {
    Panel::Init();
    CloseBy(_closeButtons, this);
}

void ModDetailsPanel::Setup(Shared<Mod> mod) { _details->Init(std::move(mod), nullptr, false); }
