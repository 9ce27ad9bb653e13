#include "battle_hud/results/WinLosePanel.h"
#include "assets/AudioSequence.h"
#include "battle_hud/results/CombatResultsCharacterListItem.h"
#include "battle_hud/results/CombatResultsCharacterOverviewPanel.h"
#include "battle_hud/results/XPEarnedPanel.h"
#include "engine/content/Content.h"
#include "model/battle/BattleData.h"
#include "model/battle/BattleUtility.h"
#include "model/data/Records.h"
#include "model/net/BattleResult.h"
#include "tests/content/AdvancedScreenTest.h"
#include "ui/controls/QLVDropdown.h"

using enum BattleProgressState;
using Texts = std::vector<std::string>;

struct WinLosePanelTest : AdvancedScreenTest {
    WinLosePanelTest() { Content::UseFolder(Content::FolderBesideProgram()); }

    WinLosePanel& ShowResult(const std::string& battle, BattleProgressState stars, int xp) {
        UI->CloseAll(false);
        Robot::Run(0.3f);
        Result->Result = stars;
        auto* panel = UI->Open<WinLosePanel>();
        panel->Init(Catalogue.Get<BattleData>(battle), Result, Result->Characters(), xp);
        return *panel;
    }
    void AddFighter(const std::string& id, int damage = 0, int special = 0) {
        CharacterBattleResult& fighter = Result->CharacterResults.emplace_back();
        fighter.Character = Hero(id);
        fighter.Alive = true;
        fighter.FinalHealth = 100;
        fighter.StatTracker = std::make_shared<UnitDataTracker>();
        fighter.StatTracker->TrackStatDealt(StatType::HitPoints, -damage, false);
        fighter.StatTracker->TrackStatDealt(StatType::HitPoints, -special, true);
    }
    static std::vector<size_t> RowSizes() {
        std::vector<size_t> sizes;
        for (const Object* row : Robot::At("_rosterContent").Owner().Children())
            sizes.push_back(row->Children().size());
        return sizes;
    }
    /// "name damage front back", from the top.
    static Texts DamageRows() {
        Texts rows;
        for (auto* row : Robot::At("_listGroup").Owner().GetAllInChildren<CombatResultsCharacterListItem>()) {
            const auto bars = row->Owner().GetAllInChildren<Slider>();
            const std::string& name = row->Owner().GetInChildren<Text>()->Value();
            rows.push_back(Format("{0} {1} {2:F2} {3:F2}", name, row->Damage(), bars[1]->Value(), bars[0]->Value()));
        }
        return rows;
    }

    UIManager* UI = Make({"WinLosePanel", "XPEarnedPanel", "CombatResultsCharacterOverviewPanel"});
    std::shared_ptr<BattleResult> Result = std::make_shared<BattleResult>();
};

TEST_F(WinLosePanelTest, EachOutcomeHasItsSoundsInOrderAndThenLetsThePlayerGo) {
    Texts cues;
    ShowResult("toll-bridge", Star1, 0).Owner().Get<Animator>()->OnCue.AddListener([&](const std::string& cue) {
        cues.push_back(cue.substr(cue.find('_') + 1));
    });
    for (const AudioSequence* sound : UI->Get<WinLosePanel>()->Owner().GetAllInChildren<AudioSequence>())
        EXPECT_EQ(sound->_sequence.at(0).Source->Owner().Parent(), &sound->Owner());
    const std::pair<BattleProgressState, Texts> outcomes[] = {{Star3, {"Win", "Star1", "Star2", "Star3", "OnCanSkip"}},
                                                              {NotCompleted, {"Lose", "OnCanSkip"}},
                                                              {Star2, {"Win", "Star1", "Star2", "OnCanSkip"}}};
    for (const auto& [stars, expected] : outcomes) {
        ShowResult("toll-bridge", stars, 0);
        cues.clear();
        Robot::Run(2);
        EXPECT_EQ(cues, expected);
        EXPECT_EQ(Robot::Find("_tipText") != nullptr, stars == NotCompleted);
        EXPECT_TRUE(Robot::CanTap("_continueButtonGraphic"));
    }
}

TEST_F(WinLosePanelTest, ATapHurriesTheStarsAndOnlyTheNextOneCloses) {
    for (const char* id : {"brannoc", "ravenna", "odo", "durgan", "isolde", "kestra"})
        AddFighter(id);
    WinLosePanel& panel = ShowResult("toll-bridge", Star3, 10);
    Robot::Run(0.2f);
    Robot::Tap("_continueButton");
    Robot::Run(0.1f);
    EXPECT_EQ(panel.State(), PanelState::Open);
    EXPECT_EQ(RowSizes(), (std::vector<size_t>{5, 1}));
    Robot::Tap("_continueButtonGraphic");
    EXPECT_NE(panel.State(), PanelState::Open);

    Robot::Run(0.3f);
    UI->Open<XPEarnedPanel>()->Init({Hero("odo")}, 10, 1);
    EXPECT_EQ(RowSizes(), std::vector<size_t>{1});
}

TEST_F(WinLosePanelTest, WithoutExperienceAWeaponIsToldAndAStuckAnimationHoldsNobody) {
    AddFighter("odo");
    ShowResult("founders-armoury", Star3, 0).Owner().Get<Animator>()->_speed = 0;
    Robot::Run(10.2f);
    EXPECT_TRUE(TookError("my animation event"));
    EXPECT_FALSE(Robot::Find("_xpGroup"));
    EXPECT_EQ(TextAt("_weaponQuestText"), "Weapon Tier III Unlocked!");
}

TEST_F(WinLosePanelTest, TheTowerShowsBothSidesSquadsInPlaceOfExperience) {
    for (const char* id : {"brannoc", "ravenna", "odo", "durgan", "isolde"})
        AddFighter(id);
    Result->CharacterResults[1].Alive = false;
    Result->EnemyCharacterResults.emplace_back().Character = Hero("kestra");
    Result->CloneTowerFloor = 3;
    const auto battles = AllRecords<BattleData>();
    ShowResult((*std::ranges::find(battles, BattleType::CloneTower, BattleUtility::GetBattleType))->_guid, NotCompleted, 10);
    Robot::Run(2);
    EXPECT_EQ(TextAt("_levelTitle"), "Floor 3");
    EXPECT_EQ(TextAt("_tipText"), "Result HP will persist. Try again with another squad!");
    EXPECT_FALSE(Robot::Find("_xpGroup"));
    EXPECT_EQ(CountShown("_characterIcon"), 6);
    EXPECT_EQ(CountShown("_notAvailableDead"), 2);
}

TEST_F(WinLosePanelTest, TheStatisticsAreScaledToTheBestAndSorted) {
    ChangeHero("odo", [](Character& odo) { odo.Equipment.clear(); });
    AddFighter("odo");
    AddFighter("ravenna", 200, 100);
    AddFighter("durgan", 150);
    ShowResult("toll-bridge", Star3, 0).OnCombatDetailsButton();
    const Texts asTheyFought = {"Odo 0 0.00 0.00", "Ravenna 300 0.67 1.00", "Durgan 150 0.50 0.50"};
    EXPECT_EQ(DamageRows(), asTheyFought);
    Robot::At<QLVDropdown>("_sort").SetValue(1);
    EXPECT_EQ(DamageRows(), (Texts{asTheyFought[1], asTheyFought[2], asTheyFought[0]}));
    Robot::At<QLVDropdown>("_sort").SetValue(0);
    EXPECT_EQ(DamageRows(), asTheyFought);

    UI->Get<CombatResultsCharacterOverviewPanel>()->Initialize({Hero("durgan"), Hero("isolde")}, Result);
    EXPECT_EQ(DamageRows(), (Texts{"Durgan 150 1.00 1.00", "Isolde 0 0.00 0.00"}));
}
