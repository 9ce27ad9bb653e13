/*
 * Tests what it costs to start a battle, what a reported result pays, and how energy is refilled.
 * The first fixture works on the small set of records in CallerTest.cpp, so the expected sums can
 * be worked out by hand from there. The second loads the records beside the program and plays five
 * campaigns from end to end, keeping its own count of the loot. In both, a battle is started first
 * and then reported with the id that the start returned.
 */
#include "engine/content/Content.h"
#include "model/account/TrainingXPInfo.h"
#include "model/account/UserEnergyInfo.h"
#include "model/battle/BattleData.h"
#include "model/campaign/CampaignData.h"
#include "model/campaign/WorldData.h"
#include "model/characters/CharacterUtils.h"
#include "model/characters/EquipmentData.h"
#include "model/globals/GlobalsData.h"
#include "model/net/BattleRequests.h"
#include "model/net/CharacterRequests.h"
#include "model/net/StoreRequests.h"
#include "tests/server/CallerTest.h"

// The player begins with ann and bob, 1000 gold, 100 gems, and 60 each of vigour and oil.
struct BattleCallsTest : CallerTest {
    // The text in more must not be empty, since a comma already stands before it.
    static std::string Naming(const std::string& battle, const std::string& more) {
        return R"("BattleData": {"_guid": ")" + battle + "\"}, " + more;
    }
    // Gives -1 for a battle without any progress, which keeps it apart from one that was lost with
    // 0 stars.
    int Stars(const std::string& battle) {
        auto* best = Me().AccountBattleProgress->Find(battle);
        return best ? int(best->Progress) : -1;
    }
};

TEST_F(BattleCallsTest, OnlyWhatIsOpenAndPaidForStarts) {
    // The armoury costs 31 oil, so 30 is one too few.
    Edit([](Caller& me) { me.EditEnergy("oil").EnergyAmount = 30; });
    // Each case breaks one rule. The chapel, for instance, comes after the bridge in the same
    // world, and the bridge hasn't been won yet.
    const char* cases[][3] = {{"gold", "ann", "404 There is no such battle"},
                              {"chapel", "ann", "403 That battle is locked"},
                              {"bridge", "rat", "403 That hero isn't yours"},
                              {"trial", "cid", "403 That hero isn't yours"},
                              {"armoury", "ann", "402 You can't afford that"}};
    for (auto& [battle, hero, why] : cases)
        EXPECT_EQ(Refused(BATTLE_START, Naming(battle, Format(R"("Characters": ["{0}"])", hero))), why) << battle;
    Start("trial");
    // The trial belongs to a challenge that is open on Mondays, and a day later it is Tuesday.
    Clock::Stop(MONDAY_NOON + 86'400);
    EXPECT_EQ(Refused(BATTLE_START, Naming("trial", R"("Characters": [])")), "403 That challenge isn't open today");
}

TEST_F(BattleCallsTest, WhoCrashedStartsAgainForNothingAndOnlyTheLastStartCounts) {
    // The bridge costs 5 vigour. The second start of the same battle is free, so 60 becomes 55 and
    // not 50, but it makes the first id worthless.
    std::string first = Start("bridge"), second = Start("bridge");
    EXPECT_EQ(Energy(), 55);
    EXPECT_EQ(Refused(BATTLE_COMPLETE, Report(first, "bridge", 3)), "409 That battle wasn't started");
    EXPECT_EQ(Refused(BATTLE_COMPLETE, Report(second, "chapel", 3)), "409 That battle wasn't started");
    EXPECT_EQ(Refused(BATTLE_COMPLETE, Report("", "bridge", 3)), "409 That battle wasn't started");
    EXPECT_EQ(Refused(BATTLE_COMPLETE, Report(second, "bridge", 4)), "400 A battle has up to three stars");
    // Starting another battle replaces the open one. The bridge's second id is void from here on,
    // and the next start of the bridge has to be paid again.
    Start("trial");
    EXPECT_EQ(Refused(BATTLE_COMPLETE, Report(second, "bridge", 3)), "409 That battle wasn't started");
    std::string last = Start("bridge");
    EXPECT_EQ(Energy(), 50) << "another battle came between";
    Do(BATTLE_COMPLETE, Report(last, "bridge", 3));
    EXPECT_EQ(Refused(BATTLE_COMPLETE, Report(last, "bridge", 3)), "409 That battle wasn't started");
    // The reported battle is closed, so this is a new start at full price: 50 becomes 45.
    Start("bridge");
    EXPECT_EQ(Energy(), 45);
}

TEST_F(BattleCallsTest, EachOutcomeOpensItsBoxes) {
    // A fight that was given up counts as lost whatever stars it reports, and it doesn't even pay
    // the box for losers.
    EXPECT_EQ(Fight("bridge", 3, R"("ForceQuit": true)"), "");
    EXPECT_EQ(Stars("bridge"), 0);
    // A defeat pays the loss box alone. The chest that the client says it found brings nothing.
    EXPECT_EQ(Fight("bridge", 0, R"("LootDropped": {"chest": 1})"), "gold 1");
    // Two rats carry a chest in this battle, so nine reported chests become two, one iron each.
    // The start box isn't carried by anyone here and is ignored.
    EXPECT_EQ(Fight("bridge", 2, R"("LootDropped": {"chest": 9, "start": 1})"),
              "gems 20, gold 10, CharacterXP 30, iron 1, iron 1");
    // The client's word that this is the first win is ignored, so there are no 20 gems. Fewer
    // stars also leave the best result at 2.
    EXPECT_EQ(Fight("bridge", 1, R"("FirstTime": true)"), "gold 10, CharacterXP 30");
    EXPECT_EQ(Stars("bridge"), 2);
    // Gold is 1000 + 1 + 10 + 10 and gems are 100 + 20. Four starts at 5 vigour leave 40 of the
    // 60.
    EXPECT_EQ(Format("{0} {1} {2} {3}", Has("gold"), Has("gems"), Has("iron"), Energy()), "1021 120 2 40");

    // The chapel takes its 40 oil on a win, so a defeat leaves all 60. The amount must still be
    // there at the start, which is why 20 isn't enough for another try.
    Fight("chapel", 0);
    EXPECT_EQ(Energy("oil"), 60);
    Fight("chapel", 1);
    EXPECT_EQ(Energy("oil"), 20);
    EXPECT_EQ(Refused(BATTLE_START, Naming("chapel", R"("Characters": [])")), "402 You can't afford that");
}

TEST_F(BattleCallsTest, OnlyOwnHeroesWhoStartedAndFoughtLearnAndEachOnce) {
    Give({Loot(LootType::Character, 0, "cid")});
    // Ann is named twice but learns once, 30 and not 60. Bob is owned but didn't start. Cid is
    // owned and started, but the bridge also lists him among its own npc characters. The empty
    // entry must do no harm.
    Do(BATTLE_COMPLETE, Report(Start("bridge", R"("ann", "ann", "cid")"), "bridge", 1, R"("CharacterResults": [
        {"Character": {"UnitDataID": "ann"}}, {"Character": {"UnitDataID": "ann"}}, {"Character": {"UnitDataID": "bob"}},
        {"Character": {"UnitDataID": "cid"}}, {}])"));
    EXPECT_EQ(Hero("ann").XPProgress, 30);
    EXPECT_EQ(Hero("bob").XPProgress + Hero("cid").XPProgress, 0);
}

TEST_F(BattleCallsTest, AnIntroductionPaysOnce) {
    // The introduction is reported without a start, hence the empty id. The second report still
    // raises the stars to 3, though it pays nothing.
    EXPECT_EQ(Text(Do(BATTLE_COMPLETE, Report("", "intro", 1)).Loot), "gold 1");
    EXPECT_EQ(Text(Do(BATTLE_COMPLETE, Report("", "intro", 3)).Loot), "");
    EXPECT_EQ(Stars("intro"), 3);
}

TEST_F(BattleCallsTest, AFarmIsSoManyWinsWithoutHeroes) {
    auto refused = [&](const char* battle, int attempts) {
        return Refused(FARM_BATTLE, Naming(battle, Format(R"("Attempts": {0})", attempts)));
    };
    Fight("bridge", 2);
    EXPECT_EQ(refused("bridge", 1), "403 That battle needs more stars first");
    // The armoury and the trial are won with three stars as well, so missing stars can't be why
    // they are refused below.
    for (const char* battle : {"bridge", "armoury", "trial"})
        Fight(battle, 3);
    EXPECT_EQ(refused("armoury", 1) + refused("trial", 1), "403 That battle can't be farmed403 That battle can't be farmed");
    // 0 and 51 attempts are both out of bounds and get the same answer, while 11 gets as far as
    // the price.
    EXPECT_EQ(refused("bridge", 0), refused("bridge", 51));
    // Two fights at the bridge have left 50 vigour, and eleven attempts would need 55.
    EXPECT_EQ(refused("bridge", 11), "402 You can't afford that");
    // Farming takes no heroes, so the demand for gear must not apply. The record is changed in
    // place and has to be put back right after the call.
    Records().Get<BattleData>("bridge")->_minimumGearTier = 9;  // he has won it all the same
    auto reply = Do(FARM_BATTLE, Naming("bridge", R"("Attempts": 2)"));
    Records().Get<BattleData>("bridge")->_minimumGearTier = 0;
    // Without heroes the 30 CharacterXP of each win turn into TrainingXP. Two wins cost 10 vigour,
    // which leaves 40.
    EXPECT_EQ(Text(reply.Loot), "gold 10, TrainingXP 30, gold 10, TrainingXP 30");
    EXPECT_EQ(Energy(), 40);
    ASSERT_TRUE(reply.UserAccount->TrainingXPInfo) << "a section that was edited twice is sent too";
    EXPECT_EQ(reply.UserAccount->TrainingXPInfo->TrainingXP, 60);
}

TEST_F(BattleCallsTest, RefillsGetDearerUntilMidnightAndFreeOnesComeSixHoursAfterTheLast) {
    const std::string PAID = R"("Energy": {"_guid": "vigour"})", FREE = PAID + R"(, "FreeClaim": true)";
    Do(ADD_ENERGY, PAID);
    Do(ADD_ENERGY, PAID);
    Do(ADD_ENERGY, FREE);
    // Two paid refills of 60 and a free one of 30 come on top of the first 60. They cost 20 and
    // then 50 gems, and the 30 that are left don't pay for a third.
    EXPECT_EQ(Energy(), 210);
    EXPECT_EQ(Has("gems"), 30);
    EXPECT_EQ(Refused(ADD_ENERGY, PAID), "402 You can't afford that");
    EXPECT_EQ(Refused(ADD_ENERGY, FREE), "409 There is nothing to claim");
    EXPECT_EQ(Refused(ADD_ENERGY, R"("Energy": {"_guid": "oil"})"), "403 That can't be bought");
    // It is now five in the morning of the next day. The price is back at 20 gems, and more than
    // six hours have passed since the last free refill.
    Clock::Stop(MONDAY_NOON + 17 * 3600);
    Do(ADD_ENERGY, PAID);
    Do(ADD_ENERGY, FREE);
    EXPECT_EQ(Has("gems"), 10);
    // The last free refill was at hour 17, so the next is due at hour 23. One second earlier it is
    // still refused.
    Clock::Stop(MONDAY_NOON + 23 * 3600 - 1);
    EXPECT_EQ(Refused(ADD_ENERGY, FREE), "409 There is nothing to claim");
    EXPECT_EQ(Me().Energies->UserEnergies.Find("vigour")->TotalPaidRefreshes, 1);
}

TEST_F(BattleCallsTest, AfterAClockThatRanAheadEnergyGrowsAtOnce) {
    const std::string VIGOUR = R"("Energy": {"_guid": "vigour"})", FREE = VIGOUR + R"(, "FreeClaim": true)";
    // Refills are bought and claimed fifty days ahead, so the account holds times that lie in the
    // future once the clock is put back.
    Clock::Stop(MONDAY_NOON + 50 * 86'400);
    Do(ADD_ENERGY, VIGOUR);
    Do(ADD_ENERGY, FREE);
    Edit([](Caller& me) { me.EditEnergy("vigour").EnergyAmount = 0; });
    Clock::Stop(MONDAY_NOON);
    SignIn();
    EXPECT_EQ(Energy(), 0);
    Clock::Stop(MONDAY_NOON + 600);
    // One point comes every 300 seconds, so 600 seconds give 2. Growth starts from the corrected
    // clock and doesn't wait for the fifty days to pass.
    EXPECT_EQ(Energy(), 2);
    EXPECT_EQ(Refused(ADD_ENERGY, FREE), "409 There is nothing to claim");
    Clock::Stop(MONDAY_NOON + 6 * 3600);
    Do(ADD_ENERGY, FREE);
    Clock::Stop(MONDAY_NOON + 43'200);
    Do(ADD_ENERGY, VIGOUR);
    // Two paid refills at the first price of 20 leave 60 of the 100 gems. At the second price
    // there would be 30.
    EXPECT_EQ(Has("gems"), 60) << "the price begins anew at midnight";
}

// Uses the records beside the program, so a change to the campaigns or their loot is put to the
// test here.
struct OwnCampaignsTest : CallerTest {
    OwnCampaignsTest()
        : CallerTest(Content::FolderBesideProgram() / "records") {}

    // Puts a full set of the given tier on each unlocked hero by editing the account, without
    // taking anything from the inventory.
    void Dress(int gearTier) {
        Edit([&](Caller& player) {
            for (const auto& hero : Me().UnlockedCharacters()) {
                Character& dressed = player.EditHero(hero->UnitDataID);
                dressed.Equipment = CharacterUtils::GetEquipmentForGivenTier(&dressed, gearTier);
            }
        });
    }
};

TEST_F(OwnCampaignsTest, GiveWhatTheySayAndEveryDropFindsItsUse) {
    Give({Loot(LootType::Character, 5, "morwen")});  // the main quest brings her
    const GlobalsData& globals = *manager.Globals();
    // Starts from what the player already owns. Items that turn up later begin at 0 in the map.
    std::map<std::string, int> expected{{"gold", Has("gold")}, {"gems", Has("gems")}};
    std::set<std::string> joined{"morwen"};
    // Adds up what the replies say was paid, to be compared with the account at the end. Equipment
    // is left out because wearOrSell uses it up at once.
    auto note = [&](const std::vector<LootData>& loot) {
        for (const LootData& entry : loot)
            if (entry._lootType == LootType::Currency || entry._lootType == LootType::CraftItem ||
                entry._lootType == LootType::Skin)
                expected[entry._data._guid] += entry._amount;
            else if (entry._lootType == LootType::Character && entry._unlockCharacter)
                joined.insert(entry._data._guid);
    };
    int worn = 0;
    // The first hero for whom this piece is the very next one to wear puts it on. If there is
    // none, the piece is sold, and the proceeds go through note so that the expected sums stay
    // right.
    auto wearOrSell = [&](EquipmentData* gear) {
        for (auto& hero : Me().UnlockedCharacters())
            if (CharacterUtils::CanEquip(hero.get(), gear, false, false) &&
                CharacterUtils::GetNextBestEquipment(hero.get(), gear->_equipmentSlotType) ==
                    CharacterUtils::GetEquipmentForGeneric(hero.get(), gear)) {
                Do(EQUIP_CHARACTERS, Format(R"("CharactersEquipmentPairs": {{"{0}": ["{1}"]}})", hero->UnitDataID, gear->_guid));
                worn++;
                return;
            }
        note(Do(SELL_ITEMS, Format(R"("SellItems": [{{"ItemType": 3, "Id": "{0}", "Amount": 1}}])", gear->_guid)).Loot);
    };

    // Worlds and battles are played in the order of their campaign, since a battle can be locked
    // until an earlier one is won.
    for (const CampaignData* campaign : {globals._mainCampaign, globals._mainCampaignHard, globals._modCampaignPhysical,
                                         globals._modCampaignMagic, globals._epicCharactersCampaign})
        for (const WorldData* world : campaign->_worlds)
            for (const BattleData* battle : world->_battles) {
                SCOPED_TRACE(battle->_guid);
                // The gear is first made good enough, then spoiled with a single cap, so that one
                // weak piece is the reason for the refusal. Dressing again afterwards makes the
                // hero fit to start.
                if (battle->_minimumGearTier > 0) {
                    Dress(battle->_minimumGearTier);
                    Edit([](Caller& player) { player.EditHero("brannoc").Equipment[EquipmentSlotType::Head] = "felt-cap"; });
                    EXPECT_EQ(Refused(BATTLE_START,
                                      Format(R"("BattleData": {{"_guid": "{0}"}}, "Characters": ["brannoc"])", battle->_guid)),
                              "403 That hero's gear isn't fit for that battle");
                    Dress(battle->_minimumGearTier);
                }
                // Hands over the price of this battle just before it, so the test doesn't depend
                // on energy growing or on the cost of earlier battles.
                if (battle->_cost._energy)
                    Give({Loot(LootType::Energy, battle->_cost._amount, battle->_cost._energy._guid)});
                auto loot =
                    Do(BATTLE_COMPLETE,
                       Report(
                           Start(battle->_guid, R"("brannoc")"), battle->_guid, 3,
                           R"("LootDropped": {"hoard": 1, "trolls-sack": 1}, "CharacterResults": [{"Character": {"UnitDataID": "brannoc"}}])"))
                        .Loot;
                note(loot);
                for (const LootData& entry : loot)
                    if (entry._lootType == LootType::Equipment)
                        wearOrSell(Get<EquipmentData>(entry._data._guid));
            }
    // What the account holds must match the sum of all the replies, so loot that was announced but
    // not stored, or the other way round, shows here.
    for (auto& [item, amount] : expected)
        EXPECT_EQ(Has(item), amount) << item;
    EXPECT_GE(worn, 3);
    for (const std::string& hero : joined)
        EXPECT_TRUE(Hero(hero).IsUnlocked) << hero;
    EXPECT_GT(joined.size(), 2u);
    EXPECT_TRUE(CharacterUtils::CanTierUp(&Hero("brannoc"))) << "the second chapter asks for a star";
}
