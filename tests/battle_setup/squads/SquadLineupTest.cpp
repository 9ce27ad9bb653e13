/*
 * Checks how heroes get into the squads of a battle, by tap, stored loadout, automatic fill or
 * preslotting, and in which order the roster lists them. Requirements and lent heroes are put on
 * the shared Battle before a lineup is built from it. The lineup is then acted on and its squads
 * compared as one line of text, so a hero in the wrong slot fails as surely as a missing one.
 */
#include "battle_setup/squads/SquadLineup.h"
#include "battle_setup/squads/SortingCharChicletUtil.h"
#include "model/account/CloneTowerInfo.h"
#include "model/alliance/AllianceRaid.h"
#include "model/squads/SquadLoadout.h"
#include "model/units/UnitData.h"
#include "tests/battle_setup/squads/SquadsTest.h"

using enum ClassRoleType;
using enum SquadLineup::Slotting;

struct SquadLineupTest : SquadsTest {
    // Takes one size per squad and writes it to the shared battle, so a second call within a test
    // replaces the sizes of the first.
    SquadLineup Lineup(Array<int> sizes) {
        Battle->_squadSizes = std::move(sizes);
        return SquadLineup({.BattleData = Battle});
    }
    static SquadLoadout Loadout(Array<std::string> ids) {
        SquadLoadout loadout;
        loadout.CharactersIds = std::move(ids);
        return loadout;
    }
    // Builds a new sorter per call, so changes made to Battle between two calls count. The sorted
    // heroes are wrapped as a single squad to let Names print them.
    std::string Sorted(SortMethod method, std::set<const UnitData*> recommended = {}) {
        SortingCharChicletUtil sorter({.BattleData = Battle}, std::move(recommended));
        return Names({sorter.Sorted(method, Account->UserAccount()->UnlockedCharacters())});
    }
};

TEST_F(SquadLineupTest, TheSelectedSquadFillsFirstThenEmptyOnesThenGaps) {
    SquadLineup lineup = Lineup({1, 2, 1});
    lineup.ApplySquadLoadout(1, Loadout({"", "odo"}));
    // Isolde goes to squad 0, Durgan passes the gap in squad 1 for the empty squad 2, and Brannoc
    // then takes that gap beside Odo.
    for (const char* id : {"isolde", "durgan", "brannoc"})
        EXPECT_EQ(lineup.Slot(Hero(id)), Done);
    EXPECT_EQ(Names(lineup.Squads()), "isolde | brannoc odo | durgan");
    EXPECT_EQ(lineup.SelectedSquad, 1);
    EXPECT_EQ(lineup.Slot(Hero("kestra")), NoRoom);

    EXPECT_EQ(lineup.GetMainTank(), Hero("brannoc"));
    Battle->_allowUndersizedSquads = false;
    EXPECT_TRUE(lineup.IsReady());
    // Takes Brannoc out of squad 1, slot 0. The gap makes the lineup unready, and the main tank
    // passes to Durgan.
    lineup.Unslot({1, 0});
    EXPECT_FALSE(lineup.IsReady());
    EXPECT_EQ(lineup.GetMainTank(), Hero("durgan"));
    lineup.Clear();
    EXPECT_FALSE(lineup.GetMainTank());
}

TEST_F(SquadLineupTest, OnlyAStoredSquadHoldsTwoEpics) {
    LetMorwenJoin();
    SquadLineup lineup = Lineup({3});
    lineup.AutoslotCharacters();
    EXPECT_EQ(Names(lineup.Squads()), "aurelia ravenna brannoc");
    lineup.Unslot({0, 1});
    EXPECT_EQ(lineup.Slot(Hero("morwen")), SecondEpic);
    // The loadout has two entries for three slots, so Brannoc in slot 2 stays where he is.
    lineup.ApplySquadLoadout(0, Loadout({"aurelia", "morwen"}));
    EXPECT_EQ(Names(lineup.Squads()), "aurelia morwen brannoc");
}

TEST_F(SquadLineupTest, WhoCannotGoIsRefusedOnEveryWay) {
    // Tries the tap, the loadout and the automatic fill in turn. Brannoc must have a place at the
    // end, since a fill that placed nobody would also leave the barred hero out.
    auto expectRefused = [&](const BattleStartParameters& params, const std::string& id) {
        SCOPED_TRACE(params.BattleData->_guid);
        SquadLineup lineup(params);
        EXPECT_NE(lineup.Roster().front()->UnitDataID, id);
        EXPECT_EQ(lineup.Slot(Hero(id)), Refused);
        lineup.ApplySquadLoadout(0, Loadout({id}));
        lineup.AutoslotCharacters();
        EXPECT_FALSE(lineup.PlaceOf(id));
        EXPECT_TRUE(lineup.PlaceOf("brannoc"));
    };
    Change([](UserAccount& account) { account.CloneTowerInfo.Edit().TrackedCharacters["aurelia"].IsAlive = false; });
    expectRefused({.BattleData = Catalogue.Get<BattleData>("mirror-duel")}, "aurelia");

    auto node = std::make_shared<AllianceRaidNodeInfo>();
    node->RaidNodeId = "node-court-throne";
    node->RaidNodeCharactersUsed["player"] = {"aurelia"};
    expectRefused({.BattleData = Catalogue.Get<BattleData>("court-throne"), .AllianceRaidNodeInfo = node}, "aurelia");

    Battle->_minimumGearTier = 2;
    // One empty equipment slot is enough to fall short of the minimum gear tier of 2.
    ChangeHero("aurelia", [](Character& hero) { hero.Equipment.Remove(EquipmentSlotType::Legs); });
    expectRefused({.BattleData = Battle}, "aurelia");
}

TEST_F(SquadLineupTest, AHeroWithoutARecordStaysAtHome) {
    Change([](UserAccount& account) {
        auto stranger = std::make_shared<Character>();
        stranger->UnitDataID = "stranger";
        stranger->IsUnlocked = true;
        account.Characters.Edit().push_back(stranger);
    });
    SquadLineup lineup = Lineup({3});
    EXPECT_EQ(lineup.Roster().size(), 9u);
    // The unusable first entry leaves its slot empty; Odo keeps slot 1 and does not move up.
    lineup.ApplySquadLoadout(0, Loadout({"stranger", "odo"}));
    EXPECT_EQ(Names(lineup.Squads()), "- odo -");
}

TEST_F(SquadLineupTest, ATapObeysTheFirstRequirementAndAllElseTheSlotsOwn) {
    Require({{Support, Tank, Any}});
    SquadLineup lineup = Lineup({3});
    EXPECT_FALSE(lineup.PreslotsRequiredCharacters());
    // A tap is held to the Support role that comes first, though slot 1 would take a tank. The
    // loadout below judges by slot: Durgan fails at Support, Brannoc passes at Tank.
    EXPECT_EQ(lineup.Slot(Hero("brannoc")), Refused);
    lineup.ApplySquadLoadout(0, Loadout({"durgan", "brannoc"}));
    EXPECT_EQ(Names(lineup.Squads()), "- brannoc -");
    lineup.AutoslotCharacters();
    EXPECT_EQ(Names(lineup.Squads()), "isolde brannoc aurelia");
    SquadLineup everybody = Lineup({9});
    everybody.AutoslotCharacters();
    EXPECT_TRUE(Names(everybody.Squads()).ends_with(" odo")) << "a second healer only when nobody else is left";
}

TEST_F(SquadLineupTest, AForcedFillStopsWhereNothingIsRequired) {
    Require({{Support, Tank}});
    Battle->_forceAutoSlotCharacters = true;
    SquadLineup lineup = Lineup({3});
    lineup.AutoslotCharacters();
    // Neither the unslotting nor the loadout may show in the result. The third slot has no
    // requirement, so it stays empty and Kestra is not let in either.
    lineup.Unslot({0, 0});
    lineup.ApplySquadLoadout(0, Loadout({"odo", "", "kestra"}));
    EXPECT_EQ(Names(lineup.Squads()), "isolde aurelia -");
}

TEST_F(SquadLineupTest, TheArmouryTakesWhoeverLacksItsBladeAndLendsTheRest) {
    SquadLineup lineup({.BattleData = Catalogue.Get<BattleData>("founders-armoury")});
    ASSERT_TRUE(lineup.PreslotsRequiredCharacters());
    EXPECT_FALSE(lineup.PreslotRequiredCharacters());
    EXPECT_TRUE(lineup.IsFixed({0, 0}));
    // Clearing leaves the preslotted heroes in place. Morwen is among them although LetMorwenJoin
    // was not called.
    lineup.Clear();
    EXPECT_EQ(Names(lineup.Squads()), "brannoc odo kestra morwen") << "Aurelia has it already";
    EXPECT_EQ(lineup.Put(Hero("ravenna"), {0, 0}), Refused);
}

TEST_F(SquadLineupTest, AStoredSquadMovesItsHeroesAndLeavesTheLentOnes) {
    Lend("brannoc");
    SquadLineup lineup = Lineup({3, 2});
    EXPECT_EQ(lineup.Roster().size(), 8u);
    // Kestra loses slot 0 to the lent Brannoc, and Durgan, fourth in a squad of three, does not
    // spill over into squad 1.
    lineup.ApplySquadLoadout(0, Loadout({"kestra", "odo", "isolde", "durgan"}));
    EXPECT_EQ(Names(lineup.Squads()), "brannoc odo isolde | - -");
    // Odo leaves squad 0 for slot 1 here, while the lent Brannoc stays. The next loadout has no
    // usable entry, so it changes nothing, not even Isolde's slot.
    lineup.ApplySquadLoadout(1, Loadout({"brannoc", "odo"}));
    lineup.ApplySquadLoadout(0, Loadout({"", "nobody", "morwen"}));
    EXPECT_EQ(Names(lineup.Squads()), "brannoc - isolde | - odo");
    EXPECT_TRUE(lineup.GetMainTank()->IsNPC);
}

TEST_F(SquadLineupTest, TheRosterIsSortedByEachMethod) {
    EXPECT_EQ(Sorted(SortMethod::Level), "aurelia brannoc ravenna isolde durgan corvin odo kestra tamsin");
    EXPECT_EQ(Sorted(SortMethod::Role), "aurelia brannoc isolde odo kestra durgan tamsin corvin ravenna");
    EXPECT_EQ(Sorted(SortMethod::Faction), "aurelia brannoc ravenna isolde corvin durgan odo kestra tamsin");
    EXPECT_TRUE(Sorted(SortMethod::Faction, {Catalogue.Get<UnitData>("odo")}).starts_with("odo aurelia"));

    Battle->_reccomendedAttackDamageType = ClassDamageType::Physical;
    Battle->_reccomendedDefenseDamageType = ClassDamageType::Physical;
    EXPECT_TRUE(Sorted(SortMethod::DamageType).starts_with("brannoc"));
    Battle->_reccomendedDefenseDamageType = ClassDamageType::Any;
    // Compares positions in the text: a greater one means that Brannoc now comes after Odo.
    EXPECT_GT(Sorted(SortMethod::DamageType).find("brannoc"), Sorted(SortMethod::DamageType).find("odo"));

    Require({{Support, Any}});
    // Odo is seventh by level alone; the required Support role lifts him and Isolde above Aurelia.
    EXPECT_TRUE(Sorted(SortMethod::Level).starts_with("isolde odo aurelia"));
}
