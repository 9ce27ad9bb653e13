#include "battle_hud/results/BattleLogDisplayPanel.h"
#include "tests/battle/session/BattleStateTest.h"
#include "ui/UIManager.h"

using BattleLogDisplayPanelTest = BattleStateTest;

TEST_F(BattleLogDisplayPanelTest, WhatMattersIsShownAndWhatComesMeanwhileWaitsItsTurn) {
    GoHome();
    auto* panel = ServiceLocator::Get<UIManager>()->Open<BattleLogDisplayPanel>();
    panel->SetBattleLogEnabled(true);
    BattleEventLog& log = ServiceLocator::Get<EncounterManager>()->BattleEventLog();
    log.AddLog({.Priority = BattleEventPriority::High, .Tag = "first"});
    log.AddLog({.Priority = BattleEventPriority::Mid, .Tag = "a trifle"});
    Robot::Run(1);
    log.AddLog({.Priority = BattleEventPriority::Always, .Tag = "second"});
    Robot::Run(1);
    EXPECT_EQ(TextAt("BattleLogDisplayPanel/_label"), "first");
    Robot::Run(1);
    EXPECT_EQ(TextAt("BattleLogDisplayPanel/_label"), "second");
    Robot::Run(3);
    EXPECT_FALSE(Robot::Find("BattleLogDisplayPanel/_label"));
}
