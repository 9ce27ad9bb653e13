/*
 * Plays the tavern book as a player would: it taps widgets by their object names, lets some frames
 * run, and compares the texts then on screen with the game's records. Read opens the book if it is
 * closed and picks a chapter, Buttons gathers the rows of a list, and TapOn opens what lies behind
 * one of them. A page is filled anew when it changes, so rows are mostly looked up again after a
 * way back instead of being kept. ReadEach joins these steps to walk a whole list. Changes to the
 * account go in before the page that shows them is filled.
 */
#include "engine/canvas/Text.h"
#include "meta/achievements/AchievementItem.h"
#include "meta/home/HomeState.h"
#include "meta/tavern_book/TavernBookPanel.h"
#include "model/account/AccountBattleProgress.h"
#include "model/account/AchievementInfo.h"
#include "model/account/UserAccount.h"
#include "model/achievements/AchievementData.h"
#include "model/characters/Character.h"
#include "model/characters/CharacterUtils.h"
#include "model/characters/PetData.h"
#include "model/data/Records.h"
#include "model/units/FactionData.h"
#include "model/units/UnitData.h"
#include "tests/characters/roster/HeroesTest.h"
#include "ui/Screens.h"

struct TavernBookTest : HeroesTest {
    static Object& Book() { return Robot::At("TavernBookPanel").Owner(); }
    static bool IsOpen() { return Robot::Find("TavernBookPanel"); }

    static void Read(std::string_view chapter) {
        // An open book is left open, so a second call within a test just turns to another chapter.
        if (!IsOpen())
            Tap({"_tavernBook"});
        Tap({chapter});
    }

    /// Of rows that share an id, this one. A list is scrolled until it can be reached.
    static void TapOn(Widget& widget) {
        if (auto* list = widget.Owner().GetInParents<Scroll>())
            list->ScrollToCenter(widget);
        // The robot finds its target by name, and rows of a list share theirs, so the wanted one
        // carries a name of its own for the length of the tap.
        const std::string name = widget.Owner().Name();
        widget.Owner().SetName("this one");
        Robot::Run(0.4f);
        Robot::Tap("this one");
        // The old name returns before the frames that follow the tap, so that a later search by
        // name, such as the one in Buttons, still finds this row.
        widget.Owner().SetName(name);
        Robot::Run(0.4f);
    }
    /// Which fills the page anew, so what was found on it is gone.
    static void TapSideTab(std::string_view name) {
        // A tab is known by the text on its label, but what gets tapped is the toggle above that
        // label. The first match ends the search, so the failure below is reached only if no label
        // fits.
        for (Text* label : Book().GetAllInChildren<Text>())
            if (label->Owner().Name() == "toggleLabelText" && label->Value() == name)
                return TapOn(*label->Owner().GetInParents<Toggle>()->Owner().Get<Widget>());
        FAIL() << "no tab " << name;
    }
    /// Of all rows with this id, in their order.
    static std::vector<Widget*> Buttons(std::string_view rows, std::string_view button = "_button") {
        // Climbs from the object itself towards the root. It stops at the first one named like the
        // list, or runs out of parents, which means the button belongs elsewhere.
        auto isOfRow = [&](const Object* at) {
            while (at && at->Name() != rows)
                at = at->Parent();
            return at != nullptr;
        };
        // Widgets are gathered from the whole book and then thinned out by name and by list. The
        // pointers hold only as long as the page is not filled anew.
        std::vector<Widget*> buttons = Book().GetAllInChildren<Widget>();
        std::erase_if(buttons, [&](Widget* one) { return one->Owner().Name() != button || !isOfRow(&one->Owner()); });
        return buttons;
    }

    /// Opens the page behind each row, reads it, and comes back by the key. Answers their names.
    static Texts ReadEach(std::string_view rows, std::string_view title, const std::function<void()>& onPage = [] {}) {
        Texts names;
        // The number of rows on the first look is the measure for the rest: the list must have as
        // many again after each way back. An empty list passes without a complaint, so callers
        // compare the names or their number with what they expect.
        const size_t count = Buttons(rows).size();
        for (size_t i = 0; i < count; i++) {
            // Looked up by its index on each turn, since the way back may have replaced the
            // widgets of the turn before.
            TapOn(*Buttons(rows).at(i));
            names.push_back(TextAt(title));
            ExpectWholePage(names.back());
            // Runs while the page is still open, so it may open further pages itself as long as it
            // comes back to this one.
            onPage();
            GoBack();
            EXPECT_EQ(Buttons(rows).size(), count) << "back from " << names.back();
        }
        // A set drops duplicates: if two of five rows led to the same page, it would hold four
        // names and the check would fail.
        EXPECT_EQ(std::set(names.begin(), names.end()).size(), count);
        return names;
    }
    static void GoBack() {
        Robot::PressKey(Key::Escape);
        Robot::Run(0.4f);
    }

    static void ExpectWholePage(std::string_view page) {
        int texts = 0;
        for (Text* text : Book().GetAllInChildren<Text>()) {
            texts++;
            const Rect place = text->Place();
            // Measured at the width the text was given, so a text that needs more lines than its
            // place is high shows up as too tall. One unit of slack in each direction allows for
            // rounding.
            const Vec2 size = text->Measure(place.Width);
            EXPECT_FALSE(text->Value().empty() || text->Value() == "???") << page << ": " << text->Path();
            EXPECT_TRUE(size.x < place.Width + 1 && size.y < place.Height + 1) << page << ": no room for " << text->Value();
        }
        // Without a least number of texts a page that stayed blank would pass, as the loop would
        // have nothing to object to.
        EXPECT_GT(texts, 6) << page;
    }

    // An empty hall answers with an empty name, so it can be compared without a check for null.
    static std::string InTheHall() { return Hall().UnitData() ? Hall().UnitData()->_name : ""; }
    static bool IsInTheHall() { return HomeState::Current()->CurrentState() == HomeSubState::ManageCharacters; }

    void Finish(const std::string& quest) {
        Change([&](UserAccount& account) {
            // The entry may be created by this very access, which is why its id is written along
            // with the state.
            Achievement& own = account.AchievementInfo.Edit().Achievements[quest];
            own.AchievementId = quest;
            own.State = AchievementState::ReadyToCollect;
        });
    }
    /// Claims what can be claimed, and sees what it brings.
    void Claim() {
        // Takes the first button that can be pressed and stops there, so two quests on one page
        // need two calls. The reward has to be played to its end, or its panel would still lie
        // over the book at the next tap.
        for (Button* button : Book().GetAllInChildren<Button>())
            if (button->Owner().Name() == "_claimButton" && button->Interactable()) {
                TapOn(*button->Owner().Get<Widget>());
                EXPECT_TRUE(WaitFor("RewardPanel")) << Player::Sees();
                EXPECT_TRUE(PlayUntil([] { return !Robot::Find("RewardPanel"); }));
                return Robot::Run(0.5f);
            }
        ADD_FAILURE() << "there is nothing to claim";
    }
};

TEST_F(TavernBookTest, EveryPageIsWholeAndTheBackKeyLeadsOutOfIt) {
    Change([](UserAccount& account) {
        for (const char* battle :
             {"toll-bridge", "eel-market", "drowned-chapel", "mother-mires-kitchen", "corpse-road", "bell-pit", "hall-of-oaths",
              "hollow-throne", "wreckers-light", "late-fleet", "frozen-mill", "widows-parlour"})
            account.AccountBattleProgress.Edit()[battle].Progress = BattleProgressState::Star2;
    });
    Read("_guildMembersToggle");
    Texts factions;
    size_t members = 0, shown = 0;
    // Names are collected in the order of the records, and ReadEach answers in the order of the
    // rows, so the comparison below covers the order of the factions as well as their names.
    for (const FactionData* faction : AllRecords<FactionData>()) {
        factions.push_back(faction->_name);
        members += CharacterUtils::GetFactionMembers(faction, Records()).size();
    }
    // One walk runs inside another: for each faction the inner one opens its members and comes
    // back to the faction, then the outer one goes back to the list. The sum over the factions
    // must match the members counted from the records.
    EXPECT_EQ(ReadEach("_guildFactionCardPrefabList", "_guildFactionDetailsTitle",
                       [&] {
                           shown += ReadEach("_guildFactionCharacterCardList", "_guildyTitleName", [] {
                                        // The figure standing in the hall has to change along with
                                        // the page, not just the title.
                                        EXPECT_EQ(InTheHall(), TextAt("_guildyTitleName"));
                                    }).size();
                       }),
              factions);
    EXPECT_EQ(shown, members);

    Read("_progressionToggle");
    for (const char* category : {"Campaign", "Gameplay", "Economy", "Progression", "Alliance"}) {
        TapSideTab(category);
        EXPECT_EQ(TextAt("_progressionPageTitle"), category);
        ExpectWholePage(category);
    }

    Read("_bestiaryToggle");
    EXPECT_EQ(TextAt("_enemyButtons/_title"), "Scullion") << "the last of the gnashers";
    size_t enemies = 0;
    // These buttons are gathered once and used across the loop, so they must outlive the enemy
    // pages opened in between, unlike the rows below them.
    for (Widget* kind : Buttons("_beastiaryTypeButtons")) {
        TapOn(*kind);
        enemies += ReadEach("_enemyButtons", "_enemyDetailsName", [] {
                       EXPECT_EQ(InTheHall(), TextAt("_enemyDetailsName"));
                       EXPECT_TRUE(Robot::Find("_enemyLocations"));
                   }).size();
    }
    // A lower bound, so that kinds with empty lists cannot make the walk above pass without having
    // read anything.
    EXPECT_GT(enemies, 18u);
    Tap({"_petsButton"});
    EXPECT_EQ(ReadEach("_petList", "_petStatusName").size(), AllRecords<PetData>().size());

    Read("_storyToggle");
    for (Widget* text : Buttons("_helpBoxData")) {
        // Copied before the tap, because it is compared with the header of the panel that opens.
        const std::string title = text->Owner().GetInChildren<Text>()->Value();
        TapOn(*text);
        EXPECT_EQ(TextAt("DetailsHelpPanel/_header"), title);
        GoBack();
    }
    Tap({"_storyButton"});
    ExpectWholePage("Tales");
    for (Widget* story : Buttons("_storyData")) {
        const std::string title = story->Owner().GetInChildren<Text>()->Value();
        TapOn(*story);
        EXPECT_EQ(TextAt("StoryDialogWindow/_titleText"), title);
        GoBack();  // to its end
        GoBack();
        EXPECT_FALSE(Robot::Find("StoryDialogWindow")) << title;
    }
    EXPECT_TRUE(IsOpen());
    // The pages opened above have been closed by now, so one more key press must close the book
    // itself.
    GoBack();
    EXPECT_FALSE(IsOpen()) << "from a first page it leads home";
    EXPECT_TRUE(Player::IsAtHome());
}

TEST_F(TavernBookTest, WhoIsUnknownStaysInTheDark) {
    Read("_storyToggle");
    Tap({"_storyButton"});
    Texts stories;
    for (Widget* story : Buttons("_storyData"))
        stories.push_back(story->Owner().GetInChildren<Text>()->Value());
    EXPECT_EQ(std::ranges::count(stories, "The Road Out"), 1);
    EXPECT_EQ(std::ranges::count(stories, "The Smithy"), 0);
    EXPECT_GT(std::ranges::count(stories, "???"), 9);

    // Searches for the first enemy's picture on each call, since the one found before is gone once
    // the chapter has been filled again.
    auto gnasher = [] { return Buttons("_enemyButtons").front()->Owner().GetInChildren<Image>(); };
    Read("_bestiaryToggle");
    const Ink dark = gnasher()->CurrentInk();
    Change(
        [](UserAccount& account) { account.AccountBattleProgress.Edit()["toll-bridge"].Progress = BattleProgressState::Star1; });
    // Turning to another chapter and back fills the bestiary again, now with the won battle. A
    // single star is enough to change the ink of the picture.
    Read("_guildMembersToggle");
    Read("_bestiaryToggle");
    EXPECT_NE(gnasher()->CurrentInk(), dark);
}

TEST_F(TavernBookTest, ArrowsTurnThePagesOfWhatIsOpen) {
    // A month of zero stands for no birthday, and then the date must be missing from the page. The
    // records are changed before the book opens.
    Records().Get<UnitData>("brannoc")->_birthdayMonth = 0;
    Records().Get<UnitData>("corvin")->_birthdayMonth = 2;
    // February 29 is missing from most years, so a date put together with an ordinary year would
    // come out wrong or not at all.
    Records().Get<UnitData>("corvin")->_birthdayDayOfMonth = 29;
    Read("_guildMembersToggle");
    TapOn(*Buttons("_guildFactionCardPrefabList").front());
    // Factions go round in a circle: left from the first shows the last, and right from there
    // leads back to the first, whose members are opened next.
    Tap({"_guildFactionDetailsLeftButton"});
    EXPECT_EQ(TextAt("_guildFactionDetailsTitle"), "Folk of the Moor") << "before the first comes the last";
    Tap({"_guildFactionDetailsRightButton"});
    TapOn(*Buttons("_guildFactionCharacterCardList").at(1));
    EXPECT_EQ(TextAt("_guildyTitleName"), "Brannoc");
    EXPECT_FALSE(Robot::Find("_guildyBirthdayDate"));
    Tap({"_guildyRightButton"});
    EXPECT_EQ(TextAt("_guildyBirthdayDate"), "Birthday: February 29");

    Read("_bestiaryToggle");
    TapOn(*Buttons("_enemyButtons").front());
    // Enemies do not go round like factions do. The first has no arrow to the left, and it appears
    // once the second is open.
    EXPECT_FALSE(Robot::Find("_enemyDetailsLeftArrow"));
    Tap({"_enemyDetailsRightArrow"});
    EXPECT_EQ(InTheHall(), "The Toll-Keeper");
    EXPECT_TRUE(Robot::Find("_enemyDetailsLeftArrow"));
    EXPECT_FALSE(Robot::Find("_enemyDetailsPetButton"));
    GoBack();

    TapOn(*Buttons("_beastiaryTypeButtons").at(1));
    TapOn(*Buttons("_enemyButtons").front());
    EXPECT_EQ(InTheHall(), "Loose Eel");
    // Leads from the enemy to the pets, whose list is then open for the next tap. Pets go round
    // again, so left from the first ends at Sprig, the last of them.
    Tap({"_enemyDetailsPetButton"});
    TapOn(*Buttons("_petList").front());
    Tap({"_petStatusPageLeft"});
    EXPECT_EQ(TextAt("_petStatusName"), "Sprig");
}

TEST_F(TavernBookTest, QuestsAreClaimedOnTheirPages) {
    Read("_guildMembersToggle");
    // Remembered before the first claim, so that the rewards can be checked as a difference
    // whatever the account began with.
    const int gems = Held("gems");
    for (const char* quest : {"few-gems", "many-gems"}) {  // his guild is large enough for three of them
        TapOn(*Buttons("_guildFactionCardPrefabList").front());
        Claim();
        GoBack();
        // After each of the two claims something is still left to collect, either here or with the
        // other faction, so the mark on the chapter has to stay.
        EXPECT_TRUE(Robot::Find("_guildMembersToggleBadge")) << quest;
    }
    // The two claims bring 30 and 80, together 110 gems more than at the start.
    EXPECT_EQ(Held("gems"), gems + 30 + 80);
    EXPECT_EQ(Buttons("_guildFactionCardPrefabList", "_factionAchievementBadge").size(), 1u) << "the moor's folk still wait";
    TapOn(*Buttons("_guildFactionCardPrefabList").back());
    Claim();
    // The last open claim of the chapter is done, so its mark has to go as well.
    EXPECT_FALSE(Robot::Find("_guildMembersToggleBadge"));
}

TEST_F(TavernBookTest, AClaimedPetIsNewOnceAndCanBeSentToTheYard) {
    Finish("breadcrumbs-1");
    Read("_bestiaryToggle");
    Tap({"_petsButton"});
    TapOn(*Buttons("_petList").front());
    // A pet not yet owned cannot be sent anywhere, so the button must be missing until the quest
    // is claimed.
    EXPECT_FALSE(Robot::Find("_petStatusDisplayButton"));
    Claim();
    EXPECT_TRUE(Robot::Find("_petStatusNewGroup"));
    EXPECT_FALSE(Robot::Find("_petStatusWhereToFindGroup"));

    // Three taps in a row: open the yard's settings from the pet's page, choose the pet there, and
    // close the settings again, which leaves the pet's page on top.
    Tap({"_petStatusDisplayButton", "SettingsGuildHallPanel/_petsList", "SettingsGuildHallPanel/_closetButtons"});
    GoBack();
    EXPECT_TRUE(Robot::Find("_petList/_displayedTag"));
    // The pet's page has been looked at, so back in the list it no longer counts as new.
    EXPECT_FALSE(Robot::Find("_petList/_newTag"));
}

TEST_F(TavernBookTest, EachWayOutEndsWhereItSaysAndTheBookOpensAgain) {
    Change(
        [](UserAccount& account) { account.AccountBattleProgress.Edit()["toll-bridge"].Progress = BattleProgressState::Star3; });
    auto openGnasher = [] {
        Read("_bestiaryToggle");
        TapOn(*Buttons("_enemyButtons").front());
    };
    openGnasher();
    TapOn(*Buttons("_enemyLocations", "_farmButton").front());
    EXPECT_TRUE(Robot::Find("FarmPanel"));
    // The farm panel lies over the book, so the key closes just that panel and the enemy's page is
    // there again. The other button, further down, leaves the book for good.
    GoBack();
    EXPECT_EQ(TextAt("_enemyDetailsName"), "Gnasher");
    TapOn(*Buttons("_enemyLocations", "_goButton").front());
    EXPECT_TRUE(Robot::Find("RaidConfigPanel"));
    EXPECT_FALSE(IsOpen());
    Tap({"RaidConfigPanel/_backBtn"});

    // Opened from code instead of by taps, straight at a character's page, so the frames it needs
    // have to be run here.
    Screens::TavernBookPage(Records().Get<UnitData>("morwen"));
    Robot::Run(0.5f);
    Tap({"_guildySaleLinkButton"});
    EXPECT_EQ(TextAt("ItemDeepLinkPopUpPanel/_name"), "Morwen Shards");
    // Closes the item's pop-up but not the page beneath it, where the next button is tapped.
    GoBack();
    Tap({"_guildyRosterViewButton"});
    EXPECT_FALSE(IsOpen());
    EXPECT_EQ(Screen().SelectedCharacter()->UnitDataID, "morwen");
    EXPECT_TRUE(IsInTheHall());
}

TEST_F(TavernBookTest, TheHallChangesHandsWithoutASideTripToTheYard) {
    OpenAt("kestra");
    // Both the character's panel and the book use the same hall, so going from one to the other
    // must keep its figure and must not pass through the home screen.
    Tap({"_tavernBookViewCharacterButton"});
    EXPECT_FALSE(Robot::Find("ManageCharactersPanel"));
    EXPECT_TRUE(IsInTheHall());
    EXPECT_EQ(InTheHall(), "Kestra");
    EXPECT_FALSE(Robot::Find("HomePanel"));
    // The book was entered at a single character, yet the key leads to the faction he belongs to
    // and not out of the book.
    GoBack();
    EXPECT_EQ(TextAt("_guildFactionDetailsTitle"), "Folk of the Moor");

    Read("_progressionToggle");
    TapSideTab("Progression");
    // Now the other way round, from the book to the character's panel. The hall must still hold
    // somebody, though it does not matter who.
    TapOn(*Buttons("_achievementItems", "_goButton").front());
    EXPECT_TRUE(Robot::Find("ManageCharactersPanel"));
    EXPECT_FALSE(IsOpen());
    EXPECT_TRUE(IsInTheHall());
    EXPECT_NE(InTheHall(), "");
    EXPECT_FALSE(Robot::Find("HomePanel"));
}

TEST_F(TavernBookTest, WhoGoesShoppingComesBackToHisPage) {
    const struct {
        // How to reach a page, which text names it, and what that text must say both before and
        // after the shop.
        Action Open;
        const char *Title, *Tells;
    } pages[] = {{[] { TapOn(*Buttons("_guildFactionCardPrefabList").back()); }, "_guildFactionDetailsTitle", "Folk of the Moor"},
                 {[] { Screens::TavernBookPage(Records().Get<UnitData>("morwen")); }, "_guildyTitleName", "Morwen"},
                 {[] {
                      Read("_progressionToggle");
                      TapSideTab("Economy");
                  },
                  "_progressionPageTitle", "Economy"},
                 {[] {
                      Read("_bestiaryToggle");
                      TapOn(*Buttons("_beastiaryTypeButtons").at(1));
                      TapOn(*Buttons("_enemyButtons").front());
                  },
                  "_enemyDetailsName", "Loose Eel"},
                 {[] {
                      Read("_bestiaryToggle");
                      Tap({"_petsButton"});
                      TapOn(*Buttons("_petList").back());
                  },
                  "_petStatusName", "Sprig"}};
    for (const auto& [open, title, tells] : pages) {
        SCOPED_TRACE(tells);
        // Gives each round the same start, which the first entry relies on, since it taps a
        // faction without choosing a chapter itself.
        Read("_guildMembersToggle");
        open();
        // The entry that opens its page from code runs no frames of its own, unlike those that end
        // with a tap.
        Robot::Run(0.5f);
        ASSERT_EQ(TextAt(title), tells);
        Screens::Store();
        ASSERT_TRUE(WaitFor("RotatingStorePanel/_backButton")) << Player::Sees();
        Robot::Settle();
        GoBack();
        // Checked before the text is read, so that a lost page ends the test here with a view of
        // what is on screen instead.
        ASSERT_TRUE(Robot::Find(title)) << Player::Sees();
        EXPECT_EQ(TextAt(title), tells);
    }
}

TEST_F(TavernBookTest, AQuestThatLeadsToTheShopLeadsBackToItsPage) {
    Read("_progressionToggle");
    TapSideTab("Economy");
    const auto rows = Buttons("_achievementItems", "_goButton");
    // The buttons of the quests share one name, so the right one is told by the guid of the
    // achievement whose row it sits in.
    TapOn(**std::ranges::find_if(rows, [](const Widget* button) {
        return button->Owner().GetInParents<AchievementItem>()->AchievementData()->_guid == "just-looking";
    }));
    ASSERT_TRUE(WaitFor("RotatingStorePanel/_backButton")) << Player::Sees();
    Robot::Settle();
    GoBack();
    ASSERT_TRUE(Robot::Find("_progressionPageTitle")) << Player::Sees();
    EXPECT_EQ(TextAt("_progressionPageTitle"), "Economy");
}
