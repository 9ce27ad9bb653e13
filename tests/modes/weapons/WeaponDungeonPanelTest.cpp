#include "account/AccountManager.h"
#include "battle/session/BattleState.h"
#include "combat/units/UnitManager.h"
#include "engine/base/Clone.h"
#include "model/account/AccountProgressInfo.h"
#include "model/account/UserAccount.h"
#include "model/account/UserInventory.h"
#include "model/characters/Character.h"
#include "model/characters/CharacterUtils.h"
#include "tests/start/ClientTest.h"
#include "ui/Breadcrumb.h"
#include "ui/UIManager.h"

/// A founder's weapon, from the heroes' screen to the hand of its heir, against the real server.
struct WeaponDungeonPanelTest : ClientTest {
    void SetUp() override {
        Launch();
        ASSERT_TRUE(PlayUntilHome());
        Change([](UserAccount& account) {
            account.AccountProgress.Edit().AccountLevel = 15;
            account.FeatureUnlocks.Edit()["open-lost-arms"] = true;
            account.CraftItems.Edit().Items["crown-splinter"] = 4;
            ChangeHeroes(account, [](Character& hero) {
                hero.CurrentLevel = hero.UnitDataID == "brannoc" ? 13 : 11;
                hero.CurrentTier = 3;
                hero.Equipment = CharacterUtils::GetEquipmentForGivenTier(&hero, 2);
            });
        });
        Tap("HomePanel/_manageHeroes/_button");
        Tap("ManageCharactersPanel/_lostArmsButton");
        ASSERT_TRUE(WaitFor("WeaponDungeonPanel/_goButton")) << Player::Sees();
    }
    static void ChangeHeroes(UserAccount& account, const std::function<void(Character&)>& change) {
        for (Shared<Character>& hero : account.Characters.Edit()) {
            auto changed = std::make_shared<Character>(Cloned(*hero));
            change(*changed);
            hero = changed;
        }
    }
    void Change(const std::function<void(UserAccount&)>& change) {
        ChangeOnServer(Account().Id, change);
        Await(ServiceLocator::Get<AccountManager>()->RefreshAccount());
        Robot::Run(0.5f);
    }
    static int Splinters() { return Account().CraftItems->Items.Get("crown-splinter"); }
    void Fight(bool wins) {
        ASSERT_NO_FATAL_FAILURE(FightToTheEnd(wins));
        ASSERT_TRUE(PlayUntil([] { return Robot::CanTap("WeaponDungeonPanel/_backButton"); })) << Player::Sees();
    }
};

TEST_F(WeaponDungeonPanelTest, ALossCostsNothingAndAWinPutsTheWeaponIntoItsHeirsHand) {
    const std::string heir = TextAt("WeaponDungeonPanel/_selectedCharacterName");
    ASSERT_EQ(heir, "Brannoc");
    Servers.Set({.What = Fault::Refused, .Path = "/api/battle/battlestart", .Status = 409, .Times = 1});
    Tap("WeaponDungeonPanel/_goButton");
    EXPECT_TRUE(WaitForBox().starts_with("Battle Start Error"));
    ForgetComplaints();
    Robot::Tap("MessageBoxPanel/_okButton");
    Tap("WeaponDungeonPanel/_goButton");
    ASSERT_NO_FATAL_FAILURE(Fight(false));
    EXPECT_EQ(Splinters(), 4);
    EXPECT_EQ(TextAt("WeaponDungeonPanel/_selectedCharacterName"), heir);

    Tap("WeaponDungeonPanel/_goButton");
    ASSERT_NO_FATAL_FAILURE(Fight(true));
    const auto* accounts = ServiceLocator::Get<AccountManager>();
    EXPECT_EQ(accounts->GetCharacterByUnitID("brannoc", true)->Equipment.Get(EquipmentSlotType::Weapon), "founders-blade");
    EXPECT_EQ(Splinters(), 2) << "three spent, one found";
    EXPECT_EQ(TextAt("WeaponDungeonPanel/_selectedCharacterName"), heir);
    EXPECT_FALSE(Robot::Find("WeaponDungeonPanel/_goButton") || Robot::Find("WeaponDungeonPanel/_craftGroup"));
    Tap("WeaponDungeonPanel/_backButton");
    ASSERT_TRUE(PlayUntil([] { return Robot::CanTap("ManageCharactersPanel/_backButton"); })) << Player::Sees();
}

TEST_F(WeaponDungeonPanelTest, WhoSetsOutAgainForWhatHeHasWonUnheardIsOnlyShownIt) {
    Tap("WeaponDungeonPanel/_goButton");
    ASSERT_TRUE(PlayUntil(IsFighting)) << Player::Sees();
    Servers.Set({.What = Fault::Refused, .Path = "/api/battle/battlecomplete", .Status = 503});
    ASSERT_TRUE(WaitUntil([] { return Fell(true), Robot::CanTap("NetworkRetryPanel/_closeButton"); }));
    Robot::Tap("NetworkRetryPanel/_closeButton");
    EXPECT_TRUE(WaitForBox().starts_with("Battle Completion Error"));
    Robot::Tap("MessageBoxPanel/_okButton");
    ASSERT_TRUE(WaitFor("WeaponDungeonPanel/_goButton")) << Player::Sees();
    Servers.Set({});
    Robot::Tap("WeaponDungeonPanel/_goButton");
    ASSERT_TRUE(WaitUntil([] { return Robot::Find("RewardPanel") || Robot::Find("MessageBoxPanel"); })) << Player::Sees();
    Robot::Run(1);
    EXPECT_FALSE(Robot::Find("MessageBoxPanel")) << TextAt("MessageBoxPanel/_message");
    ASSERT_TRUE(PlayUntil([] { return Robot::CanTap("WeaponDungeonPanel/_backButton"); })) << Player::Sees();
    EXPECT_FALSE(Robot::Find("WeaponDungeonPanel/_goButton"));
    EXPECT_EQ(Splinters(), 2) << "three spent, one found";
    ForgetComplaints();
}

TEST_F(WeaponDungeonPanelTest, AGreyButtonSaysWhatItsHeroStillNeeds) {
    for (const auto& [level, tier, reason] :
         {std::tuple(11, 2, "Brannoc must reach level 12 first."), {13, 1, "Brannoc needs tier II gear in every slot first."}}) {
        Change([&](UserAccount& account) {
            ChangeHeroes(account, [&](Character& hero) {
                hero.CurrentLevel = hero.UnitDataID == "brannoc" ? level : 1;
                const std::string weapon = hero.Equipment.Get(EquipmentSlotType::Weapon);
                hero.Equipment = CharacterUtils::GetEquipmentForGivenTier(&hero, tier);
                hero.Equipment[EquipmentSlotType::Weapon] = weapon;
            });
        });
        Robot::Tap("WeaponDungeonPanel/_goButton");
        EXPECT_EQ(TextAt("ErrorStingerPanel/_text"), reason);
    }
}

TEST_F(WeaponDungeonPanelTest, TooFewSplintersTheSmithsTurnAndAHeroWhoIsGone) {
    Change([](UserAccount& account) { account.CraftItems.Edit().Items["crown-splinter"] = 2; });
    Tap("WeaponDungeonPanel/_goButton");
    EXPECT_TRUE(WaitForBox().starts_with("Need More"));
    Robot::Tap("MessageBoxPanel/_okButton");
    Tap("ItemDeepLinkPopUpPanel/_closeButton");

    auto* panel = ServiceLocator::Get<UIManager>()->Get(*Class::Find("WeaponDungeonPanel"));
    const auto wayBack = panel->BreadCrumb();
    panel->Close(false);
    Robot::Run(0.5f);
    Change([](UserAccount& account) {
        ChangeHeroes(account, [](Character& hero) {
            hero.IsUnlocked = hero.UnitDataID != "brannoc";
            hero.Equipment = CharacterUtils::GetEquipmentForGivenTier(&hero, 1);
        });
    });
    wayBack->Load();
    Robot::Run(0.5f);
    EXPECT_NE(TextAt("WeaponDungeonPanel/_selectedCharacterName"), "Brannoc");
    EXPECT_TRUE(Robot::Find("WeaponDungeonPanel/_craftGroup"));
    Tap("WeaponDungeonPanel/_craftLinkButton");
    EXPECT_TRUE(PlayUntil([] { return Robot::Find("ManageCharactersPanel/_equipmentDeeplink"); })) << Player::Sees();
}
