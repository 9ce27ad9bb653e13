/*
 * Checks what the battle's event log writes down and what it counts for the heroes. Effects,
 * finished abilities and buffs are sent in through the units or straight into the log, and the
 * newest entry or the usage tables are then read back. The tables are kept by hero id, and what
 * enemies do or receive does not enter them.
 */
#include "battle/session/BattleEventLog.h"
#include "battle/encounters/EncounterManager.h"
#include "combat/movement/UnitCommand.h"
#include "engine/scene/Object.h"
#include "tests/combat/effects/EffectsTest.h"

struct BattleEventLogTest : EffectsTest {
    // Bound while the fixture is constructed, which works because the base class has already set
    // up Encounters by then.
    BattleEventLog& Events = Encounters->BattleEventLog();
};

TEST_F(BattleEventLogTest, ItTellsOfHitPointsAndLivesOnly) {
    Foe->Owner().SetName("Bob");
    // Clears what the setup has logged, so the entries below can be read by index from 0.
    Events.ResetLog();
    Step(0.5f);
    // Neither a change of nothing nor a change of MoveSpeed may leave a line. The three calls
    // after them make four lines, since the 1500 damage is also reported as a death.
    Hit(0);
    Apply(R"("_calculationType": "FixedAmount", "_statType": "MoveSpeed", "_effectValue": -5)");
    Hit(12);
    Apply(R"("_calculationType": "FixedAmount", "_effectValue": -1500)", {.Target = Foe});
    Apply(R"("_effectType": "Resurrect")");
    std::string texts;
    for (const BattleEventLogItem& item : Events.Log)
        texts += item.Tag + "|";
    ASSERT_EQ(texts, "Bob healed 12 HP.|Bob recieved 1500 damage.|Bob died.|Bob ressed.|");
    EXPECT_TRUE(Events.Log[0].CasterIsPlayer);
    // That effect was given a target but no source, and the log puts NULL in place of the name.
    EXPECT_EQ(Events.Log[1].CasterName, "NULL");
    EXPECT_EQ(Events.Log[1].Amount, -1500);
    EXPECT_EQ(Events.Log[1].TimeStamp, 0.5f);
}

TEST_F(BattleEventLogTest, FinishedAbilitiesOfThePlayersAreCountedAndThoseOfPlainEnemiesSayNothing) {
    const Unit* hero = Hero("brannoc", {0, 0, 0});
    AbilityCommand command(NewAbility(R"("_displayName": "Trial")"));
    // Reads the entry at the back, so it relies on the call above having added one, even for an
    // enemy whose entry has the priority Never.
    auto complete = [&](const Unit* caster) {
        Events.AddSkillCompleteEvent(*caster, &command);
        return std::pair(Events.Log.back().EventType, Events.Log.back().Priority);
    };
    command.Ability->IsBasicSkill = false;
    EXPECT_EQ(complete(hero), std::pair(BattleEventType::AbilityComplete, BattleEventPriority::High));
    EXPECT_EQ(Events.Log.back().Tag, "<color=#0000FFFF>Brannoc</color>  >>>  <b><color=#ffb84d>Trial</color></b>");
    EXPECT_EQ(complete(Foe), std::pair(BattleEventType::AbilityComplete, BattleEventPriority::Never));
    command.Ability->IsBasicSkill = true;
    EXPECT_EQ(complete(hero), std::pair(BattleEventType::AbilityComplete, BattleEventPriority::Low));
    command.IsCanceled = true;
    EXPECT_EQ(complete(hero), std::pair(BattleEventType::AbilityCancel, BattleEventPriority::Never));
    // The hero finished the ability once as a special and once as a basic skill. The cancelled try
    // does not count, and the enemy's use adds no second key.
    EXPECT_EQ(Events.PlayerCharacterAbilityUsages["brannoc"].Get("trial"), 2);
    EXPECT_EQ(Events.PlayerCharacterAbilityUsages.size(), 1u);
}

TEST_F(BattleEventLogTest, AHerosBuffsAreCountedByKindAndGiver) {
    Unit* hero = Hero("brannoc", {0, 0, 0});
    const BuffData& cheer = NewBuff("cheer", R"("_stackLimit": 9)");
    // Three come from the ally and one from the hero himself, so there are two entries and the
    // first holds an amount of 3. The stack limit of 9 leaves room for all four.
    for (Unit* giver : {Ally, Ally, hero, Ally})
        hero->ReceiveBuffEffect(cheer, {.Source = giver, .Target = hero});
    // This one goes to the enemy, and the table must still have the hero as its only key.
    Give(cheer);
    ASSERT_EQ(Events.PlayerCharacterBuffsRecieved.size(), 1u);
    const std::vector<BuffUsageInfo>& received = Events.PlayerCharacterBuffsRecieved["brannoc"];
    ASSERT_EQ(received.size(), 2u);
    EXPECT_EQ(std::pair(received[0].SourceId, received[0].Amount), std::pair(std::string("dummy"), 3));
    Foe->Buffs->RemoveBuffs();
    EXPECT_EQ(Events.Log.back().EventType, BattleEventType::BuffRemove);
    EXPECT_EQ(Events.Log.back().BuffName, "cheer");
}
