#include "battle_setup/squads/RaidConfigPanel.h"
#include "account/PrefsWrapper.h"
#include "battle_setup/squads/FormationElement.h"
#include "battle_setup/squads/SquadConfigElement.h"
#include "engine/canvas/Dropdown.h"
#include "engine/scene/Scene.h"
#include "model/alliance/Alliance.h"
#include "model/alliance/AllianceRaid.h"
#include "model/squads/FormationData.h"
#include "model/squads/SquadLoadout.h"
#include "model/time/UnixTimeUtility.h"
#include "model/units/UnitData.h"
#include "tests/battle_setup/squads/SquadsTest.h"
#include "ui/BreadcrumbManager.h"

struct RaidConfigPanelTest : SquadsTest {
    void Open(Array<int> sizes) {
        Battle->_squadSizes = std::move(sizes);
        Open(BattleStartParameters{.BattleData = Battle});
    }
    void Open(const BattleStartParameters& params) {
        UI->Open<RaidConfigPanel>()->Setup(params);
        Robot::Run(0.4f);
    }
    void Pick(std::initializer_list<const char*> ids) {
        for (const char* id : ids)
            Screen->SelectCharacter(Hero(id).get());
    }
    static void Tap(std::string_view place) {
        Robot::Tap(place);
        Robot::Run(0.3f);
    }
    /// The place of one among several of a name.
    static std::string At(Component* component) {
        static int named = 0;
        component->Owner().SetName("named" + std::to_string(++named));
        return component->Owner().Name();
    }
    template <class T> static std::vector<T*> All(std::string_view place) {
        return Robot::At(place).Owner().GetAllInChildren<T>();
    }
    static SquadConfigElement* Squad(size_t index) { return All<SquadConfigElement>("_squadsContentRect").at(index); }
    static std::string Row(size_t index) {
        SquadConfigElement* row = All<SquadConfigElement>("_rowContainer").at(index);
        Robot::At<Scroll>("_scrollView").ScrollToCenter(*row->Owner().Get<Widget>());
        return row->Owner().Name() == "_tempRow" ? "_tempRow" : At(row);
    }
    std::string Card(const std::string& id) { return At(Screen->GetSlotForCharacter(Hero(id).get())); }
    /// What the slots show, which must be what goes to battle.
    std::string Shown() {
        std::vector<SquadMembers> squads;
        for (SquadConfigElement* squad : All<SquadConfigElement>("_squadsContentRect"))
            squads.push_back(squad->GetSquadData());
        EXPECT_EQ(Names(squads), Names(Screen->GetSquads()));
        return Names(squads);
    }
    std::string Stored(int tab = 0) {
        std::string text;
        for (const SquadLoadout& preset : *Account->GetSquadsInTab(tab))
            text += preset.CharactersIds.at(0) + " ";
        return text;
    }
    /// Without a name, none.
    static void ChooseFormation(std::string_view name) {
        Tap("_squadsContentRect/_selectFormationButton");
        std::string choice = "_deselectButton";
        for (FormationElement* row : All<FormationElement>("FormationPopUpPanel"))
            if (const std::string place = At(row); TextAt(place + "/_name") == name)
                choice = place + "/_selectButton";
        Tap(choice);
    }
    FormationData* Formation(const char* id) { return Catalogue.Get<FormationData>(id); }

    UIManager* UI = Make(
        {"RaidConfigPanel", "FormationPopUpPanel", "WaitingPanel", "ConfirmYesNoPanel", "MessageBoxPanel", "ErrorStingerPanel"});
    RaidConfigPanel* Screen = UI->Get<RaidConfigPanel>();
};

TEST_F(RaidConfigPanelTest, TapsFillAndEmptyTheSquad) {
    LetMorwenJoin();
    Open({3});
    EXPECT_FALSE(Robot::At<Button>("_goBtn").Interactable());
    Tap("_goBtn");
    EXPECT_EQ(TextAt("ErrorStingerPanel/_text"), "Somebody is still missing.");
    Tap(Card("ravenna"));
    Tap(Card("aurelia"));
    Tap(Card("morwen"));
    EXPECT_EQ(TextAt("ErrorStingerPanel/_text"), "Cannot slot more than one epic character per squad");
    EXPECT_EQ(Shown(), "ravenna aurelia -");
    EXPECT_EQ(TextAt(Card("ravenna") + "/_slotedText"), "Squad 1");
    EXPECT_EQ(TextAt("_activeAbilityName"), "Bonfire");
    EXPECT_EQ(TextAt("_epicGroupLabel"), "Epic Character : 1 / 1");
    EXPECT_TRUE(Robot::Find(At(Squad(0)->SlotButtons()[1].Get()) + "/_mtGroup"));
    EXPECT_TRUE(Robot::At<Button>("_goBtn").Interactable());

    Robot::Run(3);
    Tap(At(Squad(0)->SlotButtons()[0].Get()));
    Tap(Card("aurelia"));
    EXPECT_EQ(Shown(), "- - -");
    EXPECT_EQ(CountShown("_slotted") + CountShown("_mtGroup"), 0);
    EXPECT_TRUE(TextAt("_recommendedLevel").starts_with("0 / "));

    Tap("_autoslotBtn");
    EXPECT_EQ(Shown(), "aurelia ravenna brannoc");
    Account->SaveComp(Screen->GetSquads(), Battle, {}, {});
    Tap("_clearButton");
    Open({3});
    EXPECT_EQ(Shown(), "- - -");
}

TEST_F(RaidConfigPanelTest, TheSquadTellsWhatItsHeroesBring) {
    LetMorwenJoin();
    ChangeHero("brannoc", [](Character& hero) { hero.AbilityUpgrades["gatekeeper"] = 1; });
    Open({3});
    Pick({"brannoc", "odo", "morwen"});
    EXPECT_EQ(TextAt("_buffText"), " BLK CHN + 60%  ATK + 10% ");
    Tap("_epicAbilityGroup");
    EXPECT_EQ(TextAt("_epicAbilityDescription"), "Reach star tier 6 to unlock the epic ability.");
    Pick({"morwen", "aurelia"});
    EXPECT_GT(TextAt("_epicAbilityName").size(), 2u);
    Tap("_collapsEpicAbilityGroup");
    EXPECT_FALSE(Robot::Find("_epicAbilityName"));

    Tap(At(Squad(0)->SlotButtons()[0].Get()) + "/_loyaltyPossibleBtn");
    EXPECT_TRUE(TextAt("_loyaltyToolTip/_progressText").starts_with("0/"));
    Tap("_loyaltyToolTip");
    EXPECT_FALSE(Robot::Find("_loyaltyToolTip"));
}

TEST_F(RaidConfigPanelTest, NothingStaysFromTheBattleBefore) {
    Open({3});
    Lend("brannoc");
    Battle->_forceAutoSlotCharacters = true;
    Open({2, 1});
    EXPECT_EQ(Shown(), "brannoc aurelia | ravenna");
    EXPECT_FALSE(Screen->GetSlotForCharacter(Hero("brannoc").get()));
    EXPECT_FALSE(Robot::Find("_autoslotBtn") || Robot::Find("_clearButton"));
    Tap(Card("aurelia"));
    Tap(At(Squad(0)->SlotButtons()[1].Get()));
    EXPECT_EQ(Shown(), "brannoc aurelia | ravenna");

    Battle->_forceAutoSlotCharacters = false;
    Battle->_npcCharacters.clear();
    Open({3});
    Tap(Card("brannoc"));
    EXPECT_EQ(Shown(), "brannoc - -");
    EXPECT_EQ(CountShown("_lockGroup"), 0);
    EXPECT_FALSE(Screen->GetMainTank()->IsNPC);
}

TEST_F(RaidConfigPanelTest, AMissingRequiredHeroSendsThePlayerBack) {
    Require({{ClassRoleType::Support}});
    Battle->_characterRestrictionList[0].RequirementsList[0]._tierRestriction = 5;
    Open({3});
    EXPECT_TRUE(TextAt("MessageBoxPanel/_message").starts_with("<color=yellow>A tier 5 Role - Support</color> is required"));
    Tap("_okButton");
    EXPECT_NE(Screen->State(), PanelState::Open);
}

TEST_F(RaidConfigPanelTest, AutoPlayIsOffBeforeABossWhoIsNotBeatenYet) {
    Account->SetAutplaySetting(true);
    Account->SetCombatSpeedSetting(2);
    Open({.BattleData = Catalogue.Get<BattleData>("founders-armoury")});
    EXPECT_EQ(TextAt("_autoPlayText"), "ON");
    EXPECT_EQ(Account->UserPrefs()->CombatSpeedIndex, 2);
    Open({.BattleData = Catalogue.Get<BattleData>("mother-mires-kitchen")});
    EXPECT_FALSE(Account->UserPrefs()->AutoPlayOn);
    EXPECT_EQ(Account->UserPrefs()->CombatSpeedIndex, 0);
    Account->SetCombatSpeedSetting(2);  // in the fight, which he loses
    Open({.BattleData = Catalogue.Get<BattleData>("mother-mires-kitchen")});
    EXPECT_EQ(Account->UserPrefs()->CombatSpeedIndex, 0);
    Tap("_autoPlay");
    Tap("_autoPlayToggles");
    EXPECT_TRUE(Account->UserPrefs()->AutoPlayOn);
    EXPECT_EQ(Account->UserPrefs()->CombatSpeedIndex, 2);
}

TEST_F(RaidConfigPanelTest, AFormationIsFoundByItselfUntilThePlayerChooses) {
    Open({5});
    Pick({"brannoc", "odo", "corvin", "kestra", "durgan"});
    EXPECT_EQ(Screen->GetSquadFormations().at(0), Formation("by-the-manual"));
    Pick({"corvin"});
    EXPECT_EQ(Screen->GetSquadFormations().at(0), Formation("home-ground"));

    Tap("_selectFormationButton");
    EXPECT_EQ(TextAt(At(All<FormationElement>("FormationPopUpPanel").at(0)) + "/_name"), "Home Ground");
    Tap("_selectButton");
    EXPECT_EQ(Squad(0)->SelectedFormation(), Formation("by-the-manual"));
    EXPECT_EQ(Screen->GetSquadFormations().at(0), nullptr);
    Tap("_selectFormationButton");
    Tap("_deselectButton");
    Pick({"corvin"});
    EXPECT_EQ(TextAt("_formationName"), "Formation: None");
}

TEST_F(RaidConfigPanelTest, ALockedFormationHoldsAgainstTheLastComposition) {
    Account->SaveComp({{Hero("brannoc"), Hero("odo"), Hero("corvin")}}, Battle, {"by-the-manual"}, {});
    Battle->_lockedFormations.emplace_back()._guid = "home-ground";
    Open({3});
    EXPECT_EQ(Shown(), "brannoc odo corvin");
    EXPECT_EQ(Squad(0)->SelectedFormation(), Formation("home-ground"));
    EXPECT_EQ(All<CharacterSlotButton>("_rosterScroll").at(0)->CurrentUnit()->_guid, "durgan");
    Tap("_selectFormationButton");
    EXPECT_FALSE(Robot::Find("FormationPopUpPanel"));
}

TEST_F(RaidConfigPanelTest, PresetsAreSavedMovedOverwrittenEquippedAndDeleted) {
    Open({1});
    Tap("_toggleSavePresetSquadButton");
    for (const char* id : {"odo", "kestra"}) {
        Tap("_clearButton");
        Pick({id});
        Tap("_saveTempSquadButton");
        EXPECT_FALSE(Robot::Find("_tempRow") || Robot::Find(Row(0) + "/_equipSavedSquadButton"));
    }
    EXPECT_EQ(Stored(), "kestra odo ");
    Tap(Row(1) + "/_saveSquadUpArrowButton");
    EXPECT_EQ(Stored(), "odo kestra ");
    Pick({"kestra", "isolde"});
    Tap(Row(2) + "/_overwriteSaveSquadButton");
    EXPECT_EQ(Stored(), "odo isolde ");

    Tap(Row(0) + "/_equipSavedSquadButton");
    EXPECT_EQ(Shown(), "odo");
    Tap(Row(0) + "/_deleteSavedSquadButton");
    Tap("_yesButton");
    EXPECT_EQ(Stored(), "isolde ");
    Tap("_toggleSavePresetSquadButton");
    EXPECT_FALSE(Robot::Find(Card("isolde") + "/_slotted")) << "whom the preset displaced";

    Tap("_toggleSavePresetSquadButton");
    Robot::At<Dropdown>("_tabDropDown").SetValue(3);
    Tap("_editTabButton");
    Robot::Type("_editTabNameInputField", "Bog and barrow folk");
    Tap("_confirmNewTabNameButton");
    EXPECT_EQ(TextAt("_tabDropDown/_captionText"), "Bog and barrow ");
    EXPECT_EQ(Stored(3) + Stored(0), "isolde ");
}

TEST_F(RaidConfigPanelTest, APresetKeepsItsFormationAndAsksBeforeItTakesHeroes) {
    Account->GetSavedSquadTabNames();
    const SquadMembers both{Hero("odo"), Hero("kestra"), Hero("durgan"), Hero("brannoc"), Hero("corvin")};
    Account->SaveSquadTab(std::vector(15, Account->GetSquadLoadout(both, "by-the-manual", "")), 0, Battle);
    Open({5, 2});
    Screen->ApplySquadLoadout(1, Account->GetSquadLoadout({Hero("kestra"), Hero("odo")}, "", ""));
    Pick({"isolde"});
    Tap("_toggleSavePresetSquadButton");
    Tap("_saveTempSquadButton");
    EXPECT_EQ(TextAt("MessageBoxPanel/_header"), "Max Saved Squads");
    Tap("_okButton");

    Tap(Row(1) + "/_equipSavedSquadButton");
    EXPECT_EQ(TextAt("_warningListOfCharacters"), "Odo, Kestra");
    Tap("_warningDontShowChrSwapToggle");
    Tap("_warningAcceptSwapChrButton");
    EXPECT_EQ(Shown(), "odo kestra durgan brannoc corvin | - -");
    EXPECT_EQ(Screen->GetSquadFormations().at(0), Formation("by-the-manual"));
    EXPECT_FALSE(Account->UserPrefs()->ConfirmSquadUnequip);
}

TEST_F(RaidConfigPanelTest, APresetIsSavedWithTheFormationThatWasJustChosen) {
    Open({5});
    Pick({"brannoc", "odo", "corvin", "kestra", "durgan"});
    Tap("_toggleSavePresetSquadButton");
    ASSERT_EQ(Squad(0)->SelectedFormation(), Formation("by-the-manual"));
    ChooseFormation("Home Ground");
    Tap("_saveTempSquadButton");
    EXPECT_EQ(Account->GetSquadsInTab(0)->at(0).FormationId, "home-ground");
}

TEST_F(RaidConfigPanelTest, APresetIsStoredOnceAndGivesBackTheFormationThatItShows) {
    Open({5});
    Pick({"brannoc", "odo", "kestra", "durgan"});
    Tap("_toggleSavePresetSquadButton");
    const char* const formations[] = {"By the Manual", ""};  // Corvin is missing for the first
    for (const char* formation : formations) {
        ChooseFormation(formation);
        Tap("_saveTempSquadButton");
        EXPECT_FALSE(Robot::Find("_saveTempSquadButton")) << "it would be there twice";
    }
    ASSERT_EQ(Account->GetSquadsInTab(0)->size(), 2u);
    Tap(Row(1) + "/_equipSavedSquadButton");
    EXPECT_EQ(Squad(0)->SelectedFormation(), Formation("by-the-manual"));
    Tap(Row(0) + "/_equipSavedSquadButton");
    EXPECT_EQ(Squad(0)->SelectedFormation(), nullptr);
    Account->SaveComp(Screen->GetSquads(), Battle, {}, {});
    Open({5});
    EXPECT_EQ(Squad(0)->SelectedFormation(), Formation("home-ground")) << "the last fight's squad chooses by itself";
}

TEST_F(RaidConfigPanelTest, OnlyOnesOwnHeroesAreKept) {
    Lend("brannoc");
    Open({2});
    Tap("_toggleSavePresetSquadButton");
    EXPECT_FALSE(Robot::Find("_saveTempSquadButton"));
    Pick({"odo"});
    Tap("_saveTempSquadButton");
    EXPECT_FALSE(Robot::Find("_saveTempSquadButton")) << "it would be there twice";
    EXPECT_EQ(Account->GetSquadsInTab(0)->at(0).CharactersIds, (Array<std::string>{"", "odo"}));
}

TEST_F(RaidConfigPanelTest, SavedSquadsOutlastARestartAndAHeroWhoIsGone) {
    Open({3});
    Pick({"brannoc", "odo", "corvin"});
    Tap("_toggleSavePresetSquadButton");
    Tap("_saveTempSquadButton");
    Account->SaveComp(Screen->GetSquads(), Battle, {"by-the-manual"}, {});

    *Account->UserPrefs() = PrefsWrapper();
    Account->Initialize();
    ChangeHero("odo", [](Character& odo) { odo.IsUnlocked = false; });
    Open({3});
    EXPECT_EQ(Shown(), "brannoc - corvin");
    Tap("_clearButton");
    Tap("_toggleSavePresetSquadButton");
    Tap("_equipSavedSquadButton");
    EXPECT_EQ(Shown(), "brannoc - corvin");
}

TEST_F(RaidConfigPanelTest, AHeroMayBeGoneFromTheAccountWhileHisCardIsShown) {
    Open({3});
    ChangeHero("odo", [](Character& odo) { odo.IsUnlocked = false; });
    Tap(Card("brannoc"));
    EXPECT_EQ(Shown(), "brannoc - -");
}

TEST_F(RaidConfigPanelTest, WhoComesBackFindsTheHeroesAsTheyAreNowAndHisSquadsAsHeLeftThem) {
    Lend("brannoc");
    Open({2, 5});
    Pick({"odo"});
    Squad(1)->OnSelected.Invoke(Squad(1));
    Pick({"corvin", "kestra", "durgan", "isolde"});
    ChooseFormation("Home Ground");
    Robot::At<Dropdown>("_sortRosterDropDown").SetValue(int(SortMethod::Role));
    const std::string squads = Shown();
    const std::vector<FormationData*> formations = Screen->GetSquadFormations();

    const std::shared_ptr<Breadcrumb> way = Screen->BreadCrumb();
    Screen->Close(false);
    Robot::Run(1);
    LetMorwenJoin();
    ChangeHero("odo", [](Character& odo) { odo.CurrentLevel = 4; });
    way->Load();
    Robot::Run(0.4f);
    EXPECT_TRUE(Screen->GetSlotForCharacter(Hero("morwen").get()));
    EXPECT_EQ(TextAt(Card("odo") + "/_level"), "4");
    EXPECT_EQ(TextAt(At(Squad(0)->SlotButtons()[1].Get()) + "/_level"), "4");
    EXPECT_EQ(Screen->GetSquads().at(0).at(1), Hero("odo")) << "the one of before would fight";
    EXPECT_EQ(Shown(), squads);
    EXPECT_EQ(Screen->GetSquadFormations(), formations);
    EXPECT_EQ(Robot::At<Dropdown>("_sortRosterDropDown").Value(), int(SortMethod::Role));
}

TEST_F(RaidConfigPanelTest, OnceTheAccountHasCaughtUpTheHeroesAreThoseOfNow) {
    Open({2});
    Pick({"odo"});
    ChangeHero("odo", [](Character& odo) { odo.CurrentLevel = 4; });
    Account->OnUserAccountUpdated.Invoke(*Account->UserAccount());
    EXPECT_EQ(TextAt(At(Squad(0)->SlotButtons()[0].Get()) + "/_level"), "4");
    EXPECT_EQ(Screen->GetSquads().at(0), (SquadMembers{Hero("odo"), nullptr}));
}

/// A node of the alliance's raid, whose reservation the server grants or refuses a second later.
struct RaidNodeTest : RaidConfigPanelTest {
    static Task<bool> Answer(bool granted) {
        co_await RealSeconds(1);
        co_return granted;
    }
    void OpenNode(bool grants, bool releases) {
        auto alliance = std::make_shared<AllianceInfo>();
        StringAllianceRaidNodeInfo& nodes = alliance->Alliance.Edit().RaidInfo.Edit().NodeInfos;
        for (const char* id : {"node-court-gate", "node-court-belfry"}) {
            nodes[id].RaidNodeId = id;
            nodes[id].State = AllianceRaidNodeState::BattleInProgress;
            nodes[id].CurrentAttemptTimeStamp = UnixTimeUtility::Now() - 50;
        }
        Account->UpdateAllianceInfo(alliance, true);
        auto node = std::make_shared<AllianceRaidNodeInfo>();
        node->RaidNodeId = "node-court-gate";
        Gate->_timeLimitSeconds = 600;
        ServiceLocator::Get<UIManager>()->Open(Screen);  // or its Init would ask the real server
        Screen->AllianceRaidNodeInProgress = [=](std::string, bool cancel) { return Answer(cancel ? releases : grants); };
        Screen->BackButtonSignal.AddListener(Screen, &RaidConfigPanel::Back);
        for (int i = 0; i < 2; i++)
            History()->AddBreadcrumb(std::make_shared<BreadcrumbPanel>(nullptr));
        Open({.BattleData = Gate, .AllianceRaidNodeInfo = node});
    }
    static BreadcrumbManager* History() { return ServiceLocator::Get<BreadcrumbManager>(); }
    void ExpectBackOnce() {
        Robot::Run(1.2f);
        EXPECT_EQ(Screen->State(), PanelState::Closed);
        EXPECT_TRUE(History()->LoadNextBreadcrumb());
        EXPECT_FALSE(History()->LoadNextBreadcrumb());
    }

    BattleData* Gate = Catalogue.Get<BattleData>("court-gate");
};

TEST_F(RaidNodeTest, EveryFailureGoesBackOnce) {
    OpenNode(false, true);
    ExpectBackOnce();

    OpenNode(true, false);
    Tap("_backBtn");
    ExpectBackOnce();

    OpenNode(false, true);
    Screen->Back();
    ExpectBackOnce();

    OpenNode(true, true);
    Robot::Run(1);
    EXPECT_EQ(Screen->State(), PanelState::Open);
    Gate->_timeLimitSeconds = 10;
    ExpectBackOnce();
    EXPECT_EQ(TextAt("MessageBoxPanel/_header"), "Alliance Raid");
}

TEST_F(RaidNodeTest, HeroesWhomAnotherDungeonNeedsAreNamed) {
    Battle = Catalogue.Get<BattleData>("court-belfry");
    Battle->_autoGenerateDungeonSections = Gate->_autoGenerateDungeonSections = true;
    Require({{ClassRoleType::Support, ClassRoleType::Support}});
    OpenNode(true, true);
    int went = 0;
    Screen->GoButtonSignal.AddListener([&] { went++; });
    Pick({"odo", "brannoc", "isolde"});
    Tap("_goBtn");
    EXPECT_NE(TextAt("ConfirmYesNoPanel/_message").find("<color=yellow>Odo, Isolde</color>"), std::string::npos);
    EXPECT_EQ(went, 0);
    Tap("_yesButton");
    EXPECT_EQ(went, 1);
}
