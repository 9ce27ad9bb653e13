/*
 * Runs the home panel and the badge rules against the game's own records with a new account. The
 * fixture starts the account manager and gives it that account; one test taps each locked door,
 * the other puts every badge query to the rules.
 */
#include "account/AccountManager.h"
#include "meta/home/HomePanel.h"
#include "model/account/UserAccount.h"
#include "model/data/Dictionaries.h"
#include "model/globals/FeatureUnlockData.h"
#include "realtime/SessionManager.h"
#include "tests/content/GameRecords.h"
#include "tests/ui/ScreenTest.h"
#include "ui/controls/BadgeRules.h"
#include "ui/controls/Lockable.h"

/// The home screen with the game's own records, for a new player.
struct HomeCatalogueTest : ScreenTest {
    // Members are initialised before this body, in the order of their declaration: `Records` binds
    // the data services, then `Account` is made through it. So both exist when the account manager
    // starts.
    HomeCatalogueTest() {
        ServiceLocator::Bind<AccountManager>(std::make_shared<SingletonProvider<AccountManager>>());
        ServiceLocator::Bind<SessionManager>(std::make_shared<SingletonProvider<SessionManager>>());
        Manager = ServiceLocator::Get<AccountManager>();
        Manager->Initialize();
        Manager->UpdateUserAccount(Account);
    }

    GameRecords Records;
    std::shared_ptr<UserAccount> Account = Records.NewAccount();
    AccountManager* Manager;
};

TEST_F(HomeCatalogueTest, EveryLockCanBeTappedAndNamesItsBattle) {
    auto* home = Make({"HomePanel", "ErrorStingerPanel"})->Open<HomePanel>();
    Robot::Settle();
    int locks = 0;
    for (Lockable* door : home->Owner().GetAllInChildren<Lockable>())
        if (door->IsLocked()) {
            locks++;
            Robot::Tap(door->Owner().Name());
            EXPECT_TRUE(Robot::At<Text>("ErrorStingerPanel/_text").Value().starts_with("Win at ")) << door->Owner().Name();
        }
    // Without a single locked door the loop above would pass having checked nothing.
    EXPECT_GT(locks, 0);
}

TEST_F(HomeCatalogueTest, EveryBadgeFindsItsRecords) {
    std::vector<FeatureUnlockData*> features;
    Records->Get(features);
    for (const FeatureUnlockData* feature : features)
        Account->FeatureUnlocks.Edit()[feature->_guid] = true;
    // Only an exception fails here; whether the badge holds is not looked at.
    for (auto& [name, query] : NamesOf(BadgeQuery()).Entries)
        EXPECT_NO_THROW(BadgeRules(*Manager, *Records).Holds(BadgeQuery(query))) << name;
}
