/*
 * Works out how the available tutorial affects the screens, and moves the player when one is shown
 * or dismissed. The windows call OnShown and OnDismissed, which force the home state or scroll the
 * campaign map; other code asks CallsHome and TakesOverHome before it opens something itself.
 * Nothing is stored here: each question evaluates the tutorials afresh.
 */
#include "tutorials/TutorialUtility.h"
#include "account/PlayerAccount.h"
#include "meta/home/HomeState.h"
#include "model/battle/BattleData.h"
#include "model/campaign/CampaignUtility.h"
#include "model/story/TutorialData.h"
#include "services/GameStateManager.h"
#include "tutorials/StoryDialogWindow.h"
#include "tutorials/TutorialManager.h"
#include "ui/Screens.h"
#include "ui/UIManager.h"

bool TutorialUtility::Has(const TutorialData* tutorial, TutorialSpecialCase specialCase) {
    return tutorial && std::ranges::count(tutorial->_tutorialSpecialCases, specialCase) > 0;
}

const TutorialData* TutorialUtility::Available() {
    const auto* manager = ServiceLocator::Get<TutorialManager>();
    return manager ? manager->GetAvailableTutorial() : nullptr;
}

bool TutorialUtility::CallsHome() {
    const TutorialData* tutorial = Available();
    return tutorial && tutorial->_forceHomeStateAndCloseUI;
}

bool TutorialUtility::TakesOverHome() {
    if (!CallsHome())
        return false;
    const auto* story = ServiceLocator::Get<UIManager>()->Get<StoryDialogWindow>();
    // The story window keeps its last tutorial and viewed flag after closing. The flag says
    // something about the available tutorial just when both are the same; a different one counts
    // as unread.
    return story->ActiveTutorial() != Available() || !story->AlreadyViewed();
}

static void ForceHomeStateAndCloseUI() {
    auto* states = ServiceLocator::Get<GameStateManager>();
    auto* home = states->GetState<HomeState>();
    // If home is active already, it is sent to its guild hall instead of being entered again.
    if (home->Active())
        home->ChangeToGuildHallState();
    else
        states->ChangeState(home);
    ServiceLocator::Get<UIManager>()->CloseAll(false);
}

/// A map that is closed chooses anew whenever it opens.
static void ScrollToBattle(const BattleData* battle) {
    const Panel* map = ServiceLocator::Get<UIManager>()->GetPanelFromEnum(UIPanelReference::CampaignPanelCombo);
    // Only an open map is scrolled.
    if (map->State() == PanelState::Open)
        Screens::CampaignBattle(battle);
}

void TutorialUtility::OnShown(const TutorialData& tutorial) {
    // Forcing home wins over scrolling, as it closes the screens, the map included. During the
    // start it is left out, and the battle isn't scrolled to then either.
    if (tutorial._forceHomeStateAndCloseUI) {
        if (!ServiceLocator::Get<GameStateManager>()->IsStarting())
            ForceHomeStateAndCloseUI();
    } else if (Has(&tutorial, TutorialSpecialCase::ScrollToBattle))
        ScrollToBattle(tutorial._specialCaseBattle);
}

void TutorialUtility::OnDismissed(const TutorialData& tutorial) {
    if (tutorial._forceHomeStateAndCloseUIAfterViewed)
        ForceHomeStateAndCloseUI();
    else if (Has(&tutorial, TutorialSpecialCase::ScrollToBattle))
        ScrollToBattle(CampaignUtility::GetHighestAvailableBattle(PlayerAccount()));
}
