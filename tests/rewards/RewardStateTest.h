/*
 * Sets up tests of the reward screen: loot is granted to the account on the server, the client's
 * copy is refreshed to match, and the panels are then read and tapped by their widget paths. Give
 * does the grant and the refresh in one.
 */
#pragma once
#include "model/data/Records.h"
#include "rewards/RewardCard.h"
#include "rewards/RewardState.h"
#include "server/Caller.h"
#include "server/Rewards.h"
#include "tests/battle/session/BattleStateTest.h"

struct RewardStateTest : BattleStateTest {
    static RewardState& Rewards() { return *States().GetState<RewardState>(); }
    static AccountManager& Accounts() { return *ServiceLocator::Get<AccountManager>(); }
    static LootData Loot(LootType type, int amount, std::string_view id = {}) {
        return {type, amount, id.empty() ? nullptr : Catalogue().Get<StaticData>(id)};
    }
    /// As a call would that answers with loot.
    std::vector<LootData> Give(const std::vector<LootData>& loot, const std::vector<std::string>& fighters = {}) {
        std::vector<LootData> given;
        ChangeOnServer(Account().Id, [&](UserAccount& account) {
            Caller caller(account);
            given = Grant(caller, loot, fighters);
        });
        Await(Accounts().RefreshAccount());
        return given;
    }
    /// By the record's id.
    static std::map<std::string, int> CardsIn(std::string_view place) {
        // Cards of one id are added up: two of gold with 30 and 40 read as 70.
        std::map<std::string, int> amounts;
        for (const RewardCard* card : Robot::At(place).Owner().GetAllInChildren<RewardCard>())
            amounts[card->Loot()._data._guid] += card->Loot()._amount;
        return amounts;
    }
    static void TapWhenThere(std::string_view place) {
        // A failed ASSERT returns from this function only, so the caller goes on.
        ASSERT_TRUE(WaitFor(place)) << place << "; " << Player::Sees();
        Robot::Tap(place);
    }
    /// Whatever gear has dropped is dealt with on the way.
    void WinAndChoose(const std::string& onRewards, const std::string& onGear) {
        // The comma makes each poll kill what enemies there are before it asks for the state.
        ASSERT_TRUE(WaitUntil([] { return KillEnemies(), Where() == "RewardState"; }));
        TapWhenThere("WinLosePanel/_continueButtonGraphic");
        Robot::Run(1);
        // If the button can't be tapped, the choice is made in the gear's panel instead.
        if (Robot::CanTap("RewardPanel/" + onRewards))
            return Robot::Tap("RewardPanel/" + onRewards);
        Robot::Tap("RewardPanel/_closeButton/Box");
        TapWhenThere("NeedOrGreedPanel/" + onGear);
    }
};
