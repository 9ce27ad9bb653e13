#include "engine/canvas/Controls.h"
#include "meta/events/ContributionEventRewardListItem.h"
#include "model/account/AccountProgressInfo.h"
#include "model/account/UserAccount.h"
#include "model/account/UserInventory.h"
#include "model/data/Records.h"
#include "model/events/ScheduledEventUtility.h"
#include "rewards/RewardState.h"
#include "tests/start/ClientTest.h"
#include "ui/Screens.h"

static constexpr double SECOND_EVENING = 1'770'400'800, DAY = 86'400;  // 6 February 2026, 18:00

/// The fire that all guilds feed, with 120 sods of peat in the player's cart.
struct BeaconTest : ClientTest {
    void SetUp() override {
        Clock::Set(SECOND_EVENING);
        Launch();
        ASSERT_TRUE(PlayUntilHome());
        ChangeOnServer(Account().Id, [](UserAccount& account) {
            account.AccountProgress.Edit().AccountLevel = 5;
            account.Currencies.Edit().Items["peat"] = 120;
        });
        Launch();
        ASSERT_TRUE(PlayUntilHome());
        Screens::Events();
        ASSERT_TRUE(WaitFor("EventsPanel/_backButton"));
        Screens::OneEvent(Beacon());
        Screens::Events.Close(true);
        ASSERT_TRUE(WaitFor("ContributionEventPanel/_contributionButton"));
        Robot::Run(0.5f);
    }
    static const ScheduledEventData* Beacon() { return Records().Get<ScheduledEventData>("great-beacon"); }
    /// When all that shines for it has been tapped away.
    bool ComesBack(std::string_view place) {
        return PlayUntil([&] {
            return Robot::CanTap(place) && !ServiceLocator::Get<GameStateManager>()->GetState<RewardState>()->RewardsInProgress();
        });
    }
};

TEST_F(BeaconTest, WhatIsBroughtLightsALevelAndItsPrizeIsClaimedOnce) {
    EXPECT_EQ(TextAt("ContributionEventPanel/_contributionRewardAmount"), "120");
    Robot::Tap("ContributionEventPanel/_contributionButton");
    ASSERT_TRUE(PlayUntil([] { return Account().Currencies->Items.Get("embers") > 0; }));
    ASSERT_TRUE(ComesBack("ContributionEventPanel/_claimButton")) << Player::Sees();
    EXPECT_EQ(TextAt("ContributionEventPanel/_claimText"), "You have 1 prize levels to claim!");
    EXPECT_EQ(TextAt("ContributionEventPanel/_eventContributionAmount"), "120");
    EXPECT_NEAR(Robot::At<Slider>("ContributionEventPanel/_progressBar").Value(), (1 + 20 / 150.f) / 3, 1e-4);
    EXPECT_FALSE(Robot::Find("ContributionEventPanel/_contributionButton"));
    EXPECT_EQ(Account().Currencies->Items.Get("embers"), 120);

    const int gold = Account().Currencies->Items.Get("gold");
    Robot::Tap("ContributionEventPanel/_claimButton");
    ASSERT_TRUE(PlayUntil([] { return Robot::Find("ContributionEventPanel/_nothingToClaimGroup"); }));
    ASSERT_TRUE(ComesBack("ContributionEventPanel/_allRewardsButton")) << Player::Sees();
    EXPECT_EQ(Account().Currencies->Items.Get("gold"), gold + 400);
    EXPECT_FALSE(Robot::CanTap("ContributionEventPanel/_claimButton"));
    EXPECT_EQ(TextAt("ContributionEventPanel/_nextRewardItem/_scoreText"), "250 points");

    Robot::Tap("ContributionEventPanel/_eventStoreButton");
    ASSERT_TRUE(WaitFor("RotatingStorePanel/_backButton"));
    Robot::Run(0.5f);
    EXPECT_FALSE(Robot::Find("ContributionEventPanel"));
    Robot::Tap("RotatingStorePanel/_backButton");
    ASSERT_TRUE(ComesBack("ContributionEventPanel/_allRewardsButton")) << Player::Sees();

    Robot::Tap("ContributionEventPanel/_allRewardsButton");
    ASSERT_TRUE(WaitFor("ContributionEventPanel/_allRewardsCloseButtons"));
    const Object& list = Robot::At("ContributionEventPanel/_allRewardsGroup").Owner();
    EXPECT_EQ(list.GetAllInChildren<ContributionEventRewardListItem>().size(), 6u);
}

TEST_F(BeaconTest, WhenItEndsThePlayerGoesBackAndARefusalLeavesTheButton) {
    Servers.Set({.What = Fault::Refused, .Path = "/api/event/contributeworldevent", .Times = 1});
    Robot::Tap("ContributionEventPanel/_contributionButton");
    EXPECT_TRUE(WaitForBox().starts_with("Contribution Error"));
    ASSERT_TRUE(ComesBack("ContributionEventPanel/_contributionButton"));
    EXPECT_TRUE(Robot::At<Button>("ContributionEventPanel/_contributionButton").Interactable());
    Servers.Set({.What = Fault::CutLine, .Path = "/api/event/contributeworldevent", .Times = 1});
    Robot::Tap("ContributionEventPanel/_contributionButton");
    ASSERT_TRUE(PlayUntil([] { return Account().Currencies->Items.Get("embers") == 120; }))
        << "the call is asked again, and acts once";
    ASSERT_TRUE(ComesBack("ContributionEventPanel/_allRewardsButton")) << Player::Sees();
    EXPECT_FALSE(Robot::Find("ContributionEventPanel/_contributionButton"));
    ForgetComplaints();

    Clock::Set(Clock::Now() + 5 * DAY);
    ASSERT_TRUE(WaitFor("EventsPanel/_backButton")) << Player::Sees();
    EXPECT_FALSE(Robot::Find("ContributionEventPanel"));
}
