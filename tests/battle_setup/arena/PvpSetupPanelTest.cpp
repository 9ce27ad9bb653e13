#include "battle_setup/arena/PvpSetupPanel.h"
#include "characters/cards/CharacterSlotButton.h"
#include "engine/canvas/Dropdown.h"
#include "model/account/UserEnergyInfo.h"
#include "model/net/BattleResult.h"
#include "model/pvp/PvPArenaMatch.h"
#include "model/squads/FormationData.h"
#include "model/squads/TacticsData.h"
#include "model/units/UnitData.h"
#include "tests/battle_setup/squads/SquadsTest.h"
#include "ui/Breadcrumb.h"

/// The advanced player before a rival who has recorded more heroes than there are places.
struct PvpSetupPanelTest : SquadsTest {
    PvpSetupPanelTest() {
        auto rival = std::make_shared<BattleResult>();
        rival->Username = "<b>Mud</b>";
        rival->Tactics.emplace_back(Catalogue.Get<TacticsData>("scattered"));
        for (const char* id : {"odo", "brannoc", "odo", "corvin", "tamsin", "kestra"}) {
            CharacterBattleResult& member = rival->CharacterResults.emplace_back();
            member.Character = Hero(id);
            member.EquippedMods.emplace();
        }
        auto match = std::make_shared<PvPArenaMatch>();
        match->BattleResult = rival;
        Start.PvPMatchInfo = match;
        SetGauntlets(3);
        LetMorwenJoin();
        Open();
    }
    void SetGauntlets(int amount) {
        Change([&](UserAccount& account) {
            UserEnergy& energy = account.Energies.Edit().UserEnergies["gauntlets"];
            energy.EnergyData = "gauntlets";
            energy.EnergyAmount = amount;
        });
    }
    void Open() {
        UI->Open<PvpSetupPanel>();
        Screen->Setup(Start);
        Robot::Run(0.6f);
    }
    static std::string At(Component* component) {
        static int named = 0;
        component->Owner().SetName("cell" + std::to_string(++named));
        return component->Owner().Name();
    }
    static bool IsOpenPlace(const CharacterSlotButton& cell) {
        return !cell.IsSlotted() && std::ranges::any_of(cell.Owner().GetAllInChildren<Widget>(), [](const Widget* widget) {
            return widget->Owner().Name() == "_turnOffIfDisabled";
        });
    }
    /// Without an id, the first place that is open.
    static CharacterSlotButton* Find(std::string_view area, const char* id) {
        for (auto* card : Robot::At(area).Owner().GetAllInChildren<CharacterSlotButton>())
            if (id ? card->IsSlotted() && card->CurrentUnit()->_guid == id : IsOpenPlace(*card))
                return card;
        throw std::runtime_error(std::string(area) + " has nobody like that");
    }
    void TapPlace(const char* id) {
        Robot::Run(1);
        Tap(At(Find("_allyGrid", id)));
    }
    void TapHero(const char* id) {
        CharacterSlotButton* card = Find("_rosterListConent", id);
        Robot::At("_rosterSelectgroup").Owner().GetInChildren<Scroll>()->ScrollToCenter(*card->Owner().Get<Widget>());
        Robot::Run(0.2f);
        Tap(At(card));
    }
    static void Tap(std::string_view place) {
        Robot::Tap(place);
        Robot::Run(0.3f);
    }
    std::string Squad() const { return Names(Screen->GetSquads()); }

    BattleStartParameters Start{.BattleData = Catalogue.Get<BattleData>("arena-bout")};
    UIManager* UI = Make({"PvpSetupPanel", "FormationPopUpPanel", "ErrorStingerPanel"});
    PvpSetupPanel* Screen = UI->Get<PvpSetupPanel>();
};

TEST_F(PvpSetupPanelTest, TapsPutMoveSwapAndTakeHeroes) {
    EXPECT_EQ(Squad(), "- - - -");
    EXPECT_FALSE(Robot::Find("_rosterSelectgroup")) << "until a place is chosen";
    Robot::Tap("_goButton");
    EXPECT_EQ(TextAt("ErrorStingerPanel/_text"), "Somebody is still missing.");
    Robot::Run(3);
    TapPlace(nullptr);
    TapHero("brannoc");
    EXPECT_TRUE(Robot::At<Button>("_goButton").Interactable());
    TapHero("aurelia");
    EXPECT_EQ(Squad(), "aurelia - brannoc -") << "the next open place is chosen by itself";
    TapHero("morwen");
    EXPECT_EQ(TextAt("ErrorStingerPanel/_text"), "Cannot slot more than one epic character");
    Robot::Run(3);
    TapPlace("brannoc");
    TapHero("aurelia");
    EXPECT_EQ(Squad(), "brannoc - aurelia -");
    TapHero("morwen");
    EXPECT_EQ(Squad(), "brannoc - morwen -") << "one epic hero takes the other's place";
    TapPlace("brannoc");
    TapHero("brannoc");
    EXPECT_EQ(Squad(), "- - morwen -");
}

TEST_F(PvpSetupPanelTest, TheRivalStandsAsRecordedAndHisNameIsNoTag) {
    EXPECT_EQ(TextAt("_enemyName"), "<b>Mud</b>");
    EXPECT_EQ(TextAt("_enemySquadInfo/_formationDesc"), "No formation bonus applied.");
    std::string rivals;
    for (auto* cell : Robot::At("_enemyGrid").Owner().GetAllInChildren<CharacterSlotButton>())
        if (cell->IsSlotted())
            rivals += cell->CurrentUnit()->_guid + " ";
    EXPECT_EQ(std::ranges::count(rivals, ' '), 3) << rivals << "Odo stands there once, and nobody beyond the fourth place";
}

TEST_F(PvpSetupPanelTest, TheSquadAndItsTacticAreThereTheNextTime) {
    Tap("_autoSlotButton");
    const std::string squad = Squad();
    EXPECT_EQ(squad.find('-'), squad.npos);
    Robot::At<Dropdown>("_allyTacticsSelect").SetValue(2);
    const TacticsData* tactic = Screen->GetCurrentlySelectedTactic();
    Screen->Close(false);
    Robot::Run(1);
    Screen->Owner().GetInChildren<Dropdown>(true)->SetValue(0);
    Open();
    EXPECT_EQ(Squad(), squad);
    EXPECT_EQ(Screen->GetCurrentlySelectedTactic(), tactic);
    SetGauntlets(0);
    EXPECT_TRUE(Robot::Find("_goButtonPurchase")) << "the last gauntlet has gone meanwhile";
    EXPECT_FALSE(Robot::Find("_goButton"));
}

TEST_F(PvpSetupPanelTest, WhoComesBackFindsTheHeroesAsTheyAreNowAndHisSquadAsHeLeftIt) {
    TapPlace(nullptr);
    TapHero("odo");
    Robot::At<Dropdown>("_rosterSort").SetValue(int(SortMethod::Role));
    const std::string squad = Squad();
    const std::shared_ptr<Breadcrumb> way = Screen->BreadCrumb();
    Screen->Close(false);
    Robot::Run(1);
    ChangeHero("tamsin", [](Character& tamsin) { tamsin.CurrentLevel = 3; });
    ChangeHero("odo", [](Character& odo) { odo.CurrentLevel = 4; });
    way->Load();
    Robot::Run(0.6f);
    EXPECT_EQ(Squad(), squad);
    EXPECT_EQ(Screen->GetCharacters(), std::vector{Hero("odo")}) << "the one of before would fight";
    EXPECT_EQ(TextAt(At(Find("_allyGrid", "odo")) + "/_level"), "4");
    EXPECT_EQ(TextAt(At(Find("_rosterListConent", "tamsin")) + "/_level"), "3");
    EXPECT_EQ(Robot::At<Dropdown>("_rosterSort").Value(), int(SortMethod::Role));
}

TEST_F(PvpSetupPanelTest, OnceTheAccountHasCaughtUpTheHeroesAreThoseOfNow) {
    TapPlace(nullptr);
    TapHero("odo");
    const std::string squad = Squad();
    ChangeHero("odo", [](Character& odo) { odo.CurrentLevel = 4; });
    Account->OnUserAccountUpdated.Invoke(*Account->UserAccount());
    EXPECT_EQ(TextAt(At(Find("_allyGrid", "odo")) + "/_level"), "4");
    EXPECT_EQ(Screen->GetCharacters(), std::vector{Hero("odo")});
    EXPECT_EQ(Squad(), squad);
    EXPECT_TRUE(Robot::Find("_rosterSelectgroup")) << "the next place is still chosen";
}
