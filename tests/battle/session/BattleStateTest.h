#pragma once
#include "account/AccountManager.h"
#include "assets/ClientStaticDataManager.h"
#include "battle/encounters/EncounterManager.h"
#include "battle/session/BattleBridgeState.h"
#include "battle/session/BattleState.h"
#include "combat/units/UnitManager.h"
#include "model/account/UserAccount.h"
#include "model/battle/BattleData.h"
#include "model/globals/GlobalsData.h"
#include "tests/start/ClientTest.h"

/// Battles of the whole client, against the local servers.
struct BattleStateTest : ClientTest {
    using ClientTest::ClientTest;

    static GameStateManager& States() { return *ServiceLocator::Get<GameStateManager>(); }
    static BattleState& Battle() { return *States().GetState<BattleState>(); }
    static StaticDataManager& Catalogue() { return *ServiceLocator::Get<StaticDataManager>(); }
    static BattleData* Bridge() { return Catalogue().Get<BattleData>("toll-bridge"); }
    static int Gold() { return ServiceLocator::Get<AccountManager>()->GetCurrencyAmount(Catalogue().Globals()->_softCurrency); }
    static int Energy() { return ServiceLocator::Get<AccountManager>()->GetEnergyAmount(Catalogue().Globals()->_campaignEnergy); }
    static std::string Where() {
        if (!ServiceLocator::IsBound<GameStateManager>())
            return "";
        return std::string(Battle().Active() ? Battle().CurrentStateName() : States().CurrentStateName());
    }
    static bool IsFighting() { return Where() == "BattleInProgressState"; }

    void GoHome() {
        Launch();
        ASSERT_TRUE(PlayUntilHome());
    }
    static void SetOut(BattleData* battle = Bridge()) {
        const std::vector<Shared<Character>> heroes(Account().Characters->begin(), Account().Characters->begin() + 3);
        States().GetState<BattleBridgeState>()->LoadBattle(battle, heroes, {.PlayerComp = {heroes}, .MainTank = heroes[0]});
    }
    static void KillEnemies() {
        if (IsFighting())
            for (Unit* unit : ServiceLocator::Get<UnitManager>()->Units())
                if (!unit->PlayerControlled && unit->IsAlive())
                    unit->Die();
    }
    static bool Win() {
        return WaitUntil([] { return KillEnemies(), Where() == "BattleEndSubState"; });
    }
    static void Quit() { ServiceLocator::Get<EncounterManager>()->ForceEndCombat(false, false); }
    /// Ends at home, whatever is shown on the way.
    bool WinAndGoHome() {
        return PlayUntil([] { return KillEnemies(), Player::IsAtHome(); });
    }
    /// Real time, which otherwise stands still while the server is asked.
    static void LetPass(int seconds) {
        for (int i = 0; i < seconds; i++)
            Frame::Run(1);
    }
};
