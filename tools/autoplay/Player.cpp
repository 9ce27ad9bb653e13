/*
 * Plays the game one deed at a time by looking at what the canvas shows and touching it through
 * Robot. Act tries a lesson's drag, then up to three ordered lists of buttons, and stops at the
 * first that applies, so a caller repeats it with frames in between, as Traveller::WaitUntil does.
 * A tap leaves its panel in Answered, and a drag starts a pause that only the next drag heeds.
 */
#include "tools/autoplay/Player.h"
#include "assets/ClientStaticDataManager.h"
#include "combat/ai/Squad.h"
#include "combat/units/UnitManager.h"
#include "engine/canvas/Canvas.h"
#include "engine/canvas/Robot.h"
#include "engine/canvas/Text.h"
#include "engine/render/Camera.h"
#include "engine/render/Locator.h"
#include "meta/home/HomeState.h"
#include "model/story/TutorialGlobalsData.h"
#include "services/GameStateManager.h"
#include "services/SceneUtility.h"
#include "tutorials/StoryDialogWindow.h"
#include "tutorials/TutorialNotificationPanel.h"
#include "tutorials/UITutorialElement.h"
#include "ui/UIManager.h"

// In game time. Without the pause, each call of Act would swipe again and never come to the
// buttons while a lesson's goal stands.
static constexpr float SECONDS_BETWEEN_ORDERS = 3;
// The order is the priority, as the first button that can be tapped wins. The part before the
// first slash must name a panel, for TapFirstOf looks it up by that.
static constexpr std::string_view BUTTONS[] = {
    "MessageBoxPanel/_okButton",
    "NetworkRetryPanel/_okButton",
    "DownloadRequiredPanel/_okButton",
    "FirstTimePreChatMessagePanel/_continue",
    "FirstTimeIntroPanel/_okButton",
    "FirstTimeIntroPanel/_continue",
    "LoginPanel/_guestButton",
    "StoryDialogWindow/_continueButton",
    "StoryDialogWindow/_okButton",
    "NameYourselfPanel/_confirmEditUsernameButton",
    "CombatResultsCharacterOverviewPanel/_closeButtons",
    "WinLosePanel/_continueButtonGraphic",
    "WinLosePanelPvP/_continueButton",
    "XPEarnedPanel/_continueButton",
    "RewardPanelPvp/_closeButton/Box",
    "RewardPanel/_continueButton",
    "RewardPanel/_closeButton/Box",
    "NeedOrGreedPanel/_nextButton",
    "AccountLevelUpPanel/_closeButton",
    "AllianceLevelUpPanel/_closeButton",
    "DuplicateSkinPanel/_claimButton",
    "EventLoginRewardsPanel/_rewardItems/_claimButton",
    "DailyLoginRewardPanel/_rewardItems/_claimButton",
    "BossDefeatedPanel/_mainQuest",
    "GachaShopPanel/_tapToSkipGroup",
    "GachaShopPanel/_closeButton",
};
/// Out of screens that come by themselves, but that one may also want to see.
static constexpr std::string_view WAYS_OUT[] = {
    "SalePanel/_close",
    "EventLoginRewardsPanel/_closeButtons",
    "DailyLoginRewardPanel/_closeButton",
    "DailyAchievementEventPanel/_closeButton",
    "AchievementEventPanel/_closeButtons",
    "AuthReminderPanel/_closeButtons",
    "NewsPanel/_closeButtons",
    "RateUsPanel/_laterButton",
    "GachaShopPanel/_backButton",
};
// Tried last, so FirstTimeIntroPanel/_continue goes before the same panel's _skipButton when both
// can be tapped.
static constexpr std::string_view SKIPS[] = {
    "FirstTimeIntroPanel/_skipButton",
    "LetterBoxPanel/SkipButton",
    "SkipCinematicPanel/SkipButton",
    "SkipCinematicPanel/ActivateButton",
};

/// Where the glove of a lesson goes, if one is shown.
static std::optional<Vec2> LessonGoal() {
    if (const Camera* camera = Camera::Live())
        for (const Scene* scene : Scenes::Loaded())
            for (const Locator* locator : SceneUtility::GetRootComponentsInChidren<Locator>(scene))
                if (locator->Tag() == "finger")
                    return camera->WorldToScreen(locator->Position());
    return {};
}

/// From the control that is pointed at, or else from the squad's leader.
bool Player::FollowLesson() {
    const std::optional<Vec2> to = LessonGoal();
    if (!to || Time::Now() < _handRestsUntil)
        return false;
    const std::vector<std::string> pointedAt = PointedAt();
    const auto squad = ServiceLocator::Get<UnitManager>()->Squads().FirstOrDefault(&Squad::IsPlayerControlled);
    const Unit& leader = *squad->GetLeader();
    const Vec2 from = pointedAt.empty() ? Camera::Live()->WorldToScreen(leader.Position() + Vec3(0, leader.Height() / 2, 0))
                                        : Canvas::Screen().PixelOf(Robot::At(pointedAt.front()));
    Robot::Swipe(from, *to);
    _handRestsUntil = Time::Now() + SECONDS_BETWEEN_ORDERS;
    return true;
}

bool Player::Act() {
    return FollowLesson() || TapFirstOf(BUTTONS) || (!IsVisiting && TapFirstOf(WAYS_OUT)) || (!IsCurious && TapFirstOf(SKIPS));
}

/// A gift that is still coming in is worth the wait.
static bool WaitsForGift(const std::string& panel) {
    const std::string gift = panel + "/_rewardItems/_claimButton";
    // A panel without such a button never waits. The close button of DailyLoginRewardPanel is held
    // back until its _claimButton can be tapped, which Act then tries first, or is gone.
    return Robot::Find(gift) && !Robot::CanTap(gift);
}

bool Player::TapFirstOf(std::span<const std::string_view> buttons) {
    for (std::string_view button : buttons) {
        std::string panel(button.substr(0, button.find('/')));
        // CanTap comes first, so that a panel is looked up only once its button is known to be
        // within reach. One in any state but Open is passed over, and the next in the list gets
        // its chance.
        if (!Robot::CanTap(button) || Robot::At<Panel>(panel).State() != PanelState::Open || WaitsForGift(panel))
            continue;
        // All message boxes share one panel, so the header tells them apart. It is read before the
        // tap, which may close the box.
        if (panel == "MessageBoxPanel")
            panel = Robot::At<Text>("MessageBoxPanel/_header").Value();
        // Answering A, A, B and A leaves A, B, A.
        if (Answered.empty() || Answered.back() != panel)
            Answered.push_back(panel);
        Robot::Tap(button);
        return true;
    }
    return false;
}

std::vector<std::string> Player::PointedAt() {
    std::vector<std::string> places;
    const Object& screen = Canvas::Screen().Owner();
    for (const UITutorialElement* element : screen.GetAllInChildren<UITutorialElement>()) {
        if (!element->IsEngaged())
            continue;
        std::string place;
        // Climbs from the element's parent to the screen and keeps the names that begin with an
        // underscore, and the panel's own. An element under HomePanel/Box/_raidSelect gives
        // HomePanel/_raidSelect, the form that Robot takes.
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

void Player::SkipFirstBattles() {
    auto* records = ServiceLocator::IsBound<ClientStaticDataManager>() ? ServiceLocator::Get<ClientStaticDataManager>() : nullptr;
    // Changes the loaded record itself, so it helps only with code that reads the flags
    // afterwards. Calling it again does no harm.
    if (records && records->IsReady())
        if (auto* tutorials = records->Get<TutorialGlobalsData>())
            tutorials->_showIntroFight = tutorials->_showTutorialDungeon = false;
}

bool Player::IsAtHome() {
    if (!ServiceLocator::IsBound<GameStateManager>())
        return false;
    auto* home = dynamic_cast<HomeState*>(ServiceLocator::Get<GameStateManager>()->CurrentState());
    // A tappable _raidSelect shows that nothing covers the screen. IsBeingTold adds the
    // notification that still waits out its delay and covers nothing yet.
    return home && !home->Loading() && Robot::CanTap("HomePanel/_raidSelect") && !IsBeingTold();
}

std::string Player::Sees() {
    std::string panels = "on the screen:";
    for (const Widget* panel : Canvas::Screen().Widgets())
        panels += " " + panel->Owner().Name();
    return panels;
}
