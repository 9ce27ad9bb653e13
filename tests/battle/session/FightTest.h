#pragma once
#include "account/AccountManager.h"
#include "battle/encounters/EncounterManager.h"
#include "battle/session/BattleState.h"
#include "combat/units/UnitManager.h"
#include "model/account/UserAccount.h"
#include "model/battle/BattleData.h"
#include "model/units/UnitData.h"
#include "services/ServiceLocator.h"
#include "tests/Test.h"
#include "tools/fight/Fight.h"

/// Real battles through the real battle state, without screen or server. A test may change the records that it is given.
struct FightTest : testing::Test, Fight {
    std::shared_ptr<BattleStartParameters> ParamsOf(std::string_view battle, const std::vector<Hero>& heroes = {}) const {
        return Parameters(Get<BattleData>(battle), 1, heroes);
    }
    const BattleResult& Result() const { return *Battle->BattleResult; }
    static void ChangeAccount(const std::function<void(UserAccount&)>& change) {
        auto* accounts = ServiceLocator::Get<AccountManager>();
        auto account = std::make_shared<UserAccount>(Cloned(*accounts->UserAccount()));
        change(*account);
        accounts->UpdateUserAccount(account, true);
    }

    FilterableScope<Unit*> Enemies() const { return Units->Units().Filter(std::not_fn(&Unit::PlayerControlled)); }
    static Unit& Among(const FilterableScope<Unit*>& units, std::string_view id) {
        if (Unit* found = units.FirstOrDefault([&](const Unit* unit) { return unit->UnitData->_guid == id; }))
            return *found;
        throw std::runtime_error("there is no " + std::string(id));
    }
    static void Kill(const FilterableScope<Unit*>& units) {
        for (Unit* unit : units)
            if (unit->IsAlive())
                unit->Die();
    }
    /// Every enemy falls as soon as he is there.
    void WinUntil(const std::function<bool()>& isThere) {
        for (int frames = 0; !isThere(); frames++) {
            ASSERT_LT(frames, 300) << "it doesn't get there";
            Kill(Enemies());
            Step();
        }
    }
    const BattleResult& Win() {
        WinUntil([this] { return IsOver(); });
        return Result();
    }
};
