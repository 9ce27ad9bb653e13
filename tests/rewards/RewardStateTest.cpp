/*
 * Plays the reward flow from a battle's end, or straight from home, until the player is free
 * again, and compares what the screens say with what the account really holds. Tests give loot
 * through Give or win a battle, hand the result to EnterState, and poll with WaitUntil or
 * PlayUntil until a panel or state turns up. RewardsInProgress and the RewardsCompleted event mark
 * where a flow ends, and expected amounts are mostly taken as differences in the account before
 * and after. The last group repeats one flow while the sale or equip call is refused, slowed or
 * cut off.
 */
#include "tests/rewards/RewardStateTest.h"
#include "characters/cards/CharacterChiclet.h"
#include "meta/home/HomeState.h"
#include "model/account/AccountProgressInfo.h"
#include "model/account/ProfilePortraitData.h"
#include "model/account/ProfileTitleData.h"
#include "model/account/TrainingXPInfo.h"
#include "model/account/UserInventory.h"
#include "model/characters/CharacterUtils.h"
#include "model/characters/EquipmentData.h"
#include "model/characters/ModData.h"
#include "model/characters/ModInventory.h"
#include "model/characters/Pet.h"
#include "model/characters/PetData.h"
#include "model/characters/SkinData.h"
#include "model/story/TutorialData.h"
#include "tutorials/StoryDialogWindow.h"
#include "ui/BreadcrumbManager.h"
#include "ui/LastOnTop.h"
#include "ui/UIManager.h"

TEST_F(RewardStateTest, AWinShowsItsStarsTheHeroesAndWhatTheAccountGainedAndLeadsBack) {
    // Leads back home when loaded. After the flow no breadcrumb may be left, which shows that the
    // reward state used this one up.
    struct Trail : Breadcrumb {
        void Load() override {
            HomeState::EnterStateWithAction([] {});
        }
    };
    GoHome();
    const int gold = Gold();
    SetOut();
    ServiceLocator::Get<BreadcrumbManager>()->AddBreadcrumb(std::make_shared<Trail>());
    ASSERT_TRUE(WaitUntil(IsFighting));
    // One fallen hero costs a star, so the win shows 2, and the roster still lists all three
    // heroes with a mark on the dead one.
    ServiceLocator::Get<UnitManager>()->PlayerUnits()[1]->Die();
    // The comma runs KillEnemies on every poll before the state is compared, so enemies that
    // appear later fall as well.
    ASSERT_TRUE(WaitUntil([] { return KillEnemies(), Where() == "RewardState"; }));
    EXPECT_EQ(TextAt("WinLosePanel/_levelTitle"), Bridge()->_name);
    EXPECT_EQ(Robot::At<Animator>("WinLosePanel").GetInteger("Stars"), 2);
    ASSERT_TRUE(WaitFor("WinLosePanel/_continueButtonGraphic"));
    EXPECT_EQ(Robot::At("_rosterContent").Owner().GetAllInChildren<CharacterChiclet>().size(), 3u);
    EXPECT_TRUE(Robot::Find("_rosterContent/_notAvailableDead"));

    Robot::Tap("_combatDetailsButton");
    TapWhenThere("_detailsButton");
    EXPECT_TRUE(TextAt("_detailsContent").starts_with("<style=\"orange\">Total Damage:</style> "));
    ASSERT_TRUE(PlayUntil([] { return Robot::Find("RewardPanel"); }));
    EXPECT_TRUE(Rewards().RewardsInProgress());
    // The card must name exactly the gold by which the account grew since it was read at home,
    // before the battle.
    EXPECT_EQ(CardsIn("RewardPanel")["gold"], Gold() - gold);

    ASSERT_TRUE(PlayUntilHome()) << Player::Sees();
    EXPECT_FALSE(Rewards().RewardsInProgress());
    EXPECT_FALSE(ServiceLocator::Get<BreadcrumbManager>()->PeekNextBreadCrumb());
    EXPECT_EQ(std::ranges::count(Player.Answered, "AccountLevelUpPanel"), 0);
}

TEST_F(RewardStateTest, AgainAndNextTakeTheHeroesAsTheyAreNow) {
    GoHome();
    SetOut();
    WinAndChoose("_repeatBattleButton", "_combatRepeatStageButton");
    ASSERT_TRUE(WaitUntil(IsFighting)) << Player::Sees();
    EXPECT_EQ(Battle().BattleData(), Bridge());
    // The hero in the repeated battle must already carry the experience of the first win, either
    // as a level or as progress. A squad kept from before the rewards would still be at its old
    // values.
    const Shared<Character> first = Battle().BattleParameters->PlayerComp[0][0];
    EXPECT_TRUE(first->CurrentLevel > 1 || first->XPProgress > 0);
    // Shared pointers compare by address, so the main tank has to be the very object in the squad
    // and not a second copy of that hero.
    EXPECT_EQ(Battle().BattleParameters->MainTank, first);

    BattleData* market = Catalogue().Get<BattleData>("eel-market");
    // Gives the next battle the same squad sizes as the one just won, so that the same heroes can
    // go on to it.
    market->_squadSizes = Bridge()->_squadSizes;
    WinAndChoose("_nextBattleButton", "_combatNextStageButton");
    ASSERT_TRUE(WaitUntil(IsFighting)) << Player::Sees();
    EXPECT_EQ(Battle().BattleData(), market);

    // Leaving the fight counts as a loss, which still passes through the reward state and leads
    // home.
    Quit();
    ASSERT_TRUE(WaitUntil([] { return Where() == "RewardState"; }));
    EXPECT_TRUE(Robot::At<Animator>("WinLosePanel").GetBool("IsLoss"));
    ASSERT_TRUE(PlayUntilHome());
    // With no loot there is nothing to show, so entering from home has to leave the player there.
    Rewards().EnterState({}, {}, {}, true);
    EXPECT_EQ(Where(), "HomeState");
}

TEST_F(RewardStateTest, AtHomeALevelIsShownAndTheEndOfOneFlowMayBeginTheNext) {
    GoHome();
    int completed = 0;
    // This listener stays for the whole test, so each finished flow adds one and the waits below
    // can tell the flows apart.
    Rewards().RewardsCompleted.AddListener([&] { completed++; });
    Rewards().EnterState(Give({Loot(LootType::AccountLevelXP, 1)}), {}, {}, false);
    ASSERT_TRUE(PlayUntil([] { return Robot::Find("_xpProgressText"); }));
    EXPECT_TRUE(TextAt("_xpProgressText").starts_with("1 / "));
    ASSERT_TRUE(PlayUntil([&] { return completed == 1; }));

    Rewards().EnterState(Give({Loot(LootType::AccountLevelXP, 300), Loot(LootType::AccountLevelXP, 200)}), {}, {}, false);
    ASSERT_TRUE(PlayUntil([] { return Robot::Find("_maxLevelText"); }));
    // The level is read from the account after the gain, so the text has to show the level reached
    // with both entries, 300 and 200, together.
    EXPECT_EQ(TextAt("_maxLevelText"),
              Format("Max guild member level increased to {0}!", Account().AccountProgress->AccountLevel));
    ASSERT_TRUE(PlayUntil([&] { return completed == 2; }));

    // Starts a new flow from inside the completion of the old one. It listens once only, since
    // otherwise every completion would begin another flow without end.
    Rewards().RewardsCompleted.AddListenerOneShot(
        [] { Rewards().EnterState({Loot(LootType::Currency, 7, "gems")}, {}, {}, false); });
    Rewards().EnterState({Loot(LootType::Currency, 5, "gold")}, {}, {}, false);
    ASSERT_TRUE(PlayUntil([&] { return completed == 3; }));
    Robot::Run(1);
    // Only the gems may be on the panel: the gold of the flow before must not linger when the next
    // one fills it.
    EXPECT_EQ(CardsIn("RewardPanel"), (std::map<std::string, int>{{"gems", 7}}));
    EXPECT_TRUE(PlayUntil([&] { return completed == 4; }));
}

TEST_F(RewardStateTest, AtHomeAStoryIsReadToItsEndFirst) {
    GoHome();
    auto* story = ServiceLocator::Get<UIManager>()->Open<StoryDialogWindow>();
    story->Init(Catalogue().Get<TutorialData>("advice-quests"));
    Rewards().EnterState({Loot(LootType::Currency, 5, "gold")}, {}, {}, false);
    Robot::Run(1);
    // A second passes with the story still open, which shows that the rewards wait for it and are
    // not merely slow. They come once the story has ended.
    EXPECT_FALSE(Robot::Find("RewardPanel"));
    story->OnEndStoryWindow();
    EXPECT_TRUE(WaitFor("RewardPanel"));
}

TEST_F(RewardStateTest, ItsBoxesLieOverWhateverScreenIsOpenAndUnderEachQuestion) {
    GoHome();
    const auto* ui = ServiceLocator::Get<UIManager>();
    auto find = [&](const std::string& name) -> const Panel& { return *ui->Get(*Class::Find(name)); };
    // Among siblings a higher index is drawn later and so lies on top, which lets the order be
    // checked without opening any panel.
    auto place = [](const Panel& panel) { return panel.Owner().SiblingIndex(); };
    const Texts boxes{"RewardPanel", "RewardPanelPvp", "DuplicateSkinPanel", "NeedOrGreedPanel", "AccountLevelUpPanel"};
    const Texts beforeHome{"FirstTimeBackdropPanel", "LoginPanel", "NameYourselfPanel"};
    for (const std::string& name : boxes) {
        const Panel& box = find(name);
        for (const std::string& other : ui->GetPanelTemplates()) {
            const Panel& screen = find(other);
            // Picks the screens that could be open beneath a reward box: full screens and modals
            // that CloseAll does not spare, without the boxes themselves and without panels that
            // come before home.
            const bool isOpenWithIt = (screen.PanelType() == PanelType::FullScreen || screen.PanelType() == PanelType::Modal) &&
                                      !screen.CloseAllExempt() && std::ranges::count(boxes, other) == 0 &&
                                      std::ranges::count(beforeHome, other) == 0;
            // When both carry LastOnTop their order among the siblings is not fixed, so such a
            // pair is left out of the comparison.
            const bool takeTurns = box.Owner().Get<LastOnTop>() && screen.Owner().Get<LastOnTop>();
            if (isOpenWithIt && !takeTurns)
                EXPECT_GT(place(box), place(screen)) << name << " under " << other;
        }
        // The start panels must have a higher index than every box, so that a question can still
        // be answered while rewards are shown.
        for (const std::string& question : ui->_startPanels)
            EXPECT_LT(place(box), place(find(question))) << name << " over " << question;
    }
}

TEST_F(RewardStateTest, TheCardsOfEveryKindSayWhatTheAccountGained) {
    using enum LootType;
    // Inside this test Character therefore means the kind of loot and not the class, which is why
    // the heroes below are taken with auto.
    GoHome();
    LootData someGear = Loot(GuaranteedGear, 1);
    someGear._gearTierMin = someGear._gearTierMax = 2;
    // Some entries, such as gear of a tier or a box, do not name what they will yield, so the
    // expected cards come from the account's change and not from this list. Gold appears twice, 30
    // and 12, and has to end as one sum.
    const std::vector<LootData> gifts = {someGear,
                                         Loot(LootBox, 1, "barrow-finery"),
                                         Loot(CharacterShards, 3),
                                         Loot(Currency, 30, "gold"),
                                         Loot(Currency, 12, "gold"),
                                         Loot(CraftItem, 3, "bog-iron"),
                                         Loot(Equipment, 2, "heavy-head-2"),
                                         Loot(Character, 4, "odo"),
                                         Loot(Energy, 500, "vigour"),
                                         Loot(TrainingXP, 70),
                                         {Skin, 1, AllRecords<SkinData>().back()},
                                         {ProfilePortrait, 1, AllRecords<ProfilePortraitData>().back()},
                                         {ProfileTitle, 1, AllRecords<ProfileTitleData>().back()},
                                         {Pet, 1, AllRecords<PetData>().back()},
                                         {Mod, 2, AllRecords<ModData>().back()}};
    std::map<std::string, int> gained;
    // Called with -1 before the gifts and +1 after the flow, so whatever was already there cancels
    // out and each entry ends as the net gain. An item held 4 times before and 7 after ends at 3.
    auto count = [&](int sign) {
        const UserAccount& has = Account();
        for (const auto* bag :
             {&has.Currencies, &has.CraftItems, &has.Equipment, &has.Skins, &has.ProfilePortraits, &has.ProfileTitles})
            for (const auto& [id, amount] : (*bag)->Items)
                gained[id] += sign * amount;
        for (const auto& hero : *has.Characters)
            gained[hero->UnitDataID] += sign * hero->ShardProgress;
        // Pets and mods are held one by one and not as amounts, so each adds 1 and two equal mods
        // come to 2.
        for (const auto& pet : *has.Pets)
            gained[pet->PetDataId] += sign;
        for (const auto& stone : has.Mods->AllMods)
            gained[stone->ModDataId] += sign;
        // Energy and training experience lie outside the bags. They are entered under the ids
        // their cards carry, "vigour" and the empty one.
        gained["vigour"] += sign * BattleStateTest::Energy();
        gained[""] += sign * has.TrainingXPInfo->TrainingXP;
    };
    // Has to run before Give, which already changes the account. Counting later would miss the
    // gifts.
    count(-1);
    const std::vector<LootData> given = Give(gifts, {"brannoc", "isolde"});
    Rewards().EnterState(
        given, {Accounts().GetCharacterByUnitID("brannoc", true), Accounts().GetCharacterByUnitID("isolde", true)}, {}, true);
    count(1);
    // Moves both fighters' shards to the empty id, where the training experience is summed too.
    // The exchange leaves 0 behind, so their own entries vanish in the next step.
    for (const char* fighter : {"brannoc", "isolde"})  // their shards name no record
        gained[""] += std::exchange(gained[fighter], 0);
    std::erase_if(gained, [](const auto& entry) { return entry.second == 0; });
    // Guards against an easy pass: if the gifts had hardly changed the account, two nearly empty
    // maps could still be equal.
    EXPECT_GE(gained.size(), 11u);
    EXPECT_EQ(CardsIn("RewardPanel"), gained);
}

TEST_F(RewardStateTest, TheFirstWinOverABossOffersNoFurtherBattleAndIsShownAtHome) {
    GoHome();
    // Set on the battle's record before setting out. With it the first win offers neither a repeat
    // nor a next battle and goes home, where the boss panel appears.
    Bridge()->_showMainQuestOnFirstWin = true;
    SetOut();
    ASSERT_TRUE(PlayUntil([] { return KillEnemies(), Robot::Find("RewardPanel"); }));
    EXPECT_FALSE(Robot::Find("_repeatBattleButton") || Robot::Find("_nextBattleButton"));
    ASSERT_TRUE(PlayUntil([] { return Robot::Find("BossDefeatedPanel"); }));
    EXPECT_EQ(Where(), "HomeState");
    TapWhenThere("BossDefeatedPanel/_mainQuest");
    Robot::Run(1);
    EXPECT_TRUE(Robot::Find("AchievementPanel"));
    // Escape has to close what the quest button opened and leave the player at home, not stuck
    // behind a panel.
    Robot::PressKey(Key::Escape);
    EXPECT_TRUE(WaitUntil(Player::IsAtHome)) << Player::Sees();
}

TEST_F(RewardStateTest, TheWinnersDieIsTheHighestAndATapLetsTheDiceLie) {
    GoHome();
    Give({Loot(LootType::AccountLevelXP, 2000)});
    Give({Loot(LootType::CharacterXP, 1000)}, {"ravenna", "odo", "isolde", "corvin", "durgan"});
    // Two copies of one piece make two rounds of dice, counted "(1/2)" and "(2/2)" on the panel.
    Rewards().EnterState(Give({Loot(LootType::Equipment, 2, "amber-charm")}), {}, {}, true);
    ASSERT_TRUE(PlayUntil([] { return Robot::Find("NeedOrGreedPanel"); }));
    for (const char* pull : {"(1/2)", "(2/2)"}) {
        ASSERT_TRUE(WaitFor("_tapToSkipAnimation"));
        EXPECT_EQ(TextAt("_pullNumber"), pull);
        // While the dice still roll, neither the glow nor the name may give the winner away.
        EXPECT_FALSE(Robot::Find("_dieGlow") || Robot::Find("_winningChrName"));
        Robot::Tap("_tapToSkipAnimation");
        Robot::Run(0.1f);
        // The glow is a child of the winner's figure, so its parent leads to that figure's number
        // and portrait, and one step further up to all four who rolled.
        const Object& winner = *Robot::At("_dieGlow").Owner().Parent();
        const std::string highest = winner.GetInChildren<Text>()->Value();
        EXPECT_TRUE(winner.GetInChildren<Image>()->PicturePath().ends_with(TextAt("_winningChrName") + "-half"));
        EXPECT_EQ(winner.Parent()->Children().size(), 4u);
        // Each of the others must be strictly lower, so a tie with the winner fails too.
        for (const Object* figure : winner.Parent()->Children())
            EXPECT_TRUE(figure == &winner || figure->GetInChildren<Text>()->Value() < highest);
        Robot::Tap("NeedOrGreedPanel/_nextButton");
    }
    EXPECT_FALSE(Rewards().RewardsInProgress());
}

// The same two paths choose which call a mishap strikes and serve to count the calls afterwards.
static constexpr const char *SELL = "/api/inventory/sellitems", *EQUIP = "/api/character/equipcharacters";

// One way for a server call to go wrong and the state expected at the end: whether the spare piece
// is sold and whether the other one is worn.
struct GearMishap {
    const char* Name;
    Fault Mishap;
    bool IsSold, IsWorn;
};

struct GearRewardTest : RewardStateTest, testing::WithParamInterface<GearMishap> {
    // Counts the heroes who wear the hat. The generic record is first turned into the piece that
    // fits each hero, and a hero for whom there is none is skipped.
    static int Hats() {
        auto* hat = Catalogue().Get<EquipmentData>("casters-head-2");
        return int(std::ranges::count_if(*Account().Characters, [&](const Shared<Character>& hero) {
            const EquipmentData* his = CharacterUtils::GetEquipmentForGeneric(hero.get(), hat);
            return his && CharacterUtils::IsEquipped(hero.get(), his);
        }));
    }
};

TEST_P(GearRewardTest, WhatIsShownIsWhatHappenedAndThePlayerGetsOut) {
    GoHome();
    Give({Loot(LootType::AccountLevelXP, 2000)});
    Give({Loot(LootType::CharacterXP, 1000)}, {"ravenna"});
    // One piece is to be worn and one sold, so a single flow makes both calls. Gold is read after
    // the giving, so only the sale can change it.
    const auto loot = Give({Loot(LootType::Equipment, 1, "casters-head-2"), Loot(LootType::Equipment, 1, "heavy-head-2")});
    const int gold = Gold();
    // Set only now, so that the giving of levels and gear above is not struck by the mishap.
    Servers.Set(GetParam().Mishap);
    Rewards().EnterState(loot, {}, {}, true);
    ASSERT_TRUE(PlayUntil([] { return Robot::Find("NeedOrGreedPanel"); }));

    bool sawWinner = false;
    int sawGold = 0;
    // The condition also watches: panels come and go while the flow plays, so what they show is
    // noted at each poll and compared after the end.
    ASSERT_TRUE(PlayUntil([&] {
        // While the flow runs and the Animator reports no state, the player must not be able to go
        // on.
        if (Robot::Find("NeedOrGreedPanel") && Robot::At<Animator>("NeedOrGreedPanel").State().empty() &&
            Rewards().RewardsInProgress())
            EXPECT_FALSE(Robot::At<Button>("NeedOrGreedPanel/_nextButton").Interactable());
        if (Robot::Find("NeedOrGreedPanel/_equipIcon")) {
            sawWinner = true;
            EXPECT_EQ(TextAt("NeedOrGreedPanel/_equipStats"), "+HP");
        }
        if (Robot::Find("_soldRewardsTransform"))
            sawGold = CardsIn("_soldRewardsTransform")["gold"];
        return !Rewards().RewardsInProgress();
    })) << Player::Sees();
    // The mishap is lifted before the refresh, so that the account compared below is what the
    // server holds and not what the client assumed.
    Servers.Set({});
    Await(Accounts().RefreshAccount());
    const Texts calls = Servers.TakeCalls();
    for (const char* call : {SELL, EQUIP}) {
        // A cut line is the one mishap that leads to a second request, so that call is counted
        // twice. A refusal or a slow answer is not asked again and counts once.
        const bool isAskedAgain = GetParam().Mishap.What == Fault::CutLine && GetParam().Mishap.Path == call;
        EXPECT_EQ(std::ranges::count(calls, std::string("POST ") + call), isAskedAgain ? 2 : 1) << call;
    }
    EXPECT_EQ(Hats(), int(GetParam().IsWorn));
    EXPECT_EQ(sawWinner, GetParam().IsWorn);
    // When the sale's reply is lost the call goes out twice, yet the gold may rise by one price
    // only. A refused sale brings 0, and the gold shown must then be 0 as well.
    EXPECT_EQ(Gold() - gold, GetParam().IsSold ? Catalogue().Get<EquipmentData>("heavy-head-2")->_softCurrencyValue : 0);
    EXPECT_EQ(sawGold, Gold() - gold);
    // Mishaps leave complaints behind that are expected here. When all goes well they are not
    // forgotten, so an unexpected one can still come to light.
    if (GetParam().Mishap.What != Fault::None)
        ForgetComplaints();
}

// Each call is struck in three ways. Only a refusal changes the outcome, and only for its own
// call: a refused sale still leaves the hat worn. Times = 1 cuts just the first attempt, so the
// second gets through. The name given to each case becomes part of the test's name, so it must be
// unique and made of letters, digits or underscores.
INSTANTIATE_TEST_SUITE_P(
    Calls, GearRewardTest,
    testing::Values(GearMishap{"AllIsWell", {}, true, true},
                    GearMishap{"SaleRefused", {.What = Fault::Refused, .Path = SELL, .Status = 409}, false, true},
                    GearMishap{"EquipRefused", {.What = Fault::Refused, .Path = EQUIP, .Status = 409}, true, false},
                    GearMishap{"SaleLate", {.What = Fault::Slow, .Path = SELL}, true, true},
                    GearMishap{"EquipLate", {.What = Fault::Slow, .Path = EQUIP}, true, true},
                    GearMishap{"SaleReplyLost", {.What = Fault::CutLine, .Path = SELL, .Times = 1}, true, true},
                    GearMishap{"EquipReplyLost", {.What = Fault::CutLine, .Path = EQUIP, .Times = 1}, true, true}),
    [](const auto& info) { return info.param.Name; });
