#include "account/AccountManager.h"
#include "characters/cards/CharacterSlotButton.h"
#include "characters/cards/ManageCharacterStatRow.h"
#include "characters/roster/AbilityLevelInfo.h"
#include "characters/roster/DuplicateSkinPanel.h"
#include "combat/abilities/Ability.h"
#include "combat/units/Unit.h"
#include "combat/visuals/UnitAnimationController.h"
#include "engine/canvas/Canvas.h"
#include "engine/render/Camera.h"
#include "meta/home/HomeState.h"
#include "model/account/AccountBattleProgress.h"
#include "model/account/AchievementInfo.h"
#include "model/account/UserAccount.h"
#include "model/account/UserInventory.h"
#include "model/achievements/AchievementData.h"
#include "model/battle/BattleData.h"
#include "model/characters/Character.h"
#include "model/characters/CharacterUtils.h"
#include "model/characters/EquipmentData.h"
#include "model/characters/SkinData.h"
#include "model/costs/CurrencyData.h"
#include "model/data/Records.h"
#include "model/store/StoreEntryData.h"
#include "model/units/UnitData.h"
#include "rewards/RewardState.h"
#include "store/shop/StoreCard.h"
#include "tests/characters/roster/HeroesTest.h"
#include "ui/BreadcrumbManager.h"
#include "ui/Screens.h"
#include "ui/UIManager.h"

struct StepUp {
    const char *Name, *Hero, *Path;
    const char *Door, *Button, *Price, *Currency;  // places on the screen, and what the price is in
    bool (*IsTaken)(const Character& hero);
    bool IsCelebrated = true;
};
static void PrintTo(const StepUp& step, std::ostream* out) { *out << step.Name; }

static bool WearsBetterCharm(const Character& hero) {
    return CharacterUtils::GetEquipmentInSlot(&hero, EquipmentSlotType::Accessory)->_equipmentTier == 2;
}

static const StepUp STEPS[] = {
    {"Training", "odo", "/api/character/addTrainingXP", "_trainButton/_button", "_addTrainingXPButton",
     "_addTrainingXPButton/_text", "gold", [](const Character& hero) { return hero.CurrentLevel == 9 && hero.XPProgress == 0; }},
    {"Promotion", "odo", "/api/character/tierUpCharacter", "_promoteButton", "_teirUpPanelButton", "_teirUpPanelButton/_text",
     "gold", [](const Character& hero) { return hero.CurrentTier == 3; }},
    {"Ability", "ravenna", "/api/character/upgradeAbility", "_abilityPanelButton", "_upgradeButton", "_upgradeButton/_text",
     "gold", [](const Character& hero) { return CharacterUtils::AbilityUpgradeLevel(&hero, "bonfire") == 2; }},
    {"Crafting", "odo", "/api/character/craftandequip", "_equipmentIconGroupObject/_equipmentIcons", "_craftButton",
     "_craftCostText", "gold", WearsBetterCharm},
    {"Skin", "odo", "/api/character/unlockCharacterSkin", "_skinsButton", "_purchaseGroup", "_purchaseGroup/_text", "moonsilk",
     [](const Character& hero) { return hero.SkinId == "odo-plum-harvest"; }, false}};

struct StepUpTest : HeroesTest, testing::WithParamInterface<StepUp> {
    void SetUp() override {
        HeroesTest::SetUp();
        Change([](UserAccount& account) { account.Skins.Edit().Items["odo-plum-harvest"] = 0; });
        OpenAt(GetParam().Hero);
        Tap({GetParam().Door});
    }
    static std::multiset<std::string> ShownTexts() {
        std::multiset<std::string> texts;
        for (const Text* text : Screen().Owner().GetAllInChildren<Text>())
            texts.insert(text->Value());
        return texts;
    }
    int Calls() {
        return int(std::ranges::count_if(Servers.TakeCalls(), [](auto& call) { return call.ends_with(GetParam().Path); }));
    }
};
INSTANTIATE_TEST_SUITE_P(Heroes, StepUpTest, testing::ValuesIn(STEPS), testing::PrintToStringParamName());

TEST_P(StepUpTest, TwoTapsPayThePriceShownOnce) {
    const StepUp& step = GetParam();
    const int held = Held(step.Currency), price = NumberAt(step.Price);
    ASSERT_TRUE(WaitUntil([&] { return Robot::CanTap(step.Button); }));
    const Vec2 pixel = Canvas::Screen().PixelOf(Robot::At(step.Button));
    for (int tap = 0; tap < 2; tap++) {
        Pointers::Press(0, pixel);
        Pointers::Release(0, pixel);
        Canvas::Screen().Update();
    }
    ASSERT_TRUE(WaitUntil([] { return !Robot::Find("WaitingPanel"); }));
    EXPECT_EQ(Calls(), 1);
    EXPECT_GT(price, 0);
    EXPECT_EQ(Held(step.Currency), held - price);
    EXPECT_TRUE(step.IsTaken(*Hero(step.Hero)));
    EXPECT_EQ(IsCelebrating(), step.IsCelebrated);
}

TEST_P(StepUpTest, ARefusalChangesNothingAndIsNotCelebrated) {
    const StepUp& step = GetParam();
    const int held = Held(step.Currency);
    ChangeOnServer(Account().Id, [&](UserAccount& account) { account.Currencies.Edit().Items[step.Currency] = 0; });
    Robot::Tap(step.Button);
    EXPECT_TRUE(WaitFor("MessageBoxPanel/_okButton"));
    EXPECT_FALSE(IsCelebrating());
    EXPECT_FALSE(Robot::Find("WaitingPanel"));
    EXPECT_EQ(Held(step.Currency), held);
    EXPECT_FALSE(step.IsTaken(*Hero(step.Hero)));
    ForgetComplaints();
}

TEST_P(StepUpTest, WhatWasGivenUpAndComesLateIsNotPaid) {
    const StepUp& step = GetParam();
    const int held = Held(step.Currency), price = NumberAt(step.Price);
    const auto pay = [&] {
        if (!Robot::Find(step.Button))
            Tap({step.Door});
        ClientTest::Tap(step.Button);
    };
    Change([&](UserAccount& account) {  // enough for two promotions
        Edit(account, step.Hero, [](Character& hero) { hero.ShardProgress = 1000; });
    });
    Servers.Set({.What = Fault::Late, .Path = step.Path, .Seconds = 3600, .Status = 504, .Times = 1});
    pay();
    ASSERT_TRUE(WaitFor("NetworkRetryPanel/_closeButton"));
    Robot::Tap("NetworkRetryPanel/_closeButton");
    WaitForBox();
    Tap({"MessageBoxPanel/_okButton"});
    ASSERT_TRUE(WaitUntil([] { return !ServiceLocator::Get<AccountManager>()->IsBehind(); }));
    Robot::Run(0.5f);
    ForgetComplaints();
    EXPECT_EQ(Held(step.Currency), held);
    pay();
    ASSERT_TRUE(WaitUntil([&] { return step.IsTaken(*Hero(step.Hero)); }));
    LetArrive(step.Path);
    Await(ServiceLocator::Get<AccountManager>()->RefreshAccount());
    EXPECT_EQ(Held(step.Currency), held - price);
}

TEST_P(StepUpTest, WhatWasDoneUnheardIsSeenOnceTheAccountHasCaughtUp) {
    const StepUp& step = GetParam();
    Servers.Set({.What = Fault::CutLine, .Path = step.Path, .Times = 1});
    Robot::Tap(step.Button);
    ASSERT_TRUE(WaitFor("NetworkRetryPanel/_closeButton"));
    Robot::Tap("NetworkRetryPanel/_closeButton");
    WaitForBox();
    ForgetComplaints();
    Tap({"MessageBoxPanel/_okButton"});
    ASSERT_TRUE(WaitUntil([] { return !ServiceLocator::Get<AccountManager>()->IsBehind(); }));
    Robot::Run(0.5f);
    EXPECT_FALSE(Robot::Find(step.Button)) << "he has it already";
    const bool isInView = !Robot::Find("_powerRatingText");
    const auto shown = ShownTexts();
    Screen().Close(false);
    OpenAt(step.Hero);
    if (isInView)
        Tap({step.Door});
    EXPECT_EQ(ShownTexts(), shown);
}

TEST_P(StepUpTest, WithoutTheMeansTheServerIsNotAsked) {
    const StepUp& step = GetParam();
    Change([&](UserAccount& account) { account.Currencies.Edit().Items[step.Currency] = 1; });
    Screen().Close(false);
    OpenAt(step.Hero);
    Tap({step.Door});
    const bool isOffered = Robot::At<Button>(step.Button).Interactable();
    Tap({step.Button});
    EXPECT_EQ(isOffered, step.Name != std::string("Training"));
    EXPECT_EQ(Robot::Find("BuyCurrencyPanel") || Robot::Find("ItemDeepLinkPopUpPanel"), isOffered);
    EXPECT_EQ(Calls(), 0);

    auto onlyPurse = std::make_shared<UserAccount>(UserAccount::GetNullEmpty(Account().Id));
    onlyPurse->Currencies.Edit().Items[step.Currency] = 50'000;
    ServiceLocator::Get<AccountManager>()->UpdateUserAccount(onlyPurse);
    EXPECT_TRUE(Robot::At<Button>(step.Button).Interactable());
}

TEST_F(HeroesTest, WhoWasPromotedUnheardIsOfferedHisNextStarAtItsOwnPrice) {
    Change([](UserAccount& account) { Edit(account, "odo", [](Character& hero) { hero.ShardProgress = 1000; }); });
    OpenAt("odo");
    Tap({"_promoteButton"});
    const int price = NumberAt("_teirUpPanelButton/_text");
    Servers.Set({.What = Fault::CutLine, .Path = "/api/character/tierUpCharacter", .Times = 1});
    Robot::Tap("_teirUpPanelButton");
    ASSERT_TRUE(WaitFor("NetworkRetryPanel/_closeButton"));
    Servers.Set({.What = Fault::Slow, .Path = "/api/auth/login", .Seconds = 1000});
    Start(ServiceLocator::Get<AccountManager>()->RefreshAccount());  // as when he comes back to the game
    Robot::Tap("NetworkRetryPanel/_closeButton");
    Robot::Run(0.5f);
    Tap({"MessageBoxPanel/_okButton", "_promoteButton"});
    EXPECT_EQ(NumberAt("_teirUpPanelButton/_text"), price);
    Servers.Set({});
    ASSERT_TRUE(WaitUntil([] { return !ServiceLocator::Get<AccountManager>()->IsBehind(); }));
    Robot::Run(0.5f);
    ASSERT_FALSE(Robot::Find("_teirUpPanelButton"));
    Tap({"_promoteButton"});
    EXPECT_EQ(TextAt("_tierUpPanelStarAmount"), "4");
    EXPECT_GT(NumberAt("_teirUpPanelButton/_text"), price);
    EXPECT_TRUE(TookError("Network Error"));
}

TEST_F(HeroesTest, WhatIsTriedOnStaysOnWhenTheAccountHasCaughtUp) {
    OpenAt("odo");
    const SkinData* worn = Hall().SkinData();
    Tap({"_skinsButton", "_skinsSubPanel/_selectedToggle"});
    const SkinData* triedOn = Hall().SkinData();
    ASSERT_NE(triedOn, worn);
    ServiceLocator::Get<AccountManager>()->CatchUp();
    ASSERT_TRUE(WaitUntil([] { return !ServiceLocator::Get<AccountManager>()->IsBehind(); }));
    Robot::Run(0.5f);
    EXPECT_EQ(Hall().SkinData(), triedOn);
}

TEST_F(HeroesTest, WhatTheStatsShowIsWhatHeFightsWith) {
    auto shown = [] {
        Tap({"_statsButton"});
        std::map<std::string, std::string> totals;
        for (auto* row : Screen().Owner().GetAllInChildren<ManageCharacterStatRow>()) {
            const std::vector<Text*> texts = row->Owner().GetAllInChildren<Text>();
            totals[texts[0]->Value()] = texts[1]->Value();
        }
        Tap({"_statsClosePanelButton"});
        return totals;
    };
    OpenAt("odo");
    auto before = shown();
    for (auto [door, button] : {std::pair("_trainButton/_button", "_addTrainingXPButton"),
                                {"_equipmentIconGroupObject/_equipmentIcons", "_craftAllButton"},
                                {"_promoteButton", "_teirUpPanelButton"}}) {
        Tap({door, button});
        ASSERT_TRUE(WaitUntil([] { return !Robot::Find("WaitingPanel"); }));
        if (Robot::Find("_equipmentDeeplink"))
            Tap({"_equipmentDeeplink/_closeButton"});
        auto after = shown();
        EXPECT_NE(after["Hit Points"], before["Hit Points"]) << button;
        before = after;
    }

    const Unit* odo = InNextBattle("odo");
    ASSERT_TRUE(odo);
    EXPECT_EQ(NumberText(odo->Stats.Max(StatType::HitPoints), "N0"), before["Hit Points"]);
    EXPECT_EQ(NumberText(odo->Stats.Max(StatType::HealPower)), before["Heal Power"]);
}

TEST_F(HeroesTest, WhoIsChosenDuringAPromotionIsNotPromotedInstead) {
    OpenAt("odo");
    Tap({"_promoteButton"});
    Screen().SelectCharacter("tamsin");
    Robot::Run(1);
    EXPECT_FALSE(Robot::Find("_teirUpPanelButton"));
    EXPECT_TRUE(Robot::CanTap("ManageCharactersPanel/_backButton"));
}

TEST_F(HeroesTest, ACelebrationThatEndsLeavesWhatWasOpenedMeanwhile) {
    OpenAt("odo");
    Tap({"_promoteButton", "_teirUpPanelButton"});
    ASSERT_TRUE(WaitUntil(IsCelebrating));
    Tap({"_fullScreenRosterButton"});
    Robot::Run(3);
    EXPECT_TRUE(Robot::Find("_fullScreenRosterClose"));
}

TEST_F(HeroesTest, ARosterThatLeavesTakesNoTap) {
    for (const char* door : {"_skinsButton", "_trainButton/_button", "_abilityPanelButton"}) {
        OpenAt("aurelia");
        Robot::Run(0.5f);
        const auto cards = Robot::At("_unlockedRosterContentRect").Owner().GetAllInChildren<CharacterSlotButton>();
        const Vec2 next = Canvas::Screen().PixelOf(*cards.at(1)->Owner().Get<Widget>());
        Robot::Tap(door);
        Pointers::Press(0, next);
        Pointers::Release(0, next);
        Robot::Run(0.5f);
        EXPECT_EQ(Screen().SelectedCharacter()->UnitDataID, "aurelia") << door;
        Screen().Close(false);
        Robot::Run(0.5f);
    }
}

TEST_F(HeroesTest, AnAbilityIsFoughtWithAtTheLevelThatWasBought) {
    OpenAt("ravenna");
    Tap({"_abilityPanelButton"});
    const Object* offer = Robot::At("_upgradeButton").Owner().Parent();
    while (!offer->Get<AbilityLevelInfo>())
        offer = offer->Parent();
    EXPECT_EQ(std::ranges::count(offer->GetAllInChildren<Text>(), "+30% damage", &Text::Value), 1);
    Tap({"_upgradeButton"});
    ASSERT_TRUE(WaitUntil(IsCelebrating));
    const Unit* ravenna = InNextBattle("ravenna");
    ASSERT_TRUE(ravenna);
    EXPECT_FLOAT_EQ(ravenna->ActiveAbility->AbilityLevelEffectValueDelta, 1.3f);
}

TEST_F(HeroesTest, GearIsBoughtWithMarksAndTheViewStaysOnItsSlot) {
    Change([](UserAccount& account) { account.CraftItems.Edit().Items.clear(); });
    OpenAt("odo");
    Screen().SelectEquipmentSlot(EquipmentSlotType::Head);
    Tap({"_craftAllButton"});
    EXPECT_EQ(TextAt("ErrorStingerPanel/_text"), "No craftable equipment");
    EXPECT_FALSE(Robot::At<Button>("_craftButton").Interactable());
    const int gold = Held("gold");
    EXPECT_TRUE(TextAt("_currencyCost").ends_with("120</color>/2"));
    Tap({"_useGearCurrencyButton"});
    ASSERT_TRUE(WaitUntil(IsCelebrating));
    EXPECT_EQ(std::pair(Held("smiths-marks"), Held("gold")), std::pair(118, gold));
    EXPECT_EQ(Hero("odo")->Equipment.Get(EquipmentSlotType::Head), "reed-linen-hat");
    EXPECT_TRUE(Robot::Find("_currentlyEquipped"));
    EXPECT_FALSE(Robot::Find("_craftButton"));
}

TEST_F(HeroesTest, TheLastFeatEarnsTheLoyaltySkin) {
    Change([](UserAccount& account) {
        account.Skins.Edit().Items["brannoc-gate-captain"] = 0;
        for (const AchievementData* feat : Records().Get<UnitData>("brannoc")->_heartAchievements.list) {
            const bool isLast = feat->_guid == "brannoc-heart";
            Achievement& held = account.AchievementInfo.Edit().Achievements[feat->_guid];
            held.AchievementId = feat->_guid;
            held.Progress = {5000};
            held.State = isLast ? AchievementState::ReadyToCollect : AchievementState::Claimed;
        }
    });
    OpenAt("brannoc");
    EXPECT_TRUE(Robot::Find("_featBadge"));
    Tap({"_skinsButton"});
    EXPECT_EQ(TextAt("_achievementProgressText"), "2 / 3");
    Tap({"_skinsSubPanel/_closeButton", "_heartsButton", "_readyToClaimParent"});
    ASSERT_TRUE(WaitUntil(IsCelebrating));
    EXPECT_FALSE(Robot::Find("_readyToClaimParent"));
    Tap({"_closeFeatsPanelButton", "_skinsButton", "_achievementClaimButton"});
    ASSERT_TRUE(WaitUntil([] { return Hero("brannoc")->SkinId == "brannoc-gate-captain"; }));
    EXPECT_EQ(Hall().SkinData()->_guid, "brannoc-gate-captain");
}

TEST_F(HeroesTest, ASkinOfASpecialOfferIsBoughtThere) {
    Change([](UserAccount& account) {
        account.Skins.Edit().Items["corvin-magpie"] = 0;
        account.Currencies.Edit().Items["gems"] = 150;
    });
    OpenAt("corvin");
    Tap({"_skinsButton", "_storeDeepLinkGroup/_storeDeeplinkButton"});
    EXPECT_TRUE(Robot::Find("RotatingStorePanel"));
    Screens::StoreEntry(Records().Get<StoreEntryData>("buy-magpie"));  // scrolls there
    Robot::Settle();
    for (StoreCard* card : Robot::At("RotatingStorePanel").Owner().GetAllInChildren<StoreCard>())
        card->Owner().SetName(card->StoreEntry() && card->StoreEntry()->_guid == "buy-magpie" ? "magpie" : "other");
    Tap({"magpie/PurchaseButton", "ConfirmGemSpendPanel/_confirmButton"});
    EXPECT_TRUE(WaitUntil([] { return Account().Skins->Items.Get("corvin-magpie") == 1; }));
}

TEST_F(HeroesTest, AScreenClosedDuringACelebrationLeavesTheYardInView) {
    const Camera* yard = Camera::Live();
    OpenAt("odo");
    EXPECT_NE(Camera::Live(), yard);
    EXPECT_FALSE(Robot::Find("HomePanel"));
    Tap({"_promoteButton", "_teirUpPanelButton"});
    ASSERT_TRUE(WaitUntil(IsCelebrating));
    Tap({"_backButton"});
    Robot::Run(2.5f);
    EXPECT_EQ(Camera::Live(), yard);
    EXPECT_FALSE(Hall().UnitData());
    EXPECT_TRUE(Player::IsAtHome());
}

TEST_F(HeroesTest, TheHeroIsTurnedByADragAndOnlyTheLastOneChosenIsShown) {
    OpenAt("odo");
    for (const char* id : {"durgan", "kestra", "durgan"})
        Screen().SelectCharacter(id);
    ASSERT_TRUE(WaitUntil([] { return Hall().CharacterPreview(); }));
    Robot::Run(0.5f);
    const Component* figure = Hall().CharacterPreview();
    EXPECT_EQ(figure->Owner().Parent()->Children().size(), 1u);
    EXPECT_EQ(Hall().UnitData()->_guid, "durgan");

    const Vec2 from = Canvas::Screen().PixelOf(Robot::At("_characterPreviewButton")) + Vec2(150, 0);
    Input::TouchDown(0, from);
    Frame::Run(0.1);
    Input::TouchMove(0, from + Vec2(100, 0));
    Frame::Run(0.1);
    Input::TouchUp(0, from + Vec2(100, 0));
    Frame::Run(0.1);
    const Vec3 forward = figure->Owner().Forward();
    EXPECT_NEAR(glm::degrees(std::atan2(forward.x, forward.z)), 155, 0.1);
}

TEST_F(HeroesTest, TheWayBackLeadsToTheSameHeroSlotAndItem) {
    OpenAt("odo");
    Tap({"_equipmentIconGroupObject/_equipmentIcons", "_craftItemIcons"});
    const std::string item = TextAt("ItemDeepLinkPopUpPanel/_name");
    Screen().Close(true);
    ServiceLocator::Get<UIManager>()->CloseAll(false);
    auto* states = ServiceLocator::Get<GameStateManager>();
    states->ChangeState(states->GetState<HomeState>());
    ServiceLocator::Get<BreadcrumbManager>()->LoadNextBreadcrumb();
    ASSERT_TRUE(WaitFor("ItemDeepLinkPopUpPanel/_closeButton"));
    EXPECT_EQ(TextAt("ItemDeepLinkPopUpPanel/_name"), item);
    Tap({"ItemDeepLinkPopUpPanel/_closeButton", "_craftButton"});
    ASSERT_TRUE(WaitUntil(IsCelebrating));
    EXPECT_TRUE(WearsBetterCharm(*Hero("odo")));
    EXPECT_EQ(HomeState::Current()->CurrentState(), HomeSubState::ManageCharacters);
}

TEST_F(HeroesTest, WhoFollowsAnItemsSourceFindsHeroAndSlotAgain) {
    Change([](UserAccount& account) {
        for (const BattleData* battle : AllRecords<BattleData>())
            account.AccountBattleProgress.Edit()[battle->_guid].Progress = BattleProgressState::Star3;
    });
    OpenAt("odo");
    Tap({"_equipmentIconGroupObject/_equipmentIcons", "_craftItemIcons"});
    const std::string item = TextAt("ItemDeepLinkPopUpPanel/_name");
    Robot::At<Scroll>("ItemDeepLinkPopUpPanel/_deeplinkListGroup/Scroll").SetPosition(1);
    Tap({"ItemDeepLinkPopUpPanel/_goButton"});
    EXPECT_FALSE(Robot::Find("ManageCharactersPanel"));
    Robot::PressKey(Key::Escape);
    ASSERT_TRUE(WaitFor("ItemDeepLinkPopUpPanel/_closeButton")) << Player::Sees();
    EXPECT_EQ(TextAt("ItemDeepLinkPopUpPanel/_name"), item);
    EXPECT_EQ(Screen().SelectedCharacter()->UnitDataID, "odo");
}

TEST_F(HeroesTest, DuplicateSkinsBringWhatThePreviewSays) {
    Change([](UserAccount& account) {
        account.Skins.Edit().Items["odo-plum-harvest"] = 2;
        account.Skins.Edit().Items["isolde-midwinter"] = 4;
    });
    ServiceLocator::Get<GameStateManager>()->GetState<RewardState>()->EnterState(std::vector<LootData>(), {}, nullptr, false);
    EXPECT_EQ(TextAt("_duplicateText"), "These 4 duplicate skins will be converted to Skin Currency");
    const int held = Held("moonsilk"), preview = NumberAt("_sellAmountPreviewText");
    Tap({"DuplicateSkinPanel/_claimButton"});
    ASSERT_TRUE(WaitUntil([] { return Robot::Find("RewardPanel"); }));
    EXPECT_EQ(Held("moonsilk"), held + preview);
    EXPECT_NE(ServiceLocator::Get<UIManager>()->Open<DuplicateSkinPanel>()->State(), PanelState::Open);
}
