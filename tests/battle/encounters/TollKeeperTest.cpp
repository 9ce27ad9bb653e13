/*
 * Fights up to the toll keeper and drives him through his stages by holding his health at a chosen
 * share. RunUntil sets that share before each step, and Does reads from his current command what
 * he is about. Door keeps the place where he was first seen, so a test can tell whether he has run
 * off or come back.
 */
#include "combat/ai/UnitStrategyDriver.h"
#include "combat/movement/UnitCommand.h"
#include "engine/base/Ground.h"
#include "model/units/AIStrategyData.h"
#include "tests/battle/session/FightTest.h"

/// The last of the Toll Bridge, who has just opened his office.
struct TollKeeperTest : FightTest {
    TollKeeperTest() {
        Begin(ParamsOf("toll-bridge"));
        WinUntil([this] {
            Keeper = Enemies().FirstOrDefault(HasId("toll-keeper"));
            return bool(Keeper);
        });
        Door = Keeper->Position();
    }
    // Only living units match. The id is kept as a view, so it must outlive the returned function,
    // as a literal does.
    static std::function<bool(const Unit*)> HasId(std::string_view id) {
        return [id](const Unit* unit) { return unit->UnitData->_guid == id && unit->IsAlive(); };
    }
    int Lads() const { return Enemies().Filter(HasId("gnasher")).Count(); }
    /// With his health kept where it is wanted, and the heroes'.
    bool RunUntil(float health, const std::function<bool()>& isThere) {
        for (int frames = 0; frames < 1800; frames++) {
            // This is asked before the keeper is touched, so a wait for his leaving returns before
            // the empty Ref would be used below.
            if (isThere())
                return true;
            for (Unit* hero : Units->PlayerUnits())
                hero->HitPointsStat()->SetCurrent(hero->HitPointsStat()->Max());
            Keeper->HitPointsStat()->SetCurrent(int(float(Keeper->HitPointsStat()->Max()) * health));
            Step();
        }
        return false;
    }
    bool Does(AIStrategy action) const {
        // He may have no command at the moment, and then he does none of these things.
        const auto& command = Keeper->StrategyDriver->CurrentCommand;
        return command && command->Strategy == action;
    }

    Ref<Unit> Keeper;
    Vec3 Door;
};

TEST_F(TollKeeperTest, HeCallsHisLadsRunsAboutAndLeavesThemToBePaid) {
    const int lads = Lads();
    EXPECT_TRUE(RunUntil(1, [&] { return Lads() > lads; }));
    EXPECT_TRUE(RunUntil(0.75f, [&] { return Does(AIStrategy::MoveToRandomPoint); }));
    EXPECT_TRUE(RunUntil(0.75f, [&] { return FlatDistance(Keeper->Position(), Door) > 3; }));
    EXPECT_TRUE(RunUntil(0.4f, [&] { return Does(AIStrategy::MoveToSpawnPosition); }));
    EXPECT_TRUE(RunUntil(0.4f, [&] { return FlatDistance(Keeper->Position(), Door) < 1; }));
    // The lads he has so far are killed, so the two or more counted after he is gone must have
    // come since.
    Kill(Enemies().Filter(HasId("gnasher")));
    EXPECT_TRUE(RunUntil(0.4f, [&] { return !Keeper; }));
    // He is gone but his lads remain, so the battle isn't over until they are beaten too.
    EXPECT_GE(Lads(), 2);
    EXPECT_FALSE(IsOver());
    Win();
}

TEST_F(TollKeeperTest, CaughtHeIsTheLast) {
    // With no lads left his own death must end the battle, here within 90 frames.
    Kill(Enemies().Filter(HasId("gnasher")));
    Keeper->HitPointsStat()->SetCurrent(0);
    Keeper->AttemptDeath();
    for (int frames = 0; frames < 90 && !IsOver(); frames++)
        Step();
    EXPECT_TRUE(IsOver());
}
