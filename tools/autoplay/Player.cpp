#include "tools/autoplay/Player.h"
#include "core/states/GameStateManager.h"
#include "core/states/HomeState.h"
#include "engine/canvas/Canvas.h"
#include "engine/canvas/Robot.h"
#include "engine/canvas/Text.h"
#include "ui/Panel.h"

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

bool Player::IsAtHome() {
    if (!ServiceLocator::IsBound<GameStateManager>())
        return false;
    auto* home = dynamic_cast<HomeState*>(ServiceLocator::Get<GameStateManager>()->CurrentState());
    return home && !home->Loading() && Robot::CanTap("HomePanel/_raidSelect");
}

std::string Player::Sees() {
    std::string panels = "on the screen:";
    for (const Widget* panel : Canvas::Screen().Widgets())
        panels += " " + panel->Owner().Name();
    return panels;
}
