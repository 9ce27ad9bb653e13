/*
 * Fights in the eel market and watches for what the encounter does by itself: new enemies, spilt
 * hazards and the dive of the eelmonger. WinUntil fights on to a certain moment, while RunUntil
 * only lets time pass and keeps the party alive meanwhile.
 */
#include "combat/abilities/HazardManager.h"
#include "combat/effects/BuffSimulation.h"
#include "engine/base/Ground.h"
#include "tests/battle/session/FightTest.h"

struct EelmongerTest : FightTest {
    EelmongerTest() { Begin(ParamsOf("eel-market")); }
    static bool IsSpilt() { return !ServiceLocator::Get<HazardManager>()->GetHazardsByTag("spill").empty(); }
    // Gives up after 1200 frames and returns false. The heroes are healed to full before each
    // step, and so is the unit passed as unharmed, which the party would otherwise wear down.
    bool RunUntil(const std::function<bool()>& isThere, Unit* unharmed = nullptr) {
        for (int frames = 0; frames < 1200; frames++) {
            if (isThere())
                return true;
            for (Unit* unit : Units->Units())
                if (unit->PlayerControlled || unit == unharmed)
                    unit->HitPointsStat()->SetCurrent(unit->HitPointsStat()->Max());
            Step();
        }
        return false;
    }
};

TEST_F(EelmongerTest, SomethingMoreClimbsOutOfATub) {
    const int before = Enemies().Count();
    EXPECT_TRUE(RunUntil([&] { return Enemies().Count() > before; }));
}

TEST_F(EelmongerTest, TheDeckIsDryWhenHeComesWhoDivesAndIsSoonElsewhere) {
    auto find = [this](std::string_view id) {
        return Enemies().FirstOrDefault([id](const Unit* unit) { return unit->UnitData->_guid == id; });
    };
    // Both conditions are needed to catch the right moment, as a count of five alone could be
    // other enemies.
    WinUntil([&] { return Enemies().Count() == 5 && find("loose-eel"); });
    EXPECT_TRUE(RunUntil([] { return IsSpilt(); }));
    WinUntil([&] { return find("eelmonger"); });
    EXPECT_FALSE(IsSpilt());

    Unit* monger = find("eelmonger");
    EXPECT_TRUE(RunUntil([&] { return !monger->CanBeTargeted(); }, monger));
    // His place is noted while he can't be targeted, and he must come up more than 3 away from it.
    const Vec3 before = monger->Position();
    EXPECT_TRUE(RunUntil([&] { return monger->CanBeTargeted(); }, monger));
    EXPECT_GT(FlatDistance(monger->Position(), before), 3);
}
