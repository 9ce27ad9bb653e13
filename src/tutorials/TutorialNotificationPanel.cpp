/*
 * Waits out a tutorial's delay and then either opens its story or, for one without a window, saves
 * it as viewed at once. Init starts the wait and OnFrame ends it.
 */
#include "tutorials/TutorialNotificationPanel.h"
#include "account/AccountManager.h"
#include "model/story/TutorialData.h"
#include "tutorials/StoryDialogWindow.h"
#include "tutorials/TutorialUtility.h"
#include "ui/Reopen.h"

FIELDS(TutorialNotificationPanel)

void TutorialNotificationPanel::Init(const TutorialData* tutorial) {
    if (!tutorial || tutorial == _tutorial)
        return;
    _tutorial = tutorial;
    if (tutorial->_delayseconds <= 0)
        ShowTutorialMessage();
    else
        _timeToShow = Time::Now() + tutorial->_delayseconds;
}

void TutorialNotificationPanel::OnFrame() {
    if (Time::Now() > _timeToShow)
        ShowTutorialMessage();
}

void TutorialNotificationPanel::ShowTutorialMessage() {
    const TutorialData* tutorial = _tutorial;  // opening the window may hand over another
    if (!tutorial)
        return;
    // Cleared before anything is shown, so that OnFrame doesn't show it again and a tutorial
    // handed over meanwhile can set its own time.
    _timeToShow = NEVER;
    if (TutorialUtility::Has(tutorial, TutorialSpecialCase::NoWindow)) {
        _accountManager->SaveTutorialView(tutorial);
        OnViewed();
    } else {
        auto* window = Reopen<StoryDialogWindow>();
        window->Init(tutorial);
        // One-shot, because the listener is added anew for each story.
        window->OnPanelClose.AddListenerOneShot(this, &TutorialNotificationPanel::OnViewed);
    }
    OnTutorialDisplayed.Invoke();
}
