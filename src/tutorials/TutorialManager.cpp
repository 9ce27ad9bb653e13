/*
 * Evaluates the list of tutorials whenever the account or the screens report a change, and passes
 * the result on. The listeners set up in Initialize lead to UpdateTutorial, which picks a
 * tutorial, hands it to the notification panel and then tells OnTutorialUpdated. _told and
 * _pointing carry over from one evaluation to the next: one holds back a second story on the same
 * screen, the other keeps an arrow although its tutorial is already complete. Evaluations can
 * nest, because opening a panel starts another, and _evaluations tells the outer one that it is
 * outdated.
 */
#include "tutorials/TutorialManager.h"
#include "account/AccountManager.h"
#include "account/PrefsWrapper.h"
#include "battle/encounters/EncounterManager.h"
#include "battle/session/BattleState.h"
#include "meta/home/HomePanel.h"
#include "meta/home/HomeState.h"
#include "model/account/UserAccount.h"
#include "model/battle/BattleData.h"
#include "model/campaign/CampaignUtility.h"
#include "model/costs/CurrencyData.h"
#include "model/data/Records.h"
#include "model/story/TutorialData.h"
#include "model/story/TutorialGlobalsData.h"
#include "services/GameStateManager.h"
#include "tutorials/StoryDialogWindow.h"
#include "tutorials/TutorialNotificationPanel.h"
#include "tutorials/TutorialUtility.h"
#include "ui/UIManager.h"

FIELDS(TutorialManager)

void TutorialManager::Initialize() {
    ServiceLocator::Populate(_accountManager, _uiManager, _gameStateManager);
    _accountManager->CurrencyUpdated.AddListener(this, &TutorialManager::UpdateTutorial);
    _accountManager->OnCharacterTierUpdated.AddListener(this, &TutorialManager::UpdateTutorial);
    _uiManager->OnPanelOpened.AddListener(this, &TutorialManager::OnPanelOpened);
    _uiManager->OnBusyChanged.AddListener(this, &TutorialManager::UpdateTutorial);
    _uiManager->OnHudVisible.AddListener(this, &TutorialManager::OnHudVisible);
    // UpdateTutorial and GetAvailableTutorial give up until this is set, as the managers they use
    // are null before.
    Initialized = true;
}

void TutorialManager::SetEnableTutorialUpdate(bool enable) {
    // Setting the same value again does nothing. Before Initialize the value is just stored, and
    // later evaluations follow it.
    if (std::exchange(_enableTutorialUpdate, enable) == enable || !Initialized)
        return;
    if (enable)
        return UpdateTutorial();
    _uiManager->Close<TutorialNotificationPanel>(true);
    _uiManager->Close<StoryDialogWindow>(true);
}

void TutorialManager::OnPanelOpened(Panel* panel) {
    // Opening a full-screen panel or the home panel counts as coming to a new screen; other panels
    // leave both pointers alone. They are cleared before the update, so that this very evaluation
    // may pick the next story.
    if (panel->PanelType() == PanelType::FullScreen || dynamic_cast<HomePanel*>(panel))
        _told = _pointing = nullptr;
    UpdateTutorial();
}

static const TutorialCondition* ScreenOf(const TutorialData& tutorial) {
    // If a tutorial has several PanelOpen conditions, the first one counts as its screen. The
    // pointer leads into the tutorial's own list.
    auto found =
        std::ranges::find(tutorial._conditions, TutorialConditionType::PanelOpen, &TutorialCondition::_tutorialConditionType);
    return found == tutorial._conditions.end() ? nullptr : &*found;
}

/// Whoever has closed one story of a screen wants to use that screen.
bool TutorialManager::IsForNextVisit(const TutorialData& tutorial) const {
    // The story told last may be found again itself, and a tutorial without a window has no story
    // to hold back.
    if (!_told || _told == &tutorial || TutorialUtility::Has(&tutorial, TutorialSpecialCase::NoWindow))
        return false;
    const TutorialCondition *here = ScreenOf(tutorial), *before = ScreenOf(*_told);
    // Two tutorials without a PanelOpen condition don't count as being on the same screen.
    return here && before && here->_panelReference == before->_panelReference;
}

void TutorialManager::OnHudVisible() {
    // IsPanelOpen refuses the home panel while the HUD is hidden, so its return can make a
    // tutorial available.
    if (const auto* home = _gameStateManager->GetState<HomeState>(); home->Active() && !home->Loading())
        UpdateTutorial();
}

void TutorialManager::UpdateTutorial() {
    if (!_enableTutorialUpdate || !Initialized)
        return;
    const TutorialData* tutorial = GetAvailableTutorial();
    HandOver(tutorial);
    OnTutorialUpdated.Invoke(tutorial);
}

/// Opening the panel evaluates again, and that may go on to show this tutorial and hand over the next. Handed over once more, a
/// story would end unread.
void TutorialManager::HandOver(const TutorialData* tutorial) {
    // If this is evaluation 5 and Open causes evaluation 6, the inner one has given the panel its
    // tutorial by the time Open returns. Then 5 no longer equals 6, and the older choice is
    // dropped.
    const int evaluation = ++_evaluations;
    if (!tutorial)  // a box may hide the screen for a moment: what was pointed at then still is
        return _uiManager->Close<TutorialNotificationPanel>(true);
    // Both pointers must be set before Open, because the nested evaluation reads them. A tutorial
    // without a window is saved as viewed as soon as it is shown, and just _pointing keeps it
    // available after that.
    _pointing = TutorialUtility::Has(tutorial, TutorialSpecialCase::NoWindow) ? tutorial : nullptr;
    if (!TutorialUtility::Has(tutorial, TutorialSpecialCase::NoWindow))
        _told = tutorial;
    auto* panel = _uiManager->Open<TutorialNotificationPanel>();
    if (evaluation == _evaluations)
        panel->Init(tutorial);
}

const TutorialData* TutorialManager::GetAvailableTutorial() const {
    if (!Initialized || !_accountManager->UserAccount())
        return nullptr;
    const bool inBattle = _gameStateManager->GetState<BattleState>()->Active();
    const auto& tutorials = Records().Get<TutorialGlobalsData>()->_tutorials;
    // Counts down so that later entries take precedence. The test comes before the decrement takes
    // effect in the body: three entries give 2, 1, 0, and an empty list gives none, without the
    // unsigned index wrapping.
    for (size_t i = tutorials.size(); i-- > 0;) {
        const TutorialData* tutorial = tutorials[i].Data();
        // The null test has to stay first, since the others read the tutorial. A completed one is
        // passed over unless it is the one being pointed at.
        if (!tutorial || (inBattle && !tutorial->_allowInCombat) || IsForNextVisit(*tutorial) ||
            (IsTutorialComplete(tutorial) && tutorial != _pointing))
            continue;
        // A tutorial without conditions passes, as all_of holds for an empty list.
        if (std::ranges::all_of(tutorial->_conditions, [this](const TutorialCondition& condition) { return Holds(condition); }))
            return tutorial;
    }
    return nullptr;
}

bool TutorialManager::IsTutorialComplete(const TutorialData* tutorial) const {
    if (!tutorial)
        throw std::invalid_argument("tutorial");
    const PrefsWrapper* prefs = _accountManager ? _accountManager->UserPrefs() : nullptr;
    // A tutorial that may be shown repeatedly is never complete, and without preferences none is.
    return tutorial->_onlyShowOnce && prefs && std::ranges::count(prefs->ViewedTutorials, tutorial->_guid) > 0;
}

bool TutorialManager::Holds(const TutorialCondition& condition) const {
    // Needs a loaded account; GetAvailableTutorial has checked for one before it asks about
    // conditions.
    const UserAccount& account = *_accountManager->UserAccount();
    switch (condition._tutorialConditionType) {
    case TutorialConditionType::BattleNextAvailable: return IsNextBattle(condition);
    case TutorialConditionType::CurrencyCheck:
        // The amount must match exactly: a condition of 100 fails at 101. The count of owned
        // characters below is compared in the same way.
        return _accountManager->GetCurrencyAmount(condition._currencyDataReference) == condition._currencyAmount;
    case TutorialConditionType::PanelOpen: return IsPanelOpen(condition);
    case TutorialConditionType::EncounterParameter:
        return ServiceLocator::Get<EncounterManager>()->GetCurrentEncounterParameter(condition._encounterPameterName) ==
               condition._encounterParameterValue;
    case TutorialConditionType::TotalOwnedCharacters:
        return std::ssize(account.UnlockedCharacters()) == condition._totalOwnedCharacters;
    case TutorialConditionType::BattleCompleted:
        return condition._battleDataReference.Data() &&
               CampaignUtility::IsBattleComplete(account, condition._battleDataReference);
    case TutorialConditionType::CampaignSelectOpen: {
        const auto* home = _uiManager->Get<HomePanel>();
        // Holds also while the home panel isn't open, so it fails just for an open home panel
        // without its campaign selection.
        return home->State() != PanelState::Open || home->CampaignSelectSubPanelOpen();
    }
    }
    // A type that has no case above doesn't stand in the way of its tutorial.
    return true;
}

bool TutorialManager::IsNextBattle(const TutorialCondition& condition) const {
    const UserAccount& account = *_accountManager->UserAccount();
    const BattleData* battle = condition._battleDataReference;
    // The null test keeps a condition without a battle from matching when there is no available
    // battle either.
    return battle && battle == CampaignUtility::GetHighestAvailableBattle(account) &&
           (!condition._mustBeBattleReady || CampaignUtility::MeetsBattleRequirements(account, battle));
}

bool TutorialManager::IsPanelOpen(const TutorialCondition& condition) const {
    const Panel* panel = _uiManager->GetPanelFromEnum(condition._panelReference);
    // With _isNotBusy a busy panel counts as not open; the OnBusyChanged listener evaluates again
    // when that changes.
    if (!panel || panel->State() != PanelState::Open || (condition._isNotBusy && panel->IsBusy()))
        return false;
    return condition._panelReference != UIPanelReference::HomePanel || _uiManager->IsHudVisible();
}
