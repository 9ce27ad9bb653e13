#include "characters/roster/ManageCharactersPanel.h"
#include "characters/cards/CharacterSlotButton.h"
#include "characters/cards/ModSlot.h"
#include "characters/roster/TrainingXPPopUp.h"
#include "engine/canvas/Dropdown.h"
#include "model/account/TrainingXPInfo.h"
#include "model/account/UserAccount.h"
#include "model/account/UserInventory.h"
#include "model/battle/BattleData.h"
#include "model/campaign/CampaignData.h"
#include "model/campaign/WorldData.h"
#include "model/characters/Character.h"
#include "model/characters/ModInventory.h"
#include "model/data/Records.h"
#include "model/globals/GlobalsData.h"
#include "model/stats/StatCurveData.h"
#include "model/units/UnitData.h"
#include "tests/content/AdvancedScreenTest.h"

/// Without a home state, and so without a figure.
struct ManageCharactersPanelTest : AdvancedScreenTest {
    void Open(const std::string& hero = {}) {
        Screen->Close(false);
        UI->Open(Screen);
        EXPECT_EQ(LoggedErrors().size(), 1u);
        ForgetComplaints();
        Screen->SelectCharacter(hero);
        Robot::Settle();
    }
    static void Tap(std::string_view place) {
        Robot::Tap(place);
        Robot::Settle();
    }
    template <class T> static std::vector<T*> AllIn(std::string_view place) {
        return Robot::At(place).Owner().GetAllInChildren<T>();
    }
    static std::string Order(std::string_view place = "_unlockedRosterContentRect") {
        std::string ids;
        for (const CharacterSlotButton* slot : AllIn<CharacterSlotButton>(place))
            ids += (ids.empty() ? "" : " ") + slot->CurrentUnit()->_guid;
        return ids;
    }

    UIManager* UI = Make({"ManageCharactersPanel"});
    ManageCharactersPanel* Screen = UI->Get<ManageCharactersPanel>();
};

TEST_F(ManageCharactersPanelTest, BothRostersShareTheirOrderAndKeepIt) {
    using enum ManageCharactersPanel::SortMethod;
    const std::pair<ManageCharactersPanel::SortMethod, const char*> ORDERS[] = {
        {Level, "aurelia brannoc ravenna isolde durgan corvin odo kestra tamsin"},
        {Gear, "aurelia brannoc ravenna durgan isolde tamsin odo kestra corvin"},
        {Loyalty, "brannoc aurelia"},
        {Stars, "aurelia ravenna brannoc odo isolde durgan kestra corvin tamsin"}};
    Open();
    for (auto [method, order] : ORDERS) {
        Robot::At<Dropdown>("_sortDropDown").SetValue(int(method));
        EXPECT_TRUE(Order().starts_with(order)) << Order();
    }
    Open();
    Tap("_fullScreenRosterButton");
    EXPECT_EQ(Robot::At<Dropdown>("_fullScreenSortDropDown").Value(), int(Stars));
    EXPECT_EQ(Order("_fullScreenUnlockedRosterContentRect"), ORDERS[3].second);
    const std::string locked = Order("_fullScreenLockedRosterContentRect");
    Tap("_fullScreenLockedRosterContentRect/_button");
    EXPECT_NE(locked.find(Screen->SelectedCharacter()->UnitDataID), locked.npos) << locked;
    EXPECT_EQ(Order(), ORDERS[3].second);
}

TEST_F(ManageCharactersPanelTest, CardsShowWhatTheOrderGoesByAlsoAfterAChange) {
    using enum ManageCharactersPanel::SortMethod;
    Open();
    auto footOfCards = [] { return std::pair(CountShown("_heartsGroup"), CountShown("_equipmentGroup")); };
    for (auto [method, foot] : {std::pair(Level, std::pair(0, 9)), {Loyalty, {9, 0}}, {DamageType, {0, 0}}}) {
        Robot::At<Dropdown>("_sortDropDown").SetValue(int(method));
        EXPECT_EQ(footOfCards(), foot) << int(method);
        Account->OnCharacterXPUpdated.Invoke();
        EXPECT_EQ(footOfCards(), foot) << int(method);
    }
}

TEST_F(ManageCharactersPanelTest, ItOpensAtTheOnlyHeroWithSomethingToDoOrElseAtTheFirst) {
    Open();
    EXPECT_EQ(Screen->SelectedCharacter()->UnitDataID, "aurelia");
    Change([](UserAccount& account) {
        account.CraftItems.Edit().Items.clear();
        account.Mods.Edit().AllMods.clear();
        account.Currencies.Edit().Items.clear();
        account.Currencies.Edit().Items["gold"] = 50'000;
    });
    Open();
    EXPECT_EQ(Screen->SelectedCharacter()->UnitDataID, "odo");
    Change([](UserAccount& account) { account.Characters.Edit().clear(); });
    Open();
    EXPECT_FALSE(Screen->SelectedCharacter());
    EXPECT_FALSE(Robot::Find("_statsButton"));
}

TEST_F(ManageCharactersPanelTest, AHeroWhoHasNotJoinedIsOnlyLookedAtUntilHeDoes) {
    Open("morwen");
    for (const char* absent :
         {"_equipmentIconGroupObject/_equipmentIcons", "_modsButton", "_promoteButton", "_abilityMainPanelBadge"})
        EXPECT_FALSE(Robot::Find(absent)) << absent;
    Tap("_abilityPanelButton");
    EXPECT_FALSE(Robot::Find("_upgradeButton") || Robot::Find("_upgradedParent"));
    Tap("_abilityDetailsInfoPanel/_closeButton");
    Tap("_statsButton");
    const std::string power = TextAt("_powerRatingText");
    Tap("_previewMaxStatsButton");
    EXPECT_NE(TextAt("_powerRatingText"), power);

    const bool isLast = AllIn<CharacterSlotButton>("_lockedRosterContentRect").size() == 1;
    ChangeHero("morwen", [](Character& hero) { hero.IsUnlocked = true; });
    Account->OnCharacterXPUpdated.Invoke();
    EXPECT_TRUE(Order().ends_with(" morwen"));
    EXPECT_EQ(!Robot::Find("_divider"), isLast);
    EXPECT_FALSE(Robot::Find("_previewMaxStatsButton"));
    EXPECT_TRUE(Robot::Find("_equipmentIconGroupObject/_equipmentIcons"));
}

TEST_F(ManageCharactersPanelTest, WhoeverJoinsAtTheSameTimeStandsAmongTheOthers) {
    auto setJoined = [this](bool joined) {
        for (const char* id : {"odo", "tamsin", "morwen"})
            ChangeHero(id, [=](Character& hero) { hero.IsUnlocked = joined; });
    };
    setJoined(false);
    Open();
    setJoined(true);
    Account->OnCharacterXPUpdated.Invoke();
    EXPECT_EQ(AllIn<CharacterSlotButton>("_unlockedRosterContentRect").size(),
              Account->UserAccount()->UnlockedCharacters().size())
        << Order();
}

TEST_F(ManageCharactersPanelTest, AStoneStandsInItsOwnSlotEvenIfAnEarlierOneHasItsShape) {
    Open("brannoc");
    EXPECT_TRUE(Robot::Find("_modsBadge"));
    Tap("_modsButton/_button");
    const std::vector<ModSlot*> slots = AllIn<ModSlot>("_modIconGroupObject");
    EXPECT_TRUE(!slots[0]->Slotted() && !slots[0]->IsLocked() && slots[2]->Slotted());
    EXPECT_FALSE(Robot::Find("_modsBadge"));
    Screen->SelectCharacter("odo");
    EXPECT_TRUE(!slots[0]->IsLocked() && slots[1]->IsLocked() && !slots[2]->Slotted());
}

TEST_F(ManageCharactersPanelTest, TrainingReachesAsFarAsThePoolAndTheGuildsLevel) {
    const StatCurveData& curve = *Records().Globals()->_characterXPCurve.Data();
    const int first = curve.Evaluate(8) - Hero("odo")->XPProgress, both = first + curve.Evaluate(9);
    const struct {
        const char* Hero;
        int Pool;
        std::string Sum, Level;
        bool CanTrain;
    } CASES[] = {{"odo", both, NumberText(both, "N0"), "Lv. 10", true},
                 {"odo", both - 1, NumberText(first, "N0"), "Lv. 9", true},
                 {"odo", first - 1, NumberText(first, "N0"), "Lv. 9", false},
                 {"aurelia", INT_MAX, "MAX LEVEL", "Lv. 21", false}};
    for (auto& one : CASES) {
        Change([&](UserAccount& account) { account.TrainingXPInfo.Edit().TrainingXP = one.Pool; });
        Open(one.Hero);
        Tap("_trainButton/_button");
        Tap("_trainingXPAddMax");
        Robot::At<Slider>("_trainingXPSlider").SetValue(one.CanTrain ? 20 : 0);
        Account->OnCharacterXPUpdated.Invoke();  // what he has chosen stays
        EXPECT_EQ(TextAt("_sumCost") + TextAt("_nextLevel"), one.Sum + one.Level);
        EXPECT_EQ(Robot::At<Button>("_addTrainingXPButton").Interactable(), one.CanTrain) << one.Pool;
        EXPECT_EQ(bool(Robot::Find("_notEnoughError")), one.Pool < first);
    }
}

TEST_F(ManageCharactersPanelTest, GearSaysWhatStandsInTheWay) {
    using enum EquipmentSlotType;
    ChangeHero("tamsin", [](Character& hero) { hero.CurrentLevel = 2; });
    ChangeHero("kestra", [](Character& hero) { hero.Equipment[Head] = ""; });
    for (const char* id : {"isolde", "brannoc"})
        ChangeHero(id, [](Character& hero) { hero.CurrentLevel = 20; });
    const std::tuple<const char*, EquipmentSlotType, const char*> CASES[] = {
        {"tamsin", Head, "Lvl 3 Required"},
        {"kestra", Head, "Equip previous gear first"},
        {"isolde", Body, "Locked - Requires all gear at level 2"},
        {"brannoc", Weapon, "in the Weapons Quest Campaign."}};
    for (auto [hero, slot, text] : CASES) {
        Open(hero);
        Screen->SelectEquipmentSlot(slot);
        EXPECT_TRUE(std::ranges::any_of(AllIn<Text>("_equipmentDeeplink"), [&](Text* shown) {
            return shown->Value().ends_with(text);
        })) << text;
    }
    Screen->SelectEquipmentSlot(Weapon);
    EXPECT_FALSE(Robot::Find("_equipmentDeeplink"));
}

TEST_F(ManageCharactersPanelTest, TheNextBossCountsThoseWhoWearHisTier) {
    Open("odo");
    Tap("_equipmentIconGroupObject/_equipmentIcons");
    EXPECT_FALSE(Robot::Find("_nextBossGroup")) << "the next one asks for nothing";
    Change([](UserAccount& account) {
        for (const WorldData* world : Records().Globals()->_mainCampaign->_worlds)
            for (const BattleData* battle : world->_battles) {
                if (battle->_minimumGearTier > 0)
                    return;
                account.AccountBattleProgress.Edit()[battle->_guid].Progress = BattleProgressState::Star1;
            }
    });
    Open("odo");
    Tap("_equipmentIconGroupObject/_equipmentIcons");
    EXPECT_EQ(TextAt("_nextGearTierText") + TextAt("_nextBossGroup/_progressText"), "Tier II Gear<size=150%>2</size>/5");
    EXPECT_FALSE(Robot::Find("_completeGroup"));
}

TEST_F(ManageCharactersPanelTest, AnAbilitysLevelsAreReachedReadyOrLocked) {
    Open("ravenna");
    Tap("_abilityPanelButton");
    EXPECT_EQ((std::array{CountShown("_upgradedParent"), CountShown("_upgradeButton"), CountShown("_lockedByTierGroup")}),
              (std::array{2, 1, 1}));
    Tap("_abilityDetailsInfoPanel/_closeButton");
    Change([](UserAccount& account) { account.Currencies.Edit().Items["field-notes"] = 0; });
    Tap("_abilityPanelButton");
    EXPECT_FALSE(Robot::At<Button>("_upgradeButton").Interactable());
}
