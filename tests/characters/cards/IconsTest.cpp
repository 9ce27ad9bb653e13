/*
 * Checks the small parts of the character screens: gear, stone, socket and ability icons, ability
 * details, the unit header and a stat row. Tests initialise a part from the account or catalogue,
 * change one thing and read what is shown. Some changes are followed by an account signal instead
 * of a new Init, to prove that the part refreshes itself. Hidden texts are looked at by visibility
 * first, since a text alone does not tell whether it can be seen.
 */
#include "characters/cards/AbilityDetailsInfo.h"
#include "characters/cards/EquipmentIcon.h"
#include "characters/cards/ManageCharacterStatRow.h"
#include "characters/cards/ModSlot.h"
#include "characters/cards/UnitInfoComponent.h"
#include "engine/animation/ClipPlayer.h"
#include "model/abilities/AbilityData.h"
#include "model/account/UserInventory.h"
#include "model/characters/Character.h"
#include "model/characters/CharacterUtils.h"
#include "model/characters/EquipmentData.h"
#include "model/characters/Mod.h"
#include "model/globals/CombatGlobalsData.h"
#include "model/globals/FeatureUnlockData.h"
#include "model/units/UnitData.h"
#include "server/Caller.h"
#include "tests/content/AdvancedScreenTest.h"
#include "ui/UIUtility.h"

struct IconsTest : AdvancedScreenTest {
    // Finds the ability through the hero's character class, not through the upgrades in his
    // record, so abilities he has not unlocked can be found too.
    const IUnlockableAbility* AbilityOf(const std::string& hero, const std::string& ability) {
        return CharacterUtils::GetAbilityWrapper(CharacterUtils::GetCharacterClass(Hero(hero).get()), ability);
    }
};

TEST_F(IconsTest, GearIsMarkedOnlyWhileSomethingBetterCanBeMade) {
    auto& icon = Show<EquipmentIcon>();
    // Runs Init anew for each question, so the answer reflects the account as it is at that
    // moment.
    auto marked = [&](const std::string& hero, bool showCraftable) {
        icon.Init(CharacterUtils::GetEquipmentInSlot(Hero(hero).get(), EquipmentSlotType::Legs), EquipmentSlotType::Legs,
                  Hero(hero), true, showCraftable, false);
        return CountShown("_canCraftParent") == 1;
    };
    EXPECT_TRUE(marked("ravenna", true));
    EXPECT_FALSE(marked("ravenna", false));
    // Gives Brannoc legs that nothing craftable improves on, so the mark stays off although it was
    // asked for.
    Change([](UserAccount& account) {
        Caller(account).EditHero("brannoc").Equipment[EquipmentSlotType::Legs] = "barrow-steel-greaves";
    });
    EXPECT_FALSE(marked("brannoc", true));
    const std::string crafting = Catalogue->Get<FeatureUnlockGlobalsData>()->_crafting._guid;
    Change([&](UserAccount& account) { account.FeatureUnlocks.Edit()[crafting] = false; });
    EXPECT_FALSE(marked("ravenna", true));
    // Crafting is switched on again before the materials are removed. Otherwise the locked feature
    // alone would explain the missing mark.
    Change(
        [&](UserAccount& account) { account.FeatureUnlocks.Edit()[crafting] = true, account.CraftItems.Edit().Items.clear(); });
    EXPECT_FALSE(marked("ravenna", true));
}

TEST_F(IconsTest, GearOfAHeroWhoHasNotJoinedNamesItsStatInsteadOfItsTier) {
    auto& icon = Show<EquipmentIcon>();
    auto* blade = Catalogue.Get<EquipmentData>("founders-blade");
    icon.Init(blade, EquipmentSlotType::Weapon, Hero("aurelia"), true, false, false);
    EXPECT_EQ(TextAt("_equipmentTier"), "III");
    EXPECT_EQ(CountShown("_raidTierBackground"), 1);
    icon.Init(Catalogue.Get<EquipmentData>("hand-me-down"), EquipmentSlotType::Weapon, Hero("morwen"), true, false, true);
    EXPECT_EQ(TextAt("_equipmentTier"), "");
    EXPECT_EQ(TextAt("_statIncreaseInfo"), "+ATK");
    EXPECT_EQ(CountShown("_raidTierBackground"), 0);
    // Without a hero there is no stat to name, even with the same last argument that made it
    // appear for Morwen.
    icon.Init(blade, EquipmentSlotType::Accessory, nullptr, true, false, true);
    EXPECT_EQ(CountShown("_statIncreaseInfo"), 0);
}

TEST_F(IconsTest, AStoneFollowsItsMarkAndFallsBackToTheFirstRoll) {
    auto& icon = Show<ModIcon>();
    // A clone, so trying out rolls and wearers leaves the account's stone alone.
    auto stone = std::make_shared<Mod>(Cloned(*Account->GetMod(1)));
    auto textOfRoll = [&](int index) {
        stone->PrimaryStatModifierIndex = index;
        icon.Init(stone, true, true, false);
        return TextAt("_mainText");
    };
    // Rolls 1 and 0 must differ first, or the fallback of -1 and 99 to roll 0 below would prove
    // nothing.
    EXPECT_NE(textOfRoll(1), textOfRoll(0));
    EXPECT_EQ(textOfRoll(-1), textOfRoll(0));
    EXPECT_EQ(textOfRoll(99), textOfRoll(0));
    EXPECT_EQ(CountShown("_isLockedGroup"), 1);
    for (bool isNew : {true, false}) {
        // Stone 2 gets the opposite mark each time, so a badge that followed the wrong stone would
        // be caught. Init is not repeated: the icon has to notice the change by itself.
        Account->SetModsAsNew(isNew, {1});
        Account->SetModsAsNew(!isNew, {2});
        EXPECT_EQ(CountShown("_newBadge"), isNew);
    }
    // The stone names a wearer in both cases, but Morwen has not joined, so her name does not
    // count as wearing it.
    for (auto [wearer, shown] : {std::pair{"odo", 1}, {"morwen", 0}}) {
        stone->CharacterEquipped = wearer;
        icon.Init(stone, true, true, false);
        EXPECT_EQ(CountShown("_isEquippedGroup"), shown);
    }
}

TEST_F(IconsTest, ALockedSocketTakesTapsOnlyWhenItIsToldTo) {
    auto& slot = Show<ModSlot>();
    int taps = 0;
    slot.OnTapped.AddListener([&](auto) { taps++; });
    for (bool tappable : {false, true}) {
        slot.Setup(ModShape::Square, tappable, false);
        slot.SetLocked(true, "Level 10");
        slot.ShowUpgradeNotice(true);
        Robot::Tap("_button");
        // The flag doubles as the expected count: 0 taps after the first pass, 1 after the second.
        // The upgrade notice stays hidden in both, since a locked socket has nothing to upgrade.
        EXPECT_EQ(taps, tappable);
        EXPECT_EQ(CountShown("_showUpgrateObject"), 0);
    }
    slot.Setup(ModShape::Square, false, true);
    // A difference of 1 needs the plus sign's background to be visible without the plain one.
    EXPECT_EQ(CountShown("_plusSignBackgroundObject") - CountShown("_bg"), 1);
    slot.SetSlotted(Account->GetMod(1));
    EXPECT_EQ(CountShown("_plusSignBackgroundObject") + CountShown("_bg"), 0);
    // This socket was set up as not tappable, yet the tap counts: the restriction concerns locked
    // sockets.
    Robot::Tap("_button");
    EXPECT_EQ(taps, 2);
}

TEST_F(IconsTest, AnAbilityShowsItsUseAndItsLevelOrWhatUnlocksIt) {
    struct Case {
        std::string hero, ability, color, level, tier;
    };
    auto& icon = Show<AbilityIcon>();
    // Unlocked abilities take their colour from their use and show a level. Locked ones are iron
    // and show the tier that unlocks them, whether the hero has joined, like Kestra, or not, like
    // Morwen.
    for (const Case& c : {Case{"ravenna", "bonfire", "special", "2", ""}, Case{"ravenna", "kindle", "attack", "MAX", ""},
                          Case{"ravenna", "slow-burn", "passive", "1", ""}, Case{"odo", "marsh-tonic", "support", "1", ""},
                          Case{"kestra", "soft-spots", "iron", "", "3"}, Case{"morwen", "briar-snare", "iron", "", "1"}}) {
        SCOPED_TRACE(c.ability);
        ASSERT_TRUE(AbilityOf(c.hero, c.ability));
        icon.Init(AbilityOf(c.hero, c.ability), nullptr, Hero(c.hero), !Hero(c.hero)->IsUnlocked);
        EXPECT_EQ(Robot::At("_bg").CurrentInk(), UIUtility::InkOf(c.color));
        // A hidden text is compared as empty, so words left over from the previous ability do not
        // matter, but a label that should be hidden and is not fails.
        EXPECT_EQ(CountShown("_levelText") ? TextAt("_levelText") : "", c.level);
        EXPECT_EQ(CountShown("_unlockTier") ? TextAt("_unlockTier") : "", c.tier);
    }
    std::vector<bool> told;
    icon.OnToolTip.AddListener([&](bool on) { told.push_back(on); });
    Robot::Tap("_mainButton");
    EXPECT_EQ(CountShown("_border"), 1);
    icon.Deselect();
    EXPECT_EQ(told, std::vector({true, false}));
}

TEST_F(IconsTest, TheDetailsTellWhatAnAbilityDoesAndFollowAnUpgrade) {
    using enum AbilityDetailsInfo::Tags;
    auto& details = Show<AbilityDetailsInfo>();
    // The last argument shows the ability as locked, although Ravenna has it.
    details.Init(AbilityOf("ravenna", "slow-burn"), nullptr, Hero("ravenna"), true);
    EXPECT_EQ(TextAt("_toolTipAbilityType"), "<b>Locked</b> -Passive");
    // Joins three texts into one comparison: "-" for no cooldown, "Range: -" and "Targets: Squad".
    EXPECT_EQ(TextAt("_toopTipCooldown") + details.GetRangeText() + details.GetTargetsText(), "-Range: -Targets: Squad");
    EXPECT_EQ(details.GetDamageTags(), std::set({Buff}));

    details.Init(AbilityOf("ravenna", "bonfire"), nullptr, Hero("ravenna"));
    EXPECT_EQ(TextAt("_toopTipCooldown") + details.GetRangeText() + details.GetTargetsText(), "24sRange: 8Targets: 1");
    EXPECT_EQ(details.GetDamageTags(), std::set({Casted, DoT, AoE, MagicalElement}));
    EXPECT_EQ(CountShown("_tags"), 4);
    // The record counts upgrades, while the label counts levels from 1, so 2 upgrades read as
    // level 3. The signal alone must bring the new number, as Init is not called again.
    ChangeHero("ravenna", [](Character& hero) { hero.AbilityUpgrades["bonfire"] = 2; });
    Account->OnCharacterAbilityUpgraded.Invoke();
    EXPECT_EQ(TextAt("_levelText"), "3");
}

TEST_F(IconsTest, TheHeaderFollowsTheAccountButForWhatItWasGiven) {
    auto& header = Show<UnitInfoComponent>();
    header.Init("aurelia");
    EXPECT_TRUE(TextAt("_shardAmount").ends_with(">7</color></size>/MAX"));
    // The given tier 1 stands in place of Odo's own tier 2 and must survive the refresh, while the
    // level follows the account to 9.
    header.Init(Catalogue.Get<UnitData>("odo"), 1);
    ChangeHero("odo", [](Character& hero) { hero.CurrentLevel = 9; });
    Account->OnCharacterXPUpdated.Invoke();
    EXPECT_EQ(TextAt("_level"), "9");
    EXPECT_TRUE(Robot::At<ClipPlayer>("_level").IsPlaying());
    // Neither 0 nor 7 is a tier the animation can show, so the single star has to remain.
    for (int tier : {0, 7})
        header.PlayTierUpAnimation(tier);
    EXPECT_EQ(CountShown("_tierStars"), 1);
    header.Init("thornling");
    // The joined text is just "1", which means level 1 and no tags left over from Odo.
    EXPECT_EQ(TextAt("_level") + TextAt("_unitTags"), "1");
}

TEST_F(IconsTest, AStatRowAddsUpAndShowsRatingsAsPercentages) {
    auto& row = Show<ManageCharacterStatRow>();
    row.Init(*Catalogue, *Account->UserAccount()->Mods, Hero("ravenna").get(), {StatType::HitPoints});
    auto number = [](const char* id) {
        std::string text = TextAt(id);
        // std::stoi stops at the first comma, so "1,234" would be read as 1.
        std::erase(text, ',');
        return std::stoi(text);
    };
    // Every bonus must be above zero, or the sum below could hold with one of them missing.
    EXPECT_GT(std::min({number("_equipBonus"), number("_tierBonus"), number("_modsBonus")}), 0);
    EXPECT_EQ(number("_totalValue"), number("_baseValue") + number("_equipBonus") + number("_tierBonus") + number("_modsBonus"));

    const auto* globals = Catalogue->Get<CombatGlobalsData>();
    auto text = [&](float value, StatType type, bool isBase) { return row.FormatValue(*Catalogue, value, type, isBase); };
    // Half the divider is worth 50%. The base value adds it to the normal 100% and reads 150%,
    // while a bonus shows just its own share.
    EXPECT_EQ(text(globals->_critPowerDivider / 2, StatType::CritDamageRating, true), "150%");
    EXPECT_EQ(text(globals->_critPowerDivider / 2, StatType::CritDamageRating, false), "50%");
    // A quarter of the divider makes 25%, shown as negative because this rating lowers the damage
    // received.
    EXPECT_EQ(text(globals->_damageTypeRatingDivider / 4, StatType::AoEDamageRecieveMultiplierRating, false), "-25%");
    EXPECT_EQ(text(1234, StatType::MoveSpeed, true), "1,234");
}
