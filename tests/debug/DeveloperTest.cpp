/*
 * Exercises the developers' menu, shortcut keys and cheats in a running client, and checks that an
 * ordinary player gets none of them. DeveloperTest launches the client in developer mode and goes
 * home; its helpers turn an entry's path into taps, so tests can walk through DebugMember::All()
 * instead of naming each entry. Entries that fail, restart the client or win the battle are kept
 * in separate lists, because they would break such a walk. Entries that restart get a
 * parameterized test of their own, which waits for a new menu root.
 */
#include "assets/AssetManager.h"
#include "assets/TemplatePoolManager.h"
#include "combat/abilities/Ability.h"
#include "debug/BattleCheats.h"
#include "debug/menu/DebugMenu.h"
#include "debug/menu/DebugMenuRoot.h"
#include "model/characters/Character.h"
#include "model/time/UnixTimeUtility.h"
#include "model/units/UnitData.h"
#include "services/DebugUtility.h"
#include "tests/battle/session/BattleStateTest.h"
#include "ui/UIManager.h"

// Presses the keys in the order given and holds them together, so a chord lists its modifier
// first. The run after the release lets the game see the keys up, so the same key can be pressed
// again at once.
static void Press(const std::vector<Key>& keys) {
    for (Key key : keys)
        Input::KeyDown(key);
    Robot::Run(0.1f);
    std::ranges::for_each(keys, Input::KeyUp);
    Robot::Run(0.1f);
}

static void TouchWithFourFingers() {
    for (int finger = 0; finger < 4; finger++)
        Input::TouchDown(finger, {600 + finger, 200});
    Robot::Run(0.1f);
    Input::LetGo();
    Robot::Run(0.1f);
}

TEST_F(BattleStateTest, NoKeyAndNoTouchGivesAPlayerTheDevelopersTools) {
    GoHome();
    SetOut();
    ASSERT_TRUE(WaitUntil(IsFighting));
    TouchWithFourFingers();
    Press({Key::F1});
    // Tries the shortcuts the members declare themselves, so a new entry is covered without a
    // change here.
    for (const DebugMember& member : DebugMember::All())
        for (const DebugKeyPressAttribute& keys : member.KeyPresses) {
            Press(keys.KeyCodes);
            // get_if gives null for a member that isn't a bool property; what those might open is
            // checked after the loop.
            if (auto* toggle = std::get_if<DebugProperty<bool>>(&member.Reached))
                EXPECT_FALSE(toggle->Getter()) << member.Name;
        }
    EXPECT_TRUE(IsFighting());
    EXPECT_FALSE(DebugMenuRoot::Find() || Robot::Find("RaidSelectPanel") || Robot::Find("RaidConfigPanel"));
    EXPECT_FALSE(AssetManager::Debug_ForceLoadingError || AssetManager::Debug_ForcePreloadError);
}

/// The whole client of a developer, who starts at home.
struct DeveloperTest : BattleStateTest {
    DeveloperTest()
        : BattleStateTest(true) {
        GoHome();
    }
    // These settings are static and outlive the client, so a value left on would leak into the
    // next test.
    ~DeveloperTest() override {
        DebugUtility::IgnoreMinSquadCountRequirements = DebugUtility::ClientOnly = false;
        DebugUtility::ForceCharacterTier = 0;
        BattleCheats::SetInvincibilityAlly(false);
        BattleCheats::SetInvincibilityEnemy(false);
        TemplatePoolManager::Debug_DisablePrefabPools = false;
    }

    /// Opens the menu at the entry, and answers its place.
    static std::string Show(const std::string& path) {
        DebugMenuRoot::Find()->SetIsOpen(true);
        const size_t slash = path.find('/');
        if (slash != path.npos)
            Robot::Tap("_pathsContainer/" + path.substr(0, slash));
        // Without a slash, npos + 1 wraps to 0 and the whole path is kept: "Combat Win Now" stays
        // as it is, while "Combat/Kill all enemies" taps the folder Combat and then looks for
        // "Kill all enemies".
        const std::string place = "_mainContainer/" + path.substr(slash + 1);
        Widget& entry = Robot::At(place);
        // A long folder can leave the entry outside the visible part, so it is scrolled into view
        // before a tap.
        entry.Owner().GetInParents<Scroll>()->ScrollToCenter(entry);
        return place;
    }
    static void Use(const std::string& path) { Robot::Tap(Show(path)); }
    static Texts Names(std::string_view container) {
        Texts names;
        for (const Object* child : Robot::At(container).Owner().Children())
            names.push_back(child->Name());
        return names;
    }

    /// Leaves every value as it was.
    static void UseAndUndo(const DebugMember& member, const std::string& path) {
        // A tap on the slider may change the number, so the value read before is put back through
        // the setter. Toggles are used twice instead, and other entries once.
        auto slide = [&](const auto& value) {
            const auto before = value.Getter();
            Robot::Tap(Show(path) + "/_slider");
            Robot::Run(0.2f);
            value.Setter(before);
        };
        if (auto* whole = std::get_if<DebugProperty<int>>(&member.Reached))
            return slide(*whole);
        if (auto* number = std::get_if<DebugProperty<float>>(&member.Reached))
            return slide(*number);
        Use(path);
        Robot::Run(0.2f);
        if (std::holds_alternative<DebugProperty<bool>>(member.Reached))
            Use(path);
    }

    // Kept out of UseAllBut, which expects no logged error from an entry.
    static inline const Texts FAILING = {"Debug/Force Crash", "Debug/Navmesh Raycast Crash", "Logging/Test Log Error",
                                         "Logging/Test Throw Execption"};
    static inline const Texts RESTARTING = {
        "Debug/Soft Reset",          "Asset Bundles/Clear Cache",     "Time Offset/Apply New Offset",
        "Network/Use LocalHost",     "Network/Ignore Client Version", "Network/Clear Saved Account Id",
        "Network/Full Fresh Install"};
    static inline const Texts WINNING = {"Combat/Kill all enemies", "Combat Win Now"};

    static void UseAllBut(std::initializer_list<Texts> lists) {
        for (const DebugMember& member : DebugMember::All())
            for (const auto& place : member.Attributes) {
                // Compares whole paths, so a renamed entry drops out of its list and is used like
                // the others.
                if (std::ranges::any_of(lists, [&](const Texts& list) { return std::ranges::count(list, place->Path); }))
                    continue;
                UseAndUndo(member, place->Path);
                // A panel opened by the entry could cover the menu and catch the taps meant for
                // the next one.
                for (const char* opened :
                     {"RaidSelectPanel", "DebugManageCharactersPanel", "RaidConfigPanel", "InventoryPanel", "RateUsPanel"})
                    if (Robot::Find(opened))
                        Robot::At<Panel>(opened).Close(false);
                // exchange empties the log while reading it, so an error is charged to the entry
                // that caused it and not to later ones.
                EXPECT_EQ(std::exchange(LoggedErrors(), {}), Texts()) << place->Path;
            }
        DebugMenuRoot::Close();
    }
    void FightTheDummy() {
        Press({Key::Q});
        SendHeroes();
    }
    void SendHeroes() {
        Robot::Settle(1);
        Robot::Tap("RaidConfigPanel/_autoslotBtn");
        Robot::Tap("RaidConfigPanel/_goBtn");
        ASSERT_TRUE(WaitUntil(IsFighting)) << Player::Sees();
    }
    // Needs a battle with a straw-wanderer in it: the result of find_if is dereferenced without a
    // check for the end.
    static Unit& Enemy() {
        auto units = ServiceLocator::Get<UnitManager>()->Units();
        return **std::ranges::find_if(units, [](const Unit* unit) { return unit->UnitData->_guid == "straw-wanderer"; });
    }
    // Waits for two things: the old menu root is gone, so before turns false, and a new one
    // exists. Checking for a root alone would succeed at once with the old one. Player is renewed
    // because the client it was playing starts over.
    bool ComesBackAfter(const std::string& path) {
        const Ref<DebugMenuRoot> before = DebugMenuRoot::Find();
        Use(path);
        Player = {};
        return WaitUntil([&] { return !before && DebugMenuRoot::Find(); });
    }
};

TEST_F(DeveloperTest, EveryEntryWorksAtHomeAndInABattle) {
    UseAllBut({FAILING, RESTARTING});
    for (Key key : {Key::Alpha1, Key::Alpha2, Key::Alpha4, Key::U, Key::U, Key::Y, Key::Y})
        Press({key});
    Press({Key::LeftAlt, Key::L});
    Press({Key::LeftShift, Key::R});
    Robot::Run(4);
    FightTheDummy();
    // In a battle the winning entries are left out as well, since they would end it in the middle
    // of the walk. One of them is used further down to finish it.
    UseAllBut({FAILING, RESTARTING, WINNING});
    Press({Key::Alpha1});
    EXPECT_FALSE(Robot::Find("BattleLootPanel"));
    Press({Key::LeftAlt, Key::O});
    EXPECT_TRUE(Robot::Find("BattleLootPanel")) << "a chest drops";
    EXPECT_TRUE(WaitUntil([] { return Enemy().NormalizedHealthRemaining() < 1; })) << "the heroes go for it";
    Use("Combat/Kill all enemies");
    DebugMenuRoot::Close();
    EXPECT_TRUE(WaitUntil([] { return Where() == "BattleEndSubState"; }));
    EXPECT_TRUE(PlayUntilHome()) << Player::Sees();
}

struct RestartingEntryTest : DeveloperTest, testing::WithParamInterface<std::string> {};

// The same entry is used twice, first out of a battle and then at home, so the restart has to work
// from both.
TEST_P(RestartingEntryTest, WorksInABattleAndAtHome) {
    SetOut();
    ASSERT_TRUE(WaitUntil(IsFighting));
    ASSERT_TRUE(ComesBackAfter(GetParam()));
    ASSERT_TRUE(PlayUntilHome()) << Player::Sees();
    ASSERT_TRUE(ComesBackAfter(GetParam()));
}
INSTANTIATE_TEST_SUITE_P(Entry, RestartingEntryTest, testing::ValuesIn(DeveloperTest::RESTARTING));

TEST_F(DeveloperTest, TheListOfBattlesIsWholeAndAnyOfThemCanBeFought) {
    ASSERT_TRUE(ComesBackAfter("Debug/Soft Reset"));
    Press({Key::A});
    EXPECT_FALSE(Robot::Find("RaidSelectPanel")) << "there is nothing to list yet";
    ASSERT_TRUE(PlayUntilHome());
    Press({Key::A});
    Robot::At("payday").Owner().GetInParents<Scroll>()->ScrollToCenter(Robot::At("payday"));
    Robot::Tap("payday");
    SendHeroes();
    FightTheDummy();  // out of the battle
    // The payday battle already satisfies IsFighting, so the name is checked too, to be sure the
    // second battle has taken its place.
    EXPECT_TRUE(WaitUntil([] { return Battle().BattleData()->_name == "Target Dummy" && IsFighting(); }));
}

TEST_F(DeveloperTest, TheMenuShowsFoldersInOrderAndItsControlsFollowTheirValues) {
    Press({Key::F1});
    EXPECT_EQ(Names("_mainContainer"), (Texts{"Combat Win Now", "Show Log", "Show Performance", "Time Scale"}));
    EXPECT_EQ(TextAt("Combat Win Now/_label"), "Combat Win Now\n(LeftControl+W)");
    Robot::Tap("_pathsContainer/Time Offset");
    EXPECT_EQ(Names("_navBarContent"), (Texts{"Root", "Time Offset"}));
    EXPECT_EQ(Names("_mainContainer"), (Texts{"Print UTC Time", "Month", "Day", "Apply New Offset", "Client Only (Cheat Test)"}));
    EXPECT_FALSE(Robot::Find("_contentSeparator"));
    // Whole numbers cut off the fraction and don't round: 2.7 becomes 2, in the value as well as
    // in the text.
    Robot::At<Slider>("Month/_slider").SetValue(2.7f);
    EXPECT_EQ(DebugUtility::TimeOffsetMonth, 2);
    EXPECT_EQ(TextAt("Month/_number"), "2");

    // The place is kept because the menu stays open here, so the toggle can be read after each key
    // press without going through the folders again.
    const std::string toggle = Show("Combat/Invincibility (Player)") + "/_toggle";
    for (bool on : {true, false}) {
        Press({Key::X});
        EXPECT_EQ(Robot::At<Toggle>(toggle).IsOn(), on);
    }
    // While text is being entered, X belongs to the text and must not switch the cheat.
    Input::StartText({}, {});
    Press({Key::X});
    Input::StopText();
    EXPECT_FALSE(BattleCheats::InvincibilityAlly()) << "he was writing";

    Use("Logging/Test Log Error");
    EXPECT_TRUE(TookError("take 3 format"));
    Use("Show Log");
    Robot::Run(0.1f);
    EXPECT_FALSE(DebugMenuRoot::Find()->IsOpen());
    EXPECT_TRUE(TextAt("_console/_text").ends_with("ERROR: Test Error Logging with format take 3 format"));
    TouchWithFourFingers();
    EXPECT_TRUE(DebugMenuRoot::Find()->IsOpen());
}

TEST_F(DeveloperTest, CheatsStartCooldownsAndEndTheBattleOnlyWithAllTheirKeys) {
    FightTheDummy();
    AbilityInfo& ability = (*ServiceLocator::Get<UnitManager>()->PlayerUnits().begin())->ActiveAbility->AbilityInfo;
    // Starts from a ready ability, so the full cooldown found below can only come from switching
    // the cheat on and off.
    ability.CooldownRemaining = 0;
    BattleCheats::SetNoCooldownsAlly(true);
    BattleCheats::SetNoCooldownsAlly(false);
    EXPECT_EQ(ability.CooldownRemaining, ability.Data()->_cooldown);
    Press({Key::W});
    EXPECT_TRUE(IsFighting());
    Press({Key::LeftControl, Key::W});
    EXPECT_TRUE(WaitUntil([] { return !IsFighting(); }));
    EXPECT_TRUE(Battle().BattleResult->ForceQuit);
}

TEST_F(DeveloperTest, TheClockGoesToTheNextSuchDay) {
    // Noon on June 15, 2031, and half a second. June 16 is still ahead and stays in 2031; June 15
    // has begun, so it means 2032, as does January 2.
    Clock::Stop(UnixTimeUtility::ToUnixTime(DateTime::Of(2031, 6, 15, 12)) + 0.5);
    auto dateAfter = [](int month, int day) {
        DebugUtility::TimeOffsetMonth = month;
        DebugUtility::TimeOffsetDay = day;
        DebugUtility::TimeOffsetApply();
        return UnixTimeUtility::Today();
    };
    DebugUtility::ClientOnly = true;
    EXPECT_EQ(dateAfter(6, 16), DateTime::Of(2031, 6, 16));
    EXPECT_EQ(dateAfter(6, 15), DateTime::Of(2032, 6, 15));
    EXPECT_EQ(dateAfter(1, 2), DateTime::Of(2032, 1, 2));
    for (auto [month, day] : {std::pair(2, 29), {4, 31}, {0, 0}})
        EXPECT_THROW(dateAfter(month, day), std::out_of_range);

    DebugUtility::ClientOnly = false;
    ASSERT_TRUE(WaitUntil([] { return ServiceLocator::Get<AccountManager>()->IsOfToday(); }));  // it has the server's clock again
    DebugUtility::TimeOffsetMonth = DebugUtility::TimeOffsetDay = 9;
    // Now the offset goes by way of the server and has to survive a restart. September 9 is still
    // ahead of June 15, so the year remains 2031.
    ASSERT_TRUE(ComesBackAfter("Time Offset/Apply New Offset"));
    ASSERT_TRUE(PlayUntilHome());
    EXPECT_EQ(UnixTimeUtility::Today(), DateTime::Of(2031, 9, 9));
}

TEST_F(DeveloperTest, TheRosterHasTheServerRaiseAndRecruitHeroes) {
    // Waits for the text instead of reading it once, since the change comes with the server's
    // answer some frames later.
    auto becomes = [](const char* place, const char* text) { return WaitUntil([=] { return TextAt(place) == text; }); };
    Use("Characters/Characters Panel");
    Robot::At("tamsin").Owner().GetInParents<Scroll>()->ScrollToCenter(Robot::At("tamsin"));
    Robot::Tap("tamsin");
    EXPECT_EQ(TextAt("tamsin/_lvlText"), "UNOWNED");
    // Empties the record of calls, so the count below covers just the next two taps. Gear for an
    // unowned hero must send nothing, which leaves one call, for the shards.
    Servers.TakeCalls();
    Robot::Tap("_gearHeadButton");
    Robot::Tap("_add25ShardButton");
    EXPECT_TRUE(becomes("tamsin/_shardsText", "25"));
    EXPECT_EQ(std::ranges::count(Servers.TakeCalls(), "POST /api/character/debugcharacter"), 1) << "no gear for a stranger";
    Robot::Tap("_add5LevelButton");
    // Five levels on an unowned hero end at 6, so recruiting gives the first, and the shards go
    // from 25 to 26 along with it.
    EXPECT_TRUE(becomes("tamsin/_lvlText", "Lv. 6"));
    EXPECT_EQ(TextAt("tamsin/_shardsText"), "26");
    Robot::Tap("_add1LoyaltyHeartButton");
    EXPECT_TRUE(becomes("tamsin/_heartsText", "1"));
    // Both texts are remembered, so the test can tell that the weapon button changes the weapon
    // and leaves the head gear alone.
    const std::string head = TextAt("tamsin/_gearHeadText"), weapon = TextAt("tamsin/_gearWeaponText");
    Robot::Tap("_gearWeaponButton");
    EXPECT_TRUE(WaitUntil([&] { return TextAt("tamsin/_gearWeaponText") != weapon; }));
    EXPECT_EQ(TextAt("tamsin/_gearHeadText"), head);

    const Object& panel = Robot::At("DebugManageCharactersPanel").Owner();
    // Invokes the rows directly, without scrolling and without a frame in between, so many figures
    // are requested before the first can appear. In the end just one Unit may hang under the
    // panel.
    for (Button* row : Robot::At("_rosterContentRect").Owner().GetAllInChildren<Button>())
        row->OnClick.Invoke();
    Robot::Tap("_unlockAllButton");
    EXPECT_TRUE(WaitUntil([] { return Account().UnlockedCharacters().size() == Names("_rosterContentRect").size(); }));
    EXPECT_EQ(panel.GetAllInChildren<Unit>().size(), 1u) << "figures that came late aren't shown";
}
