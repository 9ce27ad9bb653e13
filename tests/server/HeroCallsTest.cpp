#include "model/account/AchievementInfo.h"
#include "model/account/TrainingXPInfo.h"
#include "model/characters/ModInventory.h"
#include "model/net/CharacterRequests.h"
#include "tests/server/CallerTest.h"

static const std::string ANN = R"("CharacterId": "ann")";

struct HeroCallsTest : CallerTest {
    static std::string Crafting(const char* gear, bool forGems = false) {
        return Format(R"({0}, "Equipment": {{"_guid": "{1}"}}, "UseGearCurrency": {2})", ANN, gear, forGems ? "true" : "false");
    }
    static std::string Item(LootType type, const char* id, int amount, int stone = 0) {
        return Format(R"({{"ItemType": {0}, "Id": "{1}", "Amount": {2}, "SecondaryId": {3}}})", type, id, amount, stone);
    }
    static std::string Selling(const std::string& items) { return R"("SellItems": [)" + items + "]"; }
    static std::string Slot(const char* hero, const char* board, int slot = 0, int stone = 0) {
        return Format(R"("CharacterId": "{0}", "ModBoardId": "{1}", "SlotIndex": {2}, "ModId": {3})", hero, board, slot, stone);
    }
    std::string Wears() { return *Hero("ann").Equipment.Find(EquipmentSlotType::Head); }
    std::vector<int> Board(const char* hero, const char* board) { return Hero(hero).ModBoards.Find(board)->EquippedMods; }
    Shared<Mod> Stone(int id) { return Me().Mods->GetMod(id); }
};

TEST_F(HeroCallsTest, NothingIsDoneWithoutTheMeansOrForSomebodyElse) {
    LootData shards = Loot(LootType::Character, 10, "cid");
    shards._unlockCharacter = false;
    Give({shards, Loot(LootType::Character, 10, "ann"), Loot(LootType::TrainingXP, 500), Loot(LootType::CraftItem, 9, "iron"),
          Loot(LootType::Mod, 4, "granite"), Loot(LootType::Mod, 1, "marble"), Loot(LootType::CharacterXP, 100)},
         {"ann"});
    Do(EQUIP_MOD, Slot("ann", "wall", 0, 4));
    Edit([](Caller& me) { me.Account.Currencies.Edit().Items.clear(); });
    const std::pair<EndpointTraits, std::string> PAID[] = {
        {CRAFT_AND_EQUIP, Crafting("helm")},
        {CRAFT_AND_EQUIP, Crafting("helm", true)},
        {ADD_TRAINING_XP, ANN + R"(, "TrainingXPAmount": 1)"},
        {TIER_UP_CHARACTER, ANN},
        {UPGRADE_ABILITY, ANN + R"(, "AbilityId": "shout")"},
        {UNLOCK_CHARACTER_SKIN, ANN + R"(, "SkinId": "red", "UseCurrency": true)"},
        {EQUIP_MOD, Slot("ann", "wall", 0, 1)},
        {UNEQUIP_MOD, Slot("ann", "wall")},
        {UPGRADE_MOD_BOARD, Slot("ann", "wall")},
        {FUSE_MOD, R"("ModsToFuse": {"1": [2, 3]})"},
        {ENHANCE_MOD, R"("ModId": 5)"}};
    for (auto [endpoint, fields] : PAID) {
        std::string why = Refused(endpoint, fields);
        EXPECT_TRUE(why == "402 You can't afford that" || why == "403 That ability can't be upgraded now")
            << endpoint.Path << why;
        if (size_t name = fields.find("ann"); name != fields.npos)
            EXPECT_EQ(Refused(endpoint, fields.replace(name, 3, "cid")), "403 That hero isn't yours") << endpoint.Path;
    }
    const std::pair<EndpointTraits, std::string> STRANGE[] = {{EQUIP_MOD, Slot("bob", "edge", 0, 9)},
                                                              {FUSE_MOD, R"("ModsToFuse": {"9": [2, 3]})"},
                                                              {ENHANCE_MOD, R"("ModId": 9)"},
                                                              {LOCK_MOD, R"("ModId": 9)"},
                                                              {SELL_ITEMS, Selling(Item(LootType::Mod, "granite", 1, 9))}};
    for (auto& [endpoint, fields] : STRANGE)
        EXPECT_EQ(Refused(endpoint, fields), "403 That powerstone isn't yours") << endpoint.Path;
    Edit([](Caller& me) { me.Account.FeatureUnlocks.Edit().clear(); });
    for (int gated : {0, 2, 6})
        EXPECT_EQ(Refused(PAID[gated].first, PAID[gated].second), "403 That isn't unlocked yet");
}

TEST_F(HeroCallsTest, GearIsCraftedOrTakenFromTheBagOneStepAtATime) {
    EXPECT_EQ(Refused(CRAFT_AND_EQUIP, Crafting("helm")), "402 You can't afford that");
    Give({Loot(LootType::CraftItem, 5, "iron"), Loot(LootType::Equipment, 1, "any-helm"), Loot(LootType::Character, 0, "cid")});
    Do(CRAFT_AND_EQUIP, Crafting("helm"));
    EXPECT_EQ(Format("{0} {1} {2}", Wears(), Has("gold"), Has("iron")), "helm 800 3");
    EXPECT_EQ(Refused(CRAFT_AND_EQUIP, Crafting("helm", true)), "403 That hero can't wear that now");
    EXPECT_EQ(Refused(CRAFT_AND_EQUIP, Crafting("crown")), "403 That gear's battle isn't won yet");
    Fight("armoury", 1);
    EXPECT_EQ(Refused(CRAFT_AND_EQUIP, Crafting("crown", true)), "403 That can't be crafted so");

    EXPECT_EQ(Refused(EQUIP_CHARACTERS, R"("CharactersEquipmentPairs": {"bob": ["any-helm"]})"),
              "403 That hero can't wear that now");
    EXPECT_EQ(Refused(EQUIP_CHARACTERS, R"("CharactersEquipmentPairs": {"cid": ["helm"]})"), "402 You don't have that many");
    Do(EQUIP_CHARACTERS, R"("CharactersEquipmentPairs": {"cid": ["any-helm"]})");
    EXPECT_EQ(*Hero("cid").Equipment.Find(EquipmentSlotType::Head), "helm");
    EXPECT_EQ(Has("any-helm") + Has("cap"), 0);
}

TEST_F(HeroCallsTest, OnlyWhatIsSpareIsSold) {
    Give({Loot(LootType::Equipment, 2, "helm"), Loot(LootType::Equipment, 1, "any-helm"), Loot(LootType::Skin, 3, "red"),
          Loot(LootType::Mod, 3, "granite"), Loot(LootType::Character, 14, "ann"), Loot(LootType::Character, 14, "bob")});
    Do(TIER_UP_CHARACTER, ANN);
    Do(EQUIP_MOD, Slot("ann", "wall", 0, 1));
    for (int i = 0; i < 2; i++)
        Do(LOCK_MOD, R"("ModId": 2, "Lock": true)");
    auto twice = [](const std::string& item) { return item + "," + item; };
    for (const std::string& items :
         {twice(Item(LootType::Equipment, "helm", 2)), Item(LootType::Equipment, "helm", -1), Item(LootType::Skin, "red", 3),
          Item(LootType::Character, "bob", 1), twice(Item(LootType::Character, "ann", 3)), Item(LootType::Mod, "granite", 1, 1),
          Item(LootType::Mod, "granite", 1, 2), Item(LootType::Mod, "granite", 2, 3), twice(Item(LootType::Mod, "granite", 1, 3)),
          Item(LootType::Currency, "gold", 1)})
        EXPECT_TRUE(Refused(SELL_ITEMS, Selling(items)).starts_with("40")) << items;

    std::string helm = Item(LootType::Equipment, "helm", 1);
    EXPECT_EQ(Text(Do(SELL_ITEMS,
                      Selling(helm + "," + Item(LootType::Equipment, "any-helm", 1)) + R"(, "DeSynthEquipmentIfPossible": true)")
                       .Loot),
              "iron 2, gold 30");
    EXPECT_EQ(Text(Do(SELL_ITEMS, Selling(helm + "," + Item(LootType::Mod, "marble", 1, 3) + "," +
                                          Item(LootType::Skin, "red", 2) + "," + Item(LootType::Character, "ann", 4)))
                       .Loot),
              "gold 51, gems 14, echoes 20");
    EXPECT_EQ(Format("{0} {1} {2} {3} {4}", Has("gold"), Has("helm"), Has("red"), Hero("ann").ShardProgress, bool(Stone(3))),
              "781 0 1 0 False");
}

TEST_F(HeroCallsTest, HeroesGrowAsFarAsTheGuildAndTheirStarsAllow) {
    auto training = [](int xp) { return Format(R"({0}, "TrainingXPAmount": {1})", ANN, xp); };
    Give({Loot(LootType::TrainingXP, 120), Loot(LootType::Currency, 400, "gold")});
    EXPECT_EQ(Refused(ADD_TRAINING_XP, training(-5)), "400 The amount must be at least 1");
    EXPECT_EQ(Refused(ADD_TRAINING_XP, training(121)), "402 You don't have that much training experience");
    EXPECT_EQ(Refused(ADD_TRAINING_XP, training(200)), "403 No hero is trained beyond the guild's level");
    Do(ADD_TRAINING_XP, training(100));
    EXPECT_EQ(Format("{0} {1} {2}", Hero("ann").CurrentLevel, Me().TrainingXPInfo->TrainingXP, Has("gold")), "2 20 1200");

    const std::string SHOUT = ANN + R"(, "AbilityId": "shout")", NOT_NOW = "403 That ability can't be upgraded now";
    Do(UPGRADE_ABILITY, SHOUT);
    EXPECT_EQ(Refused(UPGRADE_ABILITY, SHOUT), NOT_NOW);
    EXPECT_EQ(Refused(TIER_UP_CHARACTER, ANN), "403 That hero can't be promoted now");
    Give({Loot(LootType::Character, 25, "ann")});
    Do(TIER_UP_CHARACTER, ANN);
    EXPECT_EQ(Refused(TIER_UP_CHARACTER, ANN), "403 That hero can't be promoted now");
    EXPECT_EQ(Refused(UPGRADE_ABILITY, ANN + R"(, "AbilityId": "roar")"), NOT_NOW);
    Do(UPGRADE_ABILITY, SHOUT);
    EXPECT_EQ(
        Format("{0} {1} {2} {3}", Hero("ann").ShardProgress, Hero("ann").AbilityUpgrades.Get("shout"), Has("gold"), Has("gems")),
        "15 2 100 94");
}

TEST_F(HeroCallsTest, SkinsAreBoughtOrEarnedOnce) {
    const std::string RED = ANN + R"(, "SkinId": "red")", LOYAL = ANN + R"(, "SkinId": "loyal")",
                      BUY = R"(, "UseCurrency": true)";
    EXPECT_EQ(Refused(ASSIGN_CHARACTER_SKIN, RED), "403 That skin isn't yours");
    EXPECT_EQ(Refused(UNLOCK_CHARACTER_SKIN, LOYAL + BUY), "403 That can't be bought");
    EXPECT_EQ(Refused(UNLOCK_CHARACTER_SKIN, LOYAL), "403 That skin isn't earned yet");
    Edit([](Caller& me) { me.Account.AchievementInfo.Edit().Achievements["anns-feat"].State = AchievementState::Claimed; });
    EXPECT_EQ(Refused(UNLOCK_CHARACTER_SKIN, RED), "403 That skin isn't earned yet");
    Do(UNLOCK_CHARACTER_SKIN, LOYAL);
    Do(UNLOCK_CHARACTER_SKIN, RED + BUY);
    EXPECT_EQ(Refused(UNLOCK_CHARACTER_SKIN, RED + BUY), "409 That skin is yours already");
    EXPECT_EQ(Refused(ASSIGN_CHARACTER_SKIN, R"("CharacterId": "bob", "SkinId": "red")"), "403 That is another hero's skin");
    Do(ASSIGN_CHARACTER_SKIN, RED);
    EXPECT_EQ(Format("{0} {1} {2}", Hero("ann").SkinId, Has("gems"), Has("loyal")), "red 60 1");
}

TEST_F(HeroCallsTest, AStoneIsInOnePlaceAndOnlyTakingItOutCosts) {
    Give({Loot(LootType::Mod, 2, "granite"), Loot(LootType::Mod, 1, "flint")});
    EXPECT_EQ(Refused(EQUIP_MOD, Slot("ann", "wall", 0, 3)), "403 That powerstone doesn't fit there");
    EXPECT_EQ(Refused(EQUIP_MOD, Slot("ann", "wall", 1, 3)), Refused(EQUIP_MOD, Slot("ann", "wall", -1, 3)));
    EXPECT_EQ(Refused(EQUIP_MOD, Slot("ann", "edge", 0, 1)), "409 That board isn't in use");
    EXPECT_EQ(Refused(ASSIGN_MOD_BOARD, Slot("bob", "wall")), "403 That is another hero's board");
    Do(EQUIP_MOD, Slot("bob", "edge", 0, 1));
    Do(EQUIP_MOD, Slot("ann", "wall", 0, 1));
    EXPECT_EQ(Board("bob", "edge"), std::vector{0});
    EXPECT_EQ(Has("gold"), 1000);
    Do(EQUIP_MOD, Slot("ann", "wall", 0, 2));
    EXPECT_EQ(Board("ann", "wall"), (std::vector{2, 0}));
    EXPECT_EQ(Stone(1)->CharacterEquipped + Stone(2)->CharacterEquipped + Stone(2)->ModBoardEquipped, "annwall");

    EXPECT_EQ(Refused(UPGRADE_MOD_BOARD, Slot("ann", "wall")), "403 That hero's level is too low");
    Give({Loot(LootType::MinimumCharacterLevel, 2)});
    Do(UPGRADE_MOD_BOARD, Slot("ann", "wall"));
    EXPECT_EQ(Refused(UPGRADE_MOD_BOARD, Slot("ann", "wall")), "403 That board is at its last level");
    Do(EQUIP_MOD, Slot("ann", "wall", 1, 3));
    Do(ASSIGN_MOD_BOARD, Slot("ann", "edge"));
    Do(EQUIP_MOD, Slot("ann", "edge", 0, 2));
    EXPECT_EQ(Board("ann", "wall"), (std::vector{0, 3}));
    Do(UNEQUIP_MOD, Slot("ann", "wall", 1));
    EXPECT_EQ(Refused(UNEQUIP_MOD, Slot("ann", "wall", 1)), "409 That slot is empty");
    EXPECT_EQ(Format("{0} {1} {2}", Hero("ann").CurrentModBoard, Board("ann", "edge")[0], Has("gold")), "edge 2 300");
}

TEST_F(HeroCallsTest, StonesGrowByFusingAndEnhancing) {
    Give({Loot(LootType::Mod, 5, "granite"), Loot(LootType::Mod, 1, "flint"), Loot(LootType::Mod, 1, "marble"),
          Loot(LootType::CraftItem, 3, "iron")});
    Do(EQUIP_MOD, Slot("ann", "wall", 0, 1));
    for (const char* plan : {R"("2": [3])", R"("2": [3, 3])", R"("2": [2, 3])", R"("2": [1, 3])", R"("2": [3, 7])", R"("7": [])",
                             R"("1": [2, 3], "4": [3, 5])", R"("1": [2, 3], "2": [4, 5])", ""})
        EXPECT_TRUE(Refused(FUSE_MOD, Format(R"("ModsToFuse": {{{0} }})", plan)).starts_with("40")) << plan;
    Do(FUSE_MOD, R"("ModsToFuse": {"1": [2, 3], "4": [5, 6]})");
    EXPECT_EQ(Format("{0} {1} {2} {3} {4}", Stone(1)->ModDataId, Stone(1)->CharacterEquipped, Me().Mods->AllMods.size(),
                     Has("gold"), Has("iron")),
              "marble ann 3 880 1");

    for (const char* line : {R"("ModId": 1, "StatIndex": 0)", R"("ModId": 1, "StatIndex": 1)"}) {
        Do(ENHANCE_MOD, line);
        EXPECT_EQ(Refused(ENHANCE_MOD, line), "409 That stat is at its best");
    }
    EXPECT_EQ(Refused(ENHANCE_MOD, R"("ModId": 1, "StatIndex": 2)"), Refused(ENHANCE_MOD, R"("ModId": 1, "StatIndex": -1)"));
    EXPECT_EQ(Format("{0} {1} {2} {3}", Stone(1)->PrimaryStatModifierIndex, Stone(1)->SubStats.Get(StatType::CastSpeed, -1),
                     Has("gems"), Has("iron")),
              "1 0 86 0");
}
