/*
 * Cuts every living hero to a tenth of his health in each frame with a mourner about, and expects
 * the battle to end within 180 seconds all the same.
 */
#include "tests/battle/session/FightTest.h"

TEST_F(FightTest, TheChapelsWaterHealsThePartyWholeHoweverHurtItIs) {
    Begin(ParamsOf("hall-of-oaths"));
    bool wasThere = false;
    for (; !IsOver() && Encounters->BattleTime() < 180; Step()) {
        const bool mourns = Enemies().FirstOrDefault([](const Unit* enemy) { return enemy->UnitData->_guid == "mourner"; });
        for (Unit* hero : Units->PlayerUnits())
            if (mourns && hero->IsAlive())
                hero->HitPointsStat()->SetCurrent(hero->HitPointsStat()->Max() / 10);
        wasThere |= mourns;
        Kill(Enemies());
    }
    // Without this the test would also pass if no mourner ever came.
    EXPECT_TRUE(wasThere);
    EXPECT_TRUE(IsOver()) << "the party still waits at the font";
}
