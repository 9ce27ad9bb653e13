#include "characters/roster/ManageCharactersPanel.h"
#include "characters/roster/SkinsSubpanel.h"

void ManageCharactersPanel::OnSkinsButtonPressed() {
    if (_skinsSubPanel->Active())
        return DeselectSkinsPanel();
    _skinsSubPanel->SetActive(true);
    ShowSkins();
    HideHudAndStats(true);
}

void ManageCharactersPanel::ShowSkins() {
    _skinsSubPanel->Init(_characterRenderer, SelectedCharacter(), [this] { DeselectSkinsPanel(); }, IsUnownedSelected());
}

void ManageCharactersPanel::DeselectSkinsPanel() {
    _skinsSubPanel->SetActive(false);
    UpdatePromoteButton();
    ShowModel();
    if (IsUnownedSelected())
        NotOwnedCharacterSelected(false);
    HideHudAndStats(false);
}
