/*
 * Shows heroes on a card and in a slot button, then reads back texts, bars, colours and counts of
 * visible parts. Most of the card tests reuse one card for several heroes, because Init has to
 * clear what the previous hero left behind. Rewards are checked by rewinding a hero's present
 * state and letting the animation run forward to it again. Altered heroes are clones, so the
 * account keeps its own record to compare with.
 */
#include "characters/cards/CharacterSlotButton.h"
#include "characters/cards/EquipmentIcon.h"
#include "characters/cards/ModSlot.h"
#include "engine/base/Time.h"
#include "model/characters/Character.h"
#include "model/characters/EquipmentData.h"
#include "model/characters/EquipmentGlobalsData.h"
#include "model/characters/Mod.h"
#include "model/globals/GlobalsAssetsData.h"
#include "tests/content/AdvancedScreenTest.h"

struct CharacterChicletTest : AdvancedScreenTest {
    /// The roster's card with all that screens add to it.
    CharacterChiclet& Card() {
        return Show<CharacterChiclet>(R"(<CharacterChiclet>
            <Power id="_powerRatingGroup" field="_powerRatingText"/><Slider id="_shardBar"/><Slider id="_xpBar"/>
            <Text id="_shardAmount"/><Text id="_shardMax"/></CharacterChiclet>)");
    }
    // The change is applied to a clone, so the account's hero stays as he was.
    Shared<Character> Copy(const std::string& id, const std::function<void(Character&)>& change) {
        auto copy = std::make_shared<Character>(Cloned(*Hero(id)));
        change(*copy);
        return copy;
    }
    // Looks the tier up as it is, without falling back to the last colour as the card does for
    // tiers beyond the list.
    Color TierColor(int tier) { return Catalogue->Get<EquipmentGlobalsData>()->_tierColors.at(size_t(tier)); }
    static float Bar(std::string_view id) { return Robot::At<Slider>(id).Value(); }
};

TEST_F(CharacterChicletTest, OneCardShowsOneHeroAfterAnother) {
    struct Case {
        std::string hero, level, shardMax;
        int stars, gear;
        bool tierUp;
        float shards;
    };
    CharacterChiclet& card = Card();
    // One card takes the three in turn, so anything left from the maxed Aurelia would show on Odo.
    // Odo has 34 shards for a bar of 30, which is why his bar stops at 1 and he is ready for a
    // tier up. Ravenna's 0.6 of 55 is 33 shards.
    for (const Case& c : {Case{"aurelia", "<color=#EBC334>MAX</color> 20", "MAX", Hero("aurelia")->CurrentTier, 2, false, 1},
                          Case{"odo", "8", "30", 2, 1, true, 1}, Case{"ravenna", "12", "55", 3, 1, false, 0.6f}}) {
        SCOPED_TRACE(c.hero);
        card.Init(Hero(c.hero));
        EXPECT_EQ(TextAt("_level"), c.level);
        EXPECT_EQ(TextAt("_shardMax"), c.shardMax);
        EXPECT_EQ(CountShown("_tierStars"), c.stars);
        EXPECT_EQ(CountShown("_tierUpReady"), c.tierUp);
        EXPECT_FLOAT_EQ(Bar("_shardBar"), c.shards);
        EXPECT_EQ(Robot::At("_equipmentBorder").CurrentInk().Top, TierColor(c.gear));
        EXPECT_NE(TextAt("_powerRatingText"), "0");
    }
}

TEST_F(CharacterChicletTest, AnotherPlayersHeroIsShownAsHeIsGivenAndHasNoPowerWithoutHisStones) {
    CharacterChiclet& card = Card();
    // The last argument marks the hero as another player's. No stones are given, so the power
    // reads 0 instead of being worked out from this account's stones.
    card.Init(Copy("ravenna", [](Character& hero) { hero.CurrentLevel = hero.CurrentTier = 1; }), {}, {}, true);
    EXPECT_EQ(CountShown("_level"), 0);
    EXPECT_EQ(CountShown("_tierStars"), 1);
    EXPECT_EQ(TextAt("_powerRatingText"), "0");
    card.ShowMods(true);
    EXPECT_EQ(CountShown("_modIcon"), 0) << "his ids name other stones in this account";
    // The same call with a stone handed over: now one icon appears and the power can be told.
    card.Init(Hero("ravenna"), {},
              CharacterChiclet::Mods{Account->GetMod(Hero("ravenna")->ModBoards.begin()->second.EquippedMods[1])}, true);
    card.ShowMods(true);
    EXPECT_EQ(CountShown("_modIcon"), 1);
    EXPECT_NE(TextAt("_powerRatingText"), "0");
}

TEST_F(CharacterChicletTest, TiersBeyondTheColoursHaveTheLastOne) {
    CharacterChiclet& card = Card();
    // The 9 replaces the hero's own gear tier for the border and lies past the end of the colour
    // list.
    card.Init(Hero("aurelia"), {}, {}, false, 9);
    card.ShowWeaponAvailable(true);
    const auto& colors = Catalogue->Get<EquipmentGlobalsData>()->_tierColors;
    EXPECT_EQ(Robot::At("_equipmentBorder").CurrentInk().Top, colors.back());
    EXPECT_EQ(Robot::At("_weaponQuestColored").CurrentInk().Top, colors.at(5)) << "two above his own";
    EXPECT_EQ(CountShown("_raidBG"), 1);
    card.Init(Hero("morwen"));
    // Counts cannot be negative, so a sum of zero proves that all three are hidden, including the
    // raid background that was visible for Aurelia.
    EXPECT_EQ(CountShown("_raidBG") + CountShown("_equipmentIcons") + CountShown("_starGroupObject"), 0);
}

TEST_F(CharacterChicletTest, AStoneShowsInItsOwnSlotThoughAnEarlierOneHasItsShape) {
    CharacterChiclet& card = Card();
    card.Init(Hero("brannoc"), {}, {}, false, 0, true);
    card.ShowMods(true);
    // These pointers are used again after the next Init, so the card must refill its slots rather
    // than build new ones.
    std::vector<ModSlot*> slots = card.Owner().GetAllInChildren<ModSlot>();
    ASSERT_EQ(slots.size(), 3u);
    // With equal shapes, a search by shape alone would put the stone into slot 0. It has to go by
    // position and end in slot 2.
    EXPECT_EQ(slots[0]->Shape(), slots[2]->Shape());
    EXPECT_FALSE(slots[0]->Slotted());
    ASSERT_TRUE(slots[2]->Slotted());
    EXPECT_EQ(slots[2]->Slotted()->ModDataId, "dressed-granite");
    EXPECT_EQ(CountShown("_showUpgrateObject"), 2);
    EXPECT_EQ(CountShown("_equipmentGroup"), 0);

    card.Init(Hero("odo"));
    card.ShowMods(true);
    EXPECT_FALSE(slots[0]->IsLocked());
    EXPECT_TRUE(slots[1]->IsLocked() && slots[2]->IsLocked());
    card.Init(Hero("brannoc"));
    card.ShowHearts(true);
    // Hearts and stones do not show together: the stones asked for earlier are gone once the
    // hearts are on.
    EXPECT_EQ(CountShown("_activeHearts"), 1);
    EXPECT_EQ(CountShown("_modIconsObject"), 0);
}

TEST_F(CharacterChicletTest, NewGearLightsItsSlotAndTheSummaryIsTheWeakestPiece) {
    CharacterChiclet& card = Card();
    card.Init(Hero("ravenna"), {Catalogue.Get<EquipmentData>("marsh-boots")});
    // Goes through every gear icon, so a highlight on a wrong slot fails as well as a missing one
    // on the legs.
    for (EquipmentIcon* icon : card.Owner().GetAllInChildren<EquipmentIcon>())
        EXPECT_EQ(icon->IsHighlighted(), icon->EquipmentSlotType() == EquipmentSlotType::Legs);
    card.ShowDamageTypes(true);
    EXPECT_EQ(Robot::At<EquipmentIcon>("_damageTypeEquipmentIcon").EquipmentSlotType(), EquipmentSlotType::Body);
}

TEST_F(CharacterChicletTest, MarkersStayForTheNextHero) {
    CharacterChiclet& card = Card();
    card.Init(Hero("odo"));
    // Both markers are set once, while Odo is on the card. Corvin gets them from the next Init
    // without another call, so the card has to remember them and apply them to whoever comes.
    card.ShowExpedition(true);
    card.ShowPersistentHealth(true, 0.4f, false);
    EXPECT_EQ(CountShown("_notAvailableForExpedition"), 0);
    card.Init(Hero("corvin"));
    EXPECT_EQ(CountShown("_notAvailableForExpedition") + CountShown("_notAvailableDead"), 2);
    EXPECT_FLOAT_EQ(Bar("_healthBar"), 0.4f);
    card.ShowPersistentHealth(false, 0, false);
    EXPECT_EQ(CountShown("_notAvailableDead") + CountShown("_healthBar"), 0);
}

TEST_F(CharacterChicletTest, RewindingStopsAtLevelOneAndWithinTheTier) {
    using Progress = CharacterChiclet::Progress;
    const auto now = Copy("odo", [](Character& hero) { hero.CurrentLevel = 7, hero.XPProgress = 10; });
    const auto before = Copy("odo", [](Character& hero) { hero.CurrentLevel = 5, hero.XPProgress = 40; });
    // Works out the experience between the two states. Taking that amount off again must lead back
    // to level 5 with 40, which makes the two functions inverse to each other.
    const int earned = CharacterChiclet::DetermineXPEarnedFromPreviousState(*now, *before);
    // Taking 10 uses up the progress within level 7. The eleventh point comes from level 6, which
    // is 210 long, and leaves 209. A negative amount changes nothing, and a huge one stops at
    // level 1 with 0.
    for (auto [amount, start] :
         {std::pair{earned, Progress{5, 40}}, {10, {7, 0}}, {11, {6, 209}}, {-3, {7, 10}}, {1 << 30, {1, 0}}})
        EXPECT_EQ(CharacterChiclet::DetermineStartingLevelAndXP(*now, amount), start) << amount;
    // Shards, unlike experience, are not taken back across a tier: 500 is more than he has, so
    // tier 2 stays and the count stops at 0.
    EXPECT_EQ(CharacterChiclet::DetermineStartingTierAndShards(*now, 500), (Progress{2, 0}));
}

TEST_F(CharacterChicletTest, ExperienceFillsABarForEachLevelWhileTheGameStandsStill) {
    CharacterChiclet& card = Card();
    card.Init(Hero("odo"));
    // With game time stopped, the bar can move only if it runs on real time.
    Time::SetScale(0);
    // The previous state decides where the bar starts, not the amount of 1: it begins at level 6
    // with nothing.
    card.ShowXPEarned(1, Copy("odo", [](Character& hero) { hero.CurrentLevel = 6, hero.XPProgress = 0; }).get());
    Robot::Run(0.45f);
    EXPECT_NEAR(Bar("_xpBar"), 0.5f, 0.06f);
    // A bar takes about 0.9 seconds, so the checks fall at 0.45, 1.35 and 2.25 seconds, near the
    // middle of levels 6, 7 and 8. At 3.15 the animation is over.
    for (const char* level : {"6", "7", "8"}) {
        EXPECT_EQ(TextAt("_level"), level);
        EXPECT_TRUE(card.IsAnimating());
        Robot::Run(0.9f);
    }
    // The scale is global, so it is put back before anything else depends on running time.
    Time::SetScale(1);
    EXPECT_FALSE(card.IsAnimating());
    EXPECT_FLOAT_EQ(Bar("_xpBar"), 160.f / 340);

    card.ShowXPEarned(100);
    // Hiding the card in the middle of the animation has to end it, not just pause it.
    card.SetActive(false);
    Robot::Run(0.05f);
    EXPECT_FALSE(card.IsAnimating()) << "whoever waits for it would wait for ever";
}

TEST_F(CharacterChicletTest, ShardsBeyondTheBarRaiseNoTier) {
    CharacterChiclet& card = Card();
    card.Init(Hero("odo"));
    // Rewinds 34 shards by 19 to 15, half of the 30 the bar holds, and then counts up again. The
    // stars are checked at each step, so a third one that appears for a moment is noticed too.
    card.ShowShardsEarned(19);
    EXPECT_FLOAT_EQ(Bar("_shardBar"), 0.5f);
    for (int frame = 0; frame < 12; frame++, Robot::Run(0.1f))
        EXPECT_EQ(CountShown("_tierStars"), 2);
    EXPECT_FALSE(card.IsAnimating());
    EXPECT_EQ(TextAt("_shardAmount"), "34");
}

TEST_F(CharacterChicletTest, ASlotTellsWhetherItWasEmptyAndNothingWhileDisabled) {
    auto& slot = Show<CharacterSlotButton>();
    std::string told;
    // Each signal adds its word to one string, so the final comparison covers the order and any
    // signal too many.
    slot.SlotPressedSignal.AddListener([&](auto) { told += "hero "; });
    slot.EmptySlotPressedSignal.AddListener([&](auto) { told += "empty "; });
    slot.CharacterSlottedSignal.AddListener([&](auto) { told += "slotted "; });
    slot.LoyaltyPossiblePressedSignal.AddListener([&](auto) { told += "heart "; });
    Robot::Tap("_button");
    slot.SlotUnit(Copy("odo", [](Character& hero) { hero.CurrentLevel = 2; }), false, {}, {}, false, true);
    EXPECT_EQ(TextAt("_level"), "8") << "the account's, not the record that was given";
    Robot::Tap("_button");
    // Disabling silences the main button but not the loyalty button, which still tells "heart".
    // TapAllowed then lets the main button tell "empty" after Clear.
    slot.SetEnabled(false);
    Robot::Tap("_button");
    Robot::Tap("_loyaltyPossibleBtn");
    slot.TapAllowed(true);
    slot.Clear();
    Robot::Tap("_button");
    EXPECT_EQ(told, "empty slotted hero heart empty ");
    EXPECT_FALSE(slot.IsSlotted() || slot.CurrentCharacter());
}

TEST_F(CharacterChicletTest, ASlotShowsShardsOfAHeroWhoHasNotJoinedAndThenAnotherWhoHas) {
    auto& slot = Show<CharacterSlotButton>();
    slot.SlotUnit(Hero("morwen"), false, {}, {}, false, false, true);
    EXPECT_EQ(TextAt("_unownedShardCount"), "4");
    EXPECT_EQ(CountShown("_ownedChr"), 0);
    // Uses the default arguments on the same slot, so the view for heroes who have not joined must
    // be switched off again.
    slot.SlotUnit(Hero("ravenna"));
    EXPECT_EQ(CountShown("_notOwnedChr"), 0);
    EXPECT_EQ(CountShown("_characterIcon"), 1);
    slot.ShowDamageTypeIcons(true);
    EXPECT_EQ(Robot::At("_characterAttackDamageIcon").CurrentInk().Top,
              Catalogue->Get<GlobalsAssetsData>()->_magicalDamageTypeColor);
}
