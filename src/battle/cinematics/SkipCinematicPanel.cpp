/*
 * Ends the opening battle in two taps: the first uncovers the skip button, the second forces the
 * combat to end and reports that to analytics.
 */
#include "battle/cinematics/SkipCinematicPanel.h"
#include "battle/encounters/EncounterManager.h"
#include "services/AnalyticsManager.h"
#include "services/ServiceLocator.h"

FIELDS(SkipCinematicPanel, SkipButton, ActivateButton)

void SkipCinematicPanel::Init() {
    Panel::Init();
    ActivateButton->OnClick.AddListener(this, &SkipCinematicPanel::OnActivateButton);
    SkipButton->OnClick.AddListener(this, &SkipCinematicPanel::OnSkipButton);
}

void SkipCinematicPanel::OnOpen() {
    Panel::OnOpen();
    // Hidden again at each opening, since the panel may have been closed with the button showing.
    SkipButton->SetActive(false);
}

void SkipCinematicPanel::OnSkipButton() {
    ServiceLocator::Get<EncounterManager>()->ForceEndCombat(false, false);
    ServiceLocator::Get<AnalyticsManager>()->TrackEvent("FirstTime_IntroBattleSkipped");
}
