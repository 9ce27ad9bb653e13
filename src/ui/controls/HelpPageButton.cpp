/*
 * Opens a help box of the tutorial globals when the Button on the same object is clicked; a click
 * does nothing without an id, before the static data is ready, or for an id that has no entry.
 */
#include "ui/controls/HelpPageButton.h"
#include "assets/ClientStaticDataManager.h"
#include "model/story/TutorialGlobalsData.h"
#include "services/ServiceLocator.h"
#include "ui/boxes/DetailsHelpPanel.h"

FIELDS(HelpPageButton, _helpId)

void HelpPageButton::OnStarted() { Ref<Button>(Owner().Get<Button>())->OnClick.AddListener(this, &HelpPageButton::OnClick); }

void HelpPageButton::OnClick() {
    auto* staticDataManager = ServiceLocator::Get<ClientStaticDataManager>();
    if (_helpId.empty() || !staticDataManager->IsReady())
        return;
    if (const HelpBoxData* help = staticDataManager->Get<TutorialGlobalsData>()->_panelHelpBoxes.Find(_helpId))
        DetailsHelpPanel::ShowHelpBox(help->Title, help->Content);
}
