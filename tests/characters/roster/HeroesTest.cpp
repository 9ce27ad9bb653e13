/*
 * Brings the game to the home screen with an advanced account, and gives the hero tests their ways
 * to change that account, open the hero screen and look into a battle. Changes are made on the
 * server and then fetched by the client, so screens learn of them as they would in play. The waits
 * run frames until a condition holds, which is why reads such as Hero, Held and NumberAt belong
 * after them.
 */
#include "tests/characters/roster/HeroesTest.h"
#include "account/AccountManager.h"
#include "battle/session/BattleBridgeState.h"
#include "battle/session/BattleState.h"
#include "combat/units/UnitManager.h"
#include "engine/render/Particles.h"
#include "meta/home/HomeState.h"
#include "model/account/AccountProgressInfo.h"
#include "model/account/AchievementInfo.h"
#include "model/account/TrainingXPInfo.h"
#include "model/account/UserAccount.h"
#include "model/account/UserInventory.h"
#include "model/battle/BattleData.h"
#include "model/characters/Character.h"
#include "model/characters/ModInventory.h"
#include "model/data/Records.h"
#include "model/units/UnitData.h"
#include "tests/content/AdvancedAccount.h"
#include "ui/UIManager.h"

void HeroesTest::SetUp() {
    Launch();
    ASSERT_TRUE(PlayUntilHome());
    // Copies chosen sections and leaves the others, such as the account's id, as the fresh start
    // made them.
    Change([advanced = AdvancedAccount()](UserAccount& account) {
        account.AccountProgress = advanced->AccountProgress;
        account.FeatureUnlocks = advanced->FeatureUnlocks;
        account.TrainingXPInfo = advanced->TrainingXPInfo;
        account.Currencies = advanced->Currencies;
        account.CraftItems = advanced->CraftItems;
        account.Characters = advanced->Characters;
        account.Mods = advanced->Mods;
        account.Skins = advanced->Skins;
    });
    ASSERT_TRUE(PlayUntilHome());
}

// The flag is shared with the caller, so it still exists if the refresh ends after the waiting was
// given up.
static Task<> Refresh(std::shared_ptr<bool> done) {
    co_await ServiceLocator::Get<AccountManager>()->RefreshAccount();
    *done = true;
}

// Returns once the client has the new state. ChangeOnServer alone would leave it with the old one,
// which a few tests use on purpose.
void HeroesTest::Change(const std::function<void(UserAccount&)>& change) {
    ChangeOnServer(Account().Id, change);
    auto done = std::make_shared<bool>();
    Start(Refresh(done));
    EXPECT_TRUE(WaitUntil([&] { return *done; }));
}

void HeroesTest::Edit(UserAccount& account, const std::string& hero, const std::function<void(Character&)>& change) {
    // The hero must be in the account, since the result of the search is dereferenced unchecked.
    // The copy replaces the pointer and leaves the old object untouched for others who hold it.
    Shared<Character>& held = *std::ranges::find(account.Characters.Edit(), hero, &Character::UnitDataID);
    auto changed = std::make_shared<Character>(Cloned(*held));
    change(*changed);
    held = changed;
}

void HeroesTest::OpenAt(const std::string& hero) {
    // The button is on the home screen, so it is tapped just when the hero screen isn't open yet;
    // otherwise the selection moves straight to the other hero.
    if (Screen().State() != PanelState::Open)
        Tap({"_manageHeroes/_button"});
    Screen().SelectCharacter(hero);
    EXPECT_TRUE(WaitUntil([] { return Hall().CharacterPreview(); }));
}

void HeroesTest::Tap(std::initializer_list<std::string_view> places) {
    // Half a second in two steps, before a tap and after the last one, so that no place is tapped
    // while it is still sliding in.
    auto letMotionsEnd = [] { Frame::Run(0.25), Frame::Run(0.25); };
    for (std::string_view place : places) {
        WaitUntil([] { return !Robot::Find("WaitingPanel"); });
        letMotionsEnd();
        Robot::Tap(place);
    }
    letMotionsEnd();
}

const Unit* HeroesTest::InNextBattle(const std::string& hero) {
    Screen().Close(true);
    auto* states = ServiceLocator::Get<GameStateManager>();
    // Brannoc and Kestra fill up the team, with Brannoc as the tank, so the hero asked for should
    // be someone else.
    const std::vector heroes{Hero(hero), Hero("brannoc"), Hero("kestra")};
    states->GetState<BattleBridgeState>()->LoadBattle(Records().Get<BattleData>("toll-bridge"), heroes,
                                                      {.PlayerComp = {heroes}, .MainTank = heroes[1]});
    EXPECT_TRUE(WaitUntil([&] { return states->GetState<BattleState>()->CurrentStateName() == "BattleInProgressState"; }));
    for (Unit* unit : ServiceLocator::Get<UnitManager>()->PlayerUnits())
        if (unit->UnitData->_guid == hero)
            return unit;
    // Reached when the hero isn't among the player's units; callers have to check for it.
    return nullptr;
}

ManageCharactersPanel& HeroesTest::Screen() { return *ServiceLocator::Get<UIManager>()->Get<ManageCharactersPanel>(); }
HomeStateUICharacterRenderer& HeroesTest::Hall() { return *HomeState::Current()->ManageCharacterRenderer; }

bool HeroesTest::IsCelebrating() {
    return std::ranges::any_of(Hall().Owner().GetAllInChildren<Particles>(),
                               [](Particles* sparks) { return sparks->Path().find("_celebration") != std::string::npos; });
}

Shared<Character> HeroesTest::Hero(const std::string& id) {
    return ServiceLocator::Get<AccountManager>()->GetCharacterByUnitID(id, false);
}

int HeroesTest::Held(const std::string& currency) { return Account().Currencies->Items.Get(currency); }

int HeroesTest::NumberAt(std::string_view place) {
    std::string text = TextAt(place);
    // Drops everything but digits: "+1,500" gives 1500, but a sign or decimal point is lost and
    // two numbers run together, "5/50" to 550. A text without digits makes stoi throw.
    std::erase_if(text, [](char sign) { return sign < '0' || sign > '9'; });
    return std::stoi(text);
}
