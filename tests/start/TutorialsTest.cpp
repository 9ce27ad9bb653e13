/*
 * Leads a new player through the shipped tutorials and checks which story opens, where the arrows
 * point and when both keep silent. The fixture starts with tutorials switched on and gives the
 * tests their steps: NextStory() waits for a story, Read() plays until it is closed, Follow() taps
 * where the arrow points. Tests that need a later stage change the account on the server and
 * launch again, so that the client loads it. Order matters throughout, since a story has to be
 * read before the next arrow is followed.
 */
#include "battle/encounters/EncounterManager.h"
#include "battle/session/BattleState.h"
#include "combat/units/UnitManager.h"
#include "meta/campaign/CampaignPanelCombo.h"
#include "model/account/AccountProgressInfo.h"
#include "model/account/UserAccount.h"
#include "model/account/UserInventory.h"
#include "model/battle/BattleData.h"
#include "model/data/Records.h"
#include "model/globals/FeatureUnlockData.h"
#include "model/loot/LootData.h"
#include "model/story/TutorialData.h"
#include "rewards/RewardState.h"
#include "server/Caller.h"
#include "server/Rewards.h"
#include "tests/start/ClientTest.h"
#include "tutorials/StoryDialogWindow.h"
#include "ui/UIManager.h"

/// The tutorials that are shipped, as a new player meets them.
struct TutorialsTest : ClientTest {
    void SetUp() override {
        // Set before the launch, so that it already holds for the first start.
        GetsTutorials = true;
        Launch();
        ASSERT_TRUE(PlayUntilHome());
    }
    static std::string NextStory() {
        // If no story comes, the answer is what the player sees instead, so that the failed
        // comparison prints the screen.
        return WaitFor("StoryDialogWindow/_skip") ? TextAt("StoryDialogWindow/_titleText") : Player::Sees();
    }
    void Read() {
        PlayUntil([] { return ServiceLocator::Get<UIManager>()->Get<StoryDialogWindow>()->State() == PanelState::Closed; });
    }
    /// Taps where the first arrow points, and answers where that was.
    static std::string Follow() {
        // Without an arrow nothing is tapped, and the screen's description takes the place of the
        // path, which makes the caller's comparison fail with a useful text.
        if (!WaitUntil([] { return !Player::PointedAt().empty(); }))
            return Player::Sees();
        // Taken down before the tap, because the tap may move the arrow on.
        const std::string place = Player::PointedAt().front();
        Robot::Tap(place);
        return place;
    }
    static std::vector<Unit*> Enemies() {
        // A list of its own lets the callers call Die() on each unit without walking the manager's
        // units while these may change.
        std::vector<Unit*> enemies;
        for (Unit* unit : ServiceLocator::Get<UnitManager>()->Units())
            if (!unit->PlayerControlled && unit->IsAlive())
                enemies.push_back(unit);
        return enemies;
    }
    static std::string Selected() { return Robot::At<CampaignPanelCombo>("CampaignPanelCombo").SelectedBattle()->_guid; }
};

TEST_F(TutorialsTest, ArrowsAndStoriesLeadFromHomeThroughTheFirstBattleToQuestsAndTraining) {
    EXPECT_EQ(Follow(), "HomePanel/_raidSelect/_button");
    ASSERT_EQ(NextStory(), "The Road Out");
    Read();
    EXPECT_EQ(Follow(), "CampaignPanelCombo/_fightButton");
    ASSERT_EQ(NextStory(), "Who Goes");
    Read();
    EXPECT_EQ(Follow(), "RaidConfigPanel/_autoslotBtn");
    EXPECT_EQ(Follow(), "RaidConfigPanel/_goBtn");

    ASSERT_EQ(NextStory(), "Your Orders");
    const auto* encounters = ServiceLocator::Get<EncounterManager>();
    // The clock is read before and after a second of play. Equality is exact, since a clock that
    // stands still gives the same float.
    const float begun = encounters->BattleTime();
    Robot::Run(1);
    EXPECT_TRUE(Enemies().empty()) << "nobody is attacked while he reads";
    EXPECT_EQ(encounters->BattleTime(), begun) << "nor does the battle's clock run";
    Read();
    ASSERT_TRUE(WaitUntil([] { return !Enemies().empty(); }));
    const auto* battle = ServiceLocator::Get<GameStateManager>()->GetState<BattleState>();
    // The enemies are looked up anew at each step, so those who appear later fall too, until the
    // battle is no longer active.
    ASSERT_TRUE(PlayUntil([&] {
        for (Unit* enemy : Enemies())
            enemy->Die();
        return !battle->Active();
    }));

    ASSERT_TRUE(PlayUntil([] { return Robot::Find("CampaignPanelCombo/_fightButton"); })) << Player::Sees();
    ASSERT_EQ(NextStory(), "The Bridge Is Ours");
    Read();
    // No arrow is left on the map after this story. The next story comes only once he has gone
    // back home.
    EXPECT_EQ(Player::PointedAt(), Texts{});
    Robot::Tap("CampaignPanelCombo/_backButton");
    ASSERT_EQ(NextStory(), "Work in the Village");
    Read();
    EXPECT_EQ(Follow(), "HomePanel/_achievements/_button");

    // What was read and followed before must not return after a new start: nothing is to be
    // answered, and the arrow points to the heroes instead of the battle.
    Launch();
    ASSERT_TRUE(PlayUntilHome());
    EXPECT_EQ(Player.Answered, Texts{});
    EXPECT_EQ(Follow(), "HomePanel/_manageHeroes/_button");
    EXPECT_EQ(NextStory(), "Stronger Heroes");
}

TEST_F(TutorialsTest, WhoLeavesBeforeTheFirstBattleIsLedThereAgainWithoutWords) {
    // The first arrow is followed and its story read, but the battle is never begun before the
    // next launch.
    Follow();
    NextStory();
    Read();
    Launch();
    ASSERT_TRUE(PlayUntilHome());
    EXPECT_EQ(Follow(), "HomePanel/_raidSelect/_button");
    // The map must be open before the silence is checked. Otherwise the check would pass merely
    // because nothing had had time to speak.
    ASSERT_TRUE(WaitFor("CampaignPanelCombo/_fightButton"));
    EXPECT_FALSE(Player::IsBeingTold());
    EXPECT_EQ(Follow(), "CampaignPanelCombo/_fightButton");
}

TEST_F(TutorialsTest, TheMapShowsTheBattleOfAStoryAndThenTheFurthestAgain) {
    // With three battles won, the furthest one open is "mother-mires-kitchen", while the story
    // belongs to "toll-bridge".
    ChangeOnServer(Account().Id, [](UserAccount& account) {
        for (const char* battle : {"toll-bridge", "eel-market", "drowned-chapel"})
            account.AccountBattleProgress.Edit()[battle].Progress = BattleProgressState::Star3;
    });
    Launch();
    ASSERT_TRUE(PlayUntilHome());
    ASSERT_TRUE(WaitFor("HomePanel/_raidSelect"));
    Robot::Tap("HomePanel/_raidSelect");
    ASSERT_EQ(NextStory(), "Old Ground");
    // Checked while the story is still open. Once it is read, the selection goes back to the
    // furthest battle.
    EXPECT_EQ(Selected(), "toll-bridge");
    Read();
    EXPECT_EQ(Selected(), "mother-mires-kitchen");
}

TEST_F(TutorialsTest, WhoHasScrollsLearnsWhatTheyAreForHoweverMany) {
    ChangeOnServer(Account().Id, [](UserAccount& account) {
        for (const char* battle : {"toll-bridge", "eel-market", "drowned-chapel", "mother-mires-kitchen"})
            account.AccountBattleProgress.Edit()[battle].Progress = BattleProgressState::Star3;
        account.Currencies.Edit().Items["recruit-scroll"] = 2;
    });
    Launch();
    // Play stops at the story and not at home, because the player who plays by himself answers
    // story windows too and could have read this one away.
    ASSERT_TRUE(PlayUntil([] { return Robot::Find("StoryDialogWindow"); }));
    ASSERT_EQ(NextStory(), "Heroes Wanted");
    Read();
    EXPECT_EQ(Follow(), "HomePanel/_recruit");
}

TEST_F(TutorialsTest, TheDiceWaitForTheStoryOfTheFirstGearAndTheHeroesScreenPointsToTraining) {
    LootData gear;
    gear._lootType = LootType::Equipment;
    gear._data._guid = "marsh-boots";
    ChangeOnServer(Account().Id, [](UserAccount& account) {
        account.AccountBattleProgress.Edit()["toll-bridge"].Progress = BattleProgressState::Star3;
        account.FeatureUnlocks.Edit()["open-training"] = true;
    });
    Launch();
    ASSERT_TRUE(PlayUntilHome());
    ChangeOnServer(Account().Id, [&](UserAccount& account) {  // once he is there: at home it would be handed out by itself
        Caller caller(account);
        Grant(caller, {gear});
    });
    auto* rewards = ServiceLocator::Get<GameStateManager>()->GetState<RewardState>();
    // The same gear that the server has just granted is shown as a reward, so that the screen and
    // the account agree about it.
    rewards->EnterState({gear}, *Account().Characters, nullptr, false);
    ASSERT_TRUE(PlayUntil([] { return Robot::Find("NeedOrGreedPanel"); }));
    ASSERT_EQ(NextStory(), "Need or Greed");
    // While the story is open the panel is there, but the name of the piece is not shown yet.
    EXPECT_FALSE(Robot::Find("NeedOrGreedPanel/_equipName"));
    ASSERT_TRUE(PlayUntilHome());

    Robot::Tap("HomePanel/_manageHeroes/_button");
    ASSERT_EQ(NextStory(), "Stronger Heroes");
    Read();
    EXPECT_TRUE(Follow().ends_with("_trainButton/_button"));
}

TEST_F(TutorialsTest, OneThatCallsHomeDeniesTheNextBattleAndTheWayBackToTheMap) {
    Records().Get<TutorialData>("advice-quests")->_forceHomeStateAndCloseUI = true;
    Records().Get<TutorialData>("advice-quests")->_conditions.pop_back();  // wherever he is
    // RaidConfigPanel stands here twice because two arrows follow each other there, as in the
    // first test: one to fill the squads and one to go. Stories in between are read by PlayUntil,
    // since the condition holds only when none is open.
    for (const char* panel : {"HomePanel", "CampaignPanelCombo", "RaidConfigPanel", "RaidConfigPanel"}) {
        ASSERT_TRUE(PlayUntil([] { return !Player::IsBeingTold() && !Player::PointedAt().empty(); }));
        ASSERT_TRUE(Follow().starts_with(panel));
    }
    ASSERT_TRUE(PlayUntil([] {
        // Enemies fall only while the battle is in progress, not while it is still being set up or
        // already ending.
        if (ServiceLocator::Get<GameStateManager>()->GetState<BattleState>()->CurrentStateName() == "BattleInProgressState")
            for (Unit* enemy : Enemies())
                enemy->Die();
        return Robot::Find("RewardPanel");
    }));
    // Gives the reward panel three seconds to finish appearing. Asked sooner, the button might be
    // out of reach only because it was not ready.
    Robot::Run(3);
    EXPECT_FALSE(Robot::CanTap("RewardPanel/_nextBattleButton"));
    EXPECT_TRUE(PlayUntilHome()) << Player::Sees();
}
