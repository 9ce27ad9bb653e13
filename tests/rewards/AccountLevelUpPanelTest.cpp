#include "rewards/AccountLevelUpPanel.h"
#include "engine/content/Content.h"
#include "model/globals/GlobalsData.h"
#include "model/loot/LootData.h"
#include "model/stats/StatCurveData.h"
#include "tests/content/AdvancedScreenTest.h"

using AccountLevelUpPanelTest = AdvancedScreenTest;
using Progress = AccountLevelUpPanel::Progress;

TEST_F(AccountLevelUpPanelTest, RewindsAsFarAsWasEarnedButNotPastTheBeginning) {
    Catalogue->Globals()->_accountLevelXPCurve->_values[4] = 100;
    const std::pair<int, Progress> starts[] = {{0, {5, 30}}, {-5, {5, 30}}, {30, {5, 0}}, {50, {4, 80}}, {2'000'000'000, {1, 0}}};
    for (const auto& [earned, start] : starts)
        EXPECT_EQ(AccountLevelUpPanel::DetermineStartingLevelAndXP({5, 30}, earned), start) << earned;
}

TEST_F(AccountLevelUpPanelTest, TheFirstTapEndsTheFillingAndTheSecondCloses) {
    Content::UseFolder(Content::FolderBesideProgram());
    auto* panel = Make({"AccountLevelUpPanel"})->Open<AccountLevelUpPanel>();
    panel->Setup({{LootType::AccountLevelXP, 1'000'000}});
    Robot::Run(0.3f);
    EXPECT_EQ(TextAt("_levelText"), "1");
    Robot::Tap("_closeButton");
    EXPECT_EQ(TextAt("_levelText"), "20");
    EXPECT_EQ(TextAt("_maxLevelText"), "Max guild member level increased to 20!");
    EXPECT_EQ(panel->State(), PanelState::Open);
    Robot::Tap("_closeButton");
    EXPECT_NE(panel->State(), PanelState::Open);
}
