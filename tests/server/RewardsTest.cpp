/*
 * Gives lists of loot to a player and compares both the answer, written as text, and the account
 * afterwards. The answer tells what was really received, so it can differ from what was asked for:
 * bonuses are added, surplus is cut off and entries without effect are left out. The order in a
 * list isn't always the order in which it takes effect.
 */
#include "model/account/AccountProgressInfo.h"
#include "model/account/AchievementInfo.h"
#include "model/account/UserEnergyInfo.h"
#include "model/characters/ModInventory.h"
#include "tests/server/CallerTest.h"

struct RewardsTest : CallerTest {};

TEST_F(RewardsTest, ShardsRecruitOnlyWhereThatIsMeantAndGrowWithHearts) {
    LootData shards = Loot(LootType::Character, 4, "cid");
    shards._unlockCharacter = false;
    EXPECT_EQ(Text(Give({shards})), "cid 4");
    EXPECT_FALSE(Hero("cid").IsUnlocked);
    // The shards add up over both calls: 4 + 4 + 1 + 1 = 10. The entries that keep the default of
    // _unlockCharacter are what recruits him.
    Give({Loot(LootType::MinimumCharacterLevel, 2), shards, Loot(LootType::Character, 1, "cid"),
          Loot(LootType::Character, 1, "cid")});
    EXPECT_TRUE(Hero("cid").IsUnlocked);
    EXPECT_EQ(Hero("cid").ShardProgress, 10);
    EXPECT_EQ(Hero("cid").Equipment.size(), 1u);
    // Fits both heroes at the minimum level of 2, also the one recruited by a later entry of the
    // same list.
    EXPECT_EQ(Hero("cid").CurrentLevel + Hero("bob").CurrentLevel, 4);

    Edit([](Caller& me) { me.Account.AchievementInfo.Edit().Achievements["anns-feat"].State = AchievementState::Claimed; });
    // The claimed feat adds one shard to each of Ann's two gains: 3 + 1 and 2 + 1 make 7. Bob gets
    // the plain 2.
    EXPECT_EQ(Text(Give({Loot(LootType::Character, 3, "ann"), Loot(LootType::CharacterShards, 2)}, {"ann", "bob"})),
              "ann 4, CharacterShards 2");
    EXPECT_EQ(Hero("ann").ShardProgress, 7) << "her heart counts both times";
    EXPECT_EQ(Hero("bob").ShardProgress, 2);
}

TEST_F(RewardsTest, TheGuildLearnsFirstAndHeroesStopAtItsLevel) {
    Edit([](Caller& me) { me.EditEnergy("vigour").EnergyAmount = 50; });
    Clock::Stop(MONDAY_NOON + 36'000);
    // The guild's XP stands second but has to count first, or Ann would be stopped by the old
    // level. Of the 130 points 100 go into the new level and 30 remain.
    Give({Loot(LootType::CharacterXP, 5000), Loot(LootType::AccountLevelXP, 130)}, {"ann"});
    EXPECT_EQ(Me().AccountProgress->AccountXPProgress, 30);
    EXPECT_EQ(Hero("ann").CurrentLevel, 3);
    EXPECT_EQ(Hero("ann").XPProgress, 99);
    EXPECT_EQ(Energy(), 60) << "the hours before the new level don't fill its greater maximum";
    // From 30, 70 more points fill the 100 of the last step to level 4. The other 430 and the
    // second entry find no room and aren't answered.
    EXPECT_EQ(Text(Give({Loot(LootType::AccountLevelXP, 500), Loot(LootType::AccountLevelXP, 5)})), "AccountLevelXP 70");
    EXPECT_EQ(Me().AccountProgress->AccountLevel, 4);
}

TEST_F(RewardsTest, OnlyWhatWasGivenIsAnswered) {
    Edit([](Caller& me) { me.EditHero("bob").Equipment[EquipmentSlotType::Head] = "hat"; });
    LootData gear = Loot(LootType::GuaranteedGear, 1);
    gear._gearTierMin = gear._gearTierMax = 2;
    // The two chests answer one by one, and the second owl is left out as a duplicate. XP without
    // heroes, XP for an alliance and a negative amount give nothing, so the gold stays at 1000.
    EXPECT_EQ(Text(Give({gear, Loot(LootType::LootBox, 2, "chest"), Loot(LootType::Pet, 1, "owl"), Loot(LootType::Pet, 1, "owl"),
                         Loot(LootType::CharacterXP, 9), Loot(LootType::AllianceXP, 9), Loot(LootType::Currency, -5, "gold")})),
              "helm 1, iron 1, iron 1, owl 1");
    EXPECT_EQ(Has("helm"), 1);
    EXPECT_EQ(Has("iron"), 2);
    EXPECT_EQ(Has("gold"), 1000);
    EXPECT_EQ(*Hero("ann").Equipment.Find(EquipmentSlotType::Head), "cap");
}

TEST_F(RewardsTest, EachStoneIsItsOwnEntryAlsoInAFullBag) {
    auto given = Give({Loot(LootType::Mod, 2, "granite"), Loot(LootType::Mod, 1, "marble")});
    ASSERT_EQ(Text(given), "granite 1, granite 1, marble 1");
    // Equal stones must not share an id, since GetMod finds them by it.
    EXPECT_NE(given[0]._modId, given[1]._modId);
    EXPECT_TRUE(Me().Mods->GetMod(given[0]._modId)->SubStats.empty());
    EXPECT_EQ(Me().Mods->GetMod(given[2]._modId)->SubStats.Get(StatType::CastSpeed), 1) << "the only roll with a weight";
}
