/*
 * Changes settings on their page and follows them to where they count: the stored preferences, a
 * second launch, a battle, the choice of heroes for the home screen. The page writes to the
 * account's UserPrefs, which the tests read directly beside the controls. It also opens the legal
 * texts and the credits, which are checked from here.
 */
#include "account/AccountManager.h"
#include "account/PrefsWrapper.h"
#include "battle/session/BattleBridgeState.h"
#include "combat/units/UnitManager.h"
#include "engine/canvas/VideoPlayer.h"
#include "engine/render/World.h"
#include "meta/settings/SettingsGuildHallCharacterListItem.h"
#include "model/account/UserAccount.h"
#include "model/battle/BattleData.h"
#include "model/characters/Character.h"
#include "model/data/Records.h"
#include "model/units/UnitData.h"
#include "tests/start/ClientTest.h"
#include "ui/controls/QLVFancyButtonToggle.h"
#include "ui/Screens.h"

struct SettingsPanelTest : ClientTest {
    // One switch of the page: the name of its control, the preference it belongs to and the value
    // it has before anyone touches it. The pointer to member lets one loop read every preference
    // in the table.
    struct Switch {
        const char* Id;
        bool PrefsWrapper::* Preference;
        bool Usual;
    };
    static constexpr Switch SWITCHES[] = {{"_storeNotificationsToggle", &PrefsWrapper::StoreNotifications, true},
                                          {"_energyNotificationsToggle", &PrefsWrapper::EnergyNotifications, true},
                                          {"_otherNotificationsToggle", &PrefsWrapper::OtherNotifications, true},
                                          {"_confirmGemSpendToggle", &PrefsWrapper::ConfirmOnGemSpend, true},
                                          {"_confirmExpeditionToggle", &PrefsWrapper::ConfirmExpedition, true},
                                          {"_confirmModsToggle", &PrefsWrapper::ConfirmModUnequip, true},
                                          {"_confirmSquadsToggle", &PrefsWrapper::ConfirmSquadUnequip, true},
                                          {"_hideCombatSpeechBubbles", &PrefsWrapper::HideCombatSpeechBubbles, false},
                                          {"_hideCombatCancelButton", &PrefsWrapper::HideCombatCancelButton, false}};

    void SetUp() override {
        Launch();
        ASSERT_TRUE(PlayUntilHome());
    }
    static PrefsWrapper& Prefs() { return *ServiceLocator::Get<AccountManager>()->UserPrefs(); }
    static void Open() {
        Screens::Settings();
        Robot::Run(0.5f);
    }
    static bool IsOn(const Switch& one) { return Robot::At<QLVFancyButtonToggle>(Format("SettingsPanel/{0}", one.Id)).Value(); }
};

TEST_F(SettingsPanelTest, EachSettingSurvivesARestartAndCountsInTheNextBattle) {
    Open();
    // Every switch is turned away from its usual value. After the restart a preference that was
    // lost would fall back to the usual one and so be noticed.
    for (const Switch& one : SWITCHES) {
        EXPECT_EQ(IsOn(one), one.Usual) << one.Id;
        Robot::At<Button>(Format("SettingsPanel/{0}/_buttonToggle", one.Id)).OnPointerClick({});
    }
    // The tap lands near the middle of the slider, hence the 0.5 with some leeway further down.
    Robot::Tap("SettingsPanel/_musicSlider");
    Robot::Tap("SettingsPanel/_sfxSlider");
    // The first toggle of the first group stands for quality level 0, which is checked after the
    // restart.
    Robot::At("SettingsPanel").Owner().GetAllInChildren<ToggleGroup>().front()->Toggles().front()->SetIsOn(true);
    Robot::Tap("SettingsPanel/_closeButton");
    Robot::Run(0.5f);

    // Launching again is the restart. What is read from here on has been stored and loaded, not
    // just kept by the open page.
    Launch();
    ASSERT_TRUE(PlayUntilHome());
    EXPECT_NEAR(Prefs().MusicVolume, 0.5f, 0.05f);
    EXPECT_NEAR(Prefs().SFXVolume, 0.5f, 0.05f);
    EXPECT_EQ(World::QualityLevel(), 0);
    Open();
    for (const Switch& one : SWITCHES) {
        // Compares the stored value and the control apart, since either could be right without the
        // other.
        EXPECT_EQ(Prefs().*one.Preference, !one.Usual) << one.Id;
        EXPECT_EQ(IsOn(one), !one.Usual) << one.Id;
    }
    EXPECT_NEAR(Robot::At<Slider>("SettingsPanel/_musicSlider").Value(), 0.5f, 0.05f);

    const std::vector<Shared<Character>> heroes(Account().Characters->begin(), Account().Characters->begin() + 3);
    ServiceLocator::Get<GameStateManager>()->GetState<BattleBridgeState>()->LoadBattle(
        Records().Get<BattleData>("toll-bridge"), heroes, {.PlayerComp = {heroes}, .MainTank = heroes[0]});
    ASSERT_TRUE(WaitFor("CombatHudPanel/_pauseButton"));
    // _hideCombatSpeechBubbles was off at first and has been turned on above, so the battle must
    // show no bubble.
    EXPECT_FALSE(Robot::Find("SpeechBubblePanel/_label"));
    Robot::Tap("CombatHudPanel/_pauseButton");
    Robot::Run(0.5f);
    Robot::Tap("CombatHudPanel/_optionsButton");
    Robot::Run(0.5f);
    EXPECT_TRUE(Robot::CanTap("SettingsPanel/_closeButton"));
}

TEST_F(SettingsPanelTest, FiveHeroesStayAtHomeAndNoSixth) {
    // The heroes are changed on the server behind the client's back, so the account has to be
    // fetched again before the page is opened.
    ChangeOnServer(Account().Id, [](UserAccount& account) {
        auto& heroes = account.Characters.Edit();
        heroes.clear();
        for (const char* id : {"brannoc", "isolde", "corvin", "ravenna", "odo", "tamsin"}) {
            auto hero = std::make_shared<Character>();
            hero->UnitDataID = id;
            heroes.push_back(hero);
        }
    });
    Await(ServiceLocator::Get<AccountManager>()->RefreshAccount());
    Open();
    Robot::Tap("SettingsPanel/_homeSettingsButton");
    Robot::Run(0.5f);
    const auto rows = Robot::At("SettingsGuildHallPanel").Owner().GetAllInChildren<SettingsGuildHallCharacterListItem>();
    ASSERT_EQ(rows.size(), 6u);
    EXPECT_TRUE(Robot::Find("_noPetsGroup"));
    // Asks for all six in turn. The first five are taken in that order; the sixth meets the limit,
    // brings up the message and leaves the list as it was.
    for (SettingsGuildHallCharacterListItem* row : rows)
        row->SetIsOn(true);
    EXPECT_EQ(TextAt("ErrorStingerPanel/_text"), "Max characters selected");
    EXPECT_EQ(TextAt("SettingsGuildHallPanel/_charactersLimitText"), "5/5");
    EXPECT_EQ(Prefs().HomeScreenCharacters, (Texts{"brannoc", "isolde", "corvin", "ravenna", "odo"}));
    // Taking brannoc out makes room, so tamsin, who was refused before, now gets in and stands at
    // the end.
    rows[0]->SetIsOn(false);
    rows[5]->SetIsOn(true);
    EXPECT_EQ(Prefs().HomeScreenCharacters.back(), "tamsin");
}

TEST_F(SettingsPanelTest, TheLegalTextsCanBeReadAndTheCreditsWatchedFromTheWeb) {
    ASSERT_TRUE(Gl::Start());
    Open();
    // A word from the body is looked for as well as the header, so a page that has its title but
    // the wrong text or none is noticed.
    for (auto [button, header, word] :
         {std::tuple("_termsButton", "Terms of Service", "Play it yourself"), {"_privacyButton", "Privacy Policy", "password"}}) {
        Robot::Tap(Format("SettingsPanel/{0}", button));
        Robot::Run(0.5f);
        EXPECT_EQ(TextAt("LegalPolicyPanel/_header"), header);
        EXPECT_NE(TextAt("LegalPolicyPanel/_message").find(word), std::string::npos);
        // Escape must close the text alone: the next round and the credits still need the settings
        // page beneath it.
        Robot::PressKey(Key::Escape);
        Robot::Run(0.5f);
        EXPECT_FALSE(Robot::Find("LegalPolicyPanel"));
    }
    Robot::Tap("SettingsPanel/_creditsButton");
    Robot::Run(0.5f);
    Robot::Tap("CreditsPanel/_videoFromURLButton");
    EXPECT_TRUE(WaitUntil([] { return Robot::At<VideoPlayer>("CreditsPanel/_videoPlayer").IsPrepared(); }));
}
