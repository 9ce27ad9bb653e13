/*
 * Checks the controls and clocks of the battle HUD: speed, autoplay, pause, retreat, the
 * countdowns and the details button. Most tests start a battle, work a button or set a time, and
 * read the texts and the time scale. Several go on into a second battle, since settings have to
 * carry over and a pause must not. The last one plays a battle with and without panels and
 * compares the logs.
 */
#include "battle_hud/panels/CombatHudPanel.h"
#include "account/PrefsWrapper.h"
#include "battle/dungeons/DungeonSection.h"
#include "battle/encounters/Encounter.h"
#include "model/campaign/CampaignData.h"
#include "model/globals/GlobalsData.h"
#include "tests/battle_hud/HudTest.h"
#include "ui/UIManager.h"

using CombatHudPanelTest = HudTest;

TEST_F(CombatHudPanelTest, SpeedAndAutoPlayLastUntilTheNextBattleIfTheyAreUnlocked) {
    Start(ParamsOf("toll-bridge"));
    Tap(PixelOf("_4xButton"));
    Tap(PixelOf("_autoButton"));
    // The button named 4x sets a time scale of 3.
    EXPECT_EQ(Time::Scale(), 3);
    EXPECT_TRUE(Hand->Autoplay);
    Win();
    Start(ParamsOf("toll-bridge"));
    EXPECT_EQ(Time::Scale(), 3);
    EXPECT_TRUE(Robot::At<Toggle>("_4xButton").IsOn());
    EXPECT_EQ(TextAt("_autoButtonoText"), "ON");
    Win();

    // With the feature locked, both buttons are gone, the speed is back to 1 and the stored
    // autoplay choice is cleared as well.
    ChangeAccount([](UserAccount& account) { account.FeatureUnlocks.Edit()["open-autoplay"] = false; });
    Start(ParamsOf("toll-bridge"));
    EXPECT_EQ(Time::Scale(), 1);
    EXPECT_FALSE(Robot::Find("_4xButton") || Robot::Find("_autoButton"));
    EXPECT_FALSE(ServiceLocator::Get<AccountManager>()->UserPrefs()->AutoPlayOn);
}

TEST_F(CombatHudPanelTest, RetreatEndsThePausedBattle) {
    Start(ParamsOf("toll-bridge"));
    Robot::Tap("_pauseButton");
    Run(0.5f);
    Robot::Tap("_quitButton");
    ASSERT_TRUE(RunUntil([this] { return IsOver(); }));
    EXPECT_TRUE(Encounters->ForceQuit());
    EXPECT_FALSE(Robot::Find("CombatHudPanel") || Robot::Find("RaidManagementPanel"));
    // The pause must not leave the clock stopped after the battle.
    EXPECT_EQ(Time::Scale(), 1);
}

TEST_F(CombatHudPanelTest, ABattleThatEndsInAPauseLeavesNoPauseOverTheNext) {
    Start(ParamsOf("toll-bridge"));
    // Once by timeout and once without, each time with the pause menu still open as the battle
    // ends.
    for (bool timesOut : {true, false}) {
        Robot::Tap("_pauseButton");
        Encounters->ForceEndCombat(false, timesOut);
        Finish();
        ASSERT_EQ(Time::Scale(), 1) << timesOut;
        Start(ParamsOf("toll-bridge"));
        EXPECT_FALSE(Robot::Find("_pauseGroup"));
    }
}

TEST_F(CombatHudPanelTest, TheCountdownTakesTheClocksPlaceAndGrowsUrgent) {
    StartAtPeace("toll-bridge");
    const float time = Encounters->BattleTime();
    // Six characters cover minutes, seconds and the dot, as in "00:03."; the hundredths are left
    // out. The fixed minutes hold as long as the battle is younger than a minute.
    EXPECT_EQ(TextAt("_battleTime").substr(0, 6), Format("00:{0:D2}.", int(time)));
    Win();

    BattleData* timed = Get<BattleData>("toll-bridge");
    // The timer type is borrowed from a battle that counts down. Both changes must be made before
    // the start.
    timed->_timerType = Get<BattleData>("court-throne")->_timerType;
    timed->_timeLimitSeconds = 80;
    StartAtPeace("toll-bridge");
    // Steps at most a quarter of a second, and the last step is just the rest, so it lands on the
    // wanted time. The 0.001 keeps rounding from causing another tiny step, and Step(0) refreshes
    // the HUD without using time. It can only go downwards and needs a battle with a countdown.
    auto countDownTo = [this](float seconds) {
        while (*Encounters->CountdownBattleTime() > seconds + 0.001f)
            Step(std::min(0.25f, *Encounters->CountdownBattleTime() - seconds));
        Step(0);
        return Robot::At<ClipPlayer>("_timerCountdownAnimation").IsPlaying();
    };
    // 75.505 seconds read 01:15.50, as the text cuts after the hundredths. The extra 0.005 keeps a
    // rounding error from showing 49.
    EXPECT_FALSE(countDownTo(75.505f));
    EXPECT_EQ(TextAt("_timerCountdown"), "01:15.50");
    EXPECT_EQ(TextAt("_battleTime"), "");
    // 15.01 and 14.99 enclose the limit of 15 seconds at which the animation starts.
    EXPECT_FALSE(countDownTo(15.01f));
    EXPECT_TRUE(countDownTo(14.99f));
}

TEST_F(CombatHudPanelTest, TheBonusCountdownShowsInTheRoomOfALesserBossUntilItRunsOut) {
    Start(ParamsOf("toll-bridge"));
    auto* room = Object::Create("Room")->Add<DungeonSection>();
    room->IsMiniBoss = true;
    EncounterData& endless = Get<BattleData>("eel-market")->_encounters.front();
    endless._triggeredEvents.resize(1);
    endless._triggeredEvents.front()._triggerType = EncounterEventTriggerType::OnEventComplete;
    // The encounter is given the address of the element in the battle's list, so that list must
    // not be resized afterwards.
    const auto encounter = Encounters->EnqueueEncounter(&endless, room, 1, {});
    WinUntil([&] { return Encounters->CurrentEncounter() == encounter.get(); });
    EXPECT_FALSE(Robot::Find("_miniBossTimerCountDownGroup"));
    encounter->BonusTimerCountdown = 1.5f;
    // No time passes, so the text shows exactly the 1.5 seconds just set.
    Step(0);
    EXPECT_EQ(TextAt("_miniBossTimerCountdown"), "00:01.50");
    encounter->BonusTimerCountdown = 0;
    Step();
    EXPECT_FALSE(Robot::Find("_miniBossTimerCountDownGroup"));
}

TEST_F(CombatHudPanelTest, TheDetailsWaitForTheSecondBattleOfACampaignThatHasAny) {
    ChangeAccount([](UserAccount& account) { account.FeatureUnlocks.Edit()["open-campaign"] = true; });
    Start(ParamsOf("toll-bridge"));
    EXPECT_FALSE(Robot::Find("_characterDetailsButton"));
    // Without worlds there is no campaign to wait for. The HUD decides on the button when it is
    // shown, hence the hiding and showing.
    Records->Globals()->_mainCampaign->_worlds.clear();
    Battle->ShowUI(false);
    Battle->ShowUI(true);
    Run(0.5f);
    Robot::Tap("_characterDetailsButton");
    EXPECT_TRUE(Robot::Find("CombatUnitDetailPanel"));
    Battle->ShowUI(false);
    Run(0.5f);
    EXPECT_FALSE(Robot::Find("CombatUnitDetailPanel"));
}

TEST(BattleWithHud, GivesTheLogOfTheSameBattleWithout) {
    auto play = [](std::string_view battle, bool isWatched) {
        Fight fight;
        Fight::TurnAutoplayOn();
        // The panels are the one difference between the two runs; parameters, selection and orders
        // are the same.
        if (isWatched)
            ServiceLocator::Get<UIManager>()->InstantiatePanels();
        fight.Begin(Fight::Parameters(fight.Get<BattleData>(battle), 7));
        auto* hand = ServiceLocator::Get<BattleInputManager>();
        const std::shared_ptr<Squad> heroes = fight.Units->PlayerUnits().First()->Squad();
        for (int frame = 0; frame < 240; frame++, fight.Step())
            if (frame == 180)
                hand->SelectSquad(heroes);
        // Makes sure that the watched run really had a HUD and the other had none.
        EXPECT_EQ(Robot::Find("RaidManagementPanel") != nullptr, isWatched);
        heroes->OrderUnitsToMoveToPoint({-4, 0, -1}, 1, false);
        hand->DeselectSquad();
        const std::string outcome = Fight::Outcome(fight.Finish());
        return fight.LogText() + outcome;
    };
    const std::string unwatched = play("mother-mires-kitchen", false);
    // Two empty logs would be equal too, so the fight must have left a good many lines.
    EXPECT_GT(std::ranges::count(unwatched, '\n'), 200);
    // Compared inside EXPECT_TRUE, so a difference doesn't print both long logs.
    EXPECT_TRUE(play("mother-mires-kitchen", true) == unwatched);
}
