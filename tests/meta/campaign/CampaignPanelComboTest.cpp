/*
 * Drives the campaign map with taps on worlds, nodes, tabs and buttons and checks which battle it
 * picks, what it says about locked or refused battles and which rewards it shows. Progress comes
 * from wins written straight into the account; tests that look at the map then open it through
 * Screens and ask Map for the chosen battle. Several tests edit battle records in place to set up
 * a rule or a reward.
 */
#include "meta/campaign/CampaignPanelCombo.h"
#include "meta/campaign/BattleRewards.h"
#include "meta/campaign/CampaignNode.h"
#include "meta/campaign/WorldSelectionListItem.h"
#include "model/account/UserEventInfo.h"
#include "model/campaign/CampaignData.h"
#include "model/campaign/WorldData.h"
#include "model/characters/Character.h"
#include "model/characters/CharacterUtils.h"
#include "model/characters/EquipmentData.h"
#include "model/events/ScheduledEventData.h"
#include "model/loot/LootBoxData.h"
#include "tests/meta/campaign/MapTest.h"
#include "ui/BreadcrumbManager.h"

struct CampaignPanelComboTest : MapTest {
    void Open(const CampaignData* campaign = nullptr) {
        Screens::CampaignMap(campaign);
        Robot::Run(0.5f);
    }
    // An empty string stands for no chosen battle, so a comparison fails instead of following a
    // null pointer.
    std::string Chosen() const { return Map->SelectedBattle() ? Map->SelectedBattle()->_guid : ""; }
    // Robot taps by name and the rows share theirs, so the row at index is called "wanted" for the
    // tap. The tap may rebuild the list, hence the second search by name; a row that is still
    // there is renamed so that the next call finds one "wanted".
    template <class Row> void TapNumber(size_t index) {
        Map->Owner().GetAllInChildren<Row>().at(index)->Owner().SetName("wanted");
        Robot::Tap("wanted/_button");
        if (Widget* kept = Robot::Find("wanted"))
            kept->Owner().SetName("tapped");
        Robot::Run(0.1f);
    }
    void WinTheFens() {
        for (const BattleDataReference& battle : Records().Get<WorldData>("the-fens")->_battles)
            Win(battle._guid);
    }

    // Panels belongs to the base class and is therefore ready when this is initialised.
    CampaignPanelCombo* Map = Panels->Get<CampaignPanelCombo>();
};

TEST_F(CampaignPanelComboTest, OpensWhereThePlayerHasGotTo) {
    Win("toll-bridge");
    Win("eel-market", 2);
    Open();
    EXPECT_EQ(Chosen(), "drowned-chapel");
    // Three stars from the first battle and two from the second make 5.
    EXPECT_EQ(TextAt("_campaignStarsNumbers"), "5/12");
    EXPECT_EQ(CountShown("_filledStars"), 5);
    EXPECT_GT(CountShown("OneTimeParent"), 0);
    EXPECT_FALSE(Robot::Find("_farmButton"));

    // The fens are not won yet, so tapping the second world leaves the choice where it was.
    TapNumber<WorldSelectionListItem>(1);
    EXPECT_EQ(Chosen(), "drowned-chapel");
    TapNumber<CampaignNode>(3);
    EXPECT_EQ(TextAt("_lockedDefaultText"), "Locked");
    EXPECT_FALSE(Robot::At<Button>("_fightButton").Interactable());
    // Node 1 was won with two stars and node 0 with three, which farming asks for. The disabled
    // button still answers a tap with its reason, read after the loop.
    for (auto [node, canFarm] : {std::pair{1, false}, {0, true}}) {
        TapNumber<CampaignNode>(node);
        EXPECT_EQ(Robot::At<Button>("_farmButton").Interactable(), canFarm);
        EXPECT_EQ(CountShown("OneTimeParent"), 0);
        if (!canFarm)
            Robot::Tap("_farmButton");
    }
    EXPECT_EQ(TextAt("ErrorStingerPanel/_text"), "Win it with three stars first.");
    Change([](UserAccount& account) { account.FeatureUnlocks.Edit()["open-refills"] = false; });
    TapNumber<CampaignNode>(1);
    EXPECT_FALSE(Robot::Find("_farmButton")) << "before there are refills";
    Robot::Tap("_campaignStarsButton");
    EXPECT_TRUE(Robot::Find("CampaignStarsPanel"));
}

TEST_F(CampaignPanelComboTest, WorldsAndTabsChangeWhatIsShown) {
    WinTheFens();
    Open();
    EXPECT_EQ(Chosen(), "corpse-road");
    TapNumber<WorldSelectionListItem>(0);
    EXPECT_EQ(Chosen(), "toll-bridge");
    Robot::Tap("_mainCampaignHardToggle");
    EXPECT_EQ(Chosen(), "toll-bridge-by-night");
    EXPECT_TRUE(Robot::Find("_backgroundHardOverlay"));
    Robot::Tap("_modCampaignMagicToggle");
    EXPECT_TRUE(Robot::Find("_modEnergy") && !Robot::Find("_campaignEnergy") && !Robot::Find("_backgroundHardOverlay"));

    Open(Records().Globals()->_weaponQuestCampaign);
    EXPECT_FALSE(Robot::Find("_campaignChoicesToggleGroup"));
    EXPECT_EQ(TextAt("_topBarTitle"), "Lost Arms");
    EXPECT_EQ(TextAt("_modName"), "The Founders' Table");
    EXPECT_TRUE(Robot::Find("_weaponQuestUnlockReward"));

    Change([](UserAccount& account) {
        account.FeatureUnlocks.Edit()["open-nightfall"] = account.FeatureUnlocks.Edit()["open-stone-hunts"] = false;
    });
    Open();
    EXPECT_EQ(TextAt("_topBarTitle"), "Story");
}

TEST_F(CampaignPanelComboTest, ABattleThatCannotBeShownGivesWayToTheFurthest) {
    Win("toll-bridge");
    Change([](UserAccount& account) { account.FeatureUnlocks.Edit()["open-nightfall"] = false; });
    // The cast gives the list one element type; with a bare nullptr it could not be deduced.
    for (const BattleData* battle :
         {Battle("hollow-throne"), Battle("toll-bridge-by-night"), Battle("toll-cart"), (BattleData*)nullptr}) {
        // Moves the choice to toll-bridge first, so that eel-market has to come from the fallback
        // and not from the round before.
        Screens::CampaignBattle(Battle("toll-bridge"));
        Screens::CampaignBattle(battle);
        EXPECT_EQ(Chosen(), "eel-market");
    }
}

TEST_F(CampaignPanelComboTest, TheWayBackLeadsOnAfterTheFurthestBattleOnly) {
    Win("toll-bridge");
    // The first pair is the furthest battle, whose win leads on to the next; the second had been
    // won before, and the map returns to it.
    for (auto [fought, then] : {std::pair{"eel-market", "drowned-chapel"}, {"toll-bridge", "toll-bridge"}}) {
        Screens::CampaignBattle(Battle(fought));
        Map->Close(true);
        Win(fought);
        // The win is written while the map is closed; the breadcrumb has to reopen it with the new
        // progress.
        ServiceLocator::Get<BreadcrumbManager>()->LoadNextBreadcrumb();
        EXPECT_EQ(Map->State(), PanelState::Open);
        EXPECT_EQ(Chosen(), then);
    }
}

TEST_F(CampaignPanelComboTest, SaysWhatABattleStillAsksFor) {
    BattleData& bridge = *Battle("toll-bridge");
    // Opens the map anew so that it reads the edited record, and closes the box again so that the
    // next round starts without one.
    auto refusal = [&] {
        Open();
        Robot::Tap("_fightButton");
        Robot::Run(0.5f);
        const std::string text = TextAt("MessageBoxPanel/_message");
        Robot::Tap("MessageBoxPanel/_okButton");
        Robot::Run(0.5f);
        return text;
    };
    bridge._minimumGearTier = 2;
    bridge._minimumCharacters = 4;
    EXPECT_EQ(refusal(), "You do not meet the minimum gear required for this battle (tier II). Go equip better gear!\n"
                         "Need 4 Characters.");
    EXPECT_TRUE(TextAt("_lockedDefaultText").starts_with("You have 2/4 characters in full tier 2 gear."));

    // Two more are needed to make 11, so the account has nine characters here.
    bridge._minimumCharacters = 11;
    EXPECT_EQ(refusal(), "You do not have the minimum amount (11) of characters. Go recruit!");
    EXPECT_TRUE(TextAt("_notEnoughCharactersText").starts_with("You need 2 more characters"));

    bridge._minimumCharacters = 1;
    bridge._useCharacterRestrictions = true;
    std::vector<CharacterRequirementData>& rules = bridge._characterRestrictionList.emplace_back().RequirementsList;
    // Three rules, each for the class of one hero: one is met and two are not.
    for (const char* hero : {"brannoc", "odo", "morwen"})
        rules.emplace_back()._classRestriction = CharacterUtils::GetCharacterClass(Hero(hero).get());
    Open();
    EXPECT_EQ(CountShown("_checkBoxGroup"), 1);
    EXPECT_EQ(CountShown("_uncheckedGroup"), 2);

    // With no vigour and the gear rule still at tier 2, the rule has to speak before the offer to
    // refill. Once the restrictions are lifted below, the same tap leads to the offer.
    ChangeVigour([](UserEnergy& vigour) { vigour.EnergyAmount = 0; });
    EXPECT_TRUE(refusal().starts_with("You do not meet the minimum gear")) << "nor is a refill sold for it";
    bridge._minimumGearTier = 0;
    bridge._useCharacterRestrictions = false;
    Robot::Tap("_fightButton");
    EXPECT_TRUE(Robot::Find("BuyEnergyPanel"));
}

TEST_F(CampaignPanelComboTest, ALostWeaponWaitsForWhoeverLacksItAndCanCarryIt) {
    auto canFight = [] {
        Screens::CampaignBattle(Battle("founders-armoury"));
        Robot::Run(0.5f);
        return Robot::At<Button>("_fightButton").Interactable();
    };
    EXPECT_TRUE(canFight());
    const std::string nobody = "You do not have enough characters who meet this battle's requirements.\n";
    // Level 11 is one short of the 12 the text asks for.
    ChangeHero("brannoc", [](Character& hero) { hero.CurrentLevel = 11; });
    EXPECT_FALSE(canFight());
    EXPECT_EQ(TextAt("_lockedDefaultText"), nobody + "Brannoc may go, from level 12 on and in full tier II gear.");
    // The refusal stays but its reason changes: nobody is left who lacks the weapon.
    ChangeHero("brannoc", [](Character& hero) { hero.Equipment[EquipmentSlotType::Weapon] = "founders-blade"; });
    EXPECT_FALSE(canFight());
    EXPECT_EQ(TextAt("_lockedDefaultText"), nobody + "All who can carry the weapon from here have theirs.");
}

TEST_F(CampaignPanelComboTest, ALegendShowsWhomItRequires) {
    CharacterRequirementData& rule =
        Battle("aurelias-vigil")->_characterRestrictionList.emplace_back().RequirementsList.emplace_back();
    rule._classRestriction = CharacterUtils::GetCharacterClass(Hero("morwen").get());
    rule._tierRestriction = 3;
    Open(Records().Globals()->_epicCharactersCampaign);
    Robot::Tap("_requiredCharacters/_button");
    EXPECT_TRUE(Robot::Find("_characterStatusUnownedGroup"));
}

TEST_F(CampaignPanelComboTest, MuchGearOfOneTierIsOneCard) {
    BattleData& bridge = *Battle("toll-bridge");
    Win("toll-bridge");
    bridge._winLootBox->_lootTables.clear();
    std::vector<LootData>& table = bridge._winLootBox->_lootTables.emplace_back()._weightedLoot;
    // count falls for pieces of the wanted tier alone, because the tier is compared first.
    for (auto [tier, count] : {std::pair{1, 4}, {2, 3}})
        for (EquipmentData* piece : AllRecords<EquipmentData>())
            if (piece->_equipmentTier == tier && count-- > 0)
                table.emplace_back(LootType::Equipment, 1, piece);
    const std::vector<LootData> cards = BattleRewards::OfEveryWin(bridge);
    EXPECT_EQ(std::ranges::count(cards, LootType::Equipment, &LootData::_lootType), 3);
    // The tier 1 pieces share a single card that is marked with their tier.
    EXPECT_EQ(std::ranges::count(cards, 1, &LootData::_gearTierMax), 1);
    // Index 4 is the first tier 2 piece, as four of tier 1 go in before it.
    EXPECT_EQ(BattleRewards::Headline(bridge)->_data._guid, table[4]._data._guid);
}

TEST_F(CampaignPanelComboTest, WhatAFeastPromisesGoesWithItBeforeThePlayersEyes) {
    const auto* harvest = Records().Get<ScheduledEventData>("good-harvest");
    const double now = Clock::Now();
    Clock::Set(harvest->_startDate + 3600);
    Change([&](UserAccount& account) {
        auto event = std::make_shared<UserEvent>();
        event->EventId = harvest->_guid;
        event->StartDate = harvest->_startDate;
        account.EventInfo.Edit().ActiveEvents = {event};
    });
    Open();
    const std::string chosen = Chosen();
    EXPECT_GT(CountShown("_bonusObject"), 0);
    const size_t rewards = Robot::At("_rewardsRect").Owner().Children().size();
    // The event lasts _durationHours from its start, so this is one second past its end, with the
    // map still open.
    Clock::Set(harvest->_startDate + harvest->_durationHours * 3600 + 1);
    Robot::Run(0.5f);
    EXPECT_EQ(CountShown("_bonusObject"), 0);
    EXPECT_LT(Robot::At("_rewardsRect").Owner().Children().size(), rewards);
    EXPECT_EQ(Chosen(), chosen);
    // Puts back the time taken at the start, so that the feast's clock does not outlive this test.
    Clock::Set(now);
}

TEST_F(CampaignPanelComboTest, EveryWorldFitsOnTheMap) {
    Open();
    // A world with more battles than nodes could not show the rest; true counts the hidden nodes
    // too.
    for (const WorldData* world : AllRecords<WorldData>())
        EXPECT_LE(world->_battles.size(), Map->Owner().GetAllInChildren<CampaignNode>(true).size()) << world->_guid;
}
