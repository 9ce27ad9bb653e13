#pragma once
#include "engine/base/Signal.h"
#include "engine/scene/Component.h"

class AccountManager;
class GameStateManager;
class Panel;
class UIManager;
struct TutorialCondition;
struct TutorialData;

/// Decides which tutorial is available whenever something has changed, and hands it to the notification panel.
class TutorialManager : public Component {
    OBJECT(TutorialManager, Component)
public:
    /// After every evaluation, with the available tutorial or none.
    Signal<const TutorialData*> OnTutorialUpdated;

    /// Once, after the login. No tutorial is available before.
    void Initialize();

    bool EnableTutorialUpdate() const { return _enableTutorialUpdate; }
    /// On evaluates at once; off closes the story that is shown.
    void SetEnableTutorialUpdate(bool enable);
    void UpdateTutorial();
    void OnCampaignSelectOpen() { UpdateTutorial(); }

    /// The last of the list whose conditions hold, whether or not updates are on.
    const TutorialData* GetAvailableTutorial() const;
    /// Only one that is shown once can be.
    bool IsTutorialComplete(const TutorialData* tutorial) const;

private:
    void OnPanelOpened(Panel* panel);
    void OnHudVisible();
    bool IsForNextVisit(const TutorialData& tutorial) const;
    void HandOver(const TutorialData* tutorial);
    bool Holds(const TutorialCondition& condition) const;
    bool IsNextBattle(const TutorialCondition& condition) const;
    bool IsPanelOpen(const TutorialCondition& condition) const;

    AccountManager* _accountManager = nullptr;
    UIManager* _uiManager = nullptr;
    GameStateManager* _gameStateManager = nullptr;
    const TutorialData* _told = nullptr;      // since the player came to the screen that he is at
    const TutorialData* _pointing = nullptr;  // an arrow stays, whatever else happens to the purse, until its place is left
    int _evaluations = 0;
    bool Initialized = false, _enableTutorialUpdate = true;
};
