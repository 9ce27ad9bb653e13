/*
 * Opens the skins view for the selected character and, whether closed by the button or by the view
 * itself, puts back the model, the promote button, the HUD and the stats.
 */
#include "characters/roster/ManageCharactersPanel.h"
#include "characters/roster/SkinsSubpanel.h"

void ManageCharactersPanel::OnSkinsButtonPressed() {
    if (_skinsSubPanel->Active())
        return DeselectSkinsPanel();
    _skinsSubPanel->SetActive(true);
    _skinsSubPanel->Init(_characterRenderer, SelectedCharacter(), [this] { DeselectSkinsPanel(); }, IsUnownedSelected());
    HideHudAndStats(true);
}

void ManageCharactersPanel::DeselectSkinsPanel() {
    _skinsSubPanel->SetActive(false);
    UpdatePromoteButton();
    ShowModel();
    if (IsUnownedSelected())
        NotOwnedCharacterSelected(false);
    HideHudAndStats(false);
}
