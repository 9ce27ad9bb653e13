#include "tools/autoplay/Player.h"
#include "core/states/GameStateManager.h"
#include "core/states/HomeState.h"
#include "core/tutorials/StoryDialogWindow.h"
#include "core/tutorials/TutorialNotificationPanel.h"
#include "core/tutorials/UITutorialElement.h"
#include "engine/canvas/Canvas.h"
#include "engine/canvas/Robot.h"
#include "engine/canvas/Text.h"
#include "ui/UIManager.h"

static constexpr std::string_view BUTTONS[] = {
    "MessageBoxPanel/_okButton",
    "NetworkRetryPanel/_okButton",
    "DownloadRequiredPanel/_okButton",
    "FirstTimePreChatMessagePanel/_continue",
    "FirstTimeIntroPanel/_okButton",
    "FirstTimeIntroPanel/_skipButton",
    "FirstTimeIntroPanel/_continue",
    "LoginPanel/_guestButton",
    "StoryDialogWindow/_continueButton",
    "StoryDialogWindow/_okButton",
    "NameYourselfPanel/_confirmEditUsernameButton",
    "CombatResultsCharacterOverviewPanel/_closeButtons",
    "WinLosePanel/_continueButtonGraphic",
    "RewardPanel/_continueButton",
    "RewardPanel/_closeButton/Box",
    "NeedOrGreedPanel/_nextButton",
    "AccountLevelUpPanel/_closeButton",
    "BossDefeatedPanel/_mainQuest",
};

void Player::Act() {
    for (std::string_view button : BUTTONS) {
        std::string panel(button.substr(0, button.find('/')));
        if (!Robot::CanTap(button) || Robot::At<Panel>(panel).State() != PanelState::Open)
            continue;
        if (panel == "MessageBoxPanel")
            panel = Robot::At<Text>("MessageBoxPanel/_header").Value();
        if (Answered.empty() || Answered.back() != panel)
            Answered.push_back(panel);
        return Robot::Tap(button);
    }
}

std::vector<std::string> Player::PointedAt() {
    std::vector<std::string> places;
    const Object& screen = Canvas::Screen().Owner();
    for (const UITutorialElement* element : screen.GetAllInChildren<UITutorialElement>()) {
        if (!element->IsEngaged())
            continue;
        std::string place;
        for (const Object* object = element->Owner().Parent(); object != &screen; object = object->Parent())
            if (object->Name().starts_with('_') || object->Parent() == &screen)
                place = object->Name() + (place.empty() ? "" : "/") + place;
        if (Robot::CanTap(place))
            places.push_back(place);
    }
    return places;
}

bool Player::IsBeingTold() {
    const auto* ui = ServiceLocator::Get<UIManager>();
    return ui->Get<TutorialNotificationPanel>()->IsWaitingToShow() || ui->Get<StoryDialogWindow>()->State() == PanelState::Open;
}

bool Player::IsAtHome() {
    if (!ServiceLocator::IsBound<GameStateManager>())
        return false;
    auto* home = dynamic_cast<HomeState*>(ServiceLocator::Get<GameStateManager>()->CurrentState());
    return home && !home->Loading() && Robot::CanTap("HomePanel/_raidSelect") && !IsBeingTold();
}

std::string Player::Sees() {
    std::string panels = "on the screen:";
    for (const Widget* panel : Canvas::Screen().Widgets())
        panels += " " + panel->Owner().Name();
    return panels;
}
