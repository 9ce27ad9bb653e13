/*
 * Checks what the hall's panel says about each altar and how much a member may give to one in a
 * day. The fixture opens the panel, fills the alliance's statues and links the hall's scene
 * script; tests then change the alliance or the account, pass the change on with Tell or Change,
 * and read the texts and buttons. The daily limit of 1,200 XP, less what was already given,
 * decides what can be chosen or confirmed.
 */
#include "alliance/hall/AllianceHallHudPanel.h"
#include "alliance/hall/AllianceHallSceneScript.h"
#include "model/account/UserInventory.h"
#include "tests/alliance/AlliancePanelTest.h"

/// Before the hall of an alliance of level 2, which has one altar of two.
struct AllianceHallHudPanelTest : AlliancePanelTest {
    AllianceHallHudPanelTest() {
        Watch.Name = "Night Watch";
        Watch.AllianceProgression.CurrentLevel = 2;
        Watch.AllianceStatueInfo.CurrentMaxStatueCount = 2;
        Watch.AllianceStatueInfo.MaxUpgradeLevel = 3;
        AllianceStatue& first = Watch.AllianceStatueInfo.Statues.emplace_back();
        first.Level = 2;
        first.XPProgress = 700;
        first.StatueId = "altar-of-embers";
        // Left at its defaults: a place that is unlocked but has no altar built on it.
        Watch.AllianceStatueInfo.Statues.emplace_back();
        Tell();
        Panel.SetAllianceHallScriptReference(Templates::Instantiate("AllianceHall", nullptr)->Get<AllianceHallSceneScript>());
    }
    // Sets what the player gave today and what he owns, then opens the list of items for the first
    // altar. Currencies are emptied so that only the passed items can be offered.
    void Give(int alreadyGiven, StringIntDictionary items) {
        Watch.AllianceStatueInfo.DailyMemberStatueContributions["player"] = alreadyGiven;
        Tell();
        Change([&](UserAccount& account) {
            account.CraftItems.Edit().Items = std::move(items);
            account.Currencies.Edit().Items = {};
        });
        Panel.SelectAltar(true, 0);
        Robot::Run(0.4f);
        Robot::Tap("_altarDefaultLevelButton");
        Robot::Run(0.4f);
    }

    AllianceHallHudPanel& Panel = *ServiceLocator::Get<UIManager>()->Open<AllianceHallHudPanel>();
};

TEST_F(AllianceHallHudPanelTest, EachAltarSaysWhatItNeeds) {
    auto seen = [&](int altar) {
        Panel.SelectAltar(true, altar);
        std::string texts;
        // Only the texts that are showing are joined, so a label that should be hidden would spoil
        // the comparison just as a missing one would.
        for (const char* place :
             {"_altarLabelTitle", "_altarLabelXPProgressNumbers", "_altarNotBuiltDefaultMenuText", "_altarDefaultXPProgressNums",
              "_altarDefaultLevelAllianceText", "_altarDefaultMaxLevelReachedText"})
            if (Robot::Find(place))
                texts += TextAt(place) + "|";
        return texts + (Robot::Find("_altarDefaultManageButton") ? "Build" : "");
    };
    EXPECT_EQ(seen(0), "Altar of Embers|700/2,000|Daily XP Contribution: 0 / 1,200|Build");
    EXPECT_EQ(seen(1), "Altar Not Built|This Altar needs to be assigned a function by the Alliance Leader or Officers.|Build");
    // Two places are unlocked, indices 0 and 1, so index 2 names the level that opens it and has
    // no button.
    EXPECT_EQ(seen(2), "This Altar will be unlocked when your Alliance reaches Level 4.|");
    EXPECT_EQ(seen(4), "This Altar may be unlocked in a future game update.|");
    // Level 3 equals MaxUpgradeLevel, but a higher alliance level can still raise that bound. At
    // 11 for both, the text says that nothing greater exists.
    Watch.AllianceStatueInfo.Statues[0].Level = 3;
    Tell();
    EXPECT_EQ(seen(0), "Altar of Embers|Max Level|It can't grow any further. Raise your alliance's level first.|Build");
    Watch.AllianceStatueInfo.Statues[0].Level = Watch.AllianceStatueInfo.MaxUpgradeLevel = 11;
    // As a plain member the player loses the button to manage the altar, hence no "Build" at the
    // end.
    Members[0]->GroupUserInfo.state = int(AllianceRole::Member);
    Tell();
    EXPECT_EQ(seen(0), "Altar of Embers|Max Level|Nobody has ever seen one greater than this.|") << "with its last reward";
    Watch.AllianceStatueInfo.Statues.clear();
    Tell();
    EXPECT_FALSE(Robot::Find("_altarLabelTitle") || Panel.SelectedAltar()) << "it is no longer there";
}

TEST_F(AllianceHallHudPanelTest, TheCheapestThatFitIsChosenForHim) {
    // 1,200 - 900 leaves 300 XP, and the two items chosen make 240, which stays within it.
    Give(900, {{"crown-splinter", 1}, {"barrow-amber", 1}, {"bog-iron", 3}});
    Robot::Tap("_alterItemListAutoSelectButton");
    EXPECT_EQ(TextAt("_xpDonateConfirmationDescriptionText"), "The 2 items below will convert to 240 Altar XP:");
    Robot::Run(0.4f);
    Robot::Tap("_xpDonateCancelButton");
    // Only 30 XP are left, less than one bog-iron is worth, so a message comes in place of a
    // choice.
    Give(1170, {{"bog-iron", 3}});
    Robot::Tap("_alterItemListAutoSelectButton");
    EXPECT_EQ(TextAt("MessageBoxPanel/_header"), "Max Items Reached");
}

TEST_F(AllianceHallHudPanelTest, NobodyGivesMoreThanHeMay) {
    struct {
        int given;
        bool isFull;
        // These follow from 40 XP for a bog-iron: 1,200 / 40 = 30, and 100 / 40 is rounded down to
        // 2. With 30 or 0 left not even one fits; the slider still shows 1, but the button is
        // locked.
        const char* most;
        bool mayGive;
    } const CASES[] = {{0, false, "30", true}, {1100, false, "2", true}, {1170, true, "1", false}, {1200, true, "1", false}};
    for (auto& [given, isFull, most, mayGive] : CASES) {
        SCOPED_TRACE(given);
        // Fifty would be worth 2,000 XP, so the daily limit sets the number and not the stock.
        Give(given, {{"bog-iron", 50}});
        EXPECT_EQ(bool(Robot::Find("_altarInventoryMaxXPOverlay")), isFull);
        Robot::Tap("_altarItemListContent/MainButton");
        Robot::Run(0.4f);
        EXPECT_EQ(TextAt("_itemMaxSliderXPNumber"), most);
        EXPECT_EQ(Robot::At<Button>("_itemXPConfirmButton").Interactable(), mayGive);
        // Cancelled, so that no case gives anything and the next one starts from its own numbers.
        Robot::Tap("_itemXPCancelButton");
        Robot::Run(0.4f);
    }
}
