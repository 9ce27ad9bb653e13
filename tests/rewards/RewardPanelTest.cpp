/*
 * Checks how loot becomes reward cards and how the reward panel, the details list, recipe icons
 * and material prices present it. Tests take records from the catalogue, build loot or boxes from
 * them, fill a panel or a lone card, and read the shown texts, pictures and counts back through
 * Robot. A request to open the item sources is caught and written to a string, so where a tap
 * leads can be compared as text. Several tests let simulated time run between steps, because
 * panels and their buttons take a while to appear or close.
 */
#include "rewards/RewardPanel.h"
#include "characters/cards/CraftItemIcon.h"
#include "model/battle/BattleData.h"
#include "model/characters/Character.h"
#include "model/characters/EquipmentData.h"
#include "model/characters/EquipmentGlobalsData.h"
#include "model/costs/CurrencyData.h"
#include "model/data/Records.h"
#include "model/loot/CraftItemData.h"
#include "model/loot/LootBoxData.h"
#include "model/units/UnitData.h"
#include "rewards/CharacterRewardCard.h"
#include "rewards/ItemRewardCard.h"
#include "rewards/RewardDetailsPanel.h"
#include "rewards/RewardUtility.h"
#include "tests/content/AdvancedScreenTest.h"
#include "ui/controls/QLVPurchaseButton.h"
#include "ui/Screens.h"
#include <list>

using enum LootType;

// Screens::ItemSources is shared by the whole program, so the constructor puts a recorder in its
// Open and the destructor restores what was there. Without that, later tests would call a lambda
// that holds a dead this.
struct RewardPanelTest : AdvancedScreenTest {
    RewardPanelTest() {
        // Appends one entry per request, such as "bog-iron;" or, when the link names a piece of
        // equipment, "bog-iron for bog-iron-helm;". A null link counts as no equipment.
        Screens::ItemSources.Open = [this](const LootData& loot, auto link, bool) {
            Sought += loot._data._guid + (link && link->Equipment ? " for " + link->Equipment->_guid : "") + ";";
        };
    }
    ~RewardPanelTest() override { Screens::ItemSources = WayBefore; }

    LootData Loot(LootType type, int amount, const std::string& id = {}) {
        // An empty id gives loot with null data, which stands for kinds that name no record, such
        // as experience or shards for whichever heroes are listed.
        return {type, amount, id.empty() ? nullptr : Catalogue.Get<StaticData>(id)};
    }
    /// A box with one table of these.
    LootBoxData* Box(std::vector<LootData> loot) {
        // Loot keeps plain pointers to boxes, so they live in a std::list: adding another box
        // leaves the addresses of earlier ones valid, which a vector would not promise.
        LootBoxData& box = Boxes.emplace_back();
        box._guid = box._name = "box " + std::to_string(Boxes.size());
        box._lootTables.emplace_back()._weightedLoot = std::move(loot);
        return &box;
    }
    RewardCard* Card(const LootData& loot) {
        // The previous card goes first, so that a lookup by element name can only find parts of
        // the new one.
        Place->DestroyChildren();
        return RewardUtility::GetRewardCard(loot, Place.Get());
    }
    static std::vector<RewardCard*> CardsIn(std::string_view place) {
        return Robot::At(place).Owner().GetAllInChildren<RewardCard>();
    }

    // Member initialisers run before the constructor body, so this copy is taken before the
    // recorder is installed.
    decltype(Screens::ItemSources) WayBefore = Screens::ItemSources;
    std::string Sought;
    std::list<LootBoxData> Boxes;
    UIManager* UI = Make({"RewardPanel", "RewardDetailsPanel", "DetailsHelpPanel"});
    Ref<Object> Place = &ShowElement("<Box/>");
};

TEST_F(RewardPanelTest, EachKindOfLootGetsItsCardWithAPictureOfItsOwn) {
    struct Case {
        LootType type;
        std::string id, amount;
        bool worthAPanel = true;
    };
    std::set<std::string> pictures{" ", " pictures/things/chest", " cowled"};  // none, and those that stand in for one
    for (const Case& c : {Case{Currency, "gold", "1,500"},
                          {Energy, "vigour", "1,500"},
                          {CraftItem, "bog-iron", "1,500"},
                          {CharacterXP, "", "1,500", false},
                          {AccountLevelXP, "", "1,500"},
                          {Equipment, "felt-cap", "x1,500"},
                          {LootType::Mod, "river-pearl", ""},
                          {Skin, "odo-plum-harvest", ""},
                          {LootType::Pet, "sprig", ""},
                          {ProfilePortrait, "portrait-king", ""},
                          {ProfileTitle, "title-fenwalker", ""}}) {
        SCOPED_TRACE(int(c.type));
        const LootData loot = Loot(c.type, 1500, c.id);
        ASSERT_TRUE(Card(loot));
        EXPECT_TRUE(pictures.insert(Robot::At(c.type == Equipment ? "_icon" : "_rewardIcons").Description()).second);
        EXPECT_EQ(CountShown("_rewardAmount") ? TextAt("_rewardAmount") : "", c.amount);
        // Experience for heroes still gets a card, yet alone it is no reason to open a panel, so
        // this answer differs from whether a card exists.
        EXPECT_EQ(RewardUtility::CanDisplayReward(loot), c.worthAPanel);
    }
    EXPECT_FALSE(Card(Loot(FeatureUnlock, 1)));
    Catalogue.Get<CurrencyData>("gold")->_hideInRewards = true;
    // Both halves must be false: hiding a currency removes its card and also its claim to a panel.
    EXPECT_FALSE(Card(Loot(Currency, 1, "gold")) || RewardUtility::CanDisplayReward(Loot(Currency, 1, "gold")));
}

TEST_F(RewardPanelTest, GearOfSomeTiersShowsTheirRangeAndOpensTheirList) {
    LootData gear = Loot(GuaranteedGear, 1);
    gear._gearTierMin = 2, gear._gearTierMax = 5;
    // Clears the flag on every piece first, so that the list below depends on the three chosen
    // pieces and not on what the catalogue happens to mark as generic.
    for (EquipmentData* piece : AllRecords<EquipmentData>())
        piece->_isGeneric = false;
    for (const char* id : {"eelskin-coat", "eelskin-hood", "felt-cap"})
        Catalogue.Get<EquipmentData>(id)->_isGeneric = true;
    Card(gear);
    EXPECT_EQ(TextAt("_equipmentTier"), "II - V");
    EXPECT_EQ(CountShown("_raidTierBackground"), 1);
    // The range 2 to 5 reads "II - V", and the background takes the colour of its upper end, tier
    // 5.
    EXPECT_EQ(Robot::At("_iconBackground").CurrentInk().Top, Catalogue->Get<EquipmentGlobalsData>()->_tierColors.at(5));
    Robot::Tap("MainButton");
    std::string listed;
    for (RewardCard* card : CardsIn("_listItemParent"))
        listed += card->Loot()._data._guid + " ";
    // felt-cap is generic too but must not be listed. The comparison also fixes the order, hood
    // before coat.
    EXPECT_EQ(listed, "eelskin-hood eelskin-coat ");
}

TEST_F(RewardPanelTest, CardsShowTheRangeThatABoxGives) {
    // Two entries of the same thing make a range from least to greatest whatever their order: 10
    // and 2000 give "10-2,000", and shards 5 then 3 give "3-5".
    LootBoxData* box = Box({Loot(Currency, 10, "gold"), Loot(Currency, 2000, "gold"), Loot(CharacterShards, 5, "morwen"),
                            Loot(CharacterShards, 3, "morwen")});
    auto& item = static_cast<ItemRewardCard&>(*Card(Loot(Currency, 1, "gems")));
    // Initialize answers false when the box holds nothing of the wanted record, here gems in a box
    // of gold and shards.
    EXPECT_FALSE(item.Initialize(box, Currency, Catalogue.Get<StaticData>("gems")));
    EXPECT_TRUE(item.Initialize(box, Currency, Catalogue.Get<StaticData>("gold")));
    EXPECT_EQ(TextAt("_rewardAmount"), "10-2,000");
    EXPECT_EQ(CountShown("_premiumFrame"), 0);
    auto& hero = static_cast<CharacterRewardCard&>(*Card(Loot(CharacterShards, 1, "odo")));
    EXPECT_FALSE(hero.Initialize(box, Catalogue.Get<UnitData>("odo")));
    EXPECT_TRUE(hero.Initialize(box, Catalogue.Get<UnitData>("morwen")));
    EXPECT_EQ(TextAt("_amount"), "3-5");
    EXPECT_EQ(hero.Loot()._amount, 9) << "with those that he has";
    EXPECT_EQ(CountShown("_rarityEpic") + CountShown("_newRecruitText"), 2);
}

TEST_F(RewardPanelTest, ThePanelShowsShardsForEachListedHeroAndLeavesOutWhatIsNothing) {
    const std::vector loot{Loot(Currency, 0, "gems"),           Loot(CharacterXP, 60),  Loot(CharacterShards, 3),
                           Loot(CharacterShards, 3, "brannoc"), Loot(FeatureUnlock, 1), Loot(Currency, 150, "gold")};
    auto* panel = UI->Open<RewardPanel>();
    panel->Initialize(loot, {Hero("brannoc"), Hero("odo")});
    Robot::Settle(1.5f);
    std::vector<RewardCard*> cards = CardsIn("_rewardContent");
    // Six entries make four cards. The nameless shards give one to each of the two heroes,
    // brannoc's own shards and the gold give one each, and the zero gems, the experience and the
    // unlock give none.
    ASSERT_EQ(cards.size(), 4u);
    // Counts raw children as well, so a skipped entry may not leave an empty holder behind.
    EXPECT_EQ(Robot::At("_rewardContent").Owner().Children().size(), 4u);
    EXPECT_NE(cards[0]->Owner().Tree().find("\"3\""), std::string::npos) << "what his heart brings comes on top";
    EXPECT_NE(cards[2]->Owner().Tree().find("\"2\""), std::string::npos) << "his heart stands for the third";
    cards[0]->OnTapped();
    // Neither term can be negative, so a sum of 0 means that tapping a hero's card opened no
    // tooltip and asked for no item source.
    EXPECT_EQ(CountShown("_rewardTooltipPrefab") + int(Sought.size()), 0);

    Robot::Tap("CurrencyRewardCard/MainButton");
    EXPECT_EQ(TextAt("Title"), "Gold");
    // A second tap on the same card takes the tooltip away again.
    Robot::Tap("CurrencyRewardCard/MainButton");
    EXPECT_EQ(CountShown("Title"), 0);

    panel->Close(false);
    Robot::Settle(1);
    UI->Open<RewardPanel>()->Initialize(loot);
    // With no heroes listed, neither shard entry gets a card, not even the one that names brannoc,
    // and a single card is left.
    EXPECT_EQ(CardsIn("_rewardContent").size(), 1u);
}

TEST_F(RewardPanelTest, WhoJoinsComesFirst) {
    // The word struct is needed because using enum LootType also brings in an enumerator called
    // Character, which hides the class.
    ChangeHero("morwen", [](struct Character& hero) { hero.IsUnlocked = true; });
    // The hero stands second in the loot and has an amount of 0, yet must come first: a zero drops
    // a currency but not someone who joins.
    UI->Open<RewardPanel>()->Initialize({Loot(Currency, 150, "gold"), Loot(LootType::Character, 0, "morwen")});
    Robot::Settle(1.5f);
    const std::vector<RewardCard*> cards = CardsIn("_rewardContent");
    ASSERT_EQ(cards.size(), 2u);
    EXPECT_EQ(cards[0]->Loot()._data._guid, "morwen");
    EXPECT_EQ(TextAt("_newRecruitText"), "Joins!");
}

TEST_F(RewardPanelTest, AnEarlyTapHurriesTheButtonsAndTheChoiceLastsUntilTheNextFill) {
    const auto* battle = Catalogue->Get<BattleData>();
    auto* panel = UI->Open<RewardPanel>();
    panel->Initialize({Loot(Currency, 150, "gold")}, {}, {}, nullptr, battle);
    Robot::Run(0.3f);
    // Invoked directly at 0.3 seconds, while the buttons are still on their way. This tap may only
    // bring them forward, so the panel has to stay open.
    Robot::At<Button>("_closeButton").OnClick.Invoke();
    EXPECT_EQ(panel->State(), PanelState::Open);
    EXPECT_EQ(CountShown("_repeatBattleButton"), 0);
    Robot::Tap("_nextBattleButton");
    EXPECT_TRUE(panel->GotoNextBattle() && !panel->GotoRepeatBattle());

    Robot::Settle(1);
    UI->Open<RewardPanel>()->Initialize({Loot(Currency, 150, "gold")});
    // The same panel object is filled again, so the earlier choice has to be cleared by Initialize
    // or it would send the player on to a battle that was not chosen this time.
    EXPECT_FALSE(panel->GotoNextBattle());
    Robot::Settle(1);
    EXPECT_EQ(CountShown("_continueButton") + CountShown("_nextBattleButton"), 0);
    Robot::Tap("_closeButton/Box");
    EXPECT_NE(panel->State(), PanelState::Open);
}

TEST_F(RewardPanelTest, TheMaterialThatIsFarmedShowsHowMuchIsMissing) {
    const LootData iron = Loot(CraftItem, 2, "bog-iron");
    auto* helm = Catalogue.Get<EquipmentData>("bog-iron-helm");
    int needed = 0;
    ASSERT_TRUE(helm->_craftRecipe.TryGetCraftItemValue(Catalogue.Get<CraftItemData>("bog-iron"), needed));
    UI->Open<RewardPanel>()->Initialize({Loot(CraftItem, 1, "eel-leather"), iron}, {},
                                        std::make_shared<DeepLinkReward>(DeepLinkReward{iron, helm}));
    // Two materials are shown but only the one in the link carries progress. Its text is the
    // amount held against the recipe's need, so 5 held reads "5/" and then that need.
    EXPECT_EQ(CountShown("_farmProgressText"), 1);
    EXPECT_EQ(TextAt("_farmProgressText"), Format("5/{0}", needed));
    // A link without equipment has no recipe to measure against, so just the held amount remains.
    CardsIn("_rewardContent")[1]->ShowFarmProgress({iron});
    EXPECT_EQ(TextAt("_farmProgressText"), "5");
}

TEST_F(RewardPanelTest, ABoxInTheListOpensOverItAndRowsServeTheNextList) {
    LootData gift = Loot(Currency, 5, "gems");
    gift._allianceGift = true;
    LootBoxData* inner = Box({Loot(Energy, 1, "vigour")});
    auto* details = UI->Open<RewardDetailsPanel>();
    // The inner box is passed by pointer in a LootData built here, since Loot looks ids up in the
    // catalogue and this box is not in it. Of the four entries two get a row, the box being the
    // second.
    details->Initialize(
        Box({Loot(CraftItem, 1, "crown-splinter"), gift, Loot(AllianceCurrency, 1, "war-horns"), LootData(LootBox, 1, inner)}),
        "Odds", true, false, false, "Chest");
    Robot::Settle(1);
    std::vector<RewardCard*> cards = CardsIn("_listItemParent");
    ASSERT_EQ(cards.size(), 2u);
    cards[1]->OnTapped();
    EXPECT_EQ(TextAt("_extraLootWindowTitle"), inner->_name);
    EXPECT_EQ(CardsIn("_extraLootContent").size(), 1u);

    details->Initialize(Box({Loot(CraftItem, 1, "bog-iron")}), "", false, false, false, "Sack");
    // Compares pointers: the first row's card must serve the new list, and the second must be gone
    // from it.
    EXPECT_EQ(CardsIn("_listItemParent"), std::vector{cards[0]});
    EXPECT_EQ(CountShown("_rewardAmount") + CountShown("_additionalInfoBtn") + CountShown("_extraLootContentObject"), 0);
    Robot::Tap("_listItemParent/MainButton");
    EXPECT_EQ(Sought, "bog-iron;");
}

TEST_F(RewardPanelTest, AMaterialOfARecipeIsCountedAndLeadsToWhereItIsFound) {
    auto& icon = Show<CraftItemIcon>();
    int taps = 0;
    icon.OnCraftItemIconPressed.AddListener([&](auto) { taps++; });
    // Five are held, so a need of 6 shows red and a need of exactly 5 already counts as enough and
    // shows green.
    for (auto [needed, text] : {std::pair{6, "<color=red>5</color>/6"}, {5, "<color=green>5</color>/5"}}) {
        icon.Init(Catalogue.Get<CraftItemData>("bog-iron"), needed, Catalogue.Get<EquipmentData>("bog-iron-helm"), nullptr,
                  needed == 5);
        Robot::Tap("MainButton");
        EXPECT_EQ(TextAt("_amount"), text);
        EXPECT_EQ(CountShown("_hasEnoughObject"), needed == 5);
    }
    // Both rounds tap the icon, but the last argument of Init differs between them, and only one
    // tap may reach the listener.
    EXPECT_EQ(taps, 1);
    EXPECT_TRUE(Sought.starts_with("bog-iron for bog-iron-helm;"));
}

TEST_F(RewardPanelTest, APriceInMaterialsShowsTheirCard) {
    auto& button = Show<QLVPurchaseButton>();
    button.SetCost(Catalogue.Get<CraftItemData>("bog-iron"), 3);
    // Each icon appears at most once, so a difference of 1 means that the one is shown and the
    // other hidden. The second price checks that the icons change places again.
    EXPECT_EQ(CountShown("_craftItemIcon") - CountShown("_costIcon"), 1);
    button.SetCost(Catalogue.Get<CurrencyData>("gold"), 3);
    EXPECT_EQ(CountShown("_costIcon") - CountShown("_craftItemIcon"), 1);
}
